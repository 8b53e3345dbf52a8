import { constants } from 'node:crypto';
import { Agent } from 'node:http';
import { Agent as SafeAgent } from 'node:https';
import { connect, type NetConnectOpts } from 'node:net';
import { Duplex, Readable } from 'node:stream';
import { setTimeout as after } from 'node:timers/promises';
import { type ConnectionOptions, DEFAULT_CIPHERS } from 'node:tls';
import { NOBODYS } from '../store/FairLine';
import { thisMoment, workedSince } from '../store/rests';
import { letOthersIn, shortTurn } from '../store/slices';

/** Bytes. As tiny parts, they take a millisecond. */
const AT_ONCE = 4096;
/**
 * Bytes by which a server shows who it is. Most need half of it. All signatures in there are looked at in one go, and of sixty that
 * were made to take long that keeps everybody waiting for half a second.
 */
const MOST_OF_PROOF = 10 * 1024;

/** Milliseconds. Usual ones take one or two. */
const LONG = 20;
/** Whoever has servers asked whose signatures take longer leaves others so many times as much. */
const TIMES = 4;
/** Until when nothing more is looked at for a network. */
const resting = new Map<string, number>();

/** `asker`: the network for which a server is asked. Each has its turn, also behind hundreds of such servers. */
async function beginProof(asker: string): Promise<void> {
  await shortTurn(asker);
  const leftOf = () => (resting.get(asker) ?? 0) - performance.now();
  for (let left = leftOf(); left > 0; left = leftOf()) {
    await after(left);
    await shortTurn(asker);
  }
}

/** Some networks may do so at the same time, and leave others as much together as one. */
function noteProof(asker: string, took: number): void {
  if (took <= LONG) return;
  const now = performance.now();
  for (const [network, until] of resting) if (until < now) resting.delete(network);
  resting.delete(asker);
  resting.set(asker, now + TIMES * took * (resting.size + 1));
}

type TakeTurn = (bytes: number) => Promise<void>;

async function* slicesOf(connection: Duplex, takeTurn: TakeTurn): AsyncIterable<Buffer> {
  for await (const bytes of connection as AsyncIterable<Buffer>) {
    for (let at = 0; at < bytes.length; at += AT_ONCE) {
      const slice = bytes.subarray(at, at + AT_ONCE);
      await takeTurn(slice.length);
      yield slice;
    }
  }
}

/**
 * A server may send each byte as a part of its own, and Node takes them apart as they come: a few such answers would
 * keep everybody waiting for seconds.
 */
function connectInTurns(options: object, takeTurn: TakeTurn): Duplex {
  const connection = connect(options as NetConnectOpts);
  // It may also break off when nobody reads it any more.
  connection.on('error', () => {});
  const readable = Readable.from(slicesOf(connection, takeTurn), { objectMode: false });
  return Duplex.from({ readable, writable: connection });
}

/**
 * By default it is a quarter of a second, which the way to the other side of the world takes. Where the backend has only
 * one kind of addresses, the other kind is no way out.
 */
const patience = { autoSelectFamilyAttemptTimeout: 2000 };

/** What requests say beside the usual. */
export interface Asked {
  /** The network for which a server is asked: what it sends keeps no others waiting for theirs. */
  asker?: string;
}

const plain = new Agent(patience);
plain.createConnection = (options) => connectInTurns(options, () => letOthersIn((options as Asked).asker));

const safe = new SafeAgent({
  ...patience,
  // There a server chooses how long the numbers are that we reckon with, which may take a second.
  ciphers: `${DEFAULT_CIPHERS}:!kDHE`,
  // Or it would show who it is again and again.
  secureOptions: constants.SSL_OP_NO_RENEGOTIATION,
});
const makeSafe = safe.createConnection.bind(safe);
safe.createConnection = (options, ...more) => {
  const { asker = NOBODYS } = options as Asked;
  let isSafe = false;
  let room = MOST_OF_PROOF;
  const socket = connectInTurns(options, async (bytes) => {
    if (isSafe) return letOthersIn(asker);
    room -= bytes;
    if (room < 0) throw new Error('This server shows too much of who it is');
    await beginProof(asker);
  });
  // What comes is looked at between these two.
  let start = thisMoment();
  socket.on('data', () => {
    start = thisMoment();
  });
  const connection = makeSafe({ ...options, socket } as ConnectionOptions, ...more);
  socket.on('data', () => noteProof(asker, workedSince(start)));
  return connection?.once('secureConnect', () => {
    isSafe = true;
  });
};

export const agents = { 'http:': plain, 'https:': safe };
