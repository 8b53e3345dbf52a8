import { chunkArrayIntoSmallerChunks } from './rules/lists';

const AT_ONCE = 100;

/** False: not all could be saved. The page answers in between, as others may have made thousands of them. */
export async function saveEach<Item>(items: readonly Item[], save: (item: Item) => Promise<unknown>): Promise<boolean> {
  const answers: unknown[] = [];
  for (const some of chunkArrayIntoSmallerChunks(items, AT_ONCE)) answers.push(...(await Promise.all(some.map(save))));
  return answers.every(Boolean);
}
