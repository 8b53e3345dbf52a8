import type { IncomingMessage, Server } from 'node:http';
import type { Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { Backend } from '../Backend';
import { waitAtDoor } from '../boundConnections';
import { isAllowedOrigin, reachedAt } from '../http';
import { customerOf } from '../networks';
import { noteAtWork } from '../roomOfConnections';
import { Places } from '../store/Places';
import { lookingSoon, type Sliced } from '../store/slices';
import { endFloods } from '../systemRoom';
import { BoardTurns } from './BoardTurns';
import { takeFramesInTurn } from './framesInTurn';
import { LinesNearby } from './LinesNearby';
import { type TreeListening, TreeSession } from './TreeSession';

/**
 * Clients send 16,384 letters in each, of three bytes at most. The socket keeps what has come of one, and anybody may
 * open many.
 */
const MOST_BYTES_OF_FRAME = 48 * 1024;
/** Browsers cut a frame into a few. */
const MOST_FRAGMENTS = 100;
/** In which a frame arrives. Of a hundred bytes each, as on the worst lines, but anybody may send it letter by letter. */
const MOST_PIECES = 500;
const HEARTBEAT = 30_000;
const WATCH = 500;
/** Heartbeats in a row after which nothing has come. What others write is kept for who has gone without a word, as in a tunnel. */
const MOST_SILENT = 2;

/** The realtime tree's protocol, on the web sockets of `/.ws`. */
export function attachTree(server: Server, backend: Backend): { close(): void } {
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: MOST_BYTES_OF_FRAME,
    maxFragments: MOST_FRAGMENTS,
    maxBufferedChunks: MOST_PIECES,
    // Ten thousand tiny messages may arrive at a time, and everybody would wait until all of them were taken.
    allowSynchronousEvents: false,
  });
  const listening = new Places<TreeListening>();
  const connections = new Places<TreeSession>();
  const nearby = new LinesNearby();
  const turns = new BoardTurns();
  const lines = new Map<Socket, string>();
  const watch = setInterval(() => void endFloods(lines), WATCH).unref();

  /** Whoever listens hears of nothing before their rights have been asked again. */
  const checkSoon = lookingSoon((folder) => checkRights(listening.at(folder)));
  backend.documents.onStored((changes) => {
    for (const { path } of changes) {
      // Somebody has joined or left it, or it was opened or closed.
      const [, folder] = /^goals\/([^/]+)(\/users\/[^/]+)?$/.exec(path) ?? [];
      if (folder && listening.has(folder)) checkSoon(folder);
    }
  });

  const upgrade = async (request: IncomingMessage, connection: Duplex, head: Buffer) => {
    // Who hangs up meanwhile must not end the process.
    connection.on('error', () => {});
    await waitAtDoor(request);
    const { origin, host } = request.headers;
    if (request.url?.split('?')[0] !== '/.ws') return refuse(connection, '404 Not Found');
    if (!isAllowedOrigin(origin, backend.settings, host)) return refuse(connection, '403 Forbidden');
    sockets.handleUpgrade(request, connection, head, (socket) => {
      const { host: reached } = reachedAt(request, backend.settings);
      const { socket: line } = request;
      const noteSignIn = (isSignedIn: boolean) => noteAtWork(line, isSignedIn);
      const around = { host: reached, network: customerOf(request), listening, connections, turns, noteSignIn };
      const session = new TreeSession(backend, socket, around);
      takeFramesInTurn(socket, around.network);
      socket.on('message', (data, isBinary) => session.take(isBinary ? null : data.toString()));
      socket.on('pong', (answer) => session.noteRead(`${answer}`));
      lines.set(line, around.network);
      const page = {
        get person() {
          return session.person;
        },
        end: () => socket.terminate(),
      };
      nearby.add(around.network, page);
      let [heard, silent] = [0, 0];
      // Each at its own time: to ask tens of thousands at the same moment keeps everybody waiting for a second.
      const heartbeat = setInterval(() => {
        // Of who has to rest nothing is read meanwhile.
        silent = line.bytesRead > heard || line.isPaused() ? 0 : silent + 1;
        heard = line.bytesRead;
        if (silent < MOST_SILENT) socket.ping();
        else socket.terminate();
      }, HEARTBEAT).unref();
      socket.on('close', () => {
        clearInterval(heartbeat);
        lines.delete(line);
        nearby.remove(around.network, page);
        session.end();
      });
      // What follows is "close"; without a listener the process would end.
      socket.on('error', () => {});
    });
  };
  server.on('upgrade', upgrade);

  return {
    close() {
      server.off('upgrade', upgrade);
      clearInterval(watch);
      for (const socket of sockets.clients) socket.terminate();
      sockets.close();
    },
  };
}

/** Thousands may listen, each to a hundred parts of the same. */
function* checkRights(all: Iterable<TreeListening>): Sliced<void> {
  const open = new Map<TreeSession, Set<string>>();
  for (const { session, name, place } of all) {
    yield;
    const places = open.get(session) ?? new Set();
    if (places.has(place)) continue;
    session.checkRight(name);
    if (session.isListening(name)) open.set(session, places.add(place));
  }
}

function refuse(connection: Duplex, status: string): void {
  const answer = `HTTP/1.1 ${status}\r\nConnection: close\r\nContent-Length: 0\r\n\r\n`;
  // Nobody reads what else has come, and until that is read it would stay open, also once the client has gone.
  connection.end(answer, () => connection.destroy());
}
