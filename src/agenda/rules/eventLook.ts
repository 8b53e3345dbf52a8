import { heightOfMinutes } from '@/tasks/rules/cardLook';
import type { CalendarEventItem } from '../records';

const ALL_DAY_HEIGHT = 90;
const SHORTEST = 34;
/** Only higher cards tell the times. */
const HAS_TIMES_ABOVE = 90;

type Event = Pick<CalendarEventItem, 'isAllDay' | 'allDay'> & { durationInMinutes?: number | null };

export const isWholeDay = ({ isAllDay, allDay }: Event): boolean => !!(isAllDay || allDay);

/** Of its card on a day. */
export function eventHeight(event: Event): number {
  if (isWholeDay(event)) return ALL_DAY_HEIGHT;
  const minutes = event.durationInMinutes ?? 0;
  return minutes <= 21 ? SHORTEST : heightOfMinutes(minutes);
}

export const tellsTimes = (event: Event): boolean => !isWholeDay(event) && eventHeight(event) > HAS_TIMES_ABOVE;

/** From here on the middle is far from where the event begins: its words stand at the head. */
export const WORDS_AT_HEAD = 200;

/** What its words take, before other items stand in the card. */
export const roomForWords = (event: Event): number => (tellsTimes(event) ? 66 : 44);
