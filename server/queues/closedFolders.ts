import { folderIdIn, isFolderPath } from '@/data/rules/toldChanges';
import { askData } from '../access/askData';
import type { Look } from '../access/caller';
import { CLOSINGS, closingPath, isId, isKnownIn, isMember, isOpenToAll, unprovenInvitations } from '../access/people';
import type { Backend } from '../Backend';
import { noteFailure } from '../noteFailure';
import type { Find, Found } from '../store/Data';
import { newDocumentId } from '../store/documents';
import { SLICE } from '../store/slices';
import { writeInParts } from '../store/writeInParts';
import { mergeOf, setOf, type Write } from '../store/writes';
import type { Effect } from './QueuedDocument';
import { takeTalksOfLeaver } from './talksLeftBehind';

type Stores = Pick<Backend, 'data' | 'database' | 'documents' | 'now'>;

/** Milliseconds for which everybody waits when somebody closes folders. Two thousand people are out by then. */
const MOST_AT_ONCE = 200;
const FEW = 100;
/** Of their records, in one commit. Earlier versions took some that were as large as documents can be. */
const MOST_LETTERS = 1_000_000;

/**
 * Anybody joins a folder that is open to all, and whoever has its link one that is shared by it. When it is closed they are out by
 * the same commit, or they would read on there, and delete what others have made. They aren't barred: once it is open again, they
 * may come again. Who is there is looked through bit by bit if there are thousands; until then their records count for nothing.
 */
export function putOutStrangers(stores: Stores): void {
  const { data, database, documents } = stores;
  const goOn = (folderId: string) => {
    const part = () => putOutSome(stores, folderId, performance.now() + SLICE);
    // The next start tries again.
    writeInParts(database, part).catch((error) => noteFailure('Closing a folder', error));
  };
  documents.onCommit((changes) => {
    const end = performance.now() + MOST_AT_ONCE;
    for (const { path, before, after } of changes) {
      if (!before || !after || !isFolderPath(path)) continue;
      const [wasOpen, isOpen] = [before, after].map(({ plain }) => isOpenToAll(plain));
      if (wasOpen === isOpen) continue;
      const closing = closingPath(folderIdIn(path));
      documents.commit([isOpen ? { kind: 'delete', path: closing } : setOf(closing, {})]);
      if (!isOpen) putOutSome(stores, folderIdIn(path), end);
    }
  });
  documents.onStored((changes) => {
    for (const { path, before, after } of changes)
      if (!before && after && path.startsWith(`${CLOSINGS}/`)) goOn(after.id);
  });
  const goOnWithEarlier = async () => {
    for (const { id } of await data.find({ collection: CLOSINGS })) goOn(id);
  };
  goOnWithEarlier().catch((error) => noteFailure('Looking for closed folders', error));
}

/** Until its `end`. Gives whether there are more. */
function putOutSome({ documents, now }: Pick<Stores, 'documents' | 'now'>, folderId: string, end: number): boolean {
  const { commit, firstIn, look } = documents;
  const closing = closingPath(folderId);
  while (performance.now() < end) {
    const [state, folder] = [look(closing), look(`goals/${folderId}`)];
    // Its owner may have opened it again, or deleted it.
    if (!folder) commit([{ kind: 'delete', path: closing }]);
    if (!state || !folder) return false;
    const writes: Write[] = [];
    let [joined, letters, looked] = [0, 0, 0];
    let { last } = state;
    for (const member of firstIn(`goals/${folderId}/users`, FEW, isId(last) ? last : '')) {
      // Hundreds may have asked each other in, one after the other.
      if (letters > MOST_LETTERS || (looked && performance.now() > end)) break;
      looked++;
      last = member.id;
      if (isKnownIn(look, folderId, member.id)) continue;
      joined += Number(member.plain.status === 'ACCEPTED');
      letters += member.letters;
      const left = { id: folderId, uid: member.id, at: now(), isListed: true };
      writes.push(withoutPlace(look, folderId, member), setOf(`backend_left_folders/${newDocumentId()}`, left));
    }
    const totalUsers = Math.max(1, (Number(folder.totalUsers) || 1) - joined);
    if (joined) writes.push(mergeOf(`goals/${folderId}`, { totalUsers }));
    commit([...writes, looked ? setOf(closing, { last }) : { kind: 'delete', path: closing }]);
    if (!looked) return false;
  }
  return true;
}

/** Who was asked in, and came by the link as they hadn't proven their address yet, waits for that again. */
function withoutPlace(look: Look, folderId: string, { id, path }: Pick<Found, 'id' | 'path'>): Write {
  const invitedBy = look(`${unprovenInvitations(id)}/${folderId}`)?.invitedBy;
  const isAsked = isId(invitedBy) && isKnownIn(look, folderId, invitedBy);
  return isAsked ? mergeOf(path, { status: 'PENDING', invitedBy }) : { kind: 'delete', path };
}

/**
 * For whoever is out of a folder. Who leaves by themself, or is put out by its owner's app, has it off their list by that. For all
 * others it would be back there as soon as it is open to all, with habits that they couldn't tick off.
 */
export const endMembership: Effect = async (change, queued, call) => {
  const [folderId, uid] = [String(queued.id), String(queued.uid)];
  // They may have come again.
  if (queued.isListed && !(await askData(change, (look) => isMember(look, folderId, uid)))) {
    const where: Find['where'] = [['goalId', '==', folderId]];
    const entries = await change.find({ collection: `users/${uid}/timeline`, where, pick: () => ({}), limit: FEW });
    for (const { path } of entries) change.remove(path);
  }
  return takeTalksOfLeaver(change, queued, call);
};
