import { readDate } from '@/dates/rules/readMoment';
import { CALENDAR_EVENT_FREQUENCY, type EventDraftItem, WEEK_DAYS } from '../records';

/** The first date from the given one on that `isIt` names. */
function nextDate(from: Date, isIt: (date: Date) => boolean): Date {
  const date = new Date(from);
  while (!isIt(date)) date.setDate(date.getDate() + 1);
  return date;
}

/** A repeating event begins on the first of its days from the picked one on, at the time that was picked. */
export function withSeriesStart(draft: EventDraftItem, isAndroid: boolean): EventDraftItem {
  if (!draft.isRecurrent) return draft;
  const picked = readDate(draft.eventDate?.valueOf() ?? Date.now());
  const wanted = draft.selectedFrequency?.value ?? 'daily';
  // There every day of the week says the same.
  const frequency = isAndroid && wanted === 'daily' ? 'weekly' : wanted;
  const isChosen = wanted !== 'daily' && !!draft.chosenDays?.length;
  const chosenDays = isChosen ? (draft.chosenDays ?? []) : [...WEEK_DAYS];
  return {
    ...draft,
    chosenDays,
    selectedFrequency: CALENDAR_EVENT_FREQUENCY.find(({ value }) => value === frequency),
    eventDate: firstDate(),
  };

  function firstDate(): Date {
    if (frequency === 'weekly') {
      const days = chosenDays.map(({ value }) => value);
      return nextDate(picked, (date) => days.includes(date.getDay() + 1));
    }
    const days = (draft.requiredDaysOfMonth ?? []).filter((day) => day >= 1 && day <= 31);
    if (frequency === 'monthly' && days.length) return nextDate(picked, (date) => days.includes(date.getDate()));
    return picked;
  }
}
