import { expect, test } from 'vitest';
import { HeldResult } from './HeldResult';
import { StoredDocument } from './StoredDocument';
import { nextTurn } from './slices';

const documentOf = (letters: number) => [new StoredDocument('posts/1', 'x'.repeat(letters), 1, 1, null)];

test('of many large results a few are held at once, and small ones wait for none of them', async () => {
  let [held, most, answered] = [0, 0, 0];
  const answer = async (letters: number, fails = false) => {
    const result = new HeldResult();
    try {
      await result.find(function* () {
        yield;
        return documentOf(letters);
      });
      held += 1;
      most = Math.max(most, held);
      // It is sent.
      for (let turn = 0; turn < 3; turn++) await nextTurn();
      held -= 1;
      answered += 1;
      if (fails) throw new Error('The connection broke');
    } finally {
      result.letGo();
    }
  };
  const large = Array.from({ length: 50 }, (_, n) => answer(1_000_000, n % 5 === 0));
  const small = new HeldResult();
  // biome-ignore lint/correctness/useYield: so small that nobody has to come in between
  await small.find(function* () {
    return documentOf(10);
  });
  expect(answered).toBe(0);
  await Promise.allSettled(large);
  expect([answered, most]).toEqual([50, 3]);
});
