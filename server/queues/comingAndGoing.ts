import { isDeepStrictEqual } from 'node:util';
import { DAY, MINUTE } from '@/dates/rules/days';
import type { Look, Plain } from '../access/caller';
import {
  cameByInvitation,
  formerGuestPath,
  holds,
  isId,
  isOwner,
  leavingPath,
  leftAddress,
  mayAskIn,
  membership,
  nameOf,
  removalPath,
  teamPath,
  unprovenInvitations,
  unprovenNotices,
} from '../access/people';
import type { Backend } from '../Backend';
import { nameFrom } from '../store/address';
import { invalid } from '../store/DocumentError';
import { type Change, type Documents, MOST_OF_COMMIT, newDocumentId } from '../store/documents';
import { evidenceIn } from '../store/evidence';
import { compileFind } from '../store/localData';
import { mergeOf, setOf, type Write } from '../store/writes';

type Stores = Pick<Backend, 'accounts' | 'documents' | 'now'>;

/**
 * What follows from who comes and goes, stored together with it: those who were put out of a folder or left a team
 * are remembered, and who is asked into a folder or a team hears of it, whatever the other one's app does.
 */
export function followPeople(stores: Stores): void {
  const { accounts, documents } = stores;
  documents.onCommit((changes, writer) => {
    const writes = countPeople(changes, writer, documents);
    for (const change of changes)
      writes.push(...endingNotice(change, writer, documents), ...endedInvitation(change, writer, documents));
    if (writer) {
      writes.push(...endsOfRemovals(changes, writer, stores));
      // Together: a hundred whom somebody asks into their team at once may each have thousands in theirs.
      const counted = { ...stores, documents: { ...documents, look: evidenceIn(documents).look } };
      for (const change of changes) {
        demandReceiver(change, writer, stores);
        writes.push(
          ...consequences(change, changes, { writer, ...counted }),
          ...agreement(change, writer, stores),
          ...firstInvitation(change, writer, documents),
          ...formerGuest(change, stores),
          ...missingProfile(change, writer, stores),
          ...addressOfSender(change, writer, accounts),
        );
      }
    }
    if (writes.length) documents.commit(writes);
    // In their name: it counts, and is told, like one of theirs.
    const links = writer ? changes.flatMap((change) => missingLink(change, writer, documents)) : [];
    const told = writer ? [...links, ...missingNotices(changes, writer, stores)] : [];
    if (told.length) documents.commit(told, { writer });
  });
}

const remove = (path: string): Write => ({ kind: 'delete', path });

const folderOrMember = /^goals\/([^/]+)(\/users\/[^/]+)?$/;
const usersIn = (folder: Plain) => Math.max(1, Number(folder.totalUsers) || 1);

/**
 * By these figures apps tell whether a folder is private. So nobody comes in without being counted, or says that there is
 * nobody else, and who was asked counts before they answer. One batch may ask people into hundreds of folders, so those
 * who are there already aren't counted again.
 */
function countPeople(changes: Change[], writer: string | null, documents: Documents): Write[] {
  const steps = new Map<string, { invited: number; joined: number; folder?: Change }>();
  for (const change of changes) {
    const [, id, isMember] = folderOrMember.exec(change.path) ?? [];
    if (!id) continue;
    const known = steps.get(id) ?? { invited: 0, joined: 0 };
    const step = (status: string) =>
      Number(change.after?.plain.status === status) - Number(change.before?.plain.status === status);
    if (isMember)
      steps.set(id, { ...known, invited: known.invited + step('PENDING'), joined: known.joined + step('ACCEPTED') });
    else steps.set(id, { ...known, folder: change });
  }
  return [...steps].flatMap(([id, { invited, joined, folder }]) => {
    const now = documents.look(`goals/${id}`);
    const before = folder ? folder.before?.plain : now;
    // A new one says by itself how many are in it.
    if (!now || !before) return [];
    const totalUsers = Math.max(1, usersIn(before) + joined);
    const counts = {
      ...(invited && { totalInvited: Math.max(0, (Number(now.totalInvited) || 0) + invited) }),
      // What the backend does by itself it counts itself.
      ...(writer && totalUsers !== usersIn(now) && { totalUsers }),
      // Apps take such a folder for one that its maker only looks at: others would find no way out of it.
      ...(totalUsers > 1 && now.access_level === 'DEMO' && { access_level: 'PRIVATE' }),
    };
    return Object.keys(counts).length ? [mergeOf(`goals/${id}`, counts)] : [];
  });
}

