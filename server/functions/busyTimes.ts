import type { CalendarEventItem, EventRecord, Milliseconds } from '@/agenda/records';
import { eventDays } from '@/agenda/rules/eventDays';
import { DAY, type DayNumber, dayInZone, MINUTE, momentInZone, monthAndDay } from '@/dates/rules/days';
import { readMoment } from '@/dates/rules/readMoment';
import { minutesOfTime } from '@/dates/rules/times';
import { isZone } from '@/users/rules/calendarOf';
import type { Plain } from '../access/caller';
import { parsedOrNull } from '../json';
import { calendlyBookings } from '../outside/calendly';
import { googleEvents } from '../outside/google';
import { Refusal } from '../Refusal';
import type { Data } from '../store/Data';
import { letOthersIn } from '../store/slices';
import type { FunctionCall } from './BackendFunction';
import { listIn, numberIn } from './requests';

export interface BusyTime {
  start: Milliseconds;
  end: Milliseconds;
}

/** The day on which the clocks are put back has 25 hours. */
const LONGEST_DAY = 25 * 60 * MINUTE;
/** Of several days: a holiday that began so long ago may go on. */
const LONGEST_DAYS = 31;
const MOST_GOOGLE_EVENTS = 2500;
/** Far more than anybody has. Whoever has a person's link, signed in or not, sets all this off. */
const MOST_OF_MONTH = 2000;

/**
 * When a person's events keep them busy. Those that are marked as all-day keep nobody for one day, but do for several.
 * A shift from 8 to 8 has hours.
 */
export async function busyTimes(
  context: Pick<FunctionCall, 'data' | 'settings' | 'now'>,
  uid: string,
  { start: from, end: to }: BusyTime,
): Promise<BusyTime[]> {
  const { data } = context;
  const [user, integrations] = await Promise.all([
    data.read(`users/${uid}`),
    data.read(`users/${uid}/private/integrations`),
  ]);
  const zone = isZone(user?.timezone) ? user.timezone : 'UTC';
  const range = { from: new Date(from).toISOString(), to: new Date(to).toISOString() };
  // First: few in a network hold long lists at a time, and all others would wait for these services, too.
  const elsewhere = await Promise.all([
    googleTimes(context, integrations, { ...range, zone }),
    calendlyBookings(context, uid, integrations ?? {}, range)
      .then((bookings) => bookings.map(({ start_time, end_time }) => timeOf(start_time, end_time)))
      .catch(noneOfEnded),
  ]);
  const own = await calendarTimes(data, uid, zone, dayInZone(zone)(from), dayInZone(zone)(to));

  // Phones also mirror what came from elsewhere.
  const each = new Map([...own, ...elsewhere.flat()].map((time) => [`${time.start} ${time.end}`, time]));
  return [...each.values()]
    .filter((time) => time.end > Math.max(time.start, from) && time.start < to)
    .sort((a, b) => a.start - b.start);
}

const timeOf = (start: string, end: string): BusyTime => ({ start: readMoment(start), end: readMoment(end) });

/** A link that has ended must not hide the rest. Any other trouble passes, and until then taken times would look free. */
function noneOfEnded(error: unknown): [] {
  if (error instanceof Refusal && error.status === 502) return [];
  throw new Refusal(503, 'A linked calendar does not answer. Please try again in a few minutes.');
}

async function googleTimes(
  context: Pick<FunctionCall, 'data' | 'settings' | 'now'>,
  integrations: Plain | null,
  { zone, ...range }: { from: string; to: string; zone: string },
): Promise<BusyTime[]> {
  const query = { ...range, limit: MOST_GOOGLE_EVENTS, isForTimes: true };
  const events = await googleEvents(context, integrations?.gObject, query).catch(noneOfEnded);
  const midnight = (date: string) => momentInZone(readMoment(date) / DAY, 0, zone);
  return events.flatMap(({ start, end, transparency, attendees = [] }) => {
    const hasDeclined = attendees.some(({ self, responseStatus }) => self && responseStatus === 'declined');
    if (transparency === 'transparent' || hasDeclined) return [];
    if (start.dateTime && end.dateTime) return [timeOf(start.dateTime, end.dateTime)];
    if (!start.date || !end.date) return [];
    return daysOnly({ allDay: true }, { start: midnight(start.date), end: midnight(end.date) });
  });
}

