import { groupsOf } from '@/data/rules/lists';
import { type Onlookers, PRIVATE_USER_FIELDS } from '@/users/records';
import { shownName } from '@/users/rules/shownName';
import type { Plain } from './access/caller';
import { begunUnproven, isId, isOpenToAll, leavingPath, removalPath, teamPath } from './access/people';
import { makeRoom } from './makeRoom';
import type { Data, Find, Reads, Writer } from './store/Data';
import { eachOf } from './store/slices';

const keysOf = (uid: string) => `users/${uid}/private/integrations`;
/** Nobody but the backend reads and writes it. */
const questionFor = (uid: string) => `users/${uid}/private/onlookers`;

interface Question {
  /** Then nobody else can sign in any more. */
  hasNewPassword: boolean;
  /** Folders of others that they were in by then. Who proves the address to join one knows whose it is. */
  joined: string[];
}

/** Nobody works in more. With thousands there would be no room to note them down, and nobody would be asked. */
const MOST_JOINED = 1000;

/**
 * Anybody can sign up with any address, share what will be written there, and wait for its owner. So whoever is the
 * first to prove the address is asked once whether they know those who read along.
 */
export async function askAboutOnlookers(
  data: Data,
  uid: string,
  { hasNewPassword }: Pick<Question, 'hasNewPassword'>,
): Promise<void> {
  await makeRoom(data, uid);
  const all = await foldersOfOthers(data, uid);
  const joined = all.slice(0, MOST_JOINED);
  const { people, openFolders } = await onlookersIn(data, uid, joined);
  if (!people.length && !openFolders.length) return;
  await data.change(async (change) => {
    change.set(questionFor(uid), { hasNewPassword, joined } satisfies Question);
    change.merge(keysOf(uid), { hasOnlookers: true });
  });
  await leaveFolders(data, all.slice(MOST_JOINED), uid);
}

/** Of all that somebody may have filled before, in the place of whoever is asked. */
const nothing = () => ({});
const idIn = (id: unknown) => (isId(id) ? id : null);
const statusIn = ({ status }: Plain) => ({ status: shown(status) });
const hasJoined = ({ status }: Plain) => !!status && status !== 'PENDING';

const ownFolders = (data: Reads, uid: string) =>
  data.find({
    collection: 'goals',
    where: [['userId', '==', uid]],
    pick: (folder) => ({ title: titleOf(folder), isOpen: isOpenToAll(folder) }),
  });

const matesOf = (data: Reads, uid: string) =>
  data.find({
    collection: 'teams',
    where: [['ownerId', '==', uid]],
    pick: ({ userId }) => ({ userId: idIn(userId) }),
  });

/**
 * Only those that the person works in. The folders themselves tell: whoever had the account before may have taken them out
 * of its list, and see there nevertheless what its owner does.
 */
async function foldersOfOthers(data: Data, uid: string): Promise<string[]> {
  const joined = await eachOf(await data.pathsWithId(uid, { name: 'users', below: 'goals' }), async (path) => {
    const [, id = ''] = path.split('/');
    const isOthers = await data.readPart(`goals/${id}`, ({ userId }) => userId !== uid);
    const isIn = isOthers && (await data.readPart(path, hasJoined));
    return isIn ? id : [];
  });
  return joined.flat();
}

/** Shown in one sheet, which must open whatever somebody has written. One press ends all others, too. */
const [MOST_LETTERS, MOST_NAMED] = [100, 50];
const shown = (text: unknown) => String(text ?? '').slice(0, MOST_LETTERS);
const titleOf = ({ title }: Plain) => shown(title);

/** Null: the person isn't asked, or not any more. */
export async function onlookersOf(data: Data, uid: string): Promise<Onlookers | null> {
  const question = (await data.read(questionFor(uid))) as Question | null;
  return question && onlookersIn(data, uid, question.joined);
}

async function onlookersIn(data: Data, uid: string, joined: readonly string[]): Promise<Onlookers> {
  const people = new Map<string, { folders: string[]; isInTeam: boolean }>();
  const personOf = (id: string) => {
    const known = people.get(id) ?? { folders: [], isInTeam: false };
    people.set(id, known);
    return known;
  };
  const own = await ownFolders(data, uid);
  for (const { path, data: folder } of own)
    for (const { id, data: member } of await data.find({ collection: `${path}/users`, pick: statusIn }))
      if (id !== uid && member.status) personOf(id).folders.push(String(folder.title));
  for (const id of joined) {
    // Who was put out since learns no more of it.
    if (!(await data.readPart(`goals/${id}/users/${uid}`, hasJoined))) continue;
    const folder = await data.readPart(`goals/${id}`, (each) => ({ userId: idIn(each.userId), title: titleOf(each) }));
    if (folder?.userId) personOf(folder.userId).folders.push(folder.title);
  }
  for (const { data: link } of await matesOf(data, uid)) if (isId(link.userId)) personOf(link.userId).isInTeam = true;

  const found = [...people].slice(0, MOST_NAMED).map(async ([id, { folders, isInTeam }]) => {
    const { name, profilePic, isNorim } = (await data.read(`users/${id}`)) ?? {};
    const how = { folders: folders.slice(0, MOST_NAMED), isInTeam };
    return {
      id,
      name: shown(shownName(name, { isNorim })),
      profilePic: typeof profilePic === 'string' ? profilePic : null,
      ...how,
    };
  });
  const open = own.filter(({ data: folder }) => folder.isOpen).slice(0, MOST_NAMED);
  return { people: await Promise.all(found), openFolders: open.map(({ data: folder }) => String(folder.title)) };
}

