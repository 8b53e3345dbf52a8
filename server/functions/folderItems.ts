import { randomUUID } from 'node:crypto';
import { KINDS, type StoredLists } from '@/data/records';
import { groupsOf } from '@/data/rules/lists';
import { isReadable, readablePart } from '@/data/rules/shapes';
import { copyOf } from '@/data/rules/withoutRoom';
import type { GoalRecord, UserTimelineRecord } from '@/folders/records';
import { isPrivateTo } from '@/folders/rules/folderChoice';
import { isClosedToAll } from '@/folders/rules/folderView';
import type { RoutineRecord } from '@/habits/records';
import { isHiddenFor } from '@/habits/rules/routinesOfDay';
import type { NoteRecord, TaskRecord } from '@/tasks/records';
import { concerns, getRecurrentTaskCompletionsFieldName } from '@/tasks/rules/dayTasks';
import { askData } from '../access/askData';
import type { Look, Plain } from '../access/caller';
import { bytesOf } from '../access/conditions';
import { isId, isMember, isOpenToAll, removalPath } from '../access/people';
import { hiddenFrom, namesPlaces, placesTold } from '../access/views';
import { sentToMany } from '../json';
import type { Candidate, Data, Dated, Find, Reads } from '../store/Data';
import { eachOf, isTurnOver, letOthersIn } from '../store/slices';
import { digestOf } from '../store/tokens';
import { inShort } from './inShort';
import { boundEach, shareRoom, withinRoom } from './roomInDay';

export interface OwnFolder {
  folder: GoalRecord;
  entry: UserTimelineRecord;
}

/**
 * The folders that a person works in, or those they have completed, each once. People write their own list of
 * folders, so whether they may read one is asked of the folder itself.
 */
export async function foldersOf(data: Data, uid: string, isCompleted = false): Promise<OwnFolder[]> {
  const readAll = async () => foldersIn(data, uid, await data.find(inListOf(uid, isCompleted)));
  return (await data.ifItFits(readAll)) ?? latestFoldersOf(data, uid, isCompleted);
}

const inListOf = (uid: string, isCompleted: boolean): Find => ({
  collection: `users/${uid}/timeline`,
  where: [
    // JOINED, PRIVATE and PUBLIC, but not DEMO.
    ['type', '>', 'GOALMATES'],
    ['isCompleted', '==', isCompleted],
  ],
});

/** Letters of entries, and folders to which they lead, with letters of these. */
const [MOST_OF_LIST, MOST_FOLDERS, MOST_OF_LATEST] = [500_000, 100, 2_000_000];

/**
 * Whoever had signed up with somebody's address may have left more than one answer holds. What its owner has made since came
 * last.
 */
export async function latestFoldersOf(data: Data, uid: string, isCompleted = false): Promise<OwnFolder[]> {
  const entries = await data.find({ ...inListOf(uid, isCompleted), latest: MOST_OF_LIST });
  const fitting: Dated[] = [];
  let room = MOST_OF_LATEST;
  for (const entry of entries.sort((a, b) => b.created - a.created)) {
    room -= JSON.stringify(await readFolder(data, entry.data.goalId, uid)).length;
    if (room < 0 || fitting.length === MOST_FOLDERS) break;
    fitting.push(entry);
  }
  return foldersIn(data, uid, fitting);
}

async function foldersIn(data: Reads, uid: string, entries: readonly Dated[]): Promise<OwnFolder[]> {
  // Thousands of entries may lead to the same one, and each would hold a copy of it.
  const known = new Map<string, Promise<GoalRecord | null>>();
  const readOnce = (id: string) => {
    const folder = known.get(id) ?? readOpenFolder(data, id, uid);
    known.set(id, folder);
    return folder;
  };
  const found = await eachOf(entries, async ({ id, data: entry }) => {
    await letOthersIn(data.asker);
    const folder = await readFolder(data, entry.goalId, uid, readOnce);
    return folder && { folder, entry: Object.assign(entry, { id }) as unknown as UserTimelineRecord };
  });
  const byId = new Map<string, OwnFolder>();
  for (const each of found) if (each && !byId.has(each.folder.id)) byId.set(each.folder.id, each);
  const own = [...byId.values()];
  shareRoom(
    own.map(({ folder }) => folder),
    { writer: uid },
  );
  return own;
}

