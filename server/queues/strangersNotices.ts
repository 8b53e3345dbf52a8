import type { NotificationRecord } from '@/social/records';
import { isInvitation } from '@/social/rules/notices';
import type { Plain } from '../access/caller';
import { cameByInvitation, isId, isLinked, isMember } from '../access/people';
import type { Backend } from '../Backend';
import { evidenceIn } from '../store/evidence';
import { NOBODYS } from '../store/FairLine';
import { digestOf } from '../store/tokens';
import { toFields } from '../store/values';
import { queueOf } from './queues';

/** Of a post that somebody follows there is one, whoever writes there. */
const place = /^users\/([^/]+)\/notifications\/(?!post_)([^/]+)$/;

/** Of one network and one kind: two pages of the list. */
const MOST = 20;

/**
 * Anybody may sign up hundreds of times, and what friends say would be lost in a list of notices among what all of these
 * do. So of people who share nothing with its reader each network has the newest there.
 */
export function keepFewOfStrangers({ database, documents }: Pick<Backend, 'database' | 'documents'>): void {
  documents.onCommit((changes, writer) => {
    const { network } = database;
    if (network === NOBODYS) return;
    const evidence = evidenceIn(documents);
    // What a folder's rule says is told in the name of who made it, whoever sets it off.
    const queued = changes.find((change) => queueOf(change.path))?.before;
    const asker = writer ?? queued?.writer ?? queued?.plain.writer;
    for (const { path, before } of changes) {
      const [, reader, id = ''] = place.exec(path) ?? [];
      if (!reader || reader === writer) continue;
      // As it was corrected meanwhile.
      const notice = documents.look(path);
      const isNew = !before || before.plain.dateCreated !== notice?.dateCreated;
      const kind =
        notice && isNew ? kindOfStranger(reader, { ...notice, userId: asker ?? notice.userId }, evidence) : null;
      if (kind === null) continue;
      const list = `users/${reader}/strangers/${digestOf(`${network} ${kind}`)}`;
      const known = (documents.look(list)?.notices ?? []) as string[];
      const notices = [...known.filter((each) => each !== id), id];
      documents.commit([
        ...notices
          .splice(0, notices.length - MOST)
          .map((old) => ({ kind: 'delete', path: `users/${reader}/notifications/${old}` }) as const),
        { kind: 'set', path: list, fields: toFields({ notices }) },
      ]);
    }
  });
}

/** Null: it is from somebody whom the reader knows. Invitations wait for an answer, whatever else there is. */
function kindOfStranger(reader: string, notice: Plain, { look, find }: ReturnType<typeof evidenceIn>): string | null {
  const { userId, goalId } = notice;
  const kind = isInvitation(notice as unknown as NotificationRecord) ? 'invitation' : '';
  if (!isId(userId)) return kind;
  try {
    // Anybody may have joined an open one.
    if (isId(goalId) && isMember(look, goalId, reader) && isMember(look, goalId, userId))
      return cameByInvitation(look, goalId, userId) ? null : goalId;
    return isLinked(look, find, reader, userId) ? null : kind;
  } catch {
    // It takes too long to find out.
    return kind;
  }
}
