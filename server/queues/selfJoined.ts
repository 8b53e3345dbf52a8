import { folderIdIn, isFolderPath } from '@/data/rules/toldChanges';
import { cameByInvitation, membership, placeOfOpened } from '../access/people';
import type { Backend } from '../Backend';
import { mergeOf, setOf } from '../store/writes';
import { correctWrites } from './correctWrites';

/**
 * Anybody joins a folder that is open to all by a single request, and nobody there knows them. That stands in their record, whatever they say
 * of it, also once the folder is closed: its owner would else have given them all that is in there. Whoever was in it before it was opened
 * goes on as before.
 *
 * Whoever saw it then knows its id, which is its link. So the same goes for who comes by that once it is shared.
 */
export function noteSelfJoined(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, before, after }, { writer, look }) => {
    if (isFolderPath(path)) {
      const place = placeOfOpened(folderIdIn(path));
      const isOrWasOpen = !!after && [before, after].some((state) => state?.plain.access_level === 'PUBLIC');
      return isOrWasOpen && !look(place) ? setOf(place, {}) : null;
    }
    const [, folderId = '', uid] = membership.exec(path) ?? [];
    if (uid !== writer || after?.plain.status !== 'ACCEPTED') return null;
    const wasIn = before?.plain.status === 'ACCEPTED';
    const isKnown = look(`goals/${folderId}`)?.access_level === 'PUBLIC' || look(placeOfOpened(folderId)) !== null;
    const hasSelfJoined = wasIn
      ? before.plain.hasSelfJoined
      : (isKnown && !cameByInvitation(look, folderId, uid)) || null;
    return (after.plain.hasSelfJoined ?? null) === (hasSelfJoined ?? null) ? null : mergeOf(path, { hasSelfJoined });
  });
}
