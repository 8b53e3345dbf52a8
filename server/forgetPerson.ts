import { isId } from './access/people';
import type { Backend } from './Backend';
import { BOOKINGS } from './functions/bookedTimes';
import type { Find } from './store/Data';
import { askerIn, NOBODYS } from './store/FairLine';
import { inSlices, letOthersIn, SLICE, type Sliced } from './store/slices';
import { writeInParts } from './store/writeInParts';
import { setOf } from './store/writes';

const MOST_AT_ONCE = 1000;
/** In no network's name, as it goes on when the disk is full. Whoever signs in stands before all who delete much. */
const DELETION = askerIn(NOBODYS, 'deletion');

/** Far more than anybody has of folders, and habits in one. Whoever has stored millions would fill the memory with a list. */
const MOST_LISTED = 10_000;
/** Where the paths alone are wanted. */
const paths = { pick: () => ({}), limit: MOST_LISTED };

type Stores = Pick<Backend, 'data' | 'database' | 'documents' | 'objects' | 'tree' | 'now'>;

/**
 * Deletes what only this person could reach. What others share with them stays, under a name that tells nothing. It
 * may stop anywhere and be repeated.
 */
export async function forgetPerson(stores: Stores, uid: string): Promise<void> {
  await forgetRecords(stores, uid);
  await removeFiles(stores, uid);
}

async function forgetRecords(stores: Stores, uid: string): Promise<void> {
  const { data, database, documents, tree, now } = stores;
  const entries = await data.find({
    collection: `users/${uid}/timeline`,
    pick: ({ goalId }) => ({ goalId: isId(goalId) ? goalId : null }),
    limit: MOST_LISTED,
  });
  const own = await data.find({ collection: 'goals', where: [['userId', '==', uid]], ...paths });
  const deleted = await data.find({ collection: 'deleted_goals', where: [['userId', '==', uid]], ...paths });
  for (const { id } of [...own, ...deleted]) if (!(await hasOthers(stores, id, uid))) await removeFolder(stores, id);
  // Thousands of entries may name the same one.
  for (const id of new Set(entries.map(({ data: entry }) => entry.goalId)))
    if (isId(id)) await removeCheckins(stores, id, uid);

  await leaveTeams(stores, uid);
  const workspaces = await data.find({
    collection: 'workspaces',
    where: [['admins', 'array-contains', uid]],
    pick: ({ admins }) => ({ isAlone: (admins as string[]).every((each) => each === uid) }),
    limit: MOST_LISTED,
  });
  const alone = workspaces.filter(({ data: { isAlone } }) => isAlone);
  for (const place of ['users', 'offline_sync']) await removeBelow(stores, `${place}/${uid}`);
  await removeFound(stores, { collection: 'user_feedback', where: [['userId', '==', uid]] });
  await removeFound(stores, { collection: BOOKINGS, where: [['ownerId', '==', uid]] });
  await remove(stores, [...alone.map(({ path }) => path), `contacts/${uid}`, `challenge_users/${uid}`]);
  const empty = setOf(`users/${uid}`, { name: 'deleted user', deletedOn: now() });
  await database.writeSoon(() => documents.commit([empty]), DELETION);
  const places = ['pushTokens', 'task_rankings', 'note_rankings', 'completed_tasks', 'calendars', 'pending_events'];
  for (const place of places) await tree.clear(`${place}/${uid}`, DELETION);
  await tree.clear(`${uid}/todays_focus`, DELETION);
}

/** Somebody who was only asked has seen nothing of it that is theirs. */
async function hasOthers({ data }: Stores, folderId: string, uid: string): Promise<boolean> {
  if (!(await data.read(`goals/${folderId}`))) return false;
  const members = await data.find({
    collection: `goals/${folderId}/users`,
    where: [['status', 'in', ['OWNER', 'ACCEPTED']]],
    limit: 2,
  });
  return members.some(({ id }) => id !== uid);
}

async function removeFolder(stores: Stores, id: string): Promise<void> {
  const { data, tree } = stores;
  // Its place stays taken: nobody may answer for it to those who still have its link.
  await data.change(async (change) => change.set(`deleted_goals/${id}`, { id }));
  await removeBelow(stores, `goals/${id}`);
  await removeFound(stores, { collection: 'archived_tasks', where: [['goalId', '==', id]] });
  await remove(stores, [`goals/${id}`]);
  for (const place of ['task_comments', 'task_history', 'board_history']) await tree.clear(`${place}/${id}`, DELETION);
  // Not all that stands under the id: people choose it, and another place may have the same name.
  for (const part of ['board', 'mouse_events']) await tree.clear(`${id}/${part}`, DELETION);
}

