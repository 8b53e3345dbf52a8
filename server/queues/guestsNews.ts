import { MINUTE } from '@/dates/rules/days';
import { cameByInvitation } from '../access/people';
import type { Backend } from '../Backend';
import { Recent } from '../store/Recent';
import { mergeOf, setOf } from '../store/writes';
import { correctWrites } from './correctWrites';

const PLACE = /^goals\/([^/]+)\/changes\/[^/]+$/;

/** Milliseconds. Each app that is opened reads what was told since then, and what is said to be of later. */
const SPAN = 2 * MINUTE;
const MOST_AHEAD = 10_000;
/** Letters, of all that guests from one network tell in a folder within that time: five thousand tasks, */
const MOST = 500_000;
/** or eight hundred things that a lecture hall does by hand. A slow phone needs a second for these. */
const LEAST = 600;
/** Networks in folders. */
const MOST_KNOWN = 10_000;

/**
 * From a few dozen new accounts anybody who has a folder's link told so much there that each app of its members stood still for
 * seconds whenever it was opened, and heard nothing more of the others. What guests change beyond some of it others see when they
 * open the folder anew.
 */
export function boundNewsOfGuests({ database, documents, now }: Pick<Backend, 'database' | 'documents' | 'now'>): void {
  const told = new Recent<{ letters: number; since: number }>(MOST_KNOWN, () => 1);
  correctWrites({ documents }, ({ path, after }, { writer, look }) => {
    const [, folder] = PLACE.exec(path) ?? [];
    if (!folder || !after || cameByInvitation(look, folder, writer)) return null;
    const key = `${database.network} ${folder}`;
    const known = told.get(key);
    const isOver = !known || Math.abs(now() - known.since) > SPAN;
    const { letters, since } = isOver ? { letters: 0, since: now() } : known;
    const sum = letters + Math.max(after.letters, LEAST);
    if (sum > MOST) return setOf(path, {});
    told.set(key, { letters: sum, since });
    return Number(after.plain.at) > now() + MOST_AHEAD ? mergeOf(path, { at: now() }) : null;
  });
}
