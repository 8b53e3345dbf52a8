import { expect, test } from 'vitest';
import { hashPassword } from './passwords';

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
  expect(tried - before).toBeLessThan(colleagues.length / 2);
  await Promise.all(guesses);
});