/** In folders of others nobody else could read them. */
async function removeCheckins(stores: Stores, folderId: string, uid: string): Promise<void> {
  const habits = await stores.data.find({ collection: `goals/${folderId}/routine`, ...paths });
  for (const { path } of habits) await removeBelow(stores, `${path}/users/${uid}`);
}

async function leaveTeams(stores: Stores, uid: string): Promise<void> {
  const { data } = stores;
  const mates = await data.find({ collection: 'users', where: [['teamIds', 'array-contains', uid]], ...paths });
  for (const { path } of mates)
    await data.change(async (change) => {
      const { teamIds } = (await change.read(path)) ?? {};
      if (Array.isArray(teamIds)) change.merge(path, { teamIds: teamIds.filter((id) => id !== uid) });
    });
  const links = await Promise.all(
    ['ownerId', 'userId'].map((field) => data.find({ collection: 'teams', where: [[field, '==', uid]], ...paths })),
  );
  await remove(
    stores,
    links.flat().map(({ path }) => path),
  );
}

/** Some at a time, as people may have millions. Or nothing, below each of thousands of habits: to see that takes a while, too. */
async function removeBelow(stores: Stores, path: string): Promise<void> {
  await letOthersIn(DELETION);
  const first = () => stores.documents.pathsBelow(path, MOST_AT_ONCE);
  for (let some = first(); some.length; some = first()) await remove(stores, some);
}

async function removeFound(stores: Stores, query: Find): Promise<void> {
  const some = await stores.data.find({ ...query, ...paths });
  await remove(
    stores,
    some.map(({ path }) => path),
  );
  if (some.length === MOST_LISTED) await removeFound(stores, query);
}

/**
 * As many in one write as take a moment, and then the next ones: whoever signs in or stores a file meanwhile would wait for all
 * that stand in line. Each by itself, as a few large ones would be too much for one commit.
 */
async function remove({ database, documents }: Stores, paths: string[]): Promise<void> {
  let gone = 0;
  const removeSome = () => {
    const end = performance.now() + SLICE;
    let next = gone;
    while (next < paths.length && performance.now() < end)
      documents.commit([{ kind: 'delete', path: paths[next++] as string }]);
    database.afterWrite(() => {
      gone = next;
    });
    return next < paths.length;
  };
  if (paths.length) await writeInParts(database, removeSome, DELETION);
}

/** Their pictures and files to which nothing leads any more. */
async function removeFiles(stores: Stores, uid: string): Promise<void> {
  for (let last: string | undefined; ; ) {
    // One search ends for all who delete much at the same moment.
    await letOthersIn(DELETION);
    const names = stores.objects.uploadedBy(uid, last);
    if (!names.length) return;
    const unused = await unusedOf(stores, names);
    await stores.objects.remove(unused);
    last = names.at(-1);
  }
}

interface Search {
  left: Set<string>;
  done: Promise<unknown>;
}
/** Of each backend, what has not begun yet. */
const next = new WeakMap<Stores['objects'], Search>();
let last: Promise<unknown> = Promise.resolve();

/** All that everybody has stored is looked through for it, so once for all who wait by then. */
async function unusedOf(stores: Stores, names: readonly string[]): Promise<string[]> {
  const { left, done } = next.get(stores.objects) ?? beginSearch(stores);
  for (const name of names) left.add(name);
  await done;
  return names.filter((name) => left.has(name));
}

function beginSearch(stores: Stores): Search {
  const left = new Set<string>();
  const done = last.then(() => {
    next.delete(stores.objects);
    return inSlices(leaveUsed(stores, left));
  });
  last = done.catch(() => {});
  next.set(stores.objects, { left, done });
  return { left, done };
}

function* leaveUsed({ documents, tree }: Stores, left: Set<string>): Sliced<void> {
  for (const texts of [documents.textsWith('/o/'), tree.textsWith('/o/')])
    for (const text of texts) {
      yield;
      for (const [, name = ''] of text.matchAll(/\/o\/([\w-]+)/g)) {
        left.delete(name);
        // Only its still picture leads to a video.
        left.delete(name.replace('THUMBNAIL_', ''));
        yield;
      }
    }
}
