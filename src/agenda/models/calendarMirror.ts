import moment from 'moment';
import { database, firestore } from '@/data/backend';
import { inTime } from '@/data/inTime';
import { isLocalFile } from '@/data/rules/isLocalFile';
import { tellOfChange } from '@/data/tellOthers';
import { DAY, localDay } from '@/dates/rules/days';
import { report, reported } from '@/report';
import { store } from '@/store/store';
import type { CalendarEventItem, EventRecord } from '../records';
import { byLocalClock } from '../rules/calendarItem';
import { itemsOfRecord } from '../rules/eventCopies';

/** The database waits for its connection without end. */
const PATIENCE_MS = 5000;

/** Phones leave a copy of their calendar, month by month, for browsers and for people who plan with its owner. */
const monthOf = (uid: string, year: number, month: number) =>
  database().ref(`calendars/${uid}/calendar/${year}/${month + 1}`);

/** As they were last written: most reloads change nothing. */
const written = new Map<string, string>();

/** Replaces what was known of each month that begins in the period, so all its events have to be given. Rejects. */
export async function writeMonths(
  uid: string,
  [from, end]: [Date, Date],
  events: readonly CalendarEventItem[],
): Promise<void> {
  const areNews = await Promise.all(
    monthsBetween(from, end).map(async ([year, month]) => {
      const ofMonth = events.filter((event) => event.year === year && event.month === month);
      // A picture that still lies on the phone can't be seen elsewhere.
      const text = JSON.stringify(ofMonth, (key, value) =>
        key === 'imageUrl' && isLocalFile(value) ? undefined : value,
      );
      const key = `${uid} ${year} ${month}`;
      const place = monthOf(uid, year, month);
      // At its start a phone leaves all, and seldom news.
      const before = written.get(key) ?? (await place.once('value')).val();
      if (before !== text) await place.set(text);
      written.set(key, text);
      return before !== text;
    }),
  );
  if (areNews.includes(true)) await tellOfChange([`users/${uid}/agenda`]);
}

/** The phone's events between two moments, as a browser knows them. */
export async function mirroredEvents(from: Date, to: Date): Promise<CalendarEventItem[]> {
  const uid = store.userId;
  if (!uid) return [];
  // An event of several days stands in the month in which it began, by the clock of the phone: there it may be tomorrow.
  const months = monthsBetween(new Date(from.getFullYear(), from.getMonth() - 1), new Date(to.getTime() + DAY));
  const left = await Promise.all(
    months.map(([year, month]) => inTime(readMonth(uid, year, month), PATIENCE_MS).then((events) => events ?? null)),
  );
  // Of months that no phone has left, our own copies tell.
  const records = left.includes(null) ? await inTime(readCopies(uid, months), PATIENCE_MS) : [];
  const isWithin = ({ eventDateTimeStamp: start = 0, durationInMinutes = 0 }: CalendarEventItem) =>
    start < to.getTime() && start + durationInMinutes * 60_000 >= from.getTime();
  return left
    .flatMap((events, at) => events?.map(byLocalClock) ?? eventsOfCopies(records ?? [], months[at]))
    .filter(isWithin);
}

function eventsOfCopies(records: readonly EventRecord[], [year, month]: Month = [0, 0]): CalendarEventItem[] {
  const [first, next] = [new Date(year, month, 1), new Date(year, month + 1, 1)];
  return records.flatMap((record) => itemsOfRecord(record, localDay(first.getTime()), localDay(next.getTime()) - 1));
}

/** Only of what may take place then: all events of some years would take a slow line longer than anybody waits. */
async function readCopies(uid: string, months: readonly Month[]): Promise<EventRecord[]> {
  const [[year, month] = [0, 0]] = months;
  // By the clock of the phone it may have been the day before, or after.
  const [first, last] = [new Date(year, month, 0), new Date(year, month + months.length, 1)].map((day) =>
    moment(day).format('YYYY-MM-DD'),
  );
  const agenda = firestore().collection(`users/${uid}/agenda`);
  const queries = [
    agenda.where('isRecurrent', '==', true),
    agenda.where('startDate', '>=', first).where('startDate', '<=', last),
  ];
  const found = await Promise.all(
    queries.map((query) => query.get().catch(reported("reading the copies of a person's events", null))),
  );
  const docs = found.flatMap((each) => each?.docs ?? []);
  return [...new Map(docs.map((each) => [each.id, { ...each.data(), id: each.id } as EventRecord])).values()];
}

/**
 * A day can't be drawn with anything else. Whoever had signed up with somebody's address before them may have left it there.
 */
const isEvent = (event: CalendarEventItem | null): boolean => typeof event?.id === 'string';

/** Null: no phone has left anything of it. */
async function readMonth(uid: string, year: number, month: number): Promise<CalendarEventItem[] | null> {
  try {
    const events = JSON.parse((await monthOf(uid, year, month).once('value')).val() ?? 'null');
    return Array.isArray(events) ? events.filter(isEvent) : null;
  } catch (error) {
    report(error, 'reading the calendar that the phone has left');
    return [];
  }
}

type Month = [year: number, month: number];

/** Of a period, whose end is no part of it. */
function monthsBetween(from: Date, end: Date): Month[] {
  const last = new Date(Math.max(from.getTime(), end.getTime() - 1));
  const first = from.getFullYear() * 12 + from.getMonth();
  const count = last.getFullYear() * 12 + last.getMonth() - first + 1;
  return Array.from({ length: count }, (_, at) => [Math.floor((first + at) / 12), (first + at) % 12]);
}
