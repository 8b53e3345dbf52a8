import { groupsOf } from '@/data/rules/lists';
import type { NotificationRecord } from '@/social/records';
import { isInvitation } from '@/social/rules/notices';
import type { Plain } from '../access/caller';
import { cameByInvitation, isId, isLinked, isMember } from '../access/people';
import type { Backend } from '../Backend';
import { evidenceIn } from '../store/evidence';
import { NOBODYS } from '../store/FairLine';
import { digestOf } from '../store/tokens';
import { setOf } from '../store/writes';
import { HIDDEN_LIKE } from './authors';
import { MOST_OF_STRANGERS, mostOfVisitors } from './newsPlaces';
import { queueOf } from './queues';

/** Of a post that somebody follows there is one, whoever writes there. */
const place = /^users\/([^/]+)\/notifications\/(?!post_)([^/]+)$/;

const MOST_OF_FRIEND = 50;
/** Whoever is new in a company is asked into dozens of folders on one morning, and finds them nowhere else. */
const MOST_INVITATIONS = 100;

/** Whose notices take each other's place. */
interface Tellers {
  name: string;
  most: number;
}

/**
 * What others say would be lost in a list of notices among those of one who writes without end, or of hundreds: anybody
 * may sign up that often. So each whom its reader knows has their newest there, and of people who share nothing with them
 * each network has.
 */
export function keepNewestNotices({ database, documents }: Pick<Backend, 'database' | 'documents'>): void {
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
      if (!notice || (before && before.plain.dateCreated === notice.dateCreated)) continue;
      const tellers = tellersOf({ ...notice, id, userId: asker ?? notice.userId }, { reader, network }, evidence);
      if (!tellers) continue;
      const list = `users/${reader}/tellers/${digestOf(tellers.name)}`;
      const known = (documents.look(list)?.notices ?? []) as string[];
      const told = [...known.filter((each) => each !== id), id];
      const pathOf = (each: string) => `users/${reader}/notifications/${each}`;
      const notices = newestOfEach(told, tellers.most, (each) => evidence.look(pathOf(each)));
      const old = told.filter((each) => !notices.includes(each));
      documents.commit([
        ...old.map((each) => ({ kind: 'delete', path: pathOf(each) }) as const),
        setOf(list, { notices }),
      ]);
    }
  });
}

/**
 * Of whom there are most, the oldest goes first: a colleague who writes without end would else soon have taken the place of all
 * invitations that others in their network have sent.
 */
function newestOfEach(notices: readonly string[], most: number, look: (notice: string) => Plain | null): string[] {
  if (notices.length <= most) return [...notices];
  let groups: string[][];
  try {
    // Their reader has deleted the others.
    const there = notices.filter(look);
    groups = [...groupsOf(there, (each) => `${look(each)?.userId}`).values()];
  } catch {
    // Hundreds are told at once, and it takes too long to find out.
    return notices.slice(-most);
  }
  const left = new Set(groups.flat());
  while (left.size > most) {
    const largest = groups.reduce((one, other) => (other.length > one.length ? other : one));
    left.delete(largest.shift() as string);
  }
  return notices.filter((each) => left.has(each));
}

function tellersOf(
  notice: Plain & { id: string },
  { reader, network }: { reader: string; network: string },
  { look, find }: ReturnType<typeof evidenceIn>,
): Tellers | null {
  const { id, userId, goalId } = notice;
  // By which other notices of theirs it takes the place of, or how long that takes, people would find out whose list it is.
  if (id.startsWith(HIDDEN_LIKE)) return { name: `${network} likes`, most: MOST_OF_STRANGERS };
  // A folder's news have taken the place of others already.
  if (isId(goalId) && id.includes('_')) return null;
  // Invitations wait for an answer, whatever else there is.
  const isAsking = isInvitation(notice as unknown as NotificationRecord);
  const newestOf = (name: string, most: number): Tellers =>
    isAsking ? { name: `${name} invitation`, most: MOST_INVITATIONS } : { name, most };
  const strangers = newestOf(network, MOST_OF_STRANGERS);
  if (!isId(userId)) return strangers;
  // Where the place tells the kind, the newest has taken that of the one before.
  const friend = userId === reader || id.includes('_') ? null : newestOf(userId, MOST_OF_FRIEND);
  try {
    if (isId(goalId) && isMember(look, goalId, reader) && isMember(look, goalId, userId)) {
      if (cameByInvitation(look, goalId, userId)) return friend;
      return { name: `${network} ${goalId}`, most: mostOfVisitors(look(`goals/${goalId}`)) };
    }
    return isLinked(look, find, reader, userId) ? friend : strangers;
  } catch {
    // It takes too long to find out.
    return strangers;
  }
}
