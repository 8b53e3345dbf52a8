import { store } from '@/store/store';
import { chunkArrayIntoSmallerChunks } from './rules/lists';
import { underWay } from './underWay';

const AT_ONCE = 100;

/** False: not all could be saved. The page answers in between, as others may have made thousands of them. */
export function saveEach<Item>(items: readonly Item[], save: (item: Item) => Promise<unknown>): Promise<boolean> {
  const { userId } = store;
  const saveAll = async () => {
    const answers: unknown[] = [];
    for (const some of chunkArrayIntoSmallerChunks(items, AT_ONCE)) {
      // Or whoever signs in next would read what was refused of the rest.
      if (store.userId !== userId) return false;
      answers.push(...(await Promise.all(some.map(save))));
    }
    return answers.every(Boolean);
  };
  // Who signs out waits for all of them, and not only for those that have begun.
  return underWay(saveAll());
}
