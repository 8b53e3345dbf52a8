import type { PhoneCalendar, PhoneCalendarEvent, PhoneReminder } from '@/agenda/records';
import { channel } from '@/data/channel';
import { DAY, MINUTE } from '@/dates/rules/days';
import { readDate, readMoment } from '@/dates/rules/readMoment';
import { androidRepeat } from '../androidRepeat';
import type { Access, Calendar, Facts, NewPhoneEvent } from '../types';
import { occurrences } from './occurrences';

interface SavedEvent extends NewPhoneEvent {
  id: string;
  /** As other apps know them. */
  guests?: string[];
  /** Android's series are saved without one. */
  hasEnd?: boolean;
}

/** What the phone shows at the time of an event's alert, whatever app is open. */
export interface CalendarAlert {
  title: string;
  start: Date;
}

const FOREVER = new Date(8.64e15);

const fresh = () => ({
  access: 'undetermined' as Access,
  calendars: [
    { id: 'calendar-1', title: 'Personal', allowsModifications: true, isLocal: true },
    { id: 'calendar-2', title: 'Public holidays', allowsModifications: false },
  ] as PhoneCalendar[],
  reminderLists: [{ id: 'list-1', title: 'Reminders' }],
  /** A series is one entry. */
  events: [] as SavedEvent[],
  reminders: [] as PhoneReminder[],
  /** Starts of single occurrences that were deleted from a series. */
  removed: {} as Record<string, number[]>,
  /** Whose account each event was made with. */
  makers: {} as Record<string, string>,
  lastId: 2,
});

/**
 * A phone belongs to somebody, a browser maybe to many: `person` is who is signed in, and sees nothing that others have made
 * there. It stays for them, as nowhere else there is all of it.
 */
