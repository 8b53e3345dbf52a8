/*
 * Checks whose lines are ended once a network has 5000 of them: half of those of the person with
 * most, if that is more than 20.
 */
import { expect, test } from 'vitest';
import { LinesNearby } from './LinesNearby';

test('of thousands of lines in a network the first end of whoever has most, and of nobody elsewhere', () => {
  const nearby = new LinesNearby();
  const ended: string[] = [];
  const open = (network: string, person: string, name: string) =>
    nearby.add(network, { person, end: () => void ended.push(name) });
  open('attic', 'ann', 'of Ann');
  for (let n = 0; n < 4998; n++) open('attic', `eve${n % 10}`, `${n}`);
  open('office', 'ben', 'of Ben');
  open('attic', 'eve0', 'last');
  expect(ended).toEqual([]);
  open('attic', 'ann', 'of Ann, too');
  // The check ran at 5000 lines, of which eve0 had 501, so 251 go, oldest first.
  expect(ended.slice(0, 3)).toEqual(['0', '10', '20']);
  expect(ended).toHaveLength(251);
  open('attic', 'ann', 'and one more');
  expect(ended).toHaveLength(251);
});

test('a company with thousands of pages open keeps them all, as each would come back and end another', () => {
  const nearby = new LinesNearby();
  let ended = 0;
  const open = (person: string) => nearby.add('office', { person, end: () => void ended++ });
  for (let n = 0; n < 12_000; n++) open(`colleague ${n % 3000}`);
  expect(ended).toBe(0);
  // Each twentieth line sets off a check. From eve's fortieth on it ends 20 of hers: 48 times, 960
  // in all.
  for (let n = 0; n < 1000; n++) open('eve');
  expect(ended).toBeGreaterThan(950);
});
