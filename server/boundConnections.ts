import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { customerOf } from './networks';
import { addRoom, noteConnection, roomOfHead, roomOfHeaders } from './roomOfConnections';
import { FairLine } from './store/FairLine';
import { beforeTurns, nextRound, SLICE } from './store/slices';

/** Browsers and proxies wait for each answer before they ask again on the same connection. */
const MOST_AHEAD = 10;
/**
 * Of all connections. Beyond that each may have one request behind another: of thousands with ten, all would be taken apart in one
 * round, which fills the memory and keeps everybody waiting for ten seconds.
 */
const MOST_BEHIND = 1000;
/**
 * Twice as many as browsers and proxies send together. Each takes ten times the room of its letters until the request is answered.
 * Of more Node leaves out the last ones, where a proxy may say who asks.
 */
const MOST_HEADERS = 100;

/**
 * Node's own numbers for what it calls with each thirty headers of a request that has more, with each piece of a body, and with how
 * many bytes it has just taken apart.
 */
const ON_HEADERS = 1;
const ON_BODY = 3;
const ON_READ = 5;
/** Proxies that don't know a length may pass on each packet, of 500 bytes on bad lines. */
const LEAST_PIECE = 400;
/** Smaller ones, of a request. The last one of each file or line that a program sends may be short. */
const MOST_TINY_PIECES = 150;

/** What takes a connection's bytes apart. Node keeps some of them, and uses each for one connection after the other. */
interface Parser {
  socket: Socket | null;
  incoming: IncomingMessage | null;
  /** Asked as soon as the head of a request has been read. After "nothing more" it takes nothing apart that follows. */
  onIncoming(request: IncomingMessage, isKeptAlive: boolean): number;
  [ON_HEADERS]?(headers: string[], ...others: unknown[]): unknown;
  [ON_BODY]?(piece: Buffer): unknown;
  [ON_READ]?(bytes: unknown): unknown;
}
const NOTHING_MORE = 2;
/** Milliseconds for which what comes with a request may wait behind another one, whose end may just not be noted yet. */
const LONGEST_BEHIND = 3000;

/** For a page or a file, or whether a page may ask for more: nothing comes with it. */
export const asksOnly = ({ method }: IncomingMessage): boolean => /^(GET|HEAD|OPTIONS)$/.test(method ?? '');

/** What is known of a connection that others have opened to us. */
interface Taken {
  unanswered: Set<ServerResponse>;
  /** Bytes of memory for the headers of a request that isn't known yet, as more of them come. */
  unknown: number;
  /** Bytes, with what it sent last, and how many requests there were in that. */
  heard: number;
  requests: number;
  /** Of the body that comes, as far as those aren't outweighed that were long. */
  tinyPieces: number;
}

/** What we ask for ourselves comes through the same parsers. */
const taken = new WeakMap<Socket, Taken>();

/**
 * Whatever a connection has sent at a time is taken apart in one go, and everybody waits. That may be thousands of
 * requests, or a body in ten thousand pieces: neither browsers nor phones send such, and a hundred slow connections with
 * nothing else would stop the whole backend.
 */
export function boundConnections(server: Server): void {
  server.maxHeadersCount = MOST_HEADERS;
  // Node itself would refuse these at once: a thousand connections that go on asking so would keep all others waiting.
  server.on('checkExpectation', (request, response) => void server.emit('request', request, response));
  server.prependListener('request', (request, response) => {
    const { socket } = request;
    const unanswered = taken.get(socket)?.unanswered;
    const place = unanswered?.size ? 1 : 0;
    behind += place;
    unanswered?.add(response);
    const room = roomOfHead(request);
    const network = customerOf(request);
    response.once('close', () => {
      behind -= place;
      unanswered?.delete(response);
    });
    // Also once it is answered: what has come of its end, which may be one long line, is kept until all of that is there.
    const open = new Set([request, response]);
    for (const each of open)
      each.once('close', () => open.delete(each) && !open.size && addRoom(socket, network, -room));
  });
  server.on('connection', (socket: Socket & { parser?: Parser }) => {
    connections += 1;
    unserved.add(socket);
    endAtOnce(socket);
    const { parser } = socket;
    const { onIncoming: begin, [ON_READ]: goOn } = parser ?? {};
    if (!parser || !begin || !goOn) return;
    const unanswered = new Set<ServerResponse>();
    const known: Taken = { unanswered, unknown: 0, heard: 0, requests: 0, tinyPieces: 0 };
    taken.set(socket, known);
    const network = customerOf({ socket, headers: {} });
    noteConnection(socket, network);
    const noteUnknown = (room: number) => {
      known.unknown += room;
      addRoom(socket, network, room);
    };
    parser[ON_READ] = (bytes) => {
      // Of a head that isn't whole yet, which may be one long line.
      if (typeof bytes === 'number' && !parser.incoming) noteUnknown(bytes);
      return goOn(bytes);
    };
    // Node itself answers some that are malformed, and tells nobody of them.
    parser.onIncoming = (request, isKeptAlive) => {
      const most = behind < MOST_BEHIND ? MOST_AHEAD : 2;
      const isAhead = unanswered.size >= most || countRequests(known, socket) > most;
      const isWhole = request.rawHeaders.length <= 2 * MOST_HEADERS;
      if (!isAhead && isWhole) {
        addRoom(socket, customerOf(request), roomOfHead(request) - known.unknown);
        Object.assign(known, { unknown: 0, tinyPieces: 0 });
        return begin(request, isKeptAlive);
      }
      socket.destroy();
      return NOTHING_MORE;
    };
    boundParts(parser);
    // Node tells only the answer whose turn it was. Files that others send would stay open, and their room taken, for ever.
    socket.once('close', () => {
      for (const response of unanswered) if (!response.socket) response.destroy().emit('close');
    });
  });
}

