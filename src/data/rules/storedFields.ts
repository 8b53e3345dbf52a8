import { type EditedKind, KINDS, type Kind } from '../records';

/** What a folder is to whoever reads it. */
export const OF_READER = ['myGoalData', 'timelineId', 'isShut', 'timelineData'] as const;

/** Joined on reading or belonging to the screen; the id is the document's own. */
const ON_SCREEN_ONLY = new Set<string>([
  'id',
  'user',
  'goal',
  'timestamp',
  'lastFetchedAt',
  'todaysData',
  ...OF_READER,
]);

/** Of a tick on its way: the day for which it counts. */
const OF_TICK = 'dateRestrictedTo';

/** Of habits. */
const TODAYS = new Set(['total', 'isFrozen']);

export const isStored = (kind: Kind, field: string): boolean =>
  !ON_SCREEN_ONLY.has(field) &&
  !(kind !== 'goal' && field === 'rank') &&
  !(kind === 'task' && field === OF_TICK) &&
  !(kind === 'routine' && TODAYS.has(field));

/** A record as it is stored. */
export const storedFields = (kind: Kind, record: object): Record<string, unknown> =>
  Object.fromEntries(Object.entries(record).filter(([field, value]) => value !== undefined && isStored(kind, field)));

/** Where a task lies once somebody has archived it, whatever its folder. */
export const archivePathOf = (id: unknown): string => `archived_tasks/${id}`;

/** Where a record lies. */
export function pathOf(kind: EditedKind, { id, goalId }: { id: string; goalId?: string }): string {
  if (kind === 'person') return `users/${id}`;
  if (kind === 'member') return `goals/${goalId}/users/${id}`;
  const row = KINDS[kind];
  return 'collection' in row ? `goals/${goalId}/${row.collection}/${id}` : `goals/${id}`;
}