/**
 * Older apps write a new record when somebody accepts, without what tells that they were asked. Who hasn't proven their
 * address comes by the folder's link, and was asked once they do.
 */
function agreement({ path, before, after }: Change, writer: string, { accounts, documents }: Stores): Write[] {
  const [, folderId = '', uid] = membership.exec(path) ?? [];
  const invitedBy = before?.plain.status === 'PENDING' && before.plain.invitedBy;
  const isAnswer = uid === writer && after?.plain.status === 'ACCEPTED' && after.plain.invitedBy == null;
  if (!isAnswer || !isId(invitedBy)) return [];
  if (accounts.get(writer)?.isVerified) return [mergeOf(path, { invitedBy })];
  const notices = evidenceIn(documents).find(unprovenNotices(writer), 'goalId', folderId);
  return [
    setOf(`${unprovenInvitations(writer)}/${folderId}`, { invitedBy }),
    // They have found the folder without them.
    ...notices.flatMap(({ id, ...notice }) => [
      mergeOf(`users/${writer}/notifications/${id}`, notice),
      remove(`${unprovenNotices(writer)}/${id}`),
    ]),
  ];
}

/** Who hasn't proven their address can't name the folder that they don't want to join. Newer ones may take its place, too. */
function endingNotice({ path, after }: Change, writer: string | null, { look }: Documents): Write[] {
  const [, uid = '', id] = (!after && noticeTo.exec(path)) || [];
  const place = `${unprovenNotices(uid)}/${id}`;
  const notice = uid ? look(place) : null;
  if (!notice) return [];
  const invitation = `goals/${notice.goalId}/users/${uid}`;
  const isDeclined = uid === writer && look(invitation)?.status === 'PENDING';
  return [remove(place), ...(isDeclined ? [remove(invitation)] : [])];
}

/** Apps find out by themselves that it is over, but not where they don't know the folder: people would prove their address for nothing. */
function endedInvitation({ path, before, after }: Change, writer: string | null, { find }: Documents): Write[] {
  const [, goalId, uid = ''] = (!after && before?.plain.status === 'PENDING' && membership.exec(path)) || [];
  if (!uid || uid === writer) return [];
  const notices = find(compileFind({ collection: unprovenNotices(uid), where: [['goalId', '==', goalId]] }));
  return notices.map(({ id }) => remove(`users/${uid}/notifications/${id}`));
}

/**
 * By this the two are linked and share their room in the folder. Only its owner takes over whom somebody else has asked,
 * and others once that one has left.
 */
function firstInvitation({ path, before, after }: Change, writer: string, { look }: Documents): Write[] {
  const [, folderId = ''] = membership.exec(path) ?? [];
  const isAskedAgain = [before, after].every((state) => state?.plain.status === 'PENDING');
  const invitedBy = before?.plain.invitedBy;
  if (!isAskedAgain || !isId(invitedBy) || invitedBy === after?.plain.invitedBy) return [];
  return mayAskIn(look, folderId, invitedBy) && !isOwner(look, folderId, writer) ? [mergeOf(path, { invitedBy })] : [];
}

/** Those whom they have brought along would else know nobody there any more. */
function formerGuest({ path, before, after }: Change, { documents, now }: Stores): Write[] {
  const [, folderId = '', uid = ''] = membership.exec(path) ?? [];
  const { status, invitedBy } = before?.plain ?? {};
  if (!before || after || !folderId || status !== 'ACCEPTED' || !isId(invitedBy)) return [];
  const lookBefore: Look = (place) => (place === path ? before.plain : documents.look(place));
  // Who was asked in by somebody who had come by the folder's link couldn't read all that was said there.
  const couldRead = cameByInvitation(lookBefore, folderId, uid);
  return [mergeOf(formerGuestPath(folderId, uid), { invitedBy, ...(couldRead && { readUntil: now() }) })];
}

