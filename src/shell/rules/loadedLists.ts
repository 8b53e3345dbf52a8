import type { CalendarEventItem } from '@/agenda/records';
import type { StoredLists } from '@/data/records';
import { LIST_NAMES } from '@/data/records';
import type { GoalRecord } from '@/folders/records';
import type { RoutineRecord } from '@/habits/records';
import type { UserLists } from '@/store/records';

export function firstOfEachId<T extends { id: string }>(items: readonly T[]): T[] {
  const known = new Set<string>();
  return items.filter(({ id }) => !known.has(id) && known.add(id));
}

interface Loaded extends Partial<Omit<StoredLists, 'goals' | 'routines'>> {
  todaysProgress?: { allMyGoals?: (GoalRecord & { details?: GoalRecord })[]; allMyRoutines?: RoutineRecord[] };
}

/** The lists in a reply; null when one is missing, because then none can be trusted. */
export function listsOfReply(reply: Loaded | null, events: CalendarEventItem[]): UserLists | null {
  const { allMyGoals, allMyRoutines } = reply?.todaysProgress ?? {};
  const goals = allMyGoals?.map((goal) => (goal.details ? { ...goal.details, id: goal.id } : goal));
  // Backends of earlier versions don't tell reminders.
  const loaded: Partial<StoredLists> = { reminders: [], ...reply, goals, routines: allMyRoutines };
  if (!LIST_NAMES.every((name) => Array.isArray(loaded[name]))) return null;
  const lists = LIST_NAMES.map((name) => [name, firstOfEachId<{ id: string }>(loaded[name] ?? [])]);
  return { ...(Object.fromEntries(lists) as StoredLists), events };
}
