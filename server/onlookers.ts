import { setTimeout as pause } from 'node:timers/promises';
import { chunkArrayIntoSmallerChunks, groupsOf } from '@/data/rules/lists';
import { type Onlookers, PRIVATE_USER_FIELDS } from '@/users/records';
import { shownName } from '@/users/rules/shownName';
import { askData } from './access/askData';
import type { Look, Plain } from './access/caller';
import { begunUnproven, isId, isMember, isOpenToAll, leavingPath, removalPath, teamPath } from './access/people';
import { makeRoom } from './makeRoom';
import { noteFailure } from './noteFailure';
import type { Data, Find, Reads, Writer } from './store/Data';
import { eachOf } from './store/slices';
import { mergeOf, setOf, type Write } from './store/writes';

const keysOf = (uid: string) => `users/${uid}/private/integrations`;
/** Nobody but the backend reads and writes it. */
const questionFor = (uid: string) => `users/${uid}/private/onlookers`;

interface Question {
  /** Then nobody else can sign in any more. */
  hasNewPassword: boolean;
  /**
   * Folders of others that they were in by then. Who proves the address to join one knows whose it is. Without it nobody has
   * looked for them yet.
   */
  joined?: string[];
  /** One of their devices has said so. Another one may still show the question, and ends them all nevertheless. */
  isKnown?: boolean;
}

/**
 * Nobody has more, or works in more of others. A stranger may have left ten thousand within a day: their owner would never be
 * asked, as proxies give up an answer after a minute. All others are closed, or left, without a question.
 */
const MOST_FOLDERS = 1000;
/** Milliseconds. */
const PATIENCE = 5000;

/**
 * Stored together with the new password of who gets an account for themself: the process may end before anybody has looked for
 * those who read along, or on whose phone the person's messages come.
 */
export const questionAhead = (uid: string): Write[] => [
  setOf(questionFor(uid), { hasNewPassword: true }),
  mergeOf(keysOf(uid), { hasOnlookers: true, fcmToken: null, expoToken: null }),
];

/** Null: they aren't asked, or not any more. */
async function readQuestion(data: Data, uid: string): Promise<Question | null> {
  const read = async () => (await data.read(questionFor(uid))) as Question | null;
  const question = await read();
  if (!question || question.joined) return question;
  await askAboutOnlookers(data, uid, question);
  return read();
}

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
  let isAsked = false;
  const ask = (joined: string[]) => {
    isAsked = true;
    return data.change(async (change) => {
      change.set(questionFor(uid), { hasNewPassword, joined } satisfies Question);
      change.merge(keysOf(uid), { hasOnlookers: true });
    });
  };
  const noteFault = (error: unknown) => noteFailure('Looking for those who read along', error);
  const lookThroughAll = async () => {
    // Whom a stranger has turned down may ask the person.
    for await (const paths of data.pathsIn(`users/${uid}/left_teams`)) await removeAll(data, paths);
    const all = await foldersOfOthers(data, uid);
    const joined = all.slice(0, MOST_FOLDERS);
    const own = await firstOwn(data, uid);
    if (await onlookersIn(data, uid, joined)) await ask(joined);
    else {
      if (isAsked || hasNewPassword) await settleOnlookers(data, uid);
      // Only who works with them asks them to events.
      await data.clearTree(`pending_events/${uid}`);
    }
    if (own.length === MOST_FOLDERS) closeOwn(data, uid, new Set(own)).catch(noteFault);
    leaveFolders(data, all.slice(MOST_FOLDERS), uid).catch(noteFault);
    await forgetUnjoined(data, uid);
    return true;
  };
  const looking = lookThroughAll().catch(noteFault);
  const isDone = await Promise.race([looking, pause(PATIENCE, false, { ref: false })]);
  if (!isDone && !isAsked) await ask([]);
}

const idAt = (path: string) => path.slice(path.lastIndexOf('/') + 1);
const idIn = (id: unknown) => (isId(id) ? id : null);
const statusIn = ({ status }: Plain) => ({ status: shown(status) });
const hasJoined = ({ status }: Plain) => !!status && status !== 'PENDING';

const ownFolders = (data: Data, uid: string) => data.pathsIn('goals', ['userId', uid]);

async function firstOwn(data: Data, uid: string): Promise<string[]> {
  const own: string[] = [];
  for await (const some of ownFolders(data, uid)) if (own.push(...some) >= MOST_FOLDERS) break;
  return own.slice(0, MOST_FOLDERS);
}

