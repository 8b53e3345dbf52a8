/*
 * Drives the limits with a clock that the tests set, or with the real one where only memory
 * counts. They use up what is allowed, move the time and ask again, and measure what the
 * remembered names take.
 */
import { expect, test } from 'vitest';
import { type Limits, mayApproach, mayRing, mayTell, openLimits } from './limits';
import { memoryTaken } from './testing/inMemory';

const HOUR = 60 * 60_000;

test('who has done much gets on an hour later, whatever the clock said before', () => {
  for (const wrongBy of [0, 9 * HOUR, -9 * HOUR]) {
    let time = Date.UTC(2026, 2, 10) + wrongBy;
    const limits = openLimits({ limits: true }, () => time);
    const takeAll = () => {
      let count = 0;
      while (limits.take('mailToReceiver', 'ann')) count += 1;
      return count;
    };
    time += 1000;
    expect(takeAll()).toBe(5);
    // Sets the clock right. If it was 9 hours ahead, it jumps back and all is forgotten; if
    // behind, the old counts have run out. Otherwise they still hold. So the next round may give 5
    // or 0 and isn't checked, but after it nothing may be left.
    time += 1000 - wrongBy;
    takeAll();
    expect(takeAll()).toBe(0);
    time += HOUR;
    expect(takeAll()).toBe(5);
  }
});

test('nobody waits until all is forgotten that was taken back within the hour', () => {
  let time = Date.UTC(2026, 2, 10);
  const limits = openLimits({ limits: true }, () => time);
  // Each name must leave the map once its only count is taken back. Else the first `take` an hour
  // later, which sweeps, would go through 300,000 entries.
  for (let n = 0; n < 300_000; n++) {
    limits.take('failedSignIn', `${n}`);
    limits.takeBack('failedSignIn', `${n}`);
  }
  time += HOUR;
  const start = performance.now();
  limits.take('failedSignIn', 'ann');
  expect(performance.now() - start).toBeLessThan(20);
});

test('nobody fills the memory by telling thousands from each of hundreds of accounts', async () => {
  const limits = openLimits({ limits: true }, Date.now);
  const tellMany = (writer: number) => {
    // 3000 is just what `noticeToAll` allows one writer, so each call gets as far as `notice`. All
    // writers together name 900,000 receivers, of which 100,000 have room.
    for (let n = 0; n < 3000; n++) mayTell(limits, `eve${writer}`, `somebody whom she has made up ${n}`);
  };
  const taken = await memoryTaken(() => {
    for (let writer = 0; writer < 300; writer++) tellMany(writer);
  });
  expect(taken).toBeLessThan(100_000_000);
  const tellAnn = () => mayTell(limits, 'bob', 'ann');
  while (tellAnn());
  tellMany(300);
  // Bob reached the 300 for one receiver, and 3000 newer names must not push that out.
  expect(tellAnn()).toBe(false);
});

test.each([
  ['tells', mayTell],
  ['writes to', mayApproach],
  ['makes ring', mayRing],
  [
    'tries to sign in as',
    ({ take }: Limits, network: string, name: string) => take('failedSignIn', `${name} ${network}`),
  ],
])('nobody fills the memory by the longest names of those whom one %s', async (_, may) => {
  const limits = openLimits({ limits: true }, Date.now);
  const count = 2000;
  const taken = await memoryTaken(() => {
    // As UTF-16 such a name takes 2800 bytes, so keeping it whole would break the 600 below. For
    // `mayTell` the address stands in as the writer, whose 3000 notices suffice for 2000 calls.
    for (let n = 0; n < count; n++) may(limits, '192.0.2.1', `${n}`.padEnd(1400, 'ж'));
  });
  expect(taken / count).toBeLessThan(600);
  // Still in use, or all would have been let go before it was measured.
  expect(limits.take('text', 'ann')).toBe(true);
});

test('hundreds who reach the highest limits take little memory, and get on an hour later', async () => {
  let time = Date.UTC(2026, 2, 10);
  const limits = openLimits({ limits: true }, () => time);
  const takeAll = (who: number) => {
    let count = 0;
    // One millisecond for each: 10,000 entries last 10 seconds, within the minute that counts as
    // one moment of an hour's limit, so each person needs a single record.
    for (; limits.take('historyEntry', `eve${who}`); time += 1) count += 1;
    return count;
  };
  const taken = await memoryTaken(() => {
    for (let who = 0; who < 200; who++) takeAll(who);
  });
  expect(taken / 200).toBeLessThan(10_000);
  expect(takeAll(199)).toBe(0);
  time += HOUR;
  expect(takeAll(199)).toBe(10_000);
});
