import { readFileSync } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import type { Socket } from 'node:net';
import { getHeapStatistics } from 'node:v8';
import { groupsOf } from '@/data/rules/lists';
import { customerOf } from './networks';

/** Bytes of memory for all connections: a quarter of what this process has. */
const MOST = getHeapStatistics().heap_size_limit / 4;
/** So much stays once some had to go, or each further one would have all of them looked through again. */
const ENOUGH = MOST - MOST / 16;
/**
 * A proxy on this machine can open no more to us, whatever it does. Each is an open file of this process as well, and with all of
 * these in use the system would hang up on whoever comes next.
 */
const MOST_OPEN = Math.min(28_000, mostFiles());
/** Bytes that one takes without any request, and what it reads from the disk once more. A quarter stays for all else. */
const CONNECTION = Math.ceil(Math.max(5000, MOST / (MOST_OPEN * 0.75)));
/** Bytes that a request takes until it is answered, or as long as the web socket is open that it has asked for. */
const REQUEST = 7000;
const HEADER = 110;

interface Open {
  network: string;
  size: number;
  /** Whoever was answered there last has asked for nothing since. */
  isIdle: boolean;
  /** Who asks there has signed in. */
  isAtWork: boolean;
}

const open = new Map<Socket, Open>();
/** Of each network. */
const sizes = new Map<string, number>();
let together = 0;

/**
 * Anybody may open tens of thousands of connections, and let each of their requests arrive letter by letter. Once there is no
 * room for more, the largest end in the network that has most of it, and its pages connect anew. First those go that browsers keep
 * for later, some for each page: nobody notices. Of the others those of people at work go last, as visitors may open as many as they
 * like.
 */
export function noteConnection(socket: Socket, network: string): void {
  open.set(socket, { network, size: 0, isIdle: false, isAtWork: false });
  socket.once('close', () => forget(socket));
  addRoom(socket, network, CONNECTION);
}

/** `network`: a proxy has one connection for one person after the other. */
export function addRoom(socket: Socket, network: string, bytes: number): void {
  const known = open.get(socket);
  if (!known) return;
  count(known, -known.size);
  const size = known.size + bytes;
  Object.assign(known, { network, size, isIdle: bytes < 0 && size === CONNECTION });
  count(known, known.size);
  if (together > MOST) makeRoom();
}

/**
 * A file that is open for a request counts like one more connection, also while its bytes come or go slowly: a process may have
 * only so many of both.
 */
export async function withOpenFile<T>(request: IncomingMessage, work: () => Promise<T>): Promise<T> {
  const note = (room: number) => addRoom(request.socket, customerOf(request), room);
  note(CONNECTION);
  return work().finally(() => note(-CONNECTION));
}

export function noteAtWork(socket: Socket, isAtWork: boolean): void {
  const known = open.get(socket);
  if (known) known.isAtWork = isAtWork;
}

/** Those whose last request came from there. */
export const connectionsOf = (network: string): Socket[] =>
  [...open].filter(([, known]) => known.network === network).map(([socket]) => socket);

/** Of all networks. */
export const everyConnection = (): Map<string, Socket[]> =>
  groupsOf(open.keys(), (socket) => open.get(socket)?.network);

export const roomOfHead = ({ rawHeaders }: IncomingMessage): number => REQUEST + roomOfHeaders(rawHeaders);

/** Names and values. */
export const roomOfHeaders = (headers: string[]): number =>
  headers.reduce((sum, { length }) => sum + length + HEADER / 2, 0);

function mostFiles(): number {
  try {
    return Number(/^Max open files +(\d+)/m.exec(readFileSync('/proc/self/limits', 'latin1'))?.[1] ?? Infinity);
  } catch {
    // Only Linux tells.
    return Infinity;
  }
}

function count({ network }: Open, bytes: number): void {
  together += bytes;
  const size = (sizes.get(network) ?? 0) + bytes;
  if (size) sizes.set(network, size);
  else sizes.delete(network);
}

function forget(socket: Socket): void {
  const known = open.get(socket);
  if (known && open.delete(socket)) count(known, -known.size);
}

const rankOf = ({ isIdle, isAtWork }: Open): number => (isIdle ? 0 : isAtWork ? 2 : 1);

function makeRoom(): void {
  const [most] = [...sizes].reduce((one, other) => (other[1] > one[1] ? other : one));
  const theirs = [...open].filter(([, { network }]) => network === most);
  for (const [socket] of theirs.sort(([, a], [, b]) => rankOf(a) - rankOf(b) || b.size - a.size)) {
    if (together <= ENOUGH) break;
    forget(socket);
    setImmediate(() => socket.destroy());
  }
}