/**
 * Lists of members leave out who has none: somebody could read along whom nobody sees, or could put out. Nor does anybody ask
 * thousands whom they have made up into somebody else's folder, where each look at who is there would read them all and its owner sees
 * none, or into a team, which would have no room left for whoever gets the account back.
 */
function missingProfile(change: Change, writer: string, { accounts, documents }: Stores): Write[] {
  const { path, before, after } = change;
  const [, folderId = '', member] = membership.exec(path) ?? [];
  const uid = member ?? (path.startsWith('teams/') && after?.plain.userId);
  if (!isId(uid) || !after || documents.look(`users/${uid}`)) return [];
  const account = accounts.get(uid);
  if (account) return [setOf(`users/${uid}`, { firebaseUID: uid, name: account.name || nameFrom(account.email) })];
  if (!before && uid !== writer && !isOwner(documents.look, folderId, writer)) throw invalid('There is no such person');
  return [];
}

/**
 * Who is asked into a team goes by the address: anybody may have anybody's name and picture. So nobody keeps theirs to
 * themselves, or shows one that they have only signed up with: then it says that there is none.
 */
function addressOfSender({ path, after }: Change, writer: string, accounts: Stores['accounts']): Write[] {
  if (!path.startsWith('teams/') || !after) return [];
  const { email = null, isVerified = false } = accounts.get(writer) ?? {};
  const ownerEmail = isVerified ? email : null;
  return after.plain.ownerEmail === ownerEmail ? [] : [mergeOf(path, { ownerEmail })];
}

/** Older apps put themselves into the other one's list first, and say only then that they ask. */
function missingLink({ path, before, after }: Change, writer: string, documents: Documents): Write[] {
  const [collection, id = '', ...deeper] = path.split('/');
  const isOthers = collection === 'users' && !deeper.length && id !== writer;
  const isAdded = isOthers && holds(after?.plain.teamIds, writer) && !holds(before?.plain.teamIds, writer);
  const link = teamPath(writer, id);
  return isAdded && !documents.look(link) ? [setOf(link, { ownerId: writer, teamId: writer, userId: id })] : [];
}

/** Apps ask one at a time. Each hears of it, by several writes for which everybody else waits. */
const MOST_ASKED = 100;
/**
 * By somebody who came by the folder's link, and who haven't answered yet. They can read it also once it is closed and that one
 * has left, and its owner takes away each by itself.
 */
const MOST_OF_VISITOR = 50;

const noticeTo = /^users\/([^/]+)\/notifications\/([^/]+)$/;

/**
 * Whoever joins a folder after they were asked has agreed to be linked with whom they find there. Of an open one they
 * would do so unawares, if nobody had told them; or long ago, where nobody looks.
 */
