import { DAY, MINUTE } from '@/dates/rules/days';
import { dueTimeOf } from '@/tasks/rules/dueTime';
import type { DocumentWrite, Kind, KindRecords } from '../records';
import { isLocalFile } from './isLocalFile';
import { groupsOf } from './lists';
import {
  areTooLong,
  isSame,
  LETTERS_OF_ONE,
  type ListedItem,
  MOST_LETTERS,
  mergeIfListed,
  mergeLists,
  withoutDeleted,
} from './mergeLists';
import { type AtOdds, mergeTexts, type Versions } from './mergeWords';
import { isStored, storedFields } from './storedFields';
import { copyOf } from './withoutRoom';

/** Where people write at length: what both have written stays. Of names the later ones hold. */
const LONG_WORDS: { [K in keyof KindRecords]?: readonly string[] } = {
  task: ['details', 'subTasks', 'itemCustomValuesObject'],
  note: ['text'],
  bundle: ['body', 'caption'],
  goal: ['description'],
};

/** One's column and the other's place in it would be where neither has put it; a rhythm of both might have no day. */
const TOGETHER = [
  ['columnId', 'position', 'chosenTaskStatus'],
  ['isRecurrent', 'recurrenceInterval', 'interval', 'countedFrom', 'chosenDays', 'requiredDaysOfMonth'],
];
const DUE = ['hasDueDate', 'dueDate', 'time'];

/** One value each, though it has parts: half of mine and half of theirs is what nobody has chosen. */
const CHOICES = ['bgColors', 'duration'];

/**
 * In all lists of a record that both have changed, and in all three versions. Beyond that mine hold, as the backend serves
 * others, too. What people write there finds room: a list takes ten thousand.
 */
const MOST_ENTRIES = 40_000;

type Fields = Record<string, unknown>;

/** Missing says the same as nothing, but an empty list may have its own meaning. */
const settled = (value: unknown): unknown => (value === '' || value === false ? null : (value ?? null));

export const isSameValue = (one: unknown, other: unknown): boolean => isSame(settled(one), settled(other));

/** What differs between two states of a record, as the later one has it; what it lacks is null. */
export function changedFields<Item extends object>(before: Item, after: Item): Partial<Item> {
  const [old, now] = [before as Fields, after as Fields];
  const names = [...new Set([...Object.keys(old), ...Object.keys(now)])];
  const changed = names.filter((name) => !isSameValue(old[name], now[name]));
  return Object.fromEntries(changed.map((name) => [name, now[name] ?? null])) as Partial<Item>;
}

/**
 * Somebody's edit of a record that others may have changed since it was opened: what they alone changed stays, and
 * so do both parts of lists and long words that both changed. Gives `theirs` itself if there is nothing of mine.
 */
