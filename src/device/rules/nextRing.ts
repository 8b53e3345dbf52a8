import type { NotificationTrigger } from '@/agenda/records';

// 29 February can be eight years away.
const FURTHEST_DAY = 8 * 366;

/** When a notification rings next, strictly later than `after`. For "every so many seconds" `after` is the last ring. */
export function nextRing(trigger: NotificationTrigger, after: Date): Date | null {
  if (!trigger.repeats) return trigger.date > after.getTime() ? new Date(trigger.date) : null;
  if ('seconds' in trigger) return new Date(after.getTime() + trigger.seconds * 1000);

  const { weekday, day, month } = trigger;
  for (let days = 0; days <= FURTHEST_DAY; days++) {
    const ring = new Date(after);
    ring.setDate(after.getDate() + days);
    ring.setHours(Number(trigger.hour), Number(trigger.minute), 0, 0);
    const isDue =
      (weekday === undefined || ring.getDay() + 1 === weekday) &&
      (day === undefined || ring.getDate() === day) &&
      (month === undefined || ring.getMonth() === month);
    if (isDue && ring > after) return ring;
  }
  return null;
}