const matesOf = (data: Reads, uid: string, limit?: number) =>
  data.find({
    collection: 'teams',
    where: [['ownerId', '==', uid]],
    limit,
    pick: ({ userId }) => ({ userId: idIn(userId) }),
  });

/**
 * Only those that the person works in. The folders themselves tell: whoever had the account before may have taken them out
 * of its list, and see there nevertheless what its owner does.
 */
async function foldersOfOthers(data: Data, uid: string): Promise<string[]> {
  const joined = await eachOf(await data.membershipsOf(uid), async (path) => {
    const [, id = ''] = path.split('/');
    const folder = await data.look(`goals/${id}`);
    const member = folder && folder.userId !== uid && (await data.look(path));
    return member && hasJoined(member) ? id : [];
  });
  return joined.flat();
}

/** Shown in one sheet, which must open whatever somebody has written. One press ends all others, too. */
const [MOST_LETTERS, MOST_NAMED] = [100, 50];
const shown = (text: unknown) => String(text ?? '').slice(0, MOST_LETTERS);
const titleOf = ({ title }: Plain) => shown(title);

/** Null: the person isn't asked, or not any more. */
export async function onlookersOf(data: Data, uid: string): Promise<Onlookers | null> {
  const question = await readQuestion(data, uid);
  return question && !question.isKnown ? onlookersIn(data, uid, question.joined) : null;
}

/** Null: there are none. */
async function onlookersIn(data: Data, uid: string, joined: readonly string[] = []): Promise<Onlookers | null> {
  const people = new Map<string, { folders: string[]; isInTeam: boolean }>();
  const openFolders: string[] = [];
  const personOf = (id: string) => {
    const known = people.get(id) ?? { folders: [], isInTeam: false };
    people.set(id, known);
    return known;
  };
  const addTitle = async (titles: string[], path: string) => {
    // All of it has to be read for that.
    if (titles.length < MOST_NAMED) titles.push((await data.readPart(path, titleOf)) ?? '');
  };
  for (const path of await firstOwn(data, uid)) {
    if (isOpenToAll(await data.look(path))) await addTitle(openFolders, path);
    for await (const members of data.pathsIn(`${path}/users`))
      for (const member of members) {
        if (people.size === MOST_NAMED) break;
        const isOther = idAt(member) !== uid && !!(await data.look(member))?.status;
        if (isOther) await addTitle(personOf(idAt(member)).folders, path);
      }
  }
  for (const id of joined) {
    // Who was put out since learns no more of it.
    const member = await data.look(`goals/${id}/users/${uid}`);
    const owner = member && hasJoined(member) && (await data.look(`goals/${id}`))?.userId;
    if (isId(owner)) await addTitle(personOf(owner).folders, `goals/${id}`);
  }
  for (const { data: link } of await matesOf(data, uid, MOST_FOLDERS))
    if (isId(link.userId)) personOf(link.userId).isInTeam = true;
  if (!people.size && !openFolders.length) return null;

  const found = [...people].slice(0, MOST_NAMED).map(async ([id, how]) => {
    const { name, profilePic, isNorim } = (await data.read(`users/${id}`)) ?? {};
    return {
      id,
      name: shown(shownName(name, { isNorim })),
      profilePic: typeof profilePic === 'string' ? profilePic : null,
      ...how,
    };
  });
  return { people: await Promise.all(found), openFolders };
}

/** Until they have been ended: afterwards the password is theirs. */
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
  const question = await readQuestion(data, uid);
  // They aren't asked any more.
  if (!question) return [];
  const { joined = [] } = question;
  await data.change(async (change) => change.set(begunUnproven(uid), {}));
  // Together: there may be so much of one that the others would wait for hours.
  const [left] = await Promise.all([
    closeOwn(data, uid),
    eachOf(joined, (id) => leaveFolder(data, id, uid)),
    leaveTeams(data, uid),
  ]);
  await data.change(async (change) =>
    change.merge(keysOf(uid), Object.fromEntries(PRIVATE_USER_FIELDS.map((field) => [field, null]))),
  );
  for (const place of ['pushTokens', 'pending_events']) await data.clearTree(`${place}/${uid}`);
  const byMember = groupsOf(left, ({ member }) => member);
  return [[uid, joined], ...[...byMember].map(([member, all]): Left => [member, all.map(({ id }) => id)])];
}

