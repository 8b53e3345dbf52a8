import type { CalendarEventItem } from '@/agenda/records';
import type { GoalRecord } from '@/folders/records';
import type { RoutineRecord } from '@/habits/records';
import type { UserLists } from '@/store/records';
import type { NoteRecord, TaskRecord } from '@/tasks/records';

export function firstOfEachId<T extends { id: string }>(items: readonly T[]): T[] {
  const known = new Set<string>();
  return items.filter(({ id }) => !known.has(id) && known.add(id));
}

interface Loaded {
  todaysProgress?: { allMyGoals?: (GoalRecord & { details?: GoalRecord })[]; allMyRoutines?: RoutineRecord[] };
  tasks?: TaskRecord[];
  notes?: NoteRecord[];
}

/** The lists in a reply; null when one is missing, because then none can be trusted. */
export function listsOfReply(reply: Loaded | null, events: CalendarEventItem[]): UserLists | null {
  const { allMyGoals: goals, allMyRoutines: routines } = reply?.todaysProgress ?? {};
  const { tasks, notes } = reply ?? {};
  if (!Array.isArray(goals) || !Array.isArray(routines) || !Array.isArray(tasks) || !Array.isArray(notes)) return null;
  return {
    goals: firstOfEachId(goals.map((goal) => (goal.details ? { ...goal.details, id: goal.id } : goal))),
    routines: firstOfEachId(routines),
    tasks: firstOfEachId(tasks),
    notes: firstOfEachId(notes),
    events,
  };
}
