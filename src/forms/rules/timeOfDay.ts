/** What a clock of twelve hours shows. */
export function twelveHour(hours: number): { hour: number; isPm: boolean } {
  return { hour: hours % 12 || 12, isPm: hours >= 12 };
}

/** Twelve comes before one: 12 am is midnight. */
export function fromTwelveHour({ hour, isPm }: { hour: number; isPm: boolean }): number {
  return (hour % 12) + (isPm ? 12 : 0);
}

/** What somebody types into the hours of such a clock. Above twelve they have the other one in mind. */
export const typedHours = (typed: number, isPm: boolean): number =>
  typed === 0 || typed > 12 ? typed : fromTwelveHour({ hour: typed, isPm });

/** To the next or last multiple of `by`, round the clock. */
export function turn(value: number, by: number, count: number): number {
  const size = Math.abs(by);
  const next = by > 0 ? Math.floor(value / size) + 1 : Math.ceil(value / size) - 1;
  return (next * size + count) % count;
}
