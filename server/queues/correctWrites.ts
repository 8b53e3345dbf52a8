import type { Backend } from '../Backend';
import type { Change } from '../store/documents';
import type { Write } from '../store/writes';

interface Together {
  writer: string;
  /** All that the same commit changes. */
  changes: readonly Change[];
}

/** Stored together with what a person writes, and in their name: it counts, and is told, like one of theirs. */
export function correctWrites(
  { documents }: Pick<Backend, 'documents'>,
  correctionOf: (change: Change, together: Together) => Write | null,
): void {
  documents.onCommit((changes, writer) => {
    if (!writer) return;
    const writes = changes.flatMap((change) => correctionOf(change, { writer, changes }) ?? []);
    if (writes.length) documents.commit(writes, { writer });
  });
}
