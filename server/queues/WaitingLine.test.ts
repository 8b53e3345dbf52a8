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
  for (let n = 0; n < 10; n++) {
    expect(line.take(100)).toMatchObject([{ askedBy: senders[n] }]);
    line.add({ path: 'more', askedBy: senders[n] ?? '', receivers: 100 });
    line.add({ path: `${n}`, askedBy: 'ann', receivers: 1 });
    line.add({ path: `code ${n}`, askedBy: 'a network', receivers: 1 });
    expect(line.take(2)).toMatchObject([{ askedBy: 'ann' }, { askedBy: 'a network' }]);
  }
  expect(line.take(100_000)).toHaveLength(600);
  expect(line.take(1)).toEqual([]);
});
