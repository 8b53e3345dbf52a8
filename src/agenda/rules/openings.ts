import moment from 'moment';
import { DAY, dayInZone, MINUTE, momentInZone, offsetOf } from '@/dates/rules/days';
import { readMoment } from '@/dates/rules/readMoment';
import { timeOfMinutes } from '@/dates/rules/times';
import { addressOfLink } from '@/device/rules/links';
import { isEmailAddress } from '@/users/rules/signUpChecks';
import type { Milliseconds } from '../records';
import { findEmptySlots } from './freeSlots';

/** Of everything that is booked by a link. */
const BOOKING_MINUTES = 30;
/** Minutes since midnight between which people meet, wherever each of them is. */
const MORNING = 7 * 60;
const NIGHT = 23 * 60;
/** Nobody meets at 02:17. */
const STEP = 15;
export interface TakenTime {
  startDate: string;
  endDate: string;
}

/** Whether it is neither night nor early morning there while somebody is met. */
export function isByDay(start: Milliseconds, timeZone: string): boolean {
  const minutes = ((start + offsetOf(timeZone, start)) % DAY) / MINUTE;
  return minutes >= MORNING && minutes + BOOKING_MINUTES <= NIGHT;
}

/** Those that lie around a day which begins then, by the clock there. */
function nightsAround(start: Milliseconds, timeZone: string): [start: Milliseconds, end: Milliseconds][] {
  const day = dayInZone(timeZone)(start);
  return [day - 1, day, day + 1].map((evening) => [
    momentInZone(evening, NIGHT, timeZone),
    momentInZone(evening + 1, MORNING, timeZone),
  ]);
}

interface Calendar {
  taken: readonly TakenTime[];
  /** Of both people, who may live half a world apart. */
  zones: readonly string[];
}

/**
 * When somebody can be met on a day ("YYYY-MM-DD"), by the clock of whoever asks. Today only from the next full hour
 * on.
 */
export function openingsOn(day: string, { taken, zones }: Calendar, now: Milliseconds): Milliseconds[] {
  const midnight = moment(day, 'YYYY-MM-DD', true);
  // In some countries clocks are changed at midnight, and a day begins at one.
  const [from, to] = [midnight.valueOf(), midnight.clone().add(1, 'day').startOf('day').valueOf()];
  // By the clock on the wall, which may be changed on this very day.
  const minuteOf = (time: Milliseconds): number => {
    if (time >= to) return 24 * 60;
    return time <= from ? 0 : new Date(time).getHours() * 60 + new Date(time).getMinutes() + (time % MINUTE ? 1 : 0);
  };
  const busy = taken.map(({ startDate, endDate }) => [readMoment(startDate), readMoment(endDate)] as const);
  // A night that ends at half past leaves the rest of the hour.
  const rows = [...busy, ...zones.flatMap((zone) => nightsAround(from, zone))]
    .filter(([start, end]) => start < to && end > from)
    .map(([start, end]) => {
      const first = minuteOf(start - (start % MINUTE));
      return { data: [{ time: timeOfMinutes(first), durationInMinutes: Math.max(1, minuteOf(end) - first) }] };
    });
  const currentHour = now >= from && now < to ? new Date(now).getHours() : -1;
  return findEmptySlots(rows, BOOKING_MINUTES)
    .filter(({ hour }) => hour > currentHour)
    .flatMap(({ time, duration }) => {
      const [hour = 0, first = 0] = time.split(':').map(Number);
      const minute = Math.ceil(first / STEP) * STEP;
      return first + duration - minute < BOOKING_MINUTES ? [] : midnight.clone().set({ hour, minute }).valueOf();
    })
    .filter((start) => start > now);
}

/** The same time of another day, if it is free there. */
export function sameTime(chosen: Milliseconds | null, openings: readonly Milliseconds[]): Milliseconds | null {
  const clock = (time: Milliseconds) => moment(time).format('HH:mm');
  return (chosen !== null && openings.find((time) => clock(time) === clock(chosen))) || null;
}

export interface Booking {
  name: string;
  email: string;
  link: string;
  details: string;
}

/** What can be sent of it; null while something is missing. */
export function bookingToSend({ name, email, link, details }: Booking): Booking | null {
  const sent = {
    name: name.replace(/\s+/g, ' ').trim(),
    email: email.trim(),
    // Few type "https://". Other words are no way to meet.
    link: (/^(https?:\/\/\S+|[^\s@]+\.[^\s@]+)$/i.test(link.trim()) && addressOfLink(link.trim())) || '',
    details: details.trim(),
  };
  return sent.name && sent.details && isEmailAddress(sent.email) ? sent : null;
}
