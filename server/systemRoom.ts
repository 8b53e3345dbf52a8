import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import type { Socket } from 'node:net';
import { totalmem } from 'node:os';
import { Transform } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import { helperThread } from './helperThread';
import { inLine } from './inLine';
import { askerOf, customerOf } from './networks';
import { connectionsOf, everyConnection } from './roomOfConnections';
import { nextRound } from './store/slices';

/** Bytes. Nobody knows how long an answer will be until it is there. */
const SHORT = 16 * 1024;
/** Bytes for all connections of this machine. With twice as many the system slows down each of them. */
const MOST = totalmem() / 32;
const PAGE = 4096;
/** Bytes. The system takes over no more of one answer. */
const LONG = 4 * 1024 * 1024;
/** Milliseconds. */
const LOOK = 100;
const MOMENT = 10;
/** Bytes. Also of a sharp film they last until the next ones have come. */
export const PORTION = 512 * 1024;
/** Milliseconds. Those end of which nothing was read for so long, */
const LONGEST_PAUSE = 10_000;
/**
 * if they have so much of what waits in their network. When a class opens the app on a slow line, a proxy may take nothing of most for
 * half a minute, and all of it in the end.
 */
const STILL = 0.9;
/**
 * Nobody needs so much of that memory by themself. Who has more may follow hundreds of long records, and read a little of each now
 * and then, for as long as they like.
 */
const MOST_OF_ONE = 1 / 4;
/** Milliseconds for which colleagues wait for them. */
const PATIENCE = 1000;
/** As much as two of these have, and a quarter for their colleagues. */
const MOST_OF_PEOPLE = 3 / 4;
/** For all who haven't signed in. Neither wait for the others, as pages begin before they say who asks. */
const MOST_OF_VISITORS = 1 / 2;
/**
 * Milliseconds. Players ask again for what they lose. A page with films lets each of them wait, and hundreds of colleagues may have it
 * open: nobody there waits longer for films that are paused.
 */
const PAUSE_OF_PLAYERS = 3000;

/** For `untilRead`, of who asks for a part of a file. */
export const playerOf = (request: IncomingMessage): string => `${PLAYER} ${askerOf(request)}`;
const PLAYER = 'player';

/** Who has signed in, whatever they are sent. */
const personIn = (reader = ''): string | undefined => (reader.includes('@') ? reader.split(' ').at(-1) : undefined);

/** Who was the last to be sent something there. */
const readers = new WeakMap<Socket, string>();

/** Before anything is answered: anybody may ask for a page on thousands of connections, and read none. */
export const untilShortAreRead = (request: IncomingMessage, most?: number): Promise<void> =>
  untilRead(request, SHORT, `short ${askerOf(request)}`, most);

/**
 * What is sent the system takes over at once, and keeps it until it is read: megabytes for each connection to a proxy on this
 * machine. Anybody may ask for the app's largest script on hundreds, and read nothing. When memory gets scarce, the next
 * of a network that has much of it waits until some of that is read, so that all others go on at full speed. So do people at work
 * there: dozens of phones on slow lines may open the app behind the same address, for a minute.
 */
export async function untilRead(
  request: IncomingMessage,
  bytes: number,
  reader = askerOf(request),
  most = MOST,
): Promise<void> {
  if (bytes < SHORT) return;
  const network = customerOf(request);
  readers.set(request.socket, reader);
  if (!isScarce(most, bytes > SHORT ? 0 : MOMENT)) return;
  const onlyOne = { atOnce: 1, waiting: Number.POSITIVE_INFINITY };
  const untilTurn = async () => {
    const start = performance.now();
    const person = personIn(reader);
    let before: Unread | undefined;
    let players = { at: Number.NEGATIVE_INFINITY, read: new Map<Socket, number>() };
    // Asked first: hundreds may have come while it was so, and to look at all connections takes a while.
    while (isScarce(most) && !request.socket.destroyed) {
      const now = unreadIn(network, await sizesNow());
      const own = now.readers.get(reader) ?? 0;
      // Anybody may have hundreds of accounts: the more read nothing, the less each may have. On bad lines the system keeps each
      // byte in the room of three.
      const left = person ? MOST_OF_PEOPLE * most - sumOf(now.people) : MOST_OF_VISITORS * most - now.visitors;
      if (own <= left) {
        // The next one sees what this one is answered, or hundreds that come at once would all go on.
        add(now, reader, Math.min(bytes, LONG));
        return;
      }
      if (now.at > start + PATIENCE) endGreedy(now, MOST_OF_ONE * most, person);
      // In an earlier look what the last one was sent is missing.
      if (now.at > start) before ??= now;
      if (before && now.at - players.at > PAUSE_OF_PLAYERS) {
        const read = readByPlayers(now);
        for (const [socket, bytes] of read) if (players.read.get(socket) === bytes) socket.resetAndDestroy();
        players = { at: now.at, read };
      }
      if (before && now.at - before.at > LONGEST_PAUSE) {
        const isOwn = own > most / 8;
        const { each } = before;
        const theirs = [...now.each].filter(([socket]) => !isOwn || readers.get(socket) === reader);
        endStill(new Map(theirs), (socket, size) => each.get(socket) === size);
        before = now;
      }
      await pause(LOOK);
    }
  };
  await new Promise<void>((goOn, fail) => {
    const work = async () => {
      await untilTurn().then(goOn, fail);
      // On a busy machine the next one would look at all connections before this one is sent anything.
      await nextRound();
    };
    void inLine(`unread ${reader}`, work, onlyOne);
  });
}

