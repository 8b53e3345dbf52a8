import { cameByInvitation, membership } from '../access/people';
import type { Backend } from '../Backend';
import { mergeOf } from '../store/writes';
import { correctWrites } from './correctWrites';

/**
 * Anybody joins a folder that is open to all by a single request, and nobody there knows them. That stands in their record, whatever they say
 * of it, also once the folder is closed: its owner would else have given them all that is in there. Whoever was in it before it was opened
 * goes on as before.
 */
export function noteSelfJoined(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, before, after }, { writer, look }) => {
    const [, folderId = '', uid] = membership.exec(path) ?? [];
    if (uid !== writer || after?.plain.status !== 'ACCEPTED') return null;
    const wasIn = before?.plain.status === 'ACCEPTED';
    const isOpen = look(`goals/${folderId}`)?.access_level === 'PUBLIC';
    const hasSelfJoined = wasIn
      ? before.plain.hasSelfJoined
      : (isOpen && !cameByInvitation(look, folderId, uid)) || null;
    return (after.plain.hasSelfJoined ?? null) === (hasSelfJoined ?? null) ? null : mergeOf(path, { hasSelfJoined });
  });
}
