import { CALENDAR_EVENT_FREQUENCY, type EventDraftItem, WEEK_DAYS } from '../records';

/** The first date after today that `isIt` names, or today itself. */
function nextDate(now: Date, isIt: (date: Date) => boolean): Date {
  const date = new Date(now);
  while (!isIt(date)) date.setDate(date.getDate() + 1);
  return date;
}

/** A repeating event begins on the first of its days, counted from today, at the time that was picked. */
export function withSeriesStart(draft: EventDraftItem, { now, isAndroid }: { now: Date; isAndroid: boolean }) {
  if (!draft.isRecurrent) return draft;
  const picked = new Date(draft.eventDate?.valueOf() ?? now);
  const wanted = draft.selectedFrequency?.value ?? 'daily';
  // There every day of the week says the same, and keeps the picked date.
  const frequency = isAndroid && wanted === 'daily' ? 'weekly' : wanted;
  const isChosen = wanted !== 'daily' && !!draft.chosenDays?.length;
  const chosenDays = isChosen ? (draft.chosenDays ?? []) : [...WEEK_DAYS];
  const first = firstDate();
  first?.setHours(picked.getHours(), picked.getMinutes(), 0, 0);
  return {
    ...draft,
    chosenDays,
    selectedFrequency: CALENDAR_EVENT_FREQUENCY.find(({ value }) => value === frequency),
    eventDate: first ?? picked,
  };

  /** None: it stays where it is. */
  function firstDate(): Date | null {
    if (frequency === 'daily') return new Date(now);
    if (frequency === 'weekly') {
      const days = chosenDays.map(({ value }) => value);
      return days.includes(now.getDay() + 1) ? null : nextDate(now, (date) => days.includes(date.getDay() + 1));
    }
    if (frequency === 'monthly') {
      const days = (draft.requiredDaysOfMonth ?? []).filter((day) => day >= 1 && day <= 31);
      if (!days.length) return new Date(now);
      return days.includes(now.getDate()) ? null : nextDate(now, (date) => days.includes(date.getDate()));
    }
    return null;
  }
}
