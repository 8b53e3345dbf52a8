import { Agent } from 'node:http';
import { Agent as SafeAgent } from 'node:https';
import { Duplex, Readable } from 'node:stream';
import { NOBODYS } from '../store/FairLine';
import { letOthersIn } from '../store/slices';

/** Bytes. As tiny parts, they take a millisecond. */
const AT_ONCE = 4096;

async function* slicesOf(connection: Duplex): AsyncIterable<Buffer> {
  for await (const bytes of connection as AsyncIterable<Buffer>) {
    for (let at = 0; at < bytes.length; at += AT_ONCE) {
      await letOthersIn(NOBODYS);
      yield bytes.subarray(at, at + AT_ONCE);
    }
  }
}

/**
 * A server may send each byte as a part of its own, and Node takes them apart as they come: a few such answers would
 * keep everybody waiting for seconds.
 */
function inTurns(connection: Duplex): Duplex {
  // It may also break off when nobody reads it any more.
  connection.on('error', () => {});
  return Duplex.from({ readable: Readable.from(slicesOf(connection), { objectMode: false }), writable: connection });
}

function readingInTurns(agent: Agent): Agent {
  const connect = agent.createConnection.bind(agent);
  agent.createConnection = (...wanted) => {
    const connection = connect(...wanted);
    return connection && inTurns(connection);
  };
  return agent;
}

/**
 * By default it is a quarter of a second, which the way to the other side of the world takes. Where the backend has only
 * one kind of addresses, the other kind is no way out.
 */
const patience = { autoSelectFamilyAttemptTimeout: 2000 };

export const agents = {
  'http:': readingInTurns(new Agent(patience)),
  'https:': readingInTurns(new SafeAgent(patience)),
};
