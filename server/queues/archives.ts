import { isOwner, isStrangerIn } from '../access/people';
import type { Backend } from '../Backend';
import { neighbourhoodOf } from '../networks';
import { tooManyOfThese } from '../store/DocumentError';

/** Letters of a usual task, with all that it holds. */
const USUAL = 10_000;

/**
 * All that a team has ever done comes into a folder's archive, so it has no bounds, and nobody can clear it. A guest buried there
 * within minutes what all others had archived, under so much that no page could show any of it.
 */
export function boundArchives({
  database,
  documents,
  limits,
}: Pick<Backend, 'database' | 'documents' | 'limits'>): void {
  documents.onCommit((changes, writer) => {
    for (const { path, before, after } of changes) {
      if (!writer || !after || !path.startsWith('archived_tasks/')) continue;
      const folderId = String(after.plain.goalId);
      if (isOwner(documents.look, folderId, writer)) continue;
      const isStranger = isStrangerIn(documents.look, folderId, writer);
      const mayArchive = () =>
        limits.take('archived', writer) &&
        (!isStranger || limits.take('archivedNearby', neighbourhoodOf(database.network)));
      const growth = (after.text.length - (before?.text.length ?? 0)) / USUAL;
      const size = before ? growth : Math.max(growth, 1);
      // Of many small steps together each counts for its part.
      for (let counted = Math.random(); counted < size; counted++) if (!mayArchive()) throw tooManyOfThese();
    }
  });
}
