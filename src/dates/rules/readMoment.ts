import type { Milliseconds } from '@/agenda/records';

/** "2026-12-27", "2026-12-27T10:30", "2026-12-27T10:30:00.000Z", "…+01:00" */
const ISO = /^\d{4}-\d\d-\d\d(T\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:\d\d)?)?$/;
/** As every engine writes them itself: "Sun Dec 27 2026 10:30:00 GMT+0100 (CET)", "Sun, 27 Dec 2026 09:30:00 GMT" */
const WRITTEN = /^\w{3}(, \d\d \w{3}| \w{3} \d\d) \d{4} \d\d:\d\d:\d\d GMT([+-]\d{4}( \(.*\))?)?$/;

/**
 * The only way to read a text as a moment, and `dates/texts.d.ts` holds it: phones take "12-27-2026" for a day of the
 * year 19. NaN for any other form. A day alone is its midnight in UTC, a time without a zone is told by this device's clock.
 */
export const readMoment = (text: string): Milliseconds =>
  ISO.test(text) || WRITTEN.test(text) ? Number(Date.parse(text.replace(/(\.\d{3})\d+/, '$1'))) : Number.NaN;

/** The same of what may be a text. */
export const readDate = (value: string | Milliseconds | Date): Date =>
  new Date(typeof value === 'string' ? readMoment(value) : value);
