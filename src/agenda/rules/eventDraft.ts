import moment from 'moment';
import type { EventDraftItem, EventRecord, Milliseconds } from '../records';

/** Our own copy of an event. */
export function recordOfDraft(
  draft: EventDraftItem,
  event: { title: string; start: Date; colors: string[]; userId: string; now: Milliseconds },
): Omit<EventRecord, 'id' | 'phoneEventId'> {
  const start = moment(event.start);
  const date = start.format('YYYY-MM-DD');
  const minutesBefore = draft.totalMinutesToAlertBefore ?? null;
  return {
    title: event.title,
    eventDate: date,
    date,
    startDate: date,
    month: start.format('MM'),
    day: start.format('DD'),
    year: start.format('YYYY'),
    eventTime: start.format('hh:mm a'),
    eventDateTimeStamp: start.valueOf(),
    allDay: !!draft.allDay,
    duration: draft.duration ?? 1,
    location: draft.location ?? '',
    notes: draft.notes ?? '',
    imageUrl: draft.imageUrl ?? null,
    hasReminder: !!draft.isAlertMe,
    AlertMinutesBefore: minutesBefore,
    minutesToAlertBefore: minutesBefore,
    bgColors: event.colors,
    categoryId: draft.categoryId ?? null,
    attendees: draft.attendees ?? [],
    organizer: draft.organizer ?? '',
    goalId: draft.goalId ?? null,
    userId: event.userId,
    dateCreated: event.now,
    lastUpdated: event.now,
    isRecurrent: !!draft.isRecurrent,
    frequency: draft.selectedFrequency?.value ?? 'daily',
    interval: draft.interval ?? 1,
    chosenDays: draft.chosenDays ?? [],
    requiredDays: draft.requiredDaysOfMonth ?? [],
  };
}
