import { readFileSync } from 'node:fs';
import { availableParallelism, loadavg } from 'node:os';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { withTicket } from '@/users/rules/signUpTicket';
import { toFields } from '../store/values';
import { type MeasuredBackend, startMeasuredBackend } from './measuredBackend';
import { openTreeClient } from './treeClient';

const MOST_MILLISECONDS = 200;

/** Threads of the whole machine. The average of a minute tells late that it has become busy, and there is no other but on Linux. */
function runningNow(): number {
  try {
    return Number(/ (\d+)\//.exec(readFileSync('/proc/loadavg', 'latin1'))?.[1]);
  } catch {
    return loadavg()[0] ?? 0;
  }
}

/** How many times as long the same takes beside so many: as a rule two processors share what they work with. */
const slownessBeside = (running: number[]): number => {
  const average = running.reduce((sum, each) => sum + each, 0) / running.length;
  return Math.min(2, Math.max(1, (2 * average) / availableParallelism()));
};

/** Other work on the machine makes some turns long, a fault makes it so each time. */
const TRIES = 8;

export const root = 'projects/norim-local/databases/(default)/documents';
export let backend: MeasuredBackend;
export let home: string;
export let headers: Record<string, string> = {};

export async function signUp(email: string, password: string): Promise<{ localId: string; idToken: string }> {
  const address = `${backend.url}/identitytoolkit.googleapis.com/v1/accounts:signUp?key=local`;
  return (await fetch(address, { method: 'POST', body: JSON.stringify({ email, password }) })).json();
}

export const post = async (address: string, body: string, own = headers) => {
  const answer = await fetch(`${backend.url}/v1/${address}`, { method: 'POST', headers: own, body });
  await answer.text();
  return answer.status;
};

export const commit = (writes: object[], own = headers) => post(`${root}:commit`, JSON.stringify({ writes }), own);
export const numbers = (count: number, first = 0) => Array.from({ length: count }, (_, i) => first + i);

/**
 * Numbers that all belong in a few places of a set, which walks through what is there for each of them. The engine finds the
 * place by steps that anybody can take back.
 */
export const inFewPlaces = (count: number): number[] => {
  const undo = (hash: number, by: number) => numbers(32).reduce((found) => (hash ^ (found >>> by)) >>> 0, hash);
  /** What 5, 2057 and 32767 are multiplied by to give 1, in 32 bits. */
  const [OF_5, OF_2057, OF_32767] = [0xcccccccd, 0xc8de0639, 0xbfff7fff];
  return numbers(count).map((n) => {
    const hash = ((n << 16) | (n >>> 16)) >>> 0;
    const first = undo(Math.imul(undo(Math.imul(undo(hash, 16), OF_2057) >>> 0, 4), OF_5) >>> 0, 12);
    return Math.imul(first + 1, OF_32767) | 0;
  });
};

export const entry = (id: string, values: Record<string, number>, change?: object) => ({
  update: {
    name: `${home}/agenda/${id}`,
    fields: Object.fromEntries(Object.entries(values).map(([name, n]) => [name, { integerValue: String(-n) }])),
  },
  ...(change && { updateMask: {}, updateTransforms: [{ fieldPath: 'list', ...change }] }),
});

/** The most that a record takes, of what others have to read, count or merge. */
export const MOST_SIGNS = '<'.repeat(100_000);

export const call = async (path: string, request: object) => {
  const answer = await fetch(backend.url + path, { method: 'POST', headers, body: JSON.stringify(request) });
  return { status: answer.status, reply: await answer.json() };
};

export const sync = (...storedJobs: object[]) => call('/offline-sync/', { storedJobs });

export const write = (path: string, fields: object) => ({
  update: { name: `${root}/${path}`, fields: toFields({ ...fields }) },
});

export const me = () => home.split('/users/')[1];
export const functions = '/norim-local/us-central1/';

export async function makeFolder(id: string, uid = me(), own = headers): Promise<void> {
  const entry = { goalId: id, userId: uid, type: 'PRIVATE', isCompleted: false };
  const owner = write(`goals/${id}/users/${uid}`, { status: 'OWNER' });
  const folder = write(`goals/${id}`, { userId: uid, title: id, access_level: 'PRIVATE' });
  expect(await commit([folder, owner, write(`users/${uid}/timeline/${id}`, entry)], own)).toBe(200);
}

/** As long as a document may be, in a field that nobody reads. */
export const MOST_TEXT = 'x'.repeat(1_900_000);
/** The same of what lies in folders, of which everybody loads much. */
export const MOST_OF_ITEM = MOST_TEXT.slice(0, 39_000);

const tokenOf = ({ authorization = '' }) => authorization.slice('Bearer '.length);

export const tokenNow = () => tokenOf(headers);

/** How many requests were granted. */
export async function askTree(
  own: typeof headers,
  ...requests: [action: string, path: string, value?: unknown, hash?: string][]
): Promise<number> {
  const tree = await openTreeClient(backend.url, tokenOf(own), undefined, own);
  let answered = 0;
  for (const [action, path, value, hash] of requests) {
    const status = await tree.ask(action, { p: path, d: value, h: action === 'q' ? 'unknown' : hash });
    if (status === 'ok') answered += 1;
  }
  tree.close();
  return answered;
}

/** To tell who may read or write what lies there, their records are read. */
export async function makeLongFolders(): Promise<string[]> {
  const map = { list: numbers(9900).map(() => ({})) };
  const ids = numbers(100).map((n) => `long${n}`);
  for (const id of ids) {
    await makeFolder(id);
    const folder = { userId: me(), title: 'Long', access_level: 'PRIVATE', map };
    expect(await commit([write(`goals/${id}`, folder)])).toBe(200);
  }
  return ids;
}

let networks = 0;

/**
 * From now on they ask from another network. Whoever asks for one such thing after the other pauses in between, and it is the
 * single one that counts here.
 */
export function moveOn(): void {
  networks += 1;
  headers = { ...headers, 'x-forwarded-for': `10.0.${networks >> 8}.${networks & 255}` };
}

/** Who ask for little and are answered all the time. `look`: again and again meanwhile. */
async function besideOthers(work: () => Promise<void>, look: () => void): Promise<void> {
  let isOver = false;
  const others = async () => {
    while (!isOver) {
      look();
      expect(await post(`${root}:batchGet`, JSON.stringify({ documents: [`${home}/agenda/e1`] }))).toBe(200);
      expect((await fetch(`${backend.url}/logo.png`)).status).toBe(200);
      await pause(1);
    }
  };
  await Promise.all([
    others(),
    work().finally(() => {
      isOver = true;
    }),
  ]);
}

/** Each does with one backend what it says there, and answers with the status. */
export function nobodyWaitsWhile(requests: [what: string, status: number, work: () => Promise<number>][]): void {
  beforeAll(async () => {
    backend = await startMeasuredBackend();
    const email = 'ann@norim.test';
    // Mails go to proven addresses alone.
    await call(`${functions}sendVerificationCode`, { email, purpose: 'SIGN_UP' });
    const [{ html }] = await (await fetch(`${backend.url}/outbox.json`)).json();
    const code = />\s*(\d{6})\s*</.exec(html)?.[1];
    const { ticket } = (await call(`${functions}checkVerificationCode`, { email, code })).reply;
    const { localId, idToken } = await signUp(email, withTicket('secret1', ticket));
    home = `${root}/users/${localId}`;
    headers = { authorization: `Bearer ${idToken}` };
  });
  afterAll(async () => {
    await backend.stop();
  });

  test.each(requests)('nobody waits long while somebody %s', async (_, status, work) => {
    const turns: number[] = [];
    while (turns.length < TRIES && !turns.some((turn) => turn < MOST_MILLISECONDS)) {
      moveOn();
      const running: number[] = [];
      const beside = () =>
        besideOthers(
          async () => expect(await work()).toBe(status),
          () => running.push(runningNow()),
        );
      turns.push((await backend.longestTurn(beside)) / slownessBeside(running));
    }
    expect(Math.min(...turns)).toBeLessThan(MOST_MILLISECONDS);
  });
}
