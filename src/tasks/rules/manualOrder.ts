import type { Milliseconds } from '@/agenda/records';
import { differences } from '@/data/rules/differences';
import { valuesIn } from '@/data/rules/lists';
import { byId, mergeLists } from '@/data/rules/mergeLists';
import type { TaskRankingRecord } from '../records';

type Order = readonly TaskRankingRecord[];

export const isOrderPath = (path: string): boolean => /^\/?(task|note)_rankings\//.test(path);

/**
 * As it is stored: whoever had the address before may have left anything there. To sort by texts, each would be read as a number
 * again and again, which takes seconds for long ones.
 */
export const orderIn = (stored: unknown): TaskRankingRecord[] =>
  (valuesIn(stored) as TaskRankingRecord[])
    .filter((each) => typeof each?.id === 'string' && typeof each.rank === 'number')
    .sort((a, b) => a.rank - b.rank);

interface Arranged {
  /** Ids as they stood there, and as they stand now. */
  before: readonly string[];
  ids: readonly string[];
  known: Order;
  now: Milliseconds;
}

export function arranged({ before, ids, known, now }: Arranged): TaskRankingRecord[] {
  const moved = new Set(differences(before, ids).flatMap(({ from, to }) => ids.slice(from, to)));
  const times = new Map(known.map(({ id, movedAt }) => [id, movedAt]));
  return ids.map((id, rank) => placed({ id, movedAt: moved.has(id) ? now : times.get(id) }, rank));
}

/**
 * Of thousands the backend stores no more than two values each, so it isn't said of all that they were never moved. The first one says it
 * in any case, or the order would pass for one of an early app.
 */
const placed = ({ id, movedAt = 0 }: Omit<TaskRankingRecord, 'rank'>, rank: number): TaskRankingRecord => ({
  id,
  rank,
  ...((movedAt || !rank) && { movedAt }),
});

/** Two devices may have put things in order without knowing of each other: each thing is where it was put last. */
export function mergeOrders(mine: Order, theirs: Order): Order {
  // Early apps don't say what was moved.
  if (mine.every(({ movedAt }) => movedAt === undefined)) return mine;
  const own = byId(mine);
  const latest = mine.reduce((last, { movedAt = 0 }) => Math.max(last, movedAt), 0);
  const standing = theirs.filter(({ id, movedAt = 0 }) => {
    const known = own.get(id);
    // What mine lacks is done by now, or has come since.
    return known ? movedAt >= (known.movedAt ?? 0) : movedAt > latest;
  });
  return mergeLists({ base: [], mine, theirs: standing }).map(placed);
}
