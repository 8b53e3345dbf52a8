/*
 * Turns a queued calendar event into writes to the caller's agenda and to the userEvents map in
 * their user document. Stored copies are found by phoneEventId, and those found are deleted or
 * updated together; a new one is made only if there is none. The map changes in the same effect,
 * so that colour and category go with the event.
 */
import type { CalendarEventItem, EventRecord } from '@/agenda/records';
import { ownNotes } from '@/agenda/rules/eventNotes';
import { MOST_EVENTS_NOTED } from '@/users/records';
import type { Plain } from '../../access/caller';
import { newDocumentId } from '../../store/documents';
import { hasText } from '../requests';
import { asCopies, edited, type Work } from './Job';

/** The event itself lies in the phone's calendar; here are only our copy of it, its colour and category. */
export const syncEvent: Work = async ({ item, isDelete }, { stored, uid, now }) => {
  const phoneEventId = item.phoneEventId ?? item.id;
  if (typeof phoneEventId !== 'string' || !phoneEventId) return 'invalid';
  const collection = `users/${uid}/agenda`;
  const copies = await stored.find({ collection, where: [['phoneEventId', '==', phoneEventId]], ...asCopies() });
  const event = item as unknown as CalendarEventItem;
  // Undefined stands for a deletion: below, the event's entry is then taken out of the map and not
  // put back.
  const info = isDelete ? undefined : { bgColors: event.bgColors?.[0] ?? null, categoryId: event.categoryId ?? null };
  // The event's own entry is taken out before the others are cut, so it can't push itself out.
  // With a limit of 3, slice(-2) keeps the last two others, and this one makes three.
  const user = await edited(stored, `users/${uid}`, ({ userEvents }) => {
    const { [phoneEventId]: _, ...others } = (hasText(userEvents) ? {} : (userEvents ?? {})) as Plain;
    const latest = Object.fromEntries(Object.entries(others).slice(1 - MOST_EVENTS_NOTED));
    return { userEvents: info ? { ...latest, [phoneEventId]: info } : latest };
  });
  if (isDelete) return { changes: [...copies.map(({ path, data }) => ({ path, before: data, after: null })), user] };

  const fields = { ...recordOf(event), phoneEventId, userId: uid, lastUpdated: now };
  const changes = copies.map(({ path, data }) => ({ path, before: data, after: { ...data, ...fields } }));
  // Used only if no copy was found. Just this one gets dateCreated, so existing copies keep
  // theirs.
  const first = { path: `${collection}/${newDocumentId()}`, before: null, after: { ...fields, dateCreated: now } };
  return { changes: [...(changes.length ? changes : [first]), user] };
};

function recordOf(event: CalendarEventItem): Partial<EventRecord> {
  // Only the beginning counts: 2024-03-15T10:00 gives 2024-03-15 and the texts 2024, 03 and 15.
  // Without a match all of these stay undefined.
  const date = /^\d{4}-\d{2}-\d{2}/.exec(String(event.date))?.[0];
  const [year, month, day] = date?.split('-') ?? [];
  // Only the first alarm is kept. Null means none, while 0 minutes is still a reminder.
  const alert = event.alarms?.[0]?.minutesBefore ?? null;
  const fields: Partial<EventRecord> = {
    title: event.title,
    notes: ownNotes(event.notes),
    location: event.location ?? '',
    eventDate: date,
    date,
    startDate: date,
    year,
    month,
    day,
    eventTime: event.eventTime ?? event.time,
    eventDateTimeStamp: event.eventDateTimeStamp,
    allDay: !!event.allDay,
    duration: event.duration,
    hasReminder: alert !== null,
    AlertMinutesBefore: alert,
    minutesToAlertBefore: alert,
    bgColors: event.bgColors?.filter((color) => color !== undefined),
    categoryId: event.categoryId ?? null,
    isRecurrent: !!event.isRecurrent,
    frequency: event.frequency ?? 'daily',
    interval: event.interval ?? 1,
    chosenDays: event.chosenDays,
    requiredDays: event.requiredDays,
    imageUrl: event.imageUrl,
  };
  // Spread over a stored copy, an undefined field would wipe what stands there. Null, false and
  // empty text stay in and do replace it.
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
}