export function simulateCalendar(facts: Pick<Facts, 'os'>, person: () => string | undefined) {
  const controls = fresh();
  const ownEvents = (): SavedEvent[] => {
    const { events, makers } = controls;
    const me = events.length ? person() : undefined;
    return events.filter(({ id }) => (makers[id] ?? me) === me);
  };
  const ownEvent = (id: string) => (isAllowed() ? ownEvents().find((each) => each.id === id) : undefined);
  const alerts = channel<[CalendarAlert]>();
  const isIos = () => facts.os === 'ios';
  const isAllowed = () => controls.access === 'granted';

  /** All-day events begin at midnight UTC on Android, at local midnight on iOS. */
  const told = (event: SavedEvent, start: Date): PhoneCalendarEvent => {
    const days = Math.max(1, Math.ceil((event.minutes * MINUTE) / DAY));
    const [year, month, day] = [start.getFullYear(), start.getMonth(), start.getDate()];
    let [first, last] = [start, new Date(start.getTime() + event.minutes * MINUTE)];
    if (event.allDay && isIos()) {
      [first, last] = [new Date(year, month, day), new Date(year, month, day + days - 1, 23, 59, 59)];
    } else if (event.allDay) {
      [first, last] = [new Date(Date.UTC(year, month, day)), new Date(Date.UTC(year, month, day + days))];
    }
    const calendar = controls.calendars.find(({ id }) => id === event.calendarId) ?? controls.calendars[0];
    return {
      id: event.id,
      title: event.title,
      notes: event.notes,
      location: event.location ?? '',
      allDay: event.allDay,
      startDate: first.toISOString(),
      endDate: last.toISOString(),
      ...(event.repeat && {
        occurrenceDate: first.toISOString(),
        recurrenceRule: {
          frequency: event.repeat.frequency,
          interval: event.repeat.interval,
          ...((isIos() || event.hasEnd) && { endDate: event.repeat.until.toISOString() }),
        },
      }),
      alarms: event.alertMinutesBefore === undefined ? [] : [{ minutesBefore: event.alertMinutesBefore }],
      calendar: calendar ?? { id: '', title: '', allowsModifications: false },
    };
  };

  const toldBetween = (event: SavedEvent, from: Date, to: Date): PhoneCalendarEvent[] => {
    const repeat = event.repeat && (isIos() || event.hasEnd ? event.repeat : { ...event.repeat, until: FOREVER });
    // A day more on both sides: all-day events may begin at another midnight than the local one.
    return occurrences({ ...event, repeat }, new Date(from.getTime() - DAY), new Date(to.getTime() + DAY))
      .map((start) => told(event, start))
      .filter(({ startDate, endDate }) => readDate(startDate) < to && readDate(endDate) > from)
      .filter(({ startDate }) => !controls.removed[event.id]?.includes(readMoment(startDate)));
  };

  const calendar: Calendar = {
    access: async () => controls.access,
    ask: async () => {
      if (controls.access === 'undetermined') controls.access = 'granted';
      return controls.access;
    },
    calendars: async () => (isAllowed() ? controls.calendars : []),
    makeCalendar: async (title) => {
      if (!isAllowed()) return null;
      const id = `calendar-${++controls.lastId}`;
      controls.calendars.push({ id, title, allowsModifications: true, isLocal: true });
      return id;
    },
    events: async (from, to) =>
      isAllowed()
        ? ownEvents()
            .flatMap((event) => toldBetween(event, from, to))
            .sort((one, other) => one.startDate.localeCompare(other.startDate))
        : [],
    find: async (id) => {
      const event = ownEvent(id);
      return event ? told(event, event.start) : null;
    },
    save: async (event) => {
      if (!isAllowed()) throw new Error('The calendar may not be changed');
      if (!isIos() && event.repeat && !androidRepeat(event))
        throw new Error("Android's calendar can't repeat such an event on these days");
      const id = `event-${++controls.lastId}`;
      const maker = person();
      if (maker) controls.makers[id] = maker;
      controls.events.push({ ...event, id });
      return id;
    },
    change: async (id, { time, alertMinutesBefore, ...words }) => {
      const event = ownEvent(id);
      if (!event) throw new Error('No such event');
      if (time && event.repeat) throw new Error('A series keeps its time');
      Object.assign(event, words, time);
      if (alertMinutesBefore !== undefined) event.alertMinutesBefore = alertMinutesBefore ?? undefined;
    },
    endSeries: async (id, occurrence) => {
      const event = ownEvent(id);
      if (!event?.repeat) throw new Error('No such series');
      event.repeat = { ...event.repeat, until: new Date(occurrence.getTime() - 1) };
      event.hasEnd = true;
    },
    remove: async (id, { occurrence, following }) => {
      const event = ownEvent(id);
      if (!event) throw new Error('No such event');
      const isAll = !event.repeat || (isIos() ? following && !occurrence : following || !occurrence);
      if (isAll) {
        controls.events = controls.events.filter((each) => each !== event);
      } else if (following && occurrence && event.repeat) {
        event.repeat = { ...event.repeat, until: new Date(occurrence.getTime() - 1) };
      } else {
        const first = readMoment(told(event, event.start).startDate);
        controls.removed[id] = [...(controls.removed[id] ?? []), occurrence?.getTime() ?? first];
      }
    },
    reminderLists: async () => (isIos() && isAllowed() ? controls.reminderLists : []),
    reminders: async () => (isIos() && isAllowed() ? controls.reminders : []),
    completeReminder: async (id) => {
      const reminder = controls.reminders.find((each) => each.id === id);
      if (reminder) reminder.isComplete = true;
    },
  };

  /** The phone rings for its calendar by itself. Whole days begin when the clock on the wall says so. */
  const ringBetween = (after: Date, until: Date): void => {
    for (const event of ownEvents()) {
      if (event.alertMinutesBefore === undefined) continue;
      const before = event.alertMinutesBefore * MINUTE;
      const [first, last] = [after, until].map((each) => each.getTime() + before) as [number, number];
      const starts = toldBetween(event, new Date(first - DAY), new Date(last + DAY)).map(({ startDate, allDay }) =>
        readDate(allDay && !isIos() ? `${startDate.slice(0, 10)}T00:00` : startDate),
      );
      for (const start of starts)
        if (start.getTime() > first && start.getTime() <= last) alerts.tell({ title: event.title, start });
    }
  };

  /** Kept as text, dates have to be made again. */
  const restore = (kept: Partial<typeof controls>) => {
    Object.assign(controls, kept);
    controls.events = controls.events.map(({ start, repeat, ...event }) => ({
      ...event,
      start: new Date(start),
      ...(repeat && { repeat: { ...repeat, until: new Date(repeat.until) } }),
    }));
    // Earlier versions didn't note it.
    const me = person();
    if (me) for (const { id } of controls.events) controls.makers[id] ??= me;
  };
  const reset = () => void Object.assign(controls, fresh());
  return { device: calendar, controls, restore, reset, ringBetween, onAlert: alerts.on };
}
