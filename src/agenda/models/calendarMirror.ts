import type firebase from 'firebase/compat/app';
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
import { type Leaving, type LeftEvent, leftByOthers, signed } from '../rules/leftEvents';

/** The database waits for its connection without end. */
const PATIENCE_MS = 5000;

const READING = 'reading the calendar that the phone has left';

/** Phones leave a copy of their calendar, month by month, for browsers and for people who plan with its owner. */
export const placeOfCalendar = (uid: string): string => `calendars/${uid}`;
const monthOf = (uid: string, year: number, month: number) =>
  database().ref(`${placeOfCalendar(uid)}/calendar/${year}/${month + 1}`);

/** What this device has of them, as it was last written: most reloads change nothing. */
const written = new Map<string, string>();

/** Whoever had signed up with the person's address before may have left as much in a month as a text can hold. */
const MOST_LETTERS = 2_000_000;

/** Replaces what this device has told of each month that begins in the period, so all its events have to be given. Rejects. */
export async function writeMonths(
  uid: string,
  [from, end]: [Date, Date],
  events: readonly CalendarEventItem[],
  leaving: Leaving,
): Promise<void> {
  const areNews = await Promise.all(
    monthsBetween(from, end).map(async ([year, month]) => {
      const own = signed(
        events.filter((event) => event.year === year && event.month === month),
        leaving,
      );
      const key = `${uid} ${year} ${month}`;
      const text = textOf(own);
      if (written.get(key) === text) return false;
      const isNews = await change(monthOf(uid, year, month), (before) => {
        const stored = before && before.length < MOST_LETTERS ? eventsIn(before) : null;
        return textOf([...own, ...leftByOthers(stored ?? [], own, leaving)]);
      });
      written.set(key, text);
      return isNews;
    }),
  );
  if (areNews.includes(true)) await tellOfChange([placeOfCalendar(uid)]);
}

/** A picture that still lies on the phone can't be seen elsewhere. */
const textOf = (events: readonly LeftEvent[]): string =>
  JSON.stringify(events, (key, value) => (key === 'imageUrl' && isLocalFile(value) ? undefined : value));

/** Another device may write at the same moment. False: it stays as it was. */
async function change(place: firebase.database.Reference, next: (before: string | null) => string): Promise<boolean> {
  const changing = (before: string | null) => {
    const text = next(before);
    return text === before ? undefined : text;
  };
  const begin = (): Promise<boolean> =>
    place.transaction(changing, undefined, false).then(
      ({ committed }) => committed,
      async (error) => {
        // The client doesn't send it again by itself, as it may have arrived.
        if (error.message !== 'disconnect') throw error;
        await begin();
        return true;
      },
    );
  // What isn't followed the client takes for empty at first, and would send everything twice.
  const follow = place.on('value', () => {});
  try {
    await place.once('value');
    return await begin();
  } finally {
    place.off('value', follow);
  }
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
const readMonth = (uid: string, year: number, month: number): Promise<CalendarEventItem[] | null> =>
  monthOf(uid, year, month)
    .once('value')
    .then((stored) => eventsIn(stored.val()))
    .catch(reported(READING, []));

function eventsIn(text: string | null): LeftEvent[] | null {
  try {
    const events = JSON.parse(text ?? 'null');
    return Array.isArray(events) ? events.filter(isEvent) : null;
  } catch (error) {
    report(error, READING);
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