/** Letters, for whose address a stranger had before them, and left more events than one answer holds. */
const MOST_OF_EVENTS = 3_000_000;

/** Of months that no phone has mirrored, our own copies of the events tell. */
async function calendarTimes(data: Data, uid: string, zone: string, first: DayNumber, last: DayNumber) {
  const read = (latest?: number) => data.find({ collection: `users/${uid}/agenda`, latest });
  const records = (await data.ifItFits(read)) ?? (await read(MOST_OF_EVENTS));
  const earliest = first - LONGEST_DAYS;
  const firstMonth = monthAndDay(earliest).month;
  // By the phone's clock it may be tomorrow.
  const months = Array.from({ length: monthAndDay(last + 1).month - firstMonth + 1 }, (_, at) => firstMonth + at);
  const times: BusyTime[] = [];
  // One after the other: each may be as long as a text can be, and anybody may ask for all of them at the same moment.
  for (const month of months) {
    const year = Math.floor(month / 12);
    const mirror = await data.readTree(`calendars/${uid}/calendar/${year}/${(month % 12) + 1}`);
    await letOthersIn(data.asker);
    const events = typeof mirror === 'string' ? parsedOrNull(mirror) : null;
    if (Array.isArray(events)) {
      const items = listIn(events.slice(0, MOST_OF_MONTH)) as unknown as CalendarEventItem[];
      times.push(...items.flatMap(timeOfItem));
      continue;
    }
    const begin = Date.UTC(year, month % 12) / DAY;
    const end = Date.UTC(year, (month % 12) + 1) / DAY - 1;
    const ofMonth: BusyTime[] = [];
    for (const { data: record } of records) {
      if (ofMonth.length >= MOST_OF_MONTH) break;
      await letOthersIn(data.asker);
      const [from, to] = [Math.max(begin, earliest), Math.min(end, last)];
      ofMonth.push(...timesOfRecord(record as unknown as EventRecord, zone, from, to));
    }
    times.push(...ofMonth);
  }
  return times;
}

/** No clock tells the end of what lasts for ever, as some records say: nobody would learn of any busy time. */
const LONGEST = 1000 * DAY;

/** Read once: these may be lists within lists, and whoever compares such anew each time takes seconds to sort them. */
const lengthOf = (minutes: unknown): Milliseconds => Math.min(numberIn(minutes ?? 0) * MINUTE, LONGEST);

function timeOfItem(event: CalendarEventItem): BusyTime[] {
  const start = numberIn(event.eventDateTimeStamp ?? readMoment(String(event.startDate)));
  return daysOnly(event, { start, end: start + lengthOf(event.durationInMinutes ?? event.duration) });
}

function timesOfRecord(record: EventRecord, zone: string, first: DayNumber, last: DayNumber): BusyTime[] {
  const minutes = record.allDay ? 0 : minutesOfTime(record.eventTime);
  if (minutes === null) return [];
  const length = lengthOf(record.duration);
  return eventDays(record, first, last).flatMap((day) => {
    const start = momentInZone(day, minutes, zone);
    return daysOnly(record, { start, end: start + length });
  });
}

/** Of all-day events only a holiday of several days counts. */
const daysOnly = ({ allDay, isAllDay }: { allDay?: boolean; isAllDay?: boolean }, time: BusyTime): BusyTime[] =>
  (allDay || isAllDay) && time.end - time.start <= LONGEST_DAY ? [] : [time];
