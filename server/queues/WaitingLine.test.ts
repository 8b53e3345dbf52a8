/*
 * Checks in which order a `WaitingLine` hands things out, first between separate senders, then
 * within one network.
 */
import { expect, test } from 'vitest';
import { WaitingLine } from './WaitingLine';

test('a word to one person comes before what hundreds send to thousands, and those take turns', () => {
  const line = new WaitingLine();
  const senders = Array.from({ length: 300 }, (_, n) => `eve${n}`);
  const sendAll = (round: number) => {
    for (const askedBy of senders) line.add({ path: `${round}`, askedBy, receivers: 100 });
  };
  sendAll(1);
  sendAll(2);
  // Each sender has reached 200 by now, three digits, while ann and the network get from 1 to 10,
  // so theirs come first.
  for (let n = 0; n < 10; n++) {
    expect(line.take(100)).toMatchObject([{ askedBy: senders[n] }]);
    line.add({ path: 'more', askedBy: senders[n] ?? '', receivers: 100 });
    line.add({ path: `${n}`, askedBy: 'ann', receivers: 1 });
    line.add({ path: `code ${n}`, askedBy: 'a network', receivers: 1 });
    expect(line.take(2)).toMatchObject([{ askedBy: 'ann' }, { askedBy: 'a network' }]);
  }
  // Ten were taken and ten added, so 600 are left, for 60,000 receivers.
  expect(line.take(100_000)).toHaveLength(600);
  expect(line.take(1)).toEqual([]);
});

test('hundreds of accounts in one network keep nobody elsewhere waiting, nor a colleague for all that they ask for', () => {
  const line = new WaitingLine();
  for (let round = 0; round < 9; round++)
    for (let n = 0; n < 300; n++) line.add({ path: `${n}`, askedBy: `eve${n}@cafe`, receivers: 1 });
  for (const askedBy of ['office', 'bob@cafe']) line.add({ path: askedBy, askedBy, receivers: 1 });
  // The cafe has 2,701 receivers together, the office one.
  expect(line.next()).toMatchObject({ path: 'office' });
  // By turns, 300 others and bob need 301 takes, though 2,700 were there before him.
  expect(line.take(301)).toContainEqual({ path: 'bob@cafe', askedBy: 'bob@cafe', receivers: 1 });
});
