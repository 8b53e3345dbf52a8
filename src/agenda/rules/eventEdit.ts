import { type DayNumber, dayText, localDay, localMinutes, localMoment } from '@/dates/rules/days';
import { readDate } from '@/dates/rules/readMoment';
import type { CalendarEventItem, EventDraftItem, EventRecord } from '../records';
import { eventDays } from './eventDays';

/** What somebody has made of an event. */
export interface EventEdit {
  event: CalendarEventItem;
  /** As they saw it before: only what differs from it is theirs. */
  opened: EventDraftItem;
  draft: EventDraftItem;
}

type Field = keyof EventDraftItem;

const TIME: readonly Field[] = ['eventDate', 'duration', 'allDay'];
const RHYTHM: readonly Field[] = ['selectedFrequency', 'interval', 'chosenDays', 'requiredDaysOfMonth'];
const YEARS_AHEAD = 5 * 366;

export const isChanged = ({ opened, draft }: Omit<EventEdit, 'event'>, ...fields: readonly Field[]): boolean =>
  fields.some((field) => JSON.stringify(opened[field]) !== JSON.stringify(draft[field]));

export const isTimeChanged = (edit: Omit<EventEdit, 'event'>): boolean => isChanged(edit, ...TIME);

const isRhythmChanged = (edit: Omit<EventEdit, 'event'>): boolean =>
  isChanged(edit, 'isRecurrent') || (!!edit.draft.isRecurrent && isChanged(edit, ...RHYTHM));

/** A phone's calendar tells too little of a series of another app to write it anew. */
export const isTooMuch = (edit: Omit<EventEdit, 'event'>): boolean =>
  isRhythmChanged(edit) || (!!edit.opened.isRecurrent && isTimeChanged(edit));

export const isoDay = (day: DayNumber): string => dayText(day).replace(/(.+)-(\d+)$/, '$2-$1');

const daysOf = (draft: EventDraftItem, start: DayNumber, first: DayNumber): DayNumber[] =>
  eventDays(
    {
      startDate: isoDay(start),
      isRecurrent: draft.isRecurrent,
      frequency: draft.selectedFrequency?.value,
      interval: draft.interval,
      chosenDays: draft.chosenDays,
      requiredDays: draft.requiredDaysOfMonth,
    },
    first,
    first + YEARS_AHEAD,
  );

/** What a series becomes from a day on. It stays in step with what was before, unless its rhythm is another one. */
export function draftFrom(edit: Omit<EventEdit, 'event'>, from: DayNumber): EventDraftItem {
  const { opened, draft } = edit;
  const picked = readDate(draft.eventDate?.valueOf() ?? Number.NaN).getTime();
  const start = localDay(picked);
  const first = Math.max(start, from);
  const isInStep = !isRhythmChanged(edit) || draft.selectedFrequency?.value === 'yearly';
  const [day = first] = draft.isRecurrent
    ? daysOf(draft, isInStep ? start : first, first)
    : start < from
      ? daysOf(opened, start, from)
      : [start];
  return { ...draft, eventDate: new Date(localMoment(day, localMinutes(picked))) };
}

/** The days that somebody has taken out of a series. None where its rhythm was changed elsewhere: nobody knows then. */
export function removedDays(
  record: Partial<EventRecord>,
  told: readonly DayNumber[],
  [first, last]: [DayNumber, DayNumber],
): DayNumber[] {
  const left = new Set(told);
  const expected = eventDays(record, first, last);
  return left.size && [...left].every((day) => expected.includes(day)) ? expected.filter((day) => !left.has(day)) : [];
}

/**
 * Whether a series is no more than its frequency and interval say. Android's calendar tells and takes nothing else of
 * one: whoever changes another app's, makes "on weekdays" every day.
 */
export function isToldWhole(
  series: Partial<EventRecord>,
  told: readonly DayNumber[],
  [first, last]: [DayNumber, DayNumber],
): boolean {
  const expected = eventDays(series, first, last);
  // Of any other series a day that is missing was taken out.
  const isWhole = series.frequency !== 'daily' || told.length === expected.length;
  return isWhole && told.every((day) => expected.includes(day));
}

/** The last day of a series that is another event from then on. */
export const lastDateBefore = (day: DayNumber): string => isoDay(day - 1);
