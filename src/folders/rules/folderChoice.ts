import type { GoalRecord } from '../records';

/** What a picker offers: each folder once, the one used last on top. */
export function foldersToChoose(goals: readonly GoalRecord[], query = ''): GoalRecord[] {
  const seen = new Set<string>();
  const words = query.toLowerCase();
  return goals
    .filter(({ id }) => !seen.has(id) && seen.add(id))
    .filter(({ title }) => (title ?? '').toLowerCase().includes(words))
    .sort((a, b) => (b.lastUpdated ?? 0) - (a.lastUpdated ?? 0));
}
