import { isChangeOf } from '@/data/rules/toldChanges';
import { MINUTE } from '@/dates/rules/days';
import { cameByInvitation } from '../access/people';
import type { Backend } from '../Backend';
import { Recent } from '../store/Recent';
import { mergeOf, setOf } from '../store/writes';
import { correctWrites } from './correctWrites';

const PLACE = /^goals\/([^/]+)\/changes\/([^/]+)$/;

/** Milliseconds. Each app that is opened reads what was told since then, and what is said to be of later. */
const SPAN = 2 * MINUTE;
const MOST_AHEAD = 10_000;
/** Bytes, of all that guests from one network tell in a folder within that time, or a single colleague: five thousand tasks, */
const MOST = 500_000;
/** or eight hundred things that a lecture hall does by hand. A slow phone needs a second for these. */
const LEAST = 600;
/** Networks in folders, and people. */
const MOST_KNOWN = 10_000;

/**
 * From a few dozen new accounts anybody who has a folder's link told so much there that each app of its members stood still for
 * seconds whenever it was opened, and heard nothing more of the others. A single colleague could hide as much in such notes, which no
 * page shows. What somebody changes beyond some of it others see when they open the folder anew.
 */
export function boundNewsOfGuests({ database, documents, now }: Pick<Backend, 'database' | 'documents' | 'now'>): void {
  const told = new Recent<{ bytes: number; since: number }>(MOST_KNOWN, () => 1);
  correctWrites({ documents }, ({ path, after }, { writer, look }) => {
    const [, folder, id = ''] = PLACE.exec(path) ?? [];
    if (!folder || !after) return null;
    const isGuest = !cameByInvitation(look, folder, writer);
    // Of what a colleague's phone has queued for a week the backend tells in short.
    if (!isGuest && !isChangeOf(writer, id)) return null;
    const key = `${isGuest ? database.network : writer} ${folder}`;
    const known = told.get(key);
    const isOver = !known || Math.abs(now() - known.since) > SPAN;
    const { bytes, since } = isOver ? { bytes: 0, since: now() } : known;
    const sum = bytes + Math.max(Buffer.byteLength(after.text), isGuest ? LEAST : 0);
    if (sum > MOST) return setOf(path, {});
    told.set(key, { bytes: sum, since });
    return Number(after.plain.at) > now() + MOST_AHEAD ? mergeOf(path, { at: now() }) : null;
  });
}