function missingNotices(changes: Change[], writer: string, { documents, now }: Stores): Write[] {
  const isAsked = (change: Change['after']) => change?.plain.status === 'PENDING';
  const asked = changes.flatMap(({ path, before, after }) => {
    const [, goalId, uid] = (isAsked(after) && !isAsked(before) && membership.exec(path)) || [];
    return goalId && uid && uid !== writer ? [{ goalId, uid }] : [];
  });
  if (!asked.length) return [];
  if (asked.length > MOST_ASKED) throw invalid('Nobody asks so many people at once');
  for (const goalId of new Set(asked.map((each) => each.goalId)))
    if (
      !cameByInvitation(documents.look, goalId, writer) &&
      documents.find(invitationsBy(writer, goalId, MOST_OF_VISITOR + 1)).length > MOST_OF_VISITOR
    )
      throw invalid('Guests ask no more people in');
  const isNew = ({ type, dateCreated }: Plain) => type === 'GOAL_INVITE' && Number(dateCreated) > now() - DAY;
  const told = changes.flatMap(({ path, after }) =>
    after && isNew(after.plain) ? `${noticeTo.exec(path)?.[1]} ${after.plain.goalId}` : [],
  );
  const known = new Set(told);
  const { look } = evidenceIn(documents);
  // Older apps tell them a moment before. Not by all that they have been told: who asks isn't to learn how much that is.
  const isTold = ({ goalId, uid }: (typeof asked)[number]) =>
    known.has(`${uid} ${goalId}`) ||
    [`users/${uid}/notifications`, unprovenNotices(uid)].some((collection) =>
      documents.find(compileFind({ collection, where: [['goalId', '==', goalId]] })).some(({ plain }) => isNew(plain)),
    );
  const name = nameOf(look, writer) || 'Somebody';
  return asked
    .filter((each) => !isTold(each))
    .map(({ goalId, uid }) => {
      const text = `${name} invited you to their folder: '${look(`goals/${goalId}`)?.title ?? ''}'`;
      const notice = { userId: writer, goalId, type: 'GOAL_INVITE', attachmentId: 'NONE', text, isRead: false };
      const more = { inviter_name: name, dateCreated: now() };
      return setOf(`users/${uid}/notifications/${newDocumentId()}`, { ...notice, ...more });
    });
}

const invitationsBy = (uid: string, folderId: string, limit?: number) =>
  compileFind({
    collection: `goals/${folderId}/users`,
    limit,
    where: [
      ['invitedBy', '==', uid],
      ['status', '==', 'PENDING'],
    ],
  });

/**
 * Whom they had asked before they were put out doesn't come back with them: by now they may be somebody else, who was given
 * the address that a stranger had signed up with.
 */
function endsOfRemovals(changes: Change[], writer: string, { accounts, documents }: Stores): Write[] {
  let letters = 0;
  return changes.flatMap(({ path, after }) => {
    const [, folderId = '', uid = ''] = membership.exec(path) ?? [];
    const removal = removalPath(folderId, uid);
    const isAsked = uid && uid !== writer && after?.plain.status === 'PENDING';
    if (!isAsked || !documents.look(removal)) return [];
    // Who has no account has asked nobody. Made-up names may be such as no index tells apart.
    const invitations = accounts.get(uid) ? documents.find(invitationsBy(uid, folderId)) : [];
    // No commit removes more, and everybody waits while they are read.
    letters += invitations.reduce((sum, each) => sum + each.letters, 0);
    if (letters > MOST_OF_COMMIT) throw invalid('The commit is too large');
    return [remove(removal), ...invitations.map((each) => remove(each.path))];
  });
}

/** Apps leave one at a time. Each has consequences, for which everybody else waits. */
const MOST_LEFT = 100;

