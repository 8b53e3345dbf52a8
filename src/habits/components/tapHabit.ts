import type { Day } from '@/agenda/records';
import { AnalyticsModel } from '@/data/models/AnalyticsModel';
import { dayText, localDay } from '@/dates/rules/days';
import { showGlobalConfirm } from '@/kit/models/showGlobalConfirm';
import { store } from '@/store/store';
import { Ntrans } from '@/translations/Ntrans';
import { habitDesk } from '../models/habitDesk';
import { RoutineModel } from '../models/RoutineModel';
import type { RoutineRecord } from '../records';
import { checkinOf } from '../rules/checkins';

/** Counts one more, unless the day is frozen or the habit wants time. */
export function tapHabit(habit: RoutineRecord, day: Day): void {
  AnalyticsModel.logEvent('TAPPED_ROUTINE_CHECKIN_CIRCLE');
  if (checkinOf(store.get().routineCheckins, habit.id, day)?.isFrozen) {
    showGlobalConfirm({
      message: Ntrans.getT(Ntrans.getAll().this_day_is_Frozen),
      onOk: () => habitDesk.open({ show: 'count', habit, day }),
    });
    return;
  }
  const isToday = day === dayText(localDay(Date.now()));
  if (habit.isTimelyRoutine && isToday) habitDesk.open({ show: 'timer', habit, day });
  else void RoutineModel.checkIn({ habit, day });
}
