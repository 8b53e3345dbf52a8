/*
 * Checks in which order password work is done, and when it is given up. Both tests ask for more at
 * once than the two places allow, then look at who got through.
 */
import { setImmediate as nextRound } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { passwords } from '../testing/quickPasswords.mjs';
import { hashPassword, isPasswordOf } from './passwords';

passwords.areQuick = false;

test('whoever tries some passwords for each of their colleagues keeps nobody from signing in until all are looked at', async () => {
  let tried = 0;
  const tryFor = (whose: string) =>
    hashPassword('guess', { whose, network: 'office' }).then(() => {
      tried += 1;
    });
  const colleagues = Array.from({ length: 8 }, (_, n) => `colleague${n}`);
  const guesses = colleagues.flatMap((whose) => [1, 2, 3].map(() => tryFor(whose)));
  await hashPassword('secret', { whose: 'ann', network: 'office' });
  // One or two of each.
  expect(tried).toBeLessThanOrEqual(2 * colleagues.length);
  const before = tried;
  await hashPassword('secret', { whose: 'theo', network: 'office' });
  // Further guesses of an account come after theo's first, though they were asked for earlier: at
  // most three may end meanwhile.
  expect(tried - before).toBeLessThan(colleagues.length / 2);
  await Promise.all(guesses);
});

test('nothing is done for whoever has given up signing in meanwhile, while a new password is still taken', async () => {
  const stored = await hashPassword('secret', { whose: 'ann' });
  const isRight = (whose: string) => isPasswordOf(stored, 'secret', { whose });
  const first = ['ann', 'bob'].map(isRight);
  const late = isRight('cleo');
  const chosen = hashPassword('new', { whose: 'dan' });
  // Lets ann and bob, who hold both places, get past the check of their time before the clock
  // jumps. Cleo still waits then, and 31 seconds exceed the 30 allowed; dan's new password has no
  // such limit.
  await nextRound();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 31_000);
  await expect(late).rejects.toMatchObject({ status: 429 });
  clock.mockRestore();
  expect(await Promise.all([...first, isRight('cleo')])).toEqual([true, true, true]);
  expect(await chosen).toContain('.');
});