export function mergeRecord<K extends keyof KindRecords>(kind: K, versions: Versions<KindRecords[K]>): KindRecords[K] {
  const fieldsOf = (record: object) => (kind === 'task' ? withDetails(record) : record) as Fields;
  const base = fieldsOf(versions.base);
  const mine = fieldsOf(versions.mine);
  const theirs = fieldsOf(versions.theirs);
  const changes: Fields = changedFields(base, mine);
  // Whoever makes room for another card moves this one along, and doesn't take it back from where somebody has put it. One
  // whose column has gone is only shown in another: there it still names the old one.
  const isElsewhere = ['columnId', 'chosenTaskStatus'].every((name) => !isSameValue(base[name], theirs[name]));
  if (isElsewhere && !('columnId' in changes || 'chosenTaskStatus' in changes)) delete changes.position;
  // What repeats has a date far ahead. Who only sets another hour doesn't put it off for years if it is due once by now.
  const isOver = !!base.isRecurrent && !!mine.isRecurrent && !theirs.isRecurrent;
  if (isOver) delete changes.dueDate;
  const isUndated = !!base.hasDueDate && !!mine.hasDueDate && !theirs.hasDueDate && !isOver;
  const together = [...TOGETHER, ...(isUndated ? [DUE] : [])]
    .filter((group) => group.some((name) => name in changes))
    .flat()
    .filter((name) => name in mine || name in theirs);
  const names = Object.keys(changes).filter((name) => isStored(kind, name) && !together.includes(name));
  const room = { letters: MOST_LETTERS, entries: MOST_ENTRIES };
  const merged = names.map((name): [string, unknown] => {
    const values = { base: base[name], mine: mine[name], theirs: theirs[name] };
    if (CHOICES.includes(name)) return [name, mine[name] ?? null];
    const isLong = !!LONG_WORDS[kind]?.includes(name);
    const isText = Object.values(values).every((value) => value == null || typeof value === 'string');
    return [
      name,
      isLong && isText ? mergeTexts(asTexts(values)) || null : mergeValue(values, isLong ? 'both' : 'mine', room),
    ];
  });
  const columns = merged.find(([name]) => name === 'columns');
  if (columns)
    columns[1] = standingColumns(columns[1], { base: base.columns, mine: mine.columns, theirs: theirs.columns });
  // A note's title is its words.
  const words = kind === 'note' && merged.find(([name]) => name === 'text');
  if (words) merged.push(['title', words[1]]);
  merged.push(...together.map((name): [string, unknown] => [name, mine[name] ?? null]));
  if (!merged.length) return versions.theirs;
  const record: Fields = { ...theirs, ...Object.fromEntries(merged) };
  // A note shows one picture. What somebody else has put there meanwhile stays: as a link, if mine is the one.
  const { imageUrl } = theirs;
  // One that lay on this device only has got its address by being uploaded.
  const isNew = imageUrl && !isLocalFile(base.imageUrl) && ![base.imageUrl, mine.imageUrl].includes(imageUrl);
  if (kind === 'note' && 'imageUrl' in changes && isNew) {
    if (mine.imageUrl) record.text = record.title = [record.text, imageUrl].filter(Boolean).join('\n');
    else record.imageUrl = imageUrl;
  }
  if ('dueDateTimestamp' in changes) record.dueDateTimestamp = momentOf(record, mine);
  // Each of two people may have left it to the other one, and it would be on nobody's list.
  if ([base, mine, theirs].every((each) => isSomebody(each.usersArray)) && !isSomebody(record.usersArray))
    record.usersArray = mine.usersArray;
  // Without names it means whoever has made it, who may just have switched it off.
  if ('alertedUsers' in changes) record.isAlertMe = isSomebody(record.alertedUsers);
  return record as KindRecords[K];
}

const isSomebody = (people: unknown): boolean => Array.isArray(people) && people.length > 0;

/** Their cards went with those that somebody has deleted: a new name would bring them back empty. */
function standingColumns(merged: unknown, versions: Versions<unknown>): unknown {
  const { base, mine, theirs } = versions;
  const lists = [merged, base, mine, theirs].map((list) => (Array.isArray(list) ? (list as ListedItem[]) : []));
  const [columns = [], before = [], ...now] = lists;
  const standing = withoutDeleted(columns, { before, now });
  // Two people may each have deleted one of the last two, and cards would stand on no board.
  return standing.length ? standing : (theirs ?? []);
}

interface QueuedEdit {
  opened?: object | null;
  item: object;
}

/** `theirs` with an edit from the offline queue, where a record has lost its type. */
export const withQueuedEdit = <Item extends object>(kind: Kind, { opened, item }: QueuedEdit, theirs: Item): Item =>
  mergeRecord(kind, { base: opened, mine: item, theirs } as Versions<object> as Versions<KindRecords[Kind]>) as Item;

/** The same for one document of several that are written together. */
export function withWrite<Item extends object>({ fields, opened }: DocumentWrite, theirs: Item): Item {
  // Who moves all cards of a column leaves alone what somebody has taken out of it meanwhile.
  const isElsewhere = !!opened && 'columnId' in opened && !isSameValue(opened.columnId, (theirs as Fields).columnId);
  return isElsewhere ? theirs : withQueuedEdit('bundle', { opened, item: { ...opened, ...fields } }, theirs);
}

