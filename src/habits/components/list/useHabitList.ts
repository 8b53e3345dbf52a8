import { useMemo, useState } from 'react';
import { filterByWords } from '@/data/rules/search';
import { useGlobal } from '@/store/GlobalContext';
import type { RoutineRecord } from '../../records';
import { arrangeRoutinesBasedOnRank } from '../../rules/routinesOfDay';

export type HabitFilter = 'ALL' | 'CATEGORY' | 'ALL_DAY';

const NONE: never[] = [];

/** In the person's own order; habits that haven't changed stay the same objects. */
export function useArranged(habits: readonly RoutineRecord[]): RoutineRecord[] {
  const rankings = useGlobal(({ currentUser }) => currentUser.routineRankings ?? NONE);
  return useMemo(() => {
    const known = new Map(habits.map((habit) => [habit.id, habit]));
    return arrangeRoutinesBasedOnRank(habits, rankings).flatMap(({ id }) => known.get(id) ?? []);
  }, [habits, rankings]);
}

/** All habits of the person, as chips or words narrow them: never both. */
export function useHabitList() {
  const arranged = useArranged(useGlobal(({ routines }) => routines));
  const [filter, setFilter] = useState<HabitFilter>('ALL');
  const [categoryId, setCategoryId] = useState<string | null>(null);
  const [query, setQuery] = useState('');
  const shown = useMemo(() => {
    if (query.trim()) return filterByWords(arranged, query, ({ title }) => title);
    if (filter === 'ALL_DAY') return arranged.filter(({ selectedTime }) => !selectedTime);
    return arranged.filter((habit) => filter !== 'CATEGORY' || !categoryId || habit.categoryId === categoryId);
  }, [arranged, filter, categoryId, query]);
  return {
    arranged,
    shown,
    filter,
    choose(next: HabitFilter) {
      setFilter(next);
      setCategoryId(null);
      setQuery('');
    },
    chooseCategory(id: string | null) {
      setCategoryId(id);
      setQuery('');
    },
    query,
    setQuery,
  };
}
