import type { Backend } from '../Backend';
import { toFields } from '../store/values';
import { mergeOf, type Transform, type Write } from '../store/writes';

const habitPath = /^(goals\/[^/]+)\/routine\/[^/]+$/;

/**
 * Whoever made a habit doesn't see who else counts their days, and would take them from all by deleting it. For these it
 * stays, and only leaves the lists of who has deleted it.
 */
export function keepFollowedHabits({ documents }: Pick<Backend, 'documents'>): void {
  documents.onCommit((changes, writer) => {
    if (!writer) return;
    /** Apps count a habit out by the same commit. */
    const countIn = (folder: string): Write[] => {
      const change = changes.find(({ path }) => path === folder);
      const [before, after] = [change?.before, change?.after].map((state) => Number(state?.plain.totalRoutines));
      if (!(Number(after) < Number(before))) return [];
      const raise: Transform = { field: ['totalRoutines'], change: 'increment', value: { integerValue: '1' } };
      return [{ ...mergeOf(folder, {}), transforms: [raise] }];
    };
    const writes = changes.flatMap(({ path, before, after }): Write[] => {
      const [habit, folder = ''] = habitPath.exec(path) ?? [];
      const isDeleted = habit && before && !after;
      if (!isDeleted || !documents.pathsBelow(`${path}/users`, 1, `${path}/users/${writer}`).length) return [];
      return [{ kind: 'set', path, fields: { ...before.fields, ...toFields({ [writer]: true }) } }, ...countIn(folder)];
    });
    if (writes.length) documents.commit(writes, { writer });
  });
}
