import moment from 'moment';
import { dayInZone, localDay } from '@/dates/rules/days';
import { readDate, readMoment } from '@/dates/rules/readMoment';
import { truncateString } from '@/kit/rules/truncateString';
import { CALENDAR_EVENT_FREQUENCY, type EventDraftItem, WEEK_DAYS } from '../records';

const DAY = 24 * 60;
/** As many letters as people may write in one field. It stands on every day of the event, as all of these do. */
const LONGEST = 3000;
const LONGEST_NOTES = 10_000;
const MOST_GUESTS = 300;
const LONGEST_NAME = 100;

/** Reads the request of another person, who may have written anything. Null for what makes no event. */
export function draftOfRequest(text: unknown): EventDraftItem | null {
  const request = parsed(text);
  const { title, eventDate } = request;
  if (typeof title !== 'string' || !title.trim()) return null;
  if (typeof eventDate !== 'string' || Number.isNaN(readMoment(eventDate))) return null;
  const frequency = request.selectedFrequency as { value?: unknown } | null;
  const ahead = daysAhead(request);
  const chosen = listIn(request.chosenDays).map((each) => each.title);
  return {
    title: truncateString(title, LONGEST),
    eventDate,
    duration: numberIn(request.duration, 1, 365 * DAY) ?? 1,
    location: textIn(request.location, LONGEST),
    notes: textIn(request.notes, LONGEST_NOTES),
    organizer: textIn(request.organizer, LONGEST_NAME),
    attendees: listIn(request.attendees)
      .slice(0, MOST_GUESTS)
      .map(({ name, email, id }) => ({
        name: textIn(name, LONGEST_NAME),
        email: textIn(email, LONGEST_NAME),
        id: textIn(id, LONGEST_NAME),
      })),
    allDay: request.allDay === true,
    isAlertMe: request.isAlertMe === true,
    totalMinutesToAlertBefore: numberIn(request.totalMinutesToAlertBefore, 0, 365 * DAY),
    isRecurrent: request.isRecurrent === true,
    selectedFrequency: CALENDAR_EVENT_FREQUENCY.find(({ value }) => value === frequency?.value),
    interval: numberIn(request.interval, 1, 100) ?? 1,
    chosenDays: WEEK_DAYS.filter((_, day) => chosen.includes(WEEK_DAYS[(day - ahead + 7) % 7]?.title)),
    requiredDaysOfMonth: numbersIn(request.requiredDaysOfMonth).filter((day) => day >= 1 && day <= 31),
    ...(ahead !== 0 && frequency?.value === 'monthly' && { timeZone: String(request.timezone) }),
    eventBgColor: colorsIn(request.eventBgColor),
  };
}

/** Monday evening in one country may be Tuesday morning here. Months have no such rule: they aren't equally long. */
function daysAhead({ eventDate, allDay, timezone }: Fields): number {
  if (allDay || typeof timezone !== 'string') return 0;
  const start = readMoment(String(eventDate));
  try {
    return localDay(start) - dayInZone(timezone)(start);
  } catch {
    // There is no such zone.
    return 0;
  }
}

/** A moment, but a whole day is the same date everywhere, whatever the hour is there. */
export function startOfDraft({ eventDate, allDay }: EventDraftItem): string {
  const start = readDate(eventDate?.valueOf() ?? Number.NaN);
  return allDay ? moment(start).format('YYYY-MM-DDT00:00:00') : start.toISOString();
}

/** What the people invited get. Each of them makes an event of their own. */
export const requestOfDraft = (draft: EventDraftItem, timezone: string): string =>
  JSON.stringify({ ...draft, eventDate: startOfDraft(draft), timezone });

type Fields = Record<string, unknown>;

function parsed(text: unknown): Fields {
  try {
    const value = JSON.parse(String(text));
    return value && typeof value === 'object' ? value : {};
  } catch {
    return {};
  }
}

const textIn = (value: unknown, longest: number): string =>
  typeof value === 'string' ? truncateString(value, longest) : '';

const numberIn = (value: unknown, lowest: number, highest: number): number | null =>
  typeof value === 'number' && value >= lowest && value <= highest ? value : null;

const listIn = (value: unknown): Fields[] =>
  Array.isArray(value) ? value.filter((each) => each && typeof each === 'object') : [];

const numbersIn = (value: unknown): number[] =>
  Array.isArray(value) ? [...new Set(value)].filter((each) => Number.isInteger(each)) : [];

function colorsIn(value: unknown): string[] | undefined {
  const isColor = (each: unknown): each is string => typeof each === 'string' && /^#[\da-f]{3,8}$/i.test(each);
  const colors = Array.isArray(value) ? value.filter(isColor) : [];
  return colors.length ? colors : undefined;
}
