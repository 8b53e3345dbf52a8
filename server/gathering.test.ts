/*
 * Checks with real limits and stubbed accounts how many of 12,000 comments get through when forty
 * people write 300 each, as strangers from one network or forty, or as a team, and whether others
 * can still write afterwards.
 */
import { expect, test } from 'vitest';
import { DAY } from '@/dates/rules/days';
import type { Backend } from './Backend';
import { mayAddEntry } from './gathering';
import { openLimits } from './limits';

const LONG_KNOWN = 'ann';

test.each([
  ['hundreds of strangers in one network bury no talk in a folder that is open to all', true, 1, 300],
  ['nor do those in dozens of networks', true, 40, 1000],
  ['a large team says as much as it likes', false, 1, 40 * 300],
])('%s', (_, isStranger, networks, most) => {
  const now = Date.now;
  const get = (uid: string) => ({ createdAt: uid === LONG_KNOWN ? now() - 2 * DAY : now(), isVerified: true });
  const backend = { limits: openLimits({ limits: true }, now), accounts: { get }, now } as unknown as Backend;
  const say = (uid: string, network: number, taskId = 'lamps') =>
    mayAddEntry(
      backend,
      ['task_comments', 'fair', taskId, uid],
      { text: 'Hm' },
      { uid, network: `192.0.2.${network}`, isStranger },
    );
  // With 40 networks, both remainders are equal, so each speaker writes from a network of their
  // own.
  const said = Array.from({ length: 40 * 300 }, (_, n) => say(`${n % 40}`, n % networks)).filter(Boolean);
  expect(said).toHaveLength(most);
  // Whoever was there before goes on, as do all below other tasks.
  expect([say(LONG_KNOWN, 0), say('41', 0, 'chairs')]).toEqual([true, true]);
});