/**
 * A member's own old copy of a shared folder only leads to the folder itself. Only one step: two may lead to each other.
 * What somebody else calls a copy would be in none of their members' lists, and they couldn't leave it.
 */
export async function readFolder(
  data: Reads,
  id: unknown,
  uid: string,
  read = (each: string) => readOpenFolder(data, each, uid),
): Promise<GoalRecord | null> {
  const folder = isId(id) ? await read(id) : null;
  const { ownerGoalId } = folder ?? {};
  return folder?.userId === uid && isId(ownerGoalId) && ownerGoalId !== id ? read(ownerGoalId) : folder;
}

async function readOpenFolder(data: Reads, id: string, uid: string): Promise<GoalRecord | null> {
  const isTheirs = (look: Look) =>
    isMember(look, id, uid) || (isOpenToAll(look(`goals/${id}`)) && !look(removalPath(id, uid)));
  const folder = (await askData(data, isTheirs)) ? await data.read(`goals/${id}`, isTheirs) : null;
  return folder && (Object.assign(readablePart(folder), { id }) as GoalRecord);
}

/** Drawn anew at each start. Or whoever knows a folder's id, as who was put out of it, would learn who is still in there. */
const UNKNOWN = randomUUID();

/**
 * By which names somebody else hears of a person's folders. Whoever knows the id of one that is shared by link opens it, so
 * only who is in it is told. All others can still tell that two things lie in the same one.
 */
export async function namesFor(data: Reads, uid: string, folders: readonly GoalRecord[]): Promise<Map<string, string>> {
  const isIn = (id: string) => askData(data, (look) => isMember(look, id, uid));
  return new Map(
    await eachOf(folders, async ({ id }) => [id, (await isIn(id)) ? id : digestOf(UNKNOWN + id)] as const),
  );
}

/** Nobody has anything to do in one that its owner has closed. */
const goingOn = (folders: readonly GoalRecord[]) => folders.filter((folder) => !isClosedToAll(folder));

/** For each day that is shown, the days of each habit are looked up: a guest may have made thousands for every day. */
const USUAL_HABIT = 10_000;

/** Without those that the person hides; each with its folder. */
export async function habitsOf(data: Reads, folders: readonly GoalRecord[], uid: string): Promise<RoutineRecord[]> {
  const habits = await itemsIn<RoutineRecord>(data, uid, goingOn(folders), 'routine', { least: USUAL_HABIT });
  return withFolders(
    data,
    habits.filter((habit) => !isHiddenFor(habit, uid)),
    folders,
  );
}

/**
 * Bytes of all folders in a list, where each of them stands beside every one of its items. Each member's day begins with such a
 * list, and any of them may have made hundreds of columns and habits.
 */
const MOST_OF_FOLDERS = 1_000_000;
/** Twice a large project. On their way two that are alike take the place of one, but only where they stand as near as this. */
const [PACKED_TOGETHER, OF_OTHERS] = [20_000, 10];

/** Guests ask for such lists, too: what is left of the largest folders goes without. */
export async function withFolders<T extends { goalId: string }>(
  { asker }: Reads,
  items: readonly T[],
  folders: readonly GoalRecord[],
) {
  const found: { folder: GoalRecord; length: number; items: T[] }[] = [];
  const itemsOf = groupsOf(items, ({ goalId }) => goalId);
  for (const folder of folders) {
    await letOthersIn(asker);
    const bytes = bytesOf(folder);
    const length = bytes > PACKED_TOGETHER ? OF_OTHERS * bytes : bytes;
    found.push({ folder, length, items: itemsOf.get(folder.id) ?? [] });
  }
  const places = new Map<T, GoalRecord>();
  let room = MOST_OF_FOLDERS;
  for (const { folder, length, items } of found.sort((a, b) => a.length - b.length))
    for (const item of items) {
      if (room > 0) places.set(item, folder);
      room -= length;
    }
  const all: (T & { goal: GoalRecord | null })[] = [];
  for (const item of items) {
    // Some have thousands of fields.
    await letOthersIn(asker);
    all.push(copyOf(item, { goal: places.get(item) ?? null }));
  }
  return all;
}