/**
 * Before more is sent of what is long: the system would keep megabytes for each who reads none of it, or a little now and then. Ends
 * once all has been read, or memory isn't scarce any more.
 */
export async function untilTaken(socket: Socket, most = MOST / 2): Promise<void> {
  if (!isScarce(most)) return;
  // Until the next look.
  (await sizesNow()).set(placeOf(socket), { unread: PORTION, untaken: 0 });
  do await pause(LOOK);
  while (!socket.destroyed && isScarce(most) && unreadBy(socket, await sizesNow()));
}

/**
 * Players take a film as they show it. Whoever opens the app in the same network would wait until their colleagues have seen theirs:
 * so each next portion goes once the last one has been read.
 */
export function inPortions({ socket }: IncomingMessage, most = MOST / 4): Transform {
  let sent = 0;
  return new Transform({
    transform(piece: Buffer, _, goOn) {
      this.push(piece);
      sent += piece.length;
      if (sent < PORTION) return goOn();
      sent = 0;
      void untilTaken(socket, most).then(() => goOn());
    },
  });
}

let taken = { at: Number.NEGATIVE_INFINITY, bytes: 0 };

/** `age`: milliseconds since when it may have changed. */
function isScarce(most: number, age = 0): boolean {
  if (taken.at <= performance.now() - age) taken = { at: performance.now(), bytes: bytesTaken() };
  return taken.bytes > most;
}

function bytesTaken(): number {
  try {
    return Number(/^TCP:.* mem (\d+)/m.exec(readFileSync('/proc/net/sockstat', 'latin1'))?.[1]) * PAGE;
  } catch {
    // Only Linux tells.
    return 0;
  }
}

/**
 * What is sent to us, too, lies there until it is taken. Anybody may open a thousand web sockets without an account, and send
 * faster than their turn comes. `lines`: of web sockets, whose pages connect anew, with their networks.
 */
export async function endFloods(lines: ReadonlyMap<Socket, string>, most = MOST): Promise<void> {
  if (!isScarce(most)) return;
  const sizes = await sizesNow();
  const untaken = new Map<string, { socket: Socket; size: number }[]>();
  for (const [socket, network] of lines) {
    const size = sizes.get(placeOf(socket))?.untaken ?? 0;
    if (size) untaken.set(network, [...(untaken.get(network) ?? []), { socket, size }]);
  }
  for (const theirs of untaken.values()) {
    let together = theirs.reduce((sum, { size }) => sum + size, 0);
    if (together < most / 4) continue;
    for (const { socket, size } of theirs.sort((a, b) => b.size - a.size)) {
      if (together < most / 8) break;
      together -= size;
      socket.resetAndDestroy();
    }
  }
}

/**
 * What web sockets are answered waits for nothing, nor does the refusal of a request whose body nobody has begun to read. Who goes
 * on asking so without an account, and reads none of it, would fill that memory as well. Gives what ends this watch.
 */
export function watchUnread(most = MOST): () => void {
  /** Bytes that each had read, at most. */
  let last = new Map<Socket, number>();
  const look = async () => {
    const before = last;
    last = new Map();
    if (!isScarce(most)) return;
    const networks = [...everyConnection().values()];
    const sent = new Map(networks.flat().map((socket) => [socket, sentTo(socket)]));
    const sizes = await readSizes();
    for (const sockets of networks) {
      const unread = new Map<Socket, number>();
      for (const socket of sockets) {
        const [own, proxys] = unreadAt(socket, sizes);
        const size = own + proxys;
        if (!size) continue;
        unread.set(socket, size);
        last.set(socket, sentTo(socket) - size);
      }
      // More may have been sent while the system was asked: that isn't read.
      const isStill = (socket: Socket, size: number) => Number(sent.get(socket)) - size <= Number(before.get(socket));
      if (sumOf(unread) > most / 2) endStill(unread, isStill);
    }
  };
  const watch = setInterval(() => void look(), LONGEST_PAUSE).unref();
  return () => clearInterval(watch);
}

const sentTo = ({ bytesWritten, writableLength }: Socket): number => bytesWritten - writableLength;

/** Bytes that a network has yet to read. */
interface Unread {
  at: number;
  each: Map<Socket, number>;
  readers: Map<string, number>;
  /** Of those who have signed in, and of all others. */
  people: Map<string, number>;
  visitors: number;
}