/** The person isn't asked again. */
export const keepOnlookers = (data: Data, uid: string, writer: Writer): Promise<void> =>
  data.change(async (change) => {
    if (await change.read(questionFor(uid))) change.merge(questionFor(uid), { isKnown: true });
    change.merge(keysOf(uid), { hasOnlookers: null });
  }, writer);

/** All have gone. */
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

/** Gives who was in which one. */
async function closeOwn(data: Data, uid: string, but?: ReadonlySet<string>): Promise<{ member: string; id: string }[]> {
  const left: { member: string; id: string }[] = [];
  for await (const own of ownFolders(data, uid))
    await eachOf(own, async (path) => {
      if (but?.has(path)) return;
      const id = idAt(path);
      for (const member of await closeFolder(data, id, uid)) left.push({ member, id });
    });
  return left;
}

async function closeFolder(data: Data, id: string, uid: string): Promise<string[]> {
  const path = `goals/${id}`;
  // First its door: who is put out could come in again. Nor does it stand for one of theirs any more.
  const folder = await data.look(path);
  if (folder && (isOpenToAll(folder) || folder.ownerGoalId))
    await data.change(async (change) => {
      const isPrivate = { isSharedByLink: false, access_level: 'PRIVATE', ownerGoalId: undefined };
      if (await change.look(path)) change.merge(path, isPrivate);
    });
  const members: string[] = [];
  for await (const some of data.pathsIn(`${path}/users`)) members.push(...some.map(idAt).filter((id) => id !== uid));
  if (!members.length) return [];
  await eachOf(members, (member) =>
    data.change(async (change) => {
      change.remove(`${path}/users/${member}`);
      change.set(removalPath(id, member), { removedBy: uid });
    }),
  );
  await data.change(async (change) => change.merge(path, { totalUsers: 1 }));
  // The last of them may have let in others until then.
  return [...members, ...(await closeFolder(data, id, uid))];
}

/**
 * Whoever had the account before may have put folders of theirs into its list, which needs no joining. Once such a one is open to all, its
 * habits stand in the owner's day, and each tick is seen there.
 */
async function forgetUnjoined(data: Data, uid: string): Promise<void> {
  for await (const entries of data.pathsIn(`users/${uid}/timeline`)) {
    const unjoined = await eachOf(entries, async (path) => {
      const isJoined = (look: Look) => {
        const id = look(path)?.goalId;
        const folder = isId(id) ? look(`goals/${id}`) : null;
        // One of their own may only lead to it.
        const seen = folder?.userId === uid && isId(folder.ownerGoalId) ? folder.ownerGoalId : id;
        return isId(seen) && isMember(look, seen, uid);
      };
      return (await askData(data, isJoined)) ? [] : path;
    });
    await removeAll(data, unjoined.flat());
  }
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

const MOST_TOGETHER = 100;

/**
 * Who has only asked goes on waiting for an answer. Whoever had the account before may have asked thousands a day, whom they
 * have made up: first those go who have answered, as they see something.
 */
async function leaveTeams(data: Data, uid: string): Promise<void> {
  const asked = new Set((await matesOf(data, uid)).map((link) => link.data.userId).filter(isId));
  const where: Find['where'] = [['userId', '==', uid]];
  const answers = await data.find({ collection: 'teams', where, pick: ({ ownerId }) => ({ ownerId: idIn(ownerId) }) });
  const answered = answers.map((link) => link.data.ownerId).filter((id): id is string => isId(id) && asked.has(id));
  await leaveMates(data, uid, asked);
  for (const some of chunkArrayIntoSmallerChunks([...new Set([...answered, ...asked])], MOST_TOGETHER)) {
    await data.change(async (change) => {
      for (const other of some) {
        change.remove(teamPath(uid, other));
        change.remove(teamPath(other, uid));
        change.set(leavingPath(uid, other), { userId: other });
      }
    });
    await eachOf(some, (other) => leaveMates(data, other, new Set([uid])));
  }
}

/** In the person's own record. */
async function leaveMates(data: Data, uid: string, mates: ReadonlySet<unknown>): Promise<void> {
  const path = `users/${uid}`;
  // Most are nobody.
  if (!(await data.look(path))) return;
  await data.change(async (change) => {
    const { teamIds } = (await change.read(path)) ?? {};
    if (Array.isArray(teamIds) && teamIds.some((id) => mates.has(id)))
      change.merge(path, { teamIds: teamIds.filter((id) => !mates.has(id)) });
  });
}
