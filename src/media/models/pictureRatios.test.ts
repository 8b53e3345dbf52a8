import { expect, test, vi } from 'vitest';
import { LocalStore } from '@/data/LocalStore';
import { pictureRatios } from './pictureRatios';

test("others' endless addresses aren't written anew with each picture", async () => {
  const long = `https://a.test/1.jpg#${'a'.repeat(100_000)}`;
  pictureRatios.set(long, 2);
  pictureRatios.set('https://a.test/2.jpg', 1);
  await vi.waitFor(async () => expect(await LocalStore.getItem('PICTURE_RATIOS')).toContain('2.jpg'), 5000);
  expect((await LocalStore.getItem('PICTURE_RATIOS'))?.length).toBeLessThan(1000);
  expect(pictureRatios.get(long)).toBe(2);
});
