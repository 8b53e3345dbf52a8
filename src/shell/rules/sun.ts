const SUNRISE = 6;
const SUNSET = 22;

/** Where the sun stands over the hills of the side bar: from the left in pixels, and its height from 0 to 1. */
export function sunAt(now: Date): { x: number; height: number } | null {
  const part = (now.getHours() + now.getMinutes() / 60 - SUNRISE) / (SUNSET - SUNRISE);
  if (part < 0 || part > 1) return null;
  return { x: 150 - 118 * Math.cos(Math.PI * part), height: Math.sin(Math.PI * part) };
}
