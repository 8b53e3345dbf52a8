import type { Find, Look } from '../access/caller';
import type { Backend } from '../Backend';
import type { Change } from '../store/documents';
import { evidenceIn } from '../store/evidence';
import type { Write } from '../store/writes';

interface Together {
  writer: string;
  /** All that the same commit changes. */
  changes: readonly Change[];
  look: Look;
  find: Find;
}

/** Stored together with what a person writes, and in their name: it counts, and is told, like one of theirs. */
export function correctWrites(
  { documents }: Pick<Backend, 'documents'>,
  correctionOf: (change: Change, together: Together) => Write | null,
): void {
  documents.onCommit((changes, writer) => {
    if (!writer) return;
    const together: Together = { writer, changes, ...evidenceIn(documents) };
    const writes = changes.flatMap((change) => correctionOf(change, together) ?? []);
    if (writes.length) documents.commit(writes, { writer });
  });
}
