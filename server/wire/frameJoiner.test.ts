/*
 * Fills one asker's share with whole messages that nobody has answered, then checks that the room
 * comes back.
 */
import { expect, test } from 'vitest';
import { Share } from '../Share';
import { FrameJoiner } from './frameJoiner';

test('large messages that wait for their turn count until they are answered', () => {
  // Below the 25,165,824 letters that one message may have, so only the share can refuse it.
  const large = 'x'.repeat(25_000_000);
  const joiners = Array.from({ length: 22 }, () => new FrameJoiner('greedy', () => {}));
  const messages = joiners.slice(1).map((joiner) => {
    joiner.take('1');
    return joiner.take(large) ?? { frames: [], size: 0 };
  });
  const next = () => joiners[0]?.take('1') ?? joiners[0]?.take(large);
  expect(next).toThrow(/too long/);
  joiners[0]?.end();
  for (const [at, message] of messages.entries()) joiners[at + 1]?.noteAnswered(message);
  expect(new Share('greedy').hold(160_000_000)).toBe(true);
});
