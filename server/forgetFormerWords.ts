import type { Backend } from './Backend';
import { nextTurn } from './store/slices';

const MARK = 'backend_state/former_words';

/**
 * In earlier versions a task's history also told what had been written in the folder from which it comes. Only who is in
 * that may know. People are at work meanwhile.
 */
export async function forgetFormerWords({ data, tree }: Pick<Backend, 'data' | 'tree'>): Promise<void> {
  if (await data.read(MARK)) return;
  for (const history of ['task_history', 'board_history'])
    for (const places of tree.placesOf('goalId', history)) {
      // "…/{entry}/array/{change}/changedProp"
      const found = places.filter((place) => /\/array\/[^/]+\/changedProp$/.test(place));
      await Promise.all(found.map((place) => tree.clear(place.split('/').slice(0, -2).join('/'))));
      await nextTurn();
    }
  await data.change(async (change) => change.set(MARK, { isDone: true }));
}