/** Requests that stand behind others on their connection. */
let behind = 0;
/** Of this process, until now. */
let connections = 0;
const unserved = new WeakSet<Socket>();
const door = new FairLine<{ isGone(): boolean; goOn(): void }>();
let isLettingIn = false;
/** One at a time, thousands would wait for as many rounds. */
const TOGETHER = 10;

/**
 * Before anything is done for a new connection. The system hands over one in each round of the event loop, as they came, and
 * whatever else is done in it keeps all waiting who stand behind. So first all are taken, and then served by turns of their
 * networks: else whoever opens thousands without a pause would let nobody else in for seconds. Meanwhile nothing is begun for open
 * connections either, or a thousand that ask again and again would make each of these rounds long.
 */
export async function waitAtDoor(request: IncomingMessage): Promise<void> {
  const { socket } = request;
  const before = [...(taken.get(socket)?.unanswered ?? [])].filter(({ req }) => req !== request).at(-1);
  if (before) {
    // Answers keep their order anyway. A few hundred connections a second that send some ahead would keep all others out. And what
    // comes with this one is kept unread meanwhile: thousands that never read the first answer would fill the memory with it. Who
    // only asks for the next file may take minutes for the one before on a slow line.
    const isEmpty = () => request.complete && !request.readableLength;
    const patience = setTimeout(() => isEmpty() || socket.resetAndDestroy(), LONGEST_BEHIND).unref();
    await new Promise((done) => before.once('close', done));
    clearTimeout(patience);
    // Nobody is left to hear this one.
    if (socket.destroyed) await new Promise(() => {});
  }
  const isNew = unserved.delete(socket);
  if (!isNew && !isLettingIn) return;
  await new Promise<void>((goOn) => {
    // What people save while they leave a page still counts.
    door.add(customerOf(request), { isGone: () => isNew && socket.destroyed, goOn });
    if (!isLettingIn) void letIn();
  });
}

/** Those who have hung up meanwhile would fill the memory where thousands come in a second, and let nobody else in. */
function nextAtDoor() {
  for (;;) {
    const next = door.next();
    if (!next?.isGone()) return next;
  }
}

/** Milliseconds for which all others wait. With less, those who come without a pause let nobody else in beside long works. */
const MOST_TAKING = 60;

async function takeNewcomers(): Promise<void> {
  const end = performance.now() + MOST_TAKING;
  for (let before = -1; before < connections && performance.now() < end; ) {
    before = connections;
    await nextRound();
  }
}

async function letIn(): Promise<void> {
  isLettingIn = true;
  while (!door.isEmpty) {
    await beforeTurns(takeNewcomers());
    const end = performance.now() + SLICE;
    while (!door.isEmpty && performance.now() < end) {
      for (let n = 0; n < TOGETHER; n++) nextAtDoor()?.goOn();
      await nextRound();
    }
  }
  isLettingIn = false;
}

const UNREAD = new Error('The client has gone without reading all answers');

/** Node makes an error for each answer that was never read, if there is none yet: for a million of them that takes seconds. */
function endAtOnce(socket: Socket): void {
  const destroy = socket.destroy.bind(socket);
  socket.destroy = (error = socket.writableLength ? UNREAD : undefined) => destroy(error);
  // What follows is "close"; without a listener the process would end.
  socket.on('error', () => {});
}

/** Whether what is taken apart now has just come. */
function isFresh(known: Taken, { bytesRead }: Socket): boolean {
  if (known.heard === bytesRead) return false;
  Object.assign(known, { heard: bytesRead, requests: 0 });
  return true;
}

/** Gives how many there are by now in what the connection has sent last. */
function countRequests(known: Taken, socket: Socket): number {
  isFresh(known, socket);
  known.requests += 1;
  return known.requests;
}

const bounded = new WeakSet<Parser>();

function boundParts(parser: Parser): void {
  const { [ON_HEADERS]: takeHeaders, [ON_BODY]: take } = parser;
  if (!takeHeaders || !take || bounded.has(parser)) return;
  bounded.add(parser);
  parser[ON_HEADERS] = function (this: Parser, headers, ...others) {
    const { socket } = this;
    const known = socket && taken.get(socket);
    if (known) {
      const room = roomOfHeaders(headers);
      known.unknown += room;
      addRoom(socket, customerOf({ socket, headers: {} }), room);
    }
    return takeHeaders.call(this, headers, ...others);
  };
  const takePiece = function (this: Parser, piece: Buffer) {
    const { socket, incoming } = this;
    const known = socket && taken.get(socket);
    if (!known) return take.call(this, piece);
    // What comes letter by letter is no more work than anything else that comes as often.
    if (!isFresh(known, socket)) known.tinyPieces = Math.max(0, known.tinyPieces + 1 - piece.length / LEAST_PIECE);
    // Nobody would read that until the answer has gone.
    const isWanted = !incoming || !asksOnly(incoming);
    if (isWanted && known.tinyPieces <= MOST_TINY_PIECES) return take.call(this, piece);
    socket.destroy();
    // Nor would it be worth a call for each of the thousands that have come with it. Others use the parser next.
    this[ON_BODY] = undefined;
    setImmediate(() => Object.assign(this, { [ON_BODY]: takePiece }));
    return undefined;
  };
  parser[ON_BODY] = takePiece;
}
