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
  /** What it brings back is no change of theirs that it would have to take back. */
  let isCorrecting = false;
  documents.onCommit((changes, writer) => {
    if (!writer || isCorrecting) return;
    const together: Together = { writer, changes, ...evidenceIn(documents) };
    const writes = changes.flatMap((change) => correctionOf(change, together) ?? []);
    if (!writes.length) return;
    isCorrecting = true;
    try {
      documents.commit(writes, { writer });
    } finally {
      isCorrecting = false;
    }
  });
}