interface Which extends Pick<Find, 'where' | 'anyOf' | 'isWanted' | 'mayRead'> {
  least?: number;
}

const PEOPLE = ['userId', 'usersArray', 'alertedUsers', 'updateByUserId'] as const;
type People = Pick<TaskRecord, (typeof PEOPLE)[number]>;
/** For whom tasks and habits are: each member's day asks it of all that a folder has. */
const knownPeople = new WeakMap<Candidate, People>();

function peopleOf(document: Candidate): People {
  const known = knownPeople.get(document);
  if (known) return known;
  const people: People = readablePart(document.part(PEOPLE));
  knownPeople.set(document, people);
  return people;
}

const authorOf = (document: Candidate) => peopleOf(document).userId ?? null;

/** What they have to do with, are reminded of or have done. A large team has tens of thousands of others. */
function tasksOf(data: Reads, uid: string, folders: readonly GoalRecord[], which: Which): Promise<TaskRecord[]> {
  const isWanted = (document: Candidate) => {
    const task = peopleOf(document);
    return concerns(task, uid) || task.updateByUserId === uid || !!task.alertedUsers?.includes(uid);
  };
  return itemsIn(data, uid, folders, 'task', { ...which, isWanted });
}

/** Of a team with many people on each card these are thousands a year, and nothing else comes with them. */
export function finishedTasksOf(data: Reads, uid: string, folders: readonly GoalRecord[]): Promise<TaskRecord[]> {
  shareRoom(folders, { writer: uid, isForDone: true });
  return tasksOf(data, uid, folders, { where: [['isCompleted', '==', true]] });
}

/** Repeating tasks stay open whatever they say: they are done for one person and day. */
export function openTasksIn(data: Reads, uid: string, all: readonly GoalRecord[]): Promise<TaskRecord[]> {
  const anyOf: Find['where'] = [
    ['isCompleted', '==', false],
    ['isRecurrent', '==', true],
  ];
  return tasksOf(data, uid, goingOn(all), { anyOf });
}

/**
 * An index finds them where a folder has much. In memory somebody may have filled it with the longest notes, whose fields would be read
 * anew for each member: asked by what is remembered of them, that takes nothing.
 */
const by = (uid: string, more: NonNullable<Find['where']> = []): Which => ({
  where: [['userId', '==', uid], ...more],
  isWanted: (document) => peopleOf(document).userId === uid,
});

export const notesOf = (data: Reads, folders: readonly GoalRecord[], uid: string): Promise<NoteRecord[]> =>
  itemsIn<NoteRecord>(data, uid, folders, 'diary', by(uid));

/** A list for each kind of record that people keep for themselves in shared folders, too: notes. */
export async function writtenBy(
  uid: string,
  data: Data,
  folders: readonly GoalRecord[],
): Promise<Omit<StoredLists, 'goals' | 'routines' | 'tasks' | 'reminders'>> {
  const { goal: _, routine: __, task: ___, reminder: ____, ...others } = KINDS;
  const lists = Object.values(others).map(async (row) => {
    if (!('list' in row)) return [];
    const read = (more: NonNullable<Find['where']> = [], places = folders) =>
      itemsIn(data, uid, places, row.collection, by(uid, more));
    const readLatest = async () => {
      const latest = (await latestFoldersOf(data, uid)).map(({ folder }) => folder);
      boundEach(latest);
      return read([], latest);
    };
    // Who has written for decades has more than one answer holds. The day shows what is for a day, and each folder reads its own.
    const items =
      (await data.ifItFits(() => read())) ?? (await data.ifItFits(() => read([['hasDueDate', '==', true]])));
    return [[row.list, items ?? (await data.ifItFits(readLatest)) ?? []]];
  });
  return Object.fromEntries((await Promise.all(lists)).flat());
}

