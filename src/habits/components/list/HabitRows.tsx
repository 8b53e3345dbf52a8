import { type ReactElement, type ReactNode, useCallback, useMemo } from 'react';
import { ReadingList } from '@/kit/components/readingList/ReadingList';
import type { RoutineRecord } from '../../records';
import { HabitCell } from '../HabitCell';

interface HabitRowsProps {
  habits: readonly RoutineRecord[];
  canAdd?: boolean;
  isLoading?: boolean;
  header?: ReactNode;
  empty?: string | ReactElement;
  footer?: ReactElement | null;
  onRefresh?: () => Promise<unknown>;
  roomBelow?: number;
}

const idOf = ({ id }: RoutineRecord) => id;

/** Habits one below the other, with today's count. */
export function HabitRows({ habits, canAdd, ...list }: HabitRowsProps) {
  const sections = useMemo(() => [{ rows: habits }], [habits]);
  const renderRow = useCallback((habit: RoutineRecord) => <HabitCell habit={habit} canAdd={canAdd} />, [canAdd]);
  return <ReadingList {...list} sections={sections} keyOf={idOf} renderRow={renderRow} />;
}
