/*
 * Stores more marks than are kept for one person, and steers Math.random to decide which write
 * sets off the removal.
 */
import { expect, test, vi } from 'vitest';
import { storedMark } from '@/data/rules/storedMark';
import { startPlanner } from '../testing/planner';

test("the marks of a person's changes don't grow for years", async () => {
  const { data, write, close } = await startPlanner(Date.now());
  // 1 times SELDOM is never below 1, so the first 6000 marks start no removal.
  const seldom = vi.spyOn(Math, 'random').mockReturnValue(1);
  const add = (many: number, first: number) => {
    const numbers = Array.from({ length: many }, (_, n) => first + n);
    return write(Object.fromEntries(numbers.map((date) => [storedMark('ann', `change${date}`), { date }])));
  };
  await add(6000, 0);
  seldom.mockReturnValue(0);
  await add(1, 6000);
  const left = async () => {
    const found = await data.find({ collection: 'offline_sync/ann/jobs', orderBy: ['date', 'asc'] });
    return [found.length, found[0]?.data.date];
  };
  // Removal runs on after the write, hence the poll. Of dates 0 to 6000 the newest 5000 begin at
  // 1001.
  await expect.poll(left).toEqual([5000, 1001]);
  seldom.mockRestore();
  await close();
});
