import { AUTOMATION_NAME } from '@/projects/records';
import { shownName } from '@/users/rules/shownName';
import type { Find, Look, Person, Plain } from './caller';

type Known = Pick<Person, 'uid' | 'isVerified'>;

/** How others see a name takes a while to find out, and somebody may tell hundreds of people something at once. */
const names = new WeakMap<object, string>();

/** As others see it. Empty: they have none. */
export function nameOf(look: Look, uid: string): string {
  const user = look(`users/${uid}`);
  if (!user) return '';
  const name = names.get(user) ?? shownName(user.name, user);
  names.set(user, name);
  return name;
}

/** A deleted folder's records stay, but they make nobody a member: what lies there is closed to all. */
const statusIn = (look: Look, folderId: string, uid: string): unknown =>
  look(`goals/${folderId}`) && look(`goals/${folderId}/users/${uid}`)?.status;

/** The owner's own record comes a moment after the folder; until then the folder itself tells. */
export function isMember(look: Look, folderId: string, uid: string): boolean {
  const status = statusIn(look, folderId, uid);
  return status === 'ACCEPTED' || status === 'OWNER' || isOwner(look, folderId, uid);
}

/** Somebody asked the address in, not yet the person: anyone can sign up under any address. */
export function isAddressInvited(look: Look, folderId: string, uid: string): boolean {
  if (statusIn(look, folderId, uid) !== 'PENDING') return false;
  const inviter = look(`goals/${folderId}/users/${uid}`)?.invitedBy;
  // Whoever was put out since would come back by a second account, and a stranger would be invited by theirs.
  return !isId(inviter) || (look(removalPath(folderId, inviter)) === null && !isStrangerIn(look, folderId, inviter));
}

export function isInvited(look: Look, folderId: string, { uid, isVerified }: Known): boolean {
  return isVerified && isAddressInvited(look, folderId, uid);
}

export function isOwner(look: Look, folderId: string, uid: string): boolean {
  return look(`goals/${folderId}`)?.userId === uid;
}

export function isOpenToAll(folder: Plain | null): boolean {
  return folder?.access_level === 'PUBLIC' || folder?.isSharedByLink === true;
}

export function isReader(look: Look, folderId: string, person: Known): boolean {
  return (
    isMember(look, folderId, person.uid) || isInvited(look, folderId, person) || isOpenToAll(look(`goals/${folderId}`))
  );
}

/**
 * Two people who may see each other's busy times and notify each other, because each of them has agreed to it: by
 * adding the other to their team, or by accepting an invitation. Who joined an open folder has agreed to nothing.
 */
export function isLinked(look: Look, find: Find, a: string, b: string): boolean {
  return a === b || areTeammates(look, a, b) || sharedFolders(look, find, a, b, cameByInvitation).length > 0;
}

export const areTeammates = (look: Look, a: string, b: string): boolean =>
  look(teamPath(a, b)) !== null && look(teamPath(b, a)) !== null;

/** By the owner's, or by that of somebody who came in this way: who joined an open folder asks in their own name. */
export function cameByInvitation(look: Look, folderId: string, uid: string): boolean {
  const passed = new Set<string>();
  let person: unknown = uid;
  // Two who joined may have asked each other.
  while (isId(person) && !passed.has(person)) {
    if (isOwner(look, folderId, person)) return true;
    const isIn = statusIn(look, folderId, person) === 'ACCEPTED';
    const invitedBy = isIn ? look(`goals/${folderId}/users/${person}`)?.invitedBy : null;
    passed.add(person);
    // Whom they have brought along stays a guest when they leave, but not when they are put out: it may be themself.
    const isGuide = person !== uid && look(removalPath(folderId, person)) === null;
    person = invitedBy ?? (isGuide ? look(formerGuestPath(folderId, person))?.invitedBy : null);
  }
  return false;
}

/** The place of somebody's record in a folder: tells the folder and the person. */
export const membership = /^goals\/([^/]+)\/users\/([^/]+)$/;

/**
 * Who has joined a folder by themself while it was open to all, or by its link once it had been. Whom its owner has asked in since, or
 * has in their team, they know.
 */
export function isStrangerIn(look: Look, folderId: string, uid: string): boolean {
  if (!look(`goals/${folderId}/users/${uid}`)?.hasSelfJoined || cameByInvitation(look, folderId, uid)) return false;
  const owner = look(`goals/${folderId}`)?.userId;
  return !isId(owner) || !areTeammates(look, owner, uid);
}

/** Nobody gives others more than they have: whom a stranger had asked in would be no stranger, also once the folder is closed. */
export const mayAskIn = (look: Look, folderId: string, uid: string): boolean =>
  isMember(look, folderId, uid) && !isStrangerIn(look, folderId, uid);

/** Who has asked somebody in who came before they had proven their address. */
export const unprovenInvitations = (uid: string): string => `users/${uid}/unproven_invitations`;