function consequences(
  { path, before, after }: Change,
  together: Change[],
  { writer, ...stores }: Stores & { writer: string },
): Write[] {
  const { documents } = stores;
  const [collection, id = '', within, uid = ''] = path.split('/');
  const parts = path.split('/').length;
  if (collection === 'goals' && within === 'users' && parts === 4 && uid !== writer) {
    return after ? [] : [setOf(removalPath(id, uid), { removedBy: writer })];
  }
  if (collection === 'users' && parts === 2 && id === writer) {
    // A record that was begun anew by mistake is as it was by now.
    const teamIds = documents.look(path)?.teamIds;
    const staying = new Set(listOf(teamIds));
    const left = listOf(before?.plain.teamIds).filter((other) => !staying.has(other));
    if (left.length > MOST_LEFT) throw invalid('Nobody leaves so many teams at once');
    // Who has never asked may do so later on. Apps remove the link by the same commit.
    const hasAsked = (other: string) => {
      const link = teamPath(other, writer);
      return documents.look(link) !== null || together.some((each) => each.path === link);
    };
    return [
      ...left.flatMap((other) => [
        ...(hasAsked(other) ? [setOf(leavingPath(writer, other), { userId: other })] : []),
        remove(teamPath(writer, other)),
        remove(teamPath(other, writer)),
      ]),
      ...(lengthOf(teamIds) > lengthOf(before?.plain.teamIds) ? latestAsking(writer, [], documents) : []),
    ];
  }
  // Whoever asks stands in the other one's list.
  if (collection === 'users' && parts === 2 && holds(before?.plain.teamIds, writer))
    return holds(after?.plain.teamIds, writer) ? [] : [remove(teamPath(writer, id))];
  const member = after?.plain.userId;
  if (collection !== 'teams' || before || !isId(member)) return [];
  const name = nameOf(documents.look, writer) || 'Somebody';
  const theirs = teamPath(member, writer);
  const hasAsked = documents.look(theirs) !== null;
  const isAnswer = hasAsked && !isMeantForAnother(after, member, stores);
  const text = isAnswer ? `${name} is in your team now` : `${name} would like to have you in their team`;
  const notice = { userId: writer, toUserId: member, goalId: 'NONE', type: 'TEAM_INVITE', attachmentId: 'NONE', text };
  return [
    remove(leavingPath(writer, member)),
    ...(hasAsked && !isAnswer ? [remove(theirs)] : []),
    ...latestAsking(member, [writer], documents),
    setOf(`generic_notifications/${newDocumentId()}`, notice),
  ];
}

/** Milliseconds that a phone on a slow line may take. */
const A_MOMENT = MINUTE / 2;

/** Whom it asks into a folder or a team. */
function askedBy({ path, after }: Change): unknown {
  const { status, type, userId } = after?.plain ?? {};
  if (status === 'PENDING') return membership.exec(path)?.[2];
  if (type === 'GOAL_INVITE') return noticeTo.exec(path)?.[1];
  return path.startsWith('teams/') && userId;
}

/**
 * Apps learn whose an address is, and ask that person a moment later. Who has given it up since, and was never its owner, would
 * come in the place of that one.
 */
function demandReceiver(change: Change, writer: string, { accounts, documents, now }: Stores): void {
  const uid = askedBy(change);
  const left = isId(uid) && uid !== writer && documents.look(leftAddress(uid));
  if (left && accounts.get(uid)?.email !== left.email && now() - Number(left.leftAt) < A_MOMENT)
    throw invalid('This person has just changed their address. Please try again.');
}

/** Far more than anybody looks through. */
const MOST_ASKING = 1000;

/**
 * Anybody may ask somebody into their team, with hundreds of accounts each day, and whoever had signed up with their address may have put
 * thousands there. Only the latest stay, or there would be no room left in this person's record, and their team be more than one answer
 * holds.
 */
function latestAsking(uid: string, more: readonly string[], { look }: Documents): Write[] {
  const person = look(`users/${uid}`);
  if (!person) return [];
  const teamIds = [...new Set([...listOf(person.teamIds), ...more])];
  const asking = teamIds.length > MOST_ASKING ? teamIds.filter((id) => !look(teamPath(uid, id))) : [];
  const gone = new Set(asking.slice(0, -MOST_ASKING));
  const latest = teamIds.filter((id) => !gone.has(id));
  if (isDeepStrictEqual(latest, person.teamIds)) return [];
  return [mergeOf(`users/${uid}`, { teamIds: latest }), ...[...gone].map((id) => remove(teamPath(id, uid)))];
}

/**
 * Whoever names an address means its owner, not somebody who signed up with it and has asked before: they say yes once
 * they have proven it. Older apps don't say what they were given, and to press "accept" names no unproven address.
 */
const isMeantForAnother = (link: Change['after'], member: string, { accounts }: Stores): boolean =>
  link?.plain.email != null && !accounts.get(member)?.isVerified;

const lengthOf = (value: unknown): number => (Array.isArray(value) ? value.length : 0);
const listOf = (value: unknown): string[] => (Array.isArray(value) ? [...new Set(value.filter(isId))] : []);
