import moment from 'moment';
import { memo } from 'react';
import { monthInWords } from '@/dates/models/inWords';
import { dayNumber } from '@/dates/rules/days';
import { inWeekOrder, weeksOf } from '@/dates/rules/weeksOf';
import { MonthDay } from '@/kit/components/DayCell';
import { DayGrid, type DayGridProps } from '@/kit/components/DayGrid';
import type { DayMark } from '@/kit/rules/dayMarks';
import { useSettings } from '@/store/settings';
import type { LookAheadDay } from '../../records';

interface MonthGridProps {
  days: readonly LookAheadDay[];
  /** "YYYY-MM-DD" */
  chosen: string;
  today: string;
  onChoose: (date: string) => void;
  /** Keep it the same. */
  onTurn: DayGridProps['onTurn'];
}

const marksOf = ({ hasEvent, hasRoutine, hasTask }: LookAheadDay): DayMark[] => [
  ...(hasEvent ? (['events'] as const) : []),
  ...(hasRoutine ? (['habits'] as const) : []),
  ...(hasTask ? (['tasks'] as const) : []),
];

/** A month at a glance. */
export const MonthGrid = memo(function MonthGrid({ days, chosen, today, onChoose, onTurn }: MonthGridProps) {
  const { firstDayOfWeek } = useSettings();
  const first = moment(days[0]?.timestamp ?? 0);
  const cells = days.map((day) => (
    <MonthDay
      key={day.date}
      day={dayNumber(day.dateFormattedNorimStyle) ?? 0}
      isChosen={day.date === chosen}
      isToday={day.date === today}
      marks={marksOf(day)}
      onPress={() => onChoose(day.date)}
    />
  ));
  return (
    <DayGrid
      name={monthInWords(first)}
      weekdays={inWeekOrder(moment.weekdaysShort(), firstDayOfWeek)}
      weeks={weeksOf(cells, first.toDate(), firstDayOfWeek)}
      onTurn={onTurn}
    />
  );
});