/**
 * Of which folders their invitations tell and in which words, each by the name of its notice. Anybody can sign up with somebody
 * else's address, and whoever knows a folder's id opens it once it is shared by link, be that long afterwards.
 */
export const unprovenNotices = (uid: string): string => `users/${uid}/unproven_notices`;

/** Says which address somebody gives up who has never proven it, and whether what was meant for its owner has gone. */
export const leftAddress = (uid: string): string => `users/${uid}/private/left_address`;

/** Says that a stranger may have been in the account: its owner got it by a reset mail, or knew not all who read along. */
export const begunUnproven = (uid: string): string => `users/${uid}/private/begun_unproven`;

/**
 * The backend notes who had asked somebody in who has left, and until when that one could read all that was said there. Who came by the
 * folder's link couldn't.
 */
export const formerGuestPath = (folderId: string, uid: string): string => `goals/${folderId}/former_guests/${uid}`;

/** Says that the owner would like to have the other one in their team. Together with its counterpart both are in it. */
export const teamPath = (owner: string, other: string): string => `teams/${owner}_${other}`;

/** The backend notes who was put out of a folder, and who left a team: others can't bring them back. */
export const removalPath = (folderId: string, uid: string): string => `goals/${folderId}/removed/${uid}`;
export const leavingPath = (uid: string, other: string): string => `users/${uid}/left_teams/${other}`;

/** Says who has put the note or picture with this id into an open folder, and so makes the post of it. */
export const placeOfPost = (id: string): string => `backend_published/${id}`;

/** Says that a folder is open to all, or once was. */
export const placeOfOpened = (folderId: string): string => `backend_opened/${folderId}`;

/**
 * The timelines only name folders to look at: people write their own, so membership itself is asked for.
 * Both are searched, as somebody who just joined has no entry yet.
 */
export function sharedFolders(look: Look, find: Find, a: string, b: string, isIn = isMember): string[] {
  const entries = [a, b].flatMap((uid) => find(`users/${uid}/timeline`));
  const folderIds = new Set(entries.map((entry) => entry.goalId).filter(isId));
  return [...folderIds].filter((id) => isIn(look, id, a) && isIn(look, id, b));
}

/** All that apps of any version have a rule say by itself in a comment, and more than they do in a notice. */
const DONE_BY_RULE = `${AUTOMATION_NAME}: marked this task as complete`;
const LONGEST_NOTICE_OF_RULE = 150;

/**
 * A stranger who had signed up with their address may have made rules in a folder of their own, and would go on there in their
 * name. Nobody comes by an invitation before the address is proven: whoever did, and has left by themself, may have made theirs.
 */
export function isForeignMaker(look: Look, folderId: string, uid: string): boolean {
  if (isMember(look, folderId, uid) || look(begunUnproven(uid)) === null) return false;
  return look(formerGuestPath(folderId, uid)) === null || look(removalPath(folderId, uid)) !== null;
}

/**
 * A folder's rules act in the name of who made them, whoever sets them off. What they say is signed, or was written by
 * that person into one of them: nobody else puts words into their mouth. They go on when their maker leaves. Who was put
 * out says nothing there any more in words of their own, nor does who may not have been its maker.
 */
export function isSaidByRule(look: Look, find: Find, folderId: string, { userId, text, type }: Plain): boolean {
  if (!isId(userId) || typeof text !== 'string' || !text) return false;
  // In the language of whoever's phone says it, and with the task's name.
  const isNotice = type === 'AUTOMATION' && text.startsWith(`${AUTOMATION_NAME}: `);
  const isSigned = text === DONE_BY_RULE || (isNotice && text.length <= LONGEST_NOTICE_OF_RULE);
  const rules = find(`goals/${folderId}/automations`, 'createdBy', userId);
  if (isSigned) return rules.length > 0;
  const isPutOut = look(removalPath(folderId, userId)) !== null;
  return (
    !isPutOut &&
    !isForeignMaker(look, folderId, userId) &&
    rules.some(({ action }) => (action as Plain | null)?.text === text)
  );
}

export function isTemplateAdmin(look: Look, caller: Person): boolean {
  return (
    (caller.isVerified && holds(look('ADMIN/TEMPLATES_ADMINS')?.emails, caller.email)) ||
    look(`users/${caller.uid}`)?.isAdmin === true
  );
}

export function isParticipant(look: Look, threadId: string, uid: string): boolean {
  return holds(look(`message_threads/${threadId}`)?.users_array, uid);
}

export function holds(list: unknown, item: string): boolean {
  return Array.isArray(list) && list.includes(item);
}

const MOST_LETTERS_OF_ID = 1500;

/** A text that can stand in a path as one part. */
export function isId(value: unknown): value is string {
  return typeof value === 'string' && value !== '' && value.length <= MOST_LETTERS_OF_ID && !value.includes('/');
}
