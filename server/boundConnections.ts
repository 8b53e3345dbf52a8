import type { IncomingMessage, Server } from 'node:http';
import type { Socket } from 'node:net';

/** Browsers and proxies wait for each answer before they ask again on the same connection. */
const MOST_AHEAD = 10;

/** Node's own number for what it calls with each piece of a body. */
const ON_BODY = 3;
/** Within what a connection has sent at a time. Proxies and programs that don't know a length send a few large ones. */
const MOST_PIECES = 100;

/** What takes a connection's bytes apart. Node keeps some of them, and uses each for one connection after the other. */
interface Parser {
  socket: Socket | null;
  /** Asked as soon as the head of a request has been read. After "nothing more" it takes nothing apart that follows. */
  onIncoming(request: IncomingMessage, isKeptAlive: boolean): number;
  [ON_BODY]?(...piece: unknown[]): unknown;
}
const NOTHING_MORE = 2;

/**
 * Whatever a connection has sent at a time is taken apart in one go, and everybody waits. That may be thousands of
 * requests, or a body in ten thousand pieces: neither browsers nor phones send such, and a hundred slow connections with
 * nothing else would stop the whole backend.
 */
export function boundConnections(server: Server): void {
  const unanswered = new WeakMap<Socket, number>();
  const count = (socket: Socket, by: 1 | -1) => void unanswered.set(socket, (unanswered.get(socket) ?? 0) + by);
  server.prependListener('request', ({ socket }, response) => {
    count(socket, 1);
    response.once('close', () => count(socket, -1));
  });
  server.on('connection', (socket: Socket & { parser?: Parser }) => {
    const { parser } = socket;
    const begin = parser?.onIncoming;
    if (!parser || !begin) return;
    parser.onIncoming = (request, isKeptAlive) => {
      const isAhead = (unanswered.get(socket) ?? 0) >= MOST_AHEAD;
      if (!isAhead) return begin(request, isKeptAlive);
      socket.destroy();
      return NOTHING_MORE;
    };
    taken.set(socket, { heard: 0, pieces: 0 });
    boundPieces(parser);
  });
}

/** Of connections that others have opened to us. What we ask for ourselves comes through the same parsers. */
const taken = new WeakMap<Socket, { heard: number; pieces: number }>();
const bounded = new WeakSet<Parser>();

function boundPieces(parser: Parser): void {
  const take = parser[ON_BODY];
  if (!take || bounded.has(parser)) return;
  bounded.add(parser);
  parser[ON_BODY] = function (this: Parser, ...piece) {
    const { socket } = this;
    const lately = socket && taken.get(socket);
    if (!lately) return take.apply(this, piece);
    if (lately.heard !== socket.bytesRead) Object.assign(lately, { heard: socket.bytesRead, pieces: 0 });
    lately.pieces += 1;
    if (lately.pieces <= MOST_PIECES) return take.apply(this, piece);
    if (!socket.destroyed) socket.destroy();
    return undefined;
  };
}