/** One may have moved the day and the other the time. It goes by my zone, as the backend's own says nothing. */
function momentOf(record: Fields, { dueDateTimestamp: moment, ...mine }: Fields): unknown {
  const now = dueTimeOf(record);
  const chosen = dueTimeOf(mine);
  if (!moment || now.day === null || chosen.day === null) return moment ?? null;
  const minutes = (now.minutes ?? 0) - (chosen.minutes ?? 0);
  return Number(moment) + (now.day - chosen.day) * DAY + minutes * MINUTE;
}

/** Nobody else has changed it. */
export function isAsSent(kind: Kind, mine: object, merged: object): boolean {
  const { lastUpdated: _, ...others }: Fields = changedFields(storedFields(kind, mine), storedFields(kind, merged));
  return !Object.keys(others).length;
}

/** Older tasks have their description in `body`. */
export const withDetails = <Item extends object>(item: Item): Item =>
  'body' in item && item.body ? { ...item, details: item.body, body: null } : item;

const asTexts = ({ base, mine, theirs }: Versions<unknown>): Versions<string> => ({
  base: String(base ?? ''),
  mine: String(mine ?? ''),
  theirs: String(theirs ?? ''),
});

function mergeValue(
  { base, mine, theirs }: Versions<unknown>,
  atOdds: AtOdds,
  room: { letters: number; entries: number },
): unknown {
  if (isSameValue(base, theirs) || isSameValue(mine, theirs)) return mine ?? null;
  for (const list of [base, mine, theirs]) if (Array.isArray(list)) room.entries -= list.length;
  if (room.entries < 0) return mine ?? null;
  const listed = mergeIfListed({ base, mine, theirs }, atOdds, room);
  if (listed) return listed;
  if ([mine, theirs].some(Array.isArray)) return mergePlainLists({ base, mine, theirs }) ?? mine ?? null;
  return isByKey(mine) && isByKey(theirs)
    ? mergeKeys({ base: isByKey(base) ? base : {}, mine, theirs }, atOdds, room)
    : (mine ?? null);
}

/** Days, people, milestones: each counts by itself. */
function mergePlainLists({ base, mine, theirs }: Versions<unknown>): unknown[] | null {
  const lists = [base ?? [], mine ?? [], theirs ?? []];
  if (!lists.every(Array.isArray)) return null;
  const textOf = (value: unknown): string => JSON.stringify(value ?? null);
  if (lists.some((list) => areTooLong(list.map(textOf)))) return null;
  const [before = [], ours = [], others = []] = lists as Fields[][];
  const uploaded = groupsOf(others, (file) => JSON.stringify(file?.name));
  // A file that lay on this device only has got its address by being uploaded. Another one may have the same name.
  const places = new Map<unknown, Fields | undefined>();
  for (const file of before)
    if (isLocalFile(file?.uri)) places.set(file.uri, uploaded.get(JSON.stringify(file.name))?.shift());
  const listed = (list: Fields[]) =>
    list.map((each) => {
      const value = places.get(each?.uri) ?? each;
      return { id: textOf(value), value };
    });
  const merged = mergeLists({ base: listed(before), mine: listed(ours), theirs: listed(others) });
  return merged.map(({ value }) => value);
}

/** Not a choice, such as a priority: it is one or the other. */
const isByKey = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !('id' in value);

/** No name, choice or number. */
const isLongText = (value: unknown): boolean => typeof value === 'string' && /\n|.{50}/.test(value);

function mergeKeys({ base, mine, theirs }: Versions<Fields>, atOdds: AtOdds, room: { letters: number }): Fields {
  const merged = copyOf(theirs);
  for (const name of new Set([...Object.keys(base), ...Object.keys(mine)])) {
    if (isSame(base[name], mine[name])) continue;
    const values = { base: base[name], mine: mine[name], theirs: theirs[name] };
    const areWords = atOdds === 'both' && [values.mine, values.theirs].some(isLongText);
    const texts = areWords && asTexts(values);
    if (texts) room.letters -= LETTERS_OF_ONE + Object.values(texts).join('').length;
    const value = texts && room.letters > 0 ? mergeTexts(texts) : values.mine;
    if (value || name in mine) merged[name] = value;
    else delete merged[name];
  }
  return merged;
}