/** Of each network. Thousands may come until the next look. */
const known = new WeakMap<Sizes, Map<string, Unread>>();

function unreadIn(network: string, sizes: Sizes): Unread {
  const networks = known.get(sizes) ?? new Map<string, Unread>();
  known.set(sizes, networks);
  const none = { each: new Map(), readers: new Map(), people: new Map(), visitors: 0 };
  const unread: Unread = networks.get(network) ?? { at: performance.now(), ...none };
  if (networks.has(network)) return unread;
  networks.set(network, unread);
  for (const socket of connectionsOf(network)) {
    const size = unreadBy(socket, sizes);
    if (!size) continue;
    unread.each.set(socket, size);
    add(unread, readers.get(socket) ?? network, size);
  }
  return unread;
}

function add(unread: Unread, reader: string, bytes: number): void {
  unread.readers.set(reader, (unread.readers.get(reader) ?? 0) + bytes);
  const person = personIn(reader);
  if (person) unread.people.set(person, (unread.people.get(person) ?? 0) + bytes);
  else unread.visitors += bytes;
}

/** `but`: who waits. */
function endGreedy({ each, people }: Unread, most: number, but?: string): void {
  for (const [person, bytes] of people) {
    if (bytes <= most || person === but) continue;
    people.delete(person);
    for (const socket of each.keys()) if (personIn(readers.get(socket)) === person) socket.resetAndDestroy();
  }
}

/** Bytes. */
function readByPlayers({ each }: Unread): Map<Socket, number> {
  const players = [...each].filter(([socket]) => readers.get(socket)?.startsWith(PLAYER));
  return new Map(players.map(([socket, size]) => [socket, sentTo(socket) - size]));
}

function endStill(unread: Map<Socket, number>, isStill: (socket: Socket, size: number) => boolean): void {
  const still = new Map([...unread].filter(([socket, size]) => isStill(socket, size)));
  if (sumOf(still) > STILL * sumOf(unread)) for (const socket of still.keys()) socket.resetAndDestroy();
}

function unreadBy(socket: Socket, sizes: Sizes): number {
  const [own, proxys] = unreadAt(socket, sizes);
  return own || proxys;
}

/** Here, and where a proxy on this machine has yet to take it: there lies what is short. */
function unreadAt(socket: Socket, sizes: Sizes): [own: number, proxys: number] {
  const { localAddress: remoteAddress, localPort: remotePort, remotePort: localPort } = socket;
  const proxys = placeOf({ remoteAddress, remotePort, localPort });
  return [sizes.get(placeOf(socket))?.unread ?? 0, sizes.get(proxys)?.untaken ?? 0];
}

const sumOf = (sizes: Map<unknown, number>): number => [...sizes.values()].reduce((sum, size) => sum + size, 0);

/** Bytes of each connection that has any. */
type Sizes = Map<string, { unread: number; untaken: number }>;

/** For all who wait. With tens of thousands of connections it takes a while, and others need most of the time. */
let table = { until: 0, sizes: Promise.resolve<Sizes>(new Map()) };

function sizesNow(): Promise<Sizes> {
  const begun = performance.now();
  if (table.until > begun) return table.sizes;
  const next = { until: Number.POSITIVE_INFINITY, sizes: readSizes() };
  void next.sizes.then(() => {
    next.until = begun + Math.max(LOOK, 4 * (performance.now() - begun));
  });
  table = next;
  return next.sizes;
}

/**
 * Beside all else: the system gives some twenty rows at a time. With tens of thousands of connections everybody would wait for a round
 * of the event loop for each of these.
 */
const threadForSizes = helperThread(new URL('./readSizes.mjs', import.meta.url), 'Looking at connections');

async function readSizes(): Promise<Sizes> {
  const reader = threadForSizes();
  reader.postMessage('');
  const [sizes] = await once(reader, 'message').catch(() => [new Map()]);
  return sizes;
}

/** As it stands in the system's tables: both ports, and of the address the last four bytes, which come the other way round. */
function placeOf(socket: Pick<Socket, 'remoteAddress' | 'remotePort' | 'localPort'>): string {
  const { remoteAddress = '', remotePort = 0, localPort = 0 } = socket;
  const parts = remoteAddress.split(':');
  const older = parts.at(-1)?.split('.') ?? [];
  const bytes = older.length === 4 ? older.map(Number) : parts.slice(-2).flatMap(bytesOf);
  const address = bytes.reverse().map((byte) => hex(byte, 2));
  return `${hex(localPort, 4)} ${address.join('')}:${hex(remotePort, 4)}`;
}

function bytesOf(part: string): number[] {
  const number = Number.parseInt(part || '0', 16);
  return [number >> 8, number & 255];
}

const hex = (number: number, digits: number) => number.toString(16).toUpperCase().padStart(digits, '0');