/** Bytes of all that a day shows in short of one folder: guests may have made each of these, and somebody else have touched it. */
const MOST_IN_SHORT = 500_000;

/** As this person may see them. Null: nobody is signed in. In folders of their own list they read as members, or as all do. */
export async function itemsIn<T extends { id: string; goalId: string }>(
  data: Reads,
  uid: string | null,
  folders: readonly GoalRecord[],
  collection: string,
  { least, ...which }: Which = {},
): Promise<T[]> {
  /**
   * Apps know records by their ids. Whoever has learnt one could put theirs in its place, but is later. What somebody has
   * brought back from the archive is new itself: where nobody else gets it stands before all others.
   */
  const first = new Map<string, number>();
  const isIn = (look: Look) => (folderId: string) => uid !== null && isMember(look, folderId, uid);
  const own = uid && (collection === KINDS.routine.collection ? uid : getRecurrentTaskCompletionsFieldName(uid));
  const found = await eachOf(folders, async (folder) => {
    const isPrivate = isPrivateTo(uid, folder);
    const mayRead = (look: Look) =>
      isOpenToAll(look(`goals/${folder.id}`)) || (uid !== null && isMember(look, folder.id, uid));
    const { left = [], ...room } = withinRoom(folder, { least, authorOf });
    const documents = await data.find({
      collection: `goals/${folder.id}/${collection}`,
      ...room,
      mayRead,
      // What is kept for others takes half as much room again.
      isShared: !isPrivate,
      ...which,
    });
    const items: { item: T; created: number }[] = [];
    const ahead = isPrivate ? Number.MAX_SAFE_INTEGER : 0;
    await letOthersIn(data.asker);
    const isOpen = !left.length || (await askData(data, mayRead));
    for (const document of isOpen ? [...documents, ...left] : documents) {
      // To ask each time takes longer than the rest.
      if (isTurnOver()) await letOthersIn(data.asker);
      const { id, created: counted, writer } = document;
      const stored = 'data' in document ? document.data : inShort(document, own, MOST_IN_SHORT / left.length);
      const places = namesPlaces(stored)
        ? await askData(data, (look) => placesTold(stored, folder.id, isIn(look)))
        : undefined;
      const item = withTicks(itemFor(stored, { id, goalId: folder.id }, places), own, stored);
      writers.set(item, writer);
      const created = counted - ahead;
      items.push({ item: item as T, created });
      first.set(id, Math.min(created, first.get(id) ?? created));
    }
    return items;
  });
  return found.flat().flatMap(({ item, created }) => (created === first.get(item.id) ? item : []));
}

interface Item {
  id: string;
  goalId: string;
}

const writers = new WeakMap<object, string | null>();
/** Who has changed it last, which is seldom who has made it. Null: the backend. */
export const writerOf = (item: Item): string | null => writers.get(item) ?? null;

/**
 * By how they are stored. Hundreds of members begin their day with the same thousands of tasks. Of each they see the same but for the
 * days that they ticked off: `told` says which places it names for them.
 */
const alike = new WeakMap<Plain, { told: string; item: Plain & Item }>();

function itemFor(stored: Plain, names: Item, places: Plain | undefined): Item {
  const told = places ? JSON.stringify(places) : '';
  const known = alike.get(stored);
  if (known?.told === told) return known.item;
  const item: Plain & Item = copyOf(readablePart(places ? copyOf(stored, places) : stored), names);
  for (const field of Object.keys(item).filter(hiddenFrom(null))) delete item[field];
  alike.set(stored, { told, item: sentToMany(item) });
  return item;
}

/** `own`: the field that holds the days which this person has ticked off. */
function withTicks(item: Item, own: string | null, stored: Plain): Item {
  const ticks = own && stored[own];
  return ticks && isReadable(own, ticks) ? copyOf(item, { [own]: ticks }) : item;
}
