import type { Milliseconds } from '@/agenda/records';
import { MINUTE } from '@/dates/rules/days';
import type { Seen } from './records';
import { folderPlace, nameOfChange, type ToldChange } from './rules/toldChanges';

/** People's clocks differ by seconds, and what others did while all was being read may be missing in it. */
const READING_TAKES = 2 * MINUTE;

let readAt: Milliseconds = 0;
const shown = new Map<string, Map<string, string>>();

/**
 * Up to when this device shows what others have done in a folder: what one deletes takes no more than that. Since all
 * was last read, each of their changes counts by itself: by the clock alone, one that comes late would look seen.
 */
export const shownUntil = {
  of: (goalId: string): Seen => ({
    shownAt: Math.max(0, readAt - READING_TAKES),
    shown: [...(shown.get(folderPlace(goalId))?.values() ?? [])],
  }),
  note(place: string, changes: ReadonlyMap<string, ToldChange>): void {
    const known = shown.get(place) ?? new Map<string, string>();
    for (const [id, change] of changes) known.set(id, nameOfChange(id, change));
    shown.set(place, known);
  },
  /** All was read: the saved copy keeps when, for a start without a connection. */
  noteRead(at: Milliseconds): void {
    readAt = at;
  },
  readAt: (): Milliseconds => readAt,
};
