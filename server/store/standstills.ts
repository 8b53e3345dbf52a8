import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DAY, MINUTE } from '@/dates/rules/days';
import { helperThread } from '../helperThread';
import { Refusal } from '../Refusal';

/** Letters of who is served, which the other thread sees. */
const MOST_LETTERS = 256;
const shared = new SharedArrayBuffer(8 + MOST_LETTERS);
const [turns, length] = [new Int32Array(shared, 0, 1), new Int32Array(shared, 4, 1)];
const letters = new Uint8Array(shared, 8);
const encoder = new TextEncoder();

/** Called whenever this process turns to somebody else. */
export function noteTurn(asker: string): void {
  length[0] = encoder.encodeInto(asker, letters).written;
  Atomics.add(turns, 0, 1);
}

/** So many times as long it may take, as a few works can't be undone. */
const TIMES = 8;
/**
 * After the second one within a day: while somebody fills the memory, it may meet whoever is served. Each further one takes four times
 * as long.
 */
const FIRST_BAR = 5 * MINUTE;

/** Until when nothing is begun for those for whom this process had to end. */
const barred = new Map<string, number>();

/** People go to other networks. */
const culprit = (asker: string): string => asker.slice(0, Math.max(0, asker.lastIndexOf('@'))) || asker;

export function demandNoStandstill(asker: string): void {
  if (barred.size && Date.now() < (barred.get(culprit(asker)) ?? 0))
    throw new Refusal(503, 'What you asked for was too much for Norim. Please try again later');
}

/**
 * However well requests are bounded, somebody finds one that never ends, or fills the memory at one go. Nothing in this thread can
 * stop it then, so another one ends the process, which is started anew, and notes for whom: else they would send it again at once.
 * `longest`: processor's milliseconds that a work is worth which lets nobody in.
 */
export function endStandstills(folder: string, longest: number): void {
  const file = join(folder, 'standstills');
  const lately = readLines(file).filter((line) => Date.now() - Number.parseInt(line, 10) < DAY);
  const times = new Map<string, number>();
  for (const line of lately) {
    const asker = line.slice(line.indexOf(' ') + 1);
    const who = culprit(asker);
    const before = times.get(who) ?? 0;
    times.set(who, before + 1);
    if (before) barred.set(who, Number.parseInt(line, 10) + FIRST_BAR * 4 ** (before - 1));
  }
  writeFileSync(file, lately.map((line) => `${line}\n`).join(''), { mode: 0o600 });
  helperThread(new URL('./watchTurns.mjs', import.meta.url), 'Watching for standstills')().postMessage({
    shared,
    file,
    longest: TIMES * longest,
  });
}

function readLines(file: string): string[] {
  try {
    return readFileSync(file, 'utf8').split('\n').filter(Boolean);
  } catch {
    return [];
  }
}
