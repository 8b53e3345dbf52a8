export const twoDigits = (number: number): string => String(number).padStart(2, '0');

/** Reads a stored time of day, "09:30 pm" or "21:30", as minutes since midnight; null for anything else. */
export function minutesOfTime(time: string | null | undefined): number | null {
  const [, hour, minute, half] = /^\s*(\d{1,2}):(\d{2})\s*(?:([ap])\.?m|$)/i.exec(time ?? '') ?? [];
  if (!hour || !minute || Number(hour) > (half ? 12 : 23) || Number(minute) > 59) return null;
  const hours = half ? (Number(hour) % 12) + (half.toLowerCase() === 'p' ? 12 : 0) : Number(hour);
  return hours * 60 + Number(minute);
}

/** How a time of day is stored, whatever the language: "09:30 pm" for 21 * 60 + 30 minutes since midnight. */
export function timeOfMinutes(minutes: number): string {
  const hour = Math.floor(minutes / 60);
  return `${twoDigits(hour % 12 || 12)}:${twoDigits(minutes % 60)} ${hour < 12 ? 'am' : 'pm'}`;
}
