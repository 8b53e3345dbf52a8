import { MINUTE } from '@/dates/rules/days';
import { cameByInvitation } from '../access/people';
import type { Backend } from '../Backend';
import { Recent } from '../store/Recent';
import { setOf } from '../store/writes';
import { correctWrites } from './correctWrites';

const PLACE = /^goals\/([^/]+)\/changes\/[^/]+$/;

/** Letters. Whoever does things by hand changes a few at a time, and others always hear of that. */
const BY_HAND = 700;
/** Of all that guests tell beyond that in one folder, within a quarter of an hour: ten thousand tasks. */
const MOST = 1_000_000;
const SPAN = 15 * MINUTE;
/** Folders in which guests have lately changed much. */
const MOST_KNOWN = 10_000;

/**
 * Each app that is opened reads what was changed in its folders within the last minutes. From a few dozen new accounts anybody
 * who has a folder's link told so much there that members loaded fifty megabytes each time, or heard nothing of each other at all.
 * So beyond some of it others see what guests have changed when they open the folder anew.
 */
export function boundNewsOfGuests({ documents, now }: Pick<Backend, 'documents' | 'now'>): void {
  const told = new Recent<{ letters: number; since: number }>(MOST_KNOWN, () => 1);
  correctWrites({ documents }, ({ path, after }, { writer, look }) => {
    const [, folder] = PLACE.exec(path) ?? [];
    if (!folder || !after || after.letters <= BY_HAND || cameByInvitation(look, folder, writer)) return null;
    const known = told.get(folder);
    const isOver = !known || Math.abs(now() - known.since) > SPAN;
    const { letters, since } = isOver ? { letters: 0, since: now() } : known;
    if (letters + after.letters > MOST) return setOf(path, {});
    told.set(folder, { letters: letters + after.letters, since });
    return null;
  });
}
