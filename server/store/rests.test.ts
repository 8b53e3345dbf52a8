import { expect, test } from 'vitest';
import { restOf } from './rests';
import { rest, shortTurn } from './slices';

async function work(asker: string, milliseconds: number): Promise<void> {
  await shortTurn(asker);
  await rest(asker, 1);
  for (const end = performance.now() + milliseconds; performance.now() < end; );
}

test('whoever keeps all others waiting for a second waits far longer until anything more is done for them', async () => {
  const start = performance.now();
  const eves = Array.from({ length: 10 }, () => work('eve@office', 1100));
  await work('ann@office', 100);
  await work('ann@office', 100);
  expect(performance.now() - start).toBeLessThan(2000);
  expect(restOf('eve@office', 1)).toBeGreaterThan(15_000);
  expect([restOf('ann@office', 1), restOf('ann@office', 1e6), restOf('eve@home', 1)]).toEqual([0, 0, 0]);
  void eves;
});
