import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { dayLooks } from '@/agenda/rules/dayLook';
import { dayNumber, dayText } from '@/dates/rules/days';
import { report } from '@/report';
import { useGlobal } from '@/store/GlobalContext';
import { useToday } from '@/store/useToday';
import { RoutineModel } from '../../models/RoutineModel';
import type { CheckinRecord, RoutineRecord } from '../../records';
import { checkinKey } from '../../rules/checkins';

/** How each day of the shown month stands. What was counted on this device shows at once. */
export function useHabitMonth(habit: RoutineRecord) {
  const today = useToday();
  const [month, year] = [Number(today.slice(0, 2)), Number(today.slice(6))];
  const [checkins, setCheckins] = useState<Record<string, CheckinRecord>>({});
  const known = useGlobal(({ routineCheckins }) => routineCheckins);
  const latest = useRef(0);

  const load = useCallback(
    async (wantedMonth: number, wantedYear: number) => {
      const mine = ++latest.current;
      try {
        const days = await RoutineModel.getMonthCheckins(habit, wantedMonth, wantedYear);
        const byDay = Object.fromEntries(days.map((day) => [day.formatedDate, day]));
        // Of two months, the one that was opened last.
        if (mine === latest.current) setCheckins(byDay);
      } catch (error) {
        report(error, "reading a habit's month");
      }
    },
    [habit],
  );
  useEffect(() => void load(month, year), [load, month, year]);

  return useMemo(() => {
    const look = dayLooks(habit, dayNumber(today) ?? Number.NaN);
    const recordOf = (day: number): CheckinRecord | undefined => {
      const [here, stored] = [known[checkinKey(habit.id, dayText(day))], checkins[dayText(day)]];
      return here && stored && Number(stored.lastUpdated) > Number(here.lastUpdated) ? stored : (here ?? stored);
    };
    return { today: dayNumber(today), recordOf, lookOf: (day: number) => look(day, recordOf(day)), load };
  }, [habit, today, checkins, known, load]);
}