/** As long as the person is asked: afterwards the password is theirs. */
export async function mayOthersSignIn(data: Reads, uid: string): Promise<boolean> {
  const question = (await data.read(questionFor(uid))) as Question | null;
  return question?.hasNewPassword === false;
}

/** In whose list of folders some stand that they are no longer in. */
type Left = [uid: string, folderIds: readonly string[]];

/**
 * Afterwards the person is alone with what is theirs. It may stop anywhere and be repeated. Gives whose lists are still to be
 * cleared: whoever had the account before may have filled theirs, and would read on in the next folder until it was looked through.
 */
export async function endOnlookers(data: Data, uid: string): Promise<Left[]> {
  const question = (await data.read(questionFor(uid))) as Question | null;
  // They aren't asked any more.
  if (!question) return [];
  await data.change(async (change) => change.set(begunUnproven(uid), {}));
  const left = await eachOf(await ownFolders(data, uid), async ({ id }) =>
    (await closeFolder(data, id, uid)).map((member) => ({ member, id })),
  );
  await eachOf(question.joined, (id) => leaveFolder(data, id, uid));
  await leaveTeams(data, uid);
  await data.change(async (change) =>
    change.merge(keysOf(uid), Object.fromEntries(PRIVATE_USER_FIELDS.map((field) => [field, null]))),
  );
  for (const place of ['pushTokens', 'pending_events']) await data.clearTree(`${place}/${uid}`);
  const byMember = groupsOf(left.flat(), ({ member }) => member);
  return [[uid, question.joined], ...[...byMember].map(([member, all]): Left => [member, all.map(({ id }) => id)])];
}

/** They know them all, or all have gone. */
export const settleOnlookers = (data: Data, uid: string, writer?: Writer): Promise<void> =>
  data.change(async (change) => {
    change.remove(questionFor(uid));
    change.merge(keysOf(uid), { hasOnlookers: null });
  }, writer);

const MOST_LISTED = 10_000;

/** One by one: there may be more, and larger ones, than one change takes. */
const removeAll = (data: Data, paths: string[]) =>
  eachOf(paths, (path) => data.change(async (change) => change.remove(path)));

/** Some at a time: whoever had the account before may have stored millions. */
export async function removeEntries(data: Data, uid: string, folderIds: readonly string[]): Promise<void> {
  const gone = new Set<unknown>(folderIds);
  const entries = await data.find({
    collection: `users/${uid}/timeline`,
    pick: ({ goalId }) => (gone.has(goalId) ? {} : null),
    limit: MOST_LISTED,
  });
  await removeAll(
    data,
    entries.map(({ path }) => path),
  );
  if (entries.length === MOST_LISTED) await removeEntries(data, uid, folderIds);
}

/** Gives who was in it. */
async function closeFolder(data: Data, id: string, uid: string): Promise<string[]> {
  const path = `goals/${id}`;
  // First its door: who is put out could come in again. Nor does it stand for one of theirs any more.
  await data.change(async (change) => {
    const folder = await change.read(path);
    if (folder && isOpenToAll(folder)) change.merge(path, { isSharedByLink: false, access_level: 'PRIVATE' });
    if (folder?.ownerGoalId) change.merge(path, { ownerGoalId: undefined });
  });
  const members = (await data.find({ collection: `${path}/users`, pick: nothing })).filter(
    (member) => member.id !== uid,
  );
  if (!members.length) return [];
  await eachOf(members, (member) =>
    data.change(async (change) => {
      change.remove(member.path);
      change.set(removalPath(id, member.id), { removedBy: uid });
    }),
  );
  await data.change(async (change) => change.merge(path, { totalUsers: 1 }));
  // The last of them may have let in others until then.
  return [...members.map((member) => member.id), ...(await closeFolder(data, id, uid))];
}

/** Whoever had the account before may have joined thousands. */
async function leaveFolders(data: Data, ids: readonly string[], uid: string): Promise<void> {
  await eachOf(ids, (id) => leaveFolder(data, id, uid));
  await removeEntries(data, uid, ids);
}

/** With whom was asked into it in the person's name. */
async function leaveFolder(data: Data, id: string, uid: string): Promise<void> {
  const path = `goals/${id}`;
  const where: Find['where'] = [['invitedBy', '==', uid]];
  const asked = await data.find({ collection: `${path}/users`, where, pick: statusIn });
  await removeAll(
    data,
    asked.filter((member) => member.data.status === 'PENDING').map((member) => member.path),
  );
  const wasIn = await data.change(async (change) => {
    const member = await change.read(`${path}/users/${uid}`);
    change.remove(`${path}/users/${uid}`);
    return !!member;
  });
  await data.change(async (change) => {
    const folder = await change.read(path);
    if (wasIn && folder) change.merge(path, { totalUsers: Math.max(1, Number(folder.totalUsers ?? 1) - 1) });
  });
}

/** Who has only asked goes on waiting for an answer. */
async function leaveTeams(data: Data, uid: string): Promise<void> {
  const links = await matesOf(data, uid);
  for (const other of new Set(links.map(({ data: { userId } }) => userId).filter(isId))) {
    await data.change(async (change) => {
      change.remove(teamPath(uid, other));
      change.remove(teamPath(other, uid));
      change.set(leavingPath(uid, other), { userId: other });
    });
    for (const [person, mate] of [
      [uid, other],
      [other, uid],
    ])
      await data.change(async (change) => {
        const { teamIds } = (await change.read(`users/${person}`)) ?? {};
        if (Array.isArray(teamIds))
          change.merge(`users/${person}`, { teamIds: teamIds.filter((id: unknown) => id !== mate) });
      });
  }
}
