import { groupsOf } from '@/data/rules/lists';
import { FOLDER_FULL } from '@/data/rules/refusals';
import { DocumentError } from './DocumentError';
import type { Database } from './database';
import type { Change, Documents } from './documents';
import { Recent } from './Recent';
import type { StoredDocument } from './StoredDocument';

/** Pages of a folder read these as a whole. Talks are read bit by bit, and a person's changes take each other's place. */
const READ_WHOLE = /^goals\/[^/]+\/(?!messages\/|changes\/)[^/]+(?=\/[^/]+$)/;

/** Bytes of one collection. Ten thousand tasks have half of it, and any page still shows it. */
const MOST = 50_000_000;
/**
 * Where there is no room for anything new, what stands there is still ticked off, moved and worded anew: each time by no
 * more than this,
 */
const SMALL = 1000;
/** and by so much together. It is enough for a hundred thousand times. */
const MOST_OF_EDITS = 10_000_000;
/** So many times what is still free there may be one member's: some bring all that a team has. */
const MOST_OF_REST = 2;
/** What each document costs beside its text: pages draw short ones as well. */
const OF_EACH = 500;
/** So much may come to one before somebody looks what is there. */
const UNCOUNTED = 1_000_000;
/** Collections in which somebody has lately written. */
const MOST_KNOWN = 10_000;

interface Filled {
  added: number;
  /** Since it has been full. */
  edits: number;
  /** By who wrote it last. */
  shares: Map<string | null, number> | null;
}

/**
 * Whoever was let into a folder could fill it until nobody can open it any more. So what a member may have there depends
 * on what is still free: one who takes all they can leaves a third, and ten leave room for an eleventh. Its owner may
 * write as much as they like.
 */
export function boundShares(database: Pick<Database, 'sql' | 'ifUndone'>, documents: Documents): void {
  const known = new Recent<Filled>(MOST_KNOWN, () => 1);
  const count = database.sql
    .prepare(
      `SELECT writer, sum(octet_length(fields) + ${OF_EACH}) FROM documents WHERE collection = ? GROUP BY writer`,
    )
    .raw();

  documents.onCommit((changes, writer) => {
    for (const [place, some] of groupsOf(changes, ({ path }) => READ_WHOLE.exec(path)?.[0])) {
      const filled = known.get(place) ?? { added: 0, edits: 0, shares: null };
      known.set(place, filled);
      const growth = some.reduce((sum, { before, after }) => sum + sizeOf(after) - sizeOf(before), 0);
      filled.added += Math.max(0, growth);
      if (filled.added < UNCOUNTED) continue;
      if (filled.shares) for (const change of some) note(filled.shares, change);
      // What is committed stands there already.
      filled.shares ??= new Map(count.all(place) as [string | null, number][]);
      const { shares } = filled;
      database.ifUndone(() => {
        for (const { path, before, after } of some) note(shares, { path, before: after, after: before });
      });
      const folder = documents.look(place.slice(0, place.lastIndexOf('/')));
      if (!writer || writer === folder?.userId || growth <= 0) continue;
      const own = shares.get(writer) ?? 0;
      const all = [...shares.values()].reduce((sum, each) => sum + each, 0);
      if (all + own / MOST_OF_REST <= MOST) continue;
      const isEdit = some.every(({ before, after }) => !after || (before && sizeOf(after) - sizeOf(before) <= SMALL));
      if (isEdit) filled.edits += growth;
      if (!isEdit || filled.edits > MOST_OF_EDITS) throw new DocumentError('INVALID_ARGUMENT', FOLDER_FULL);
    }
  });
}

function note(shares: Map<string | null, number>, { before, after }: Change): void {
  const add = (writer: string | null, size: number) => shares.set(writer, (shares.get(writer) ?? 0) + size);
  if (before) add(before.writer, -sizeOf(before));
  if (after) add(after.writer, sizeOf(after));
}

const sizeOf = (document: StoredDocument | null) => (document ? Buffer.byteLength(document.text) + OF_EACH : 0);
