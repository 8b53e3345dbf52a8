import type { Milliseconds } from '@/agenda/records';
import { backendClock } from './backendClock';
import { folderPlace } from './rules/toldChanges';

const shown = new Map<string, Milliseconds>();

/** Up to when this device shows what others have done in a folder: what one deletes takes no more than that. */
export const shownUntil = {
  of: (goalId: string): Milliseconds => shown.get(folderPlace(goalId)) ?? backendClock.now(),
  note: (place: string, at: Milliseconds): void => void shown.set(place, Math.max(at, shown.get(place) ?? 0)),
};
