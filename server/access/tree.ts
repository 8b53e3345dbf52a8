import { isStorable } from '@/data/rules/shapes';
import { archivePathOf } from '@/data/rules/storedFields';
import type { TaskRecord } from '@/tasks/records';
import { hasMoreShapes, parsedOrNull } from '../json';
import { demandTime } from '../store/rests';
import { isBranch } from '../store/treeValues';
import type { Caller, Find, Look, Plain } from './caller';
import { all, any, bytesOf } from './conditions';
import {
  cameByInvitation,
  isId,
  isLinked,
  isMember,
  isOpenToAll,
  isReader,
  isSaidByRule,
  isStrangerIn,
  nameOf,
} from './people';

interface Request {
  caller: Caller;
  me: string | null;
  /** The ids in the path by the names that the table gives them, as far as the path goes. */
  ids: Record<string, string>;
  /** The path names one whole entry of the table. */
  isEntry: boolean;
  /** Of how many parts the path is. */
  depth: number;
  /** Only what pages show of the last entries is read. */
  isLatest: boolean;
  /** Nothing is stored there yet. */
  isNew: boolean;
  /** The same, for who reads. */
  isEmpty: () => boolean;
  after: unknown;
  /** What is stored there now: to read it takes long. */
  before: () => unknown;
  look: Look;
  find: Find;
}

type Condition = (request: Request) => boolean;

const own: Condition = ({ me, ids }) => ids.u === me;
const member: Condition = ({ me, ids, look }) => me !== null && isMember(look, ids.g as string, me);
/** Who has come by themself to a folder that is open to all sees its whiteboard as visitors do. */
const notAsStranger: Condition = ({ me, ids, look }) => me !== null && !isStrangerIn(look, ids.g as string, me);
const reader: Condition = ({ caller, ids, look }) => caller !== null && isReader(look, ids.g as string, caller);
/** Also signed out: people open shared boards before they have an account. */
const boardReader: Condition = (request) => isOpenToAll(request.look(`goals/${request.ids.g}`)) || reader(request);

export type Place = Pick<TaskRecord, 'id' | 'goalId'>;

/** Where items are that have left a folder, each by who has moved it. */
export const placesNow = (left: Plain): Map<string, Place> =>
  new Map(
    Object.entries(left).flatMap(([mover, place]): [string, Place][] => {
      // Earlier versions knew of one.
      if (mover === 'goalId' && isId(place)) return [[mover, { goalId: place, id: String(left.id) }]];
      return place && typeof place === 'object' ? [[mover, place as Place]] : [];
    }),
  );

const isInFolder = (look: Look, { goalId, id }: Place): boolean =>
  ['task', 'diary'].some((collection) => look(`goals/${goalId}/${collection}/${id}`) !== null);
const isArchived = (look: Look, { goalId, id }: Place): boolean => look(archivePathOf(id))?.goalId === goalId;

/**
 * What was deleted has gone with what was said of it and had stood in it, and so has what was archived for all who only read
 * there. Of what is in another folder by now those see it who are in both, as it is shown there.
 */
const ofItem: Condition = (request) => {
  const { ids, look, me } = request;
  const here = { goalId: ids.g as string, id: ids.t as string };
  if (!ids.t || !reader(request)) return false;
  if (isInFolder(look, here)) return true;
  const left = look(`goals/${here.goalId}/left/${here.id}`) ?? {};
  return [here, ...placesNow(left).values()].some(
    (place) => isMember(look, place.goalId, me as string) && (isInFolder(look, place) || isArchived(look, place)),
  );
};
/** Their app may follow a new item before that has arrived. */
const nothingSaid: Condition = ({ isEmpty }) => isEmpty();
const invited: Condition = ({ me, ids, look }) => me !== null && cameByInvitation(look, ids.g as string, me);
/** Whoever finds an open folder joins it by a single request. */
const talkReader = any(ofItem, invited, all(member, nothingSaid));
/**
 * What an item said before somebody changed it no app shows. Its members don't read it either: whoever finds an open folder
 * joins it by a single request.
 */
const asShown: Condition = ({ isLatest }) => isLatest;
/**
 * Pages listen to whole drawings, and to whole pointers. Anybody who came by a link could listen to hundreds of thousands of places
 * below them, and everybody would wait whenever one moves.
 */
const asDrawn: Condition = ({ depth }) => depth <= 3;
/** Drawings that were taken off a board stand in its earlier states, which each page stores and none reads. */
const drawingReader = any(
  invited,
  all(boardReader, ({ ids }) => ids.part === 'nodesAndConnections'),
);

const removing: Condition = ({ after }) => after === null;
const addingEntry: Condition = ({ isEntry, isNew, after }) => isEntry && isNew && after !== null;
const authorOf = (entry: unknown): unknown => (entry as Plain | null)?.userId;
const signingIt: Condition = ({ me, after }) => authorOf(after) === me;
/** Somewhat more than people may write in a comment, in any script. Fifty come at once, and nobody can take them away. */
const MOST_BYTES_SAID = 10_000;
const isSayable = (text: unknown): boolean =>
  typeof text === 'string' && text.length <= MOST_BYTES_SAID && bytesOf(text) <= MOST_BYTES_SAID;

const legible: Condition = ({ after }) => {
  const { array, ...entry } = (after ?? {}) as Plain;
  // The tree keeps lists as maps. Of a text each letter would pass for a value, and to look at millions of them takes half a minute.
  const fields = Object.entries({ ...entry, array: isBranch(array) ? Object.values(array) : array });
  return isSayable(entry.text) && fields.every(([field, value]) => isStorable(field, value));
};

/** Notes, arrows and their ends. Those that people draw are so long that one text has no room for as many. */
const MOST_DRAWN = 60_000;

/** For points and dashes. */
const LISTS_OF_ONE = 3;
/** Browsers read a full board at once, but for seconds where each thing has other fields, or in another order. */
const MOST_SHAPES = 20_000;

function countIn(text: string, mark: string): number {
  let count = 0;
  for (let at = text.indexOf(mark); at >= 0; at = text.indexOf(mark, at + 1)) count++;
  return count;
}

/** Whoever opens a board waits for each thing on it. One request may bring hundreds of texts that take long to look through. */
function countDrawn(text: unknown): number {
  demandTime();
  if (typeof text !== 'string') return 0;
  const count = Math.max(countIn(text, '{'), countIn(text, '[') / LISTS_OF_ONE);
  return count <= MOST_DRAWN && hasMoreShapes(text, MOST_SHAPES) ? Number.POSITIVE_INFINITY : count;
}

/**
 * Each part is one text. A map of many thousand values there could neither be read nor be written over. What was drawn
 * before there was a limit can be taken away little by little.
 */
const drawing: Condition = ({ isEntry, ids, after, before }) => {
  if (after === null) return true;
  if (isEntry) {
    const count = countDrawn(after);
    return typeof after !== 'object' && (count <= MOST_DRAWN || count < countDrawn(before()));
  }
  return (
    !ids.part &&
    isBranch(after) &&
    Object.values(after).every((part) => typeof part === 'string' && countDrawn(part) <= MOST_DRAWN)
  );
};

/** Letters. People's names are long, and stand there as they are. */
const POINTER = new Map([
  ['userId', 1000],
  ['username', 1000],
  ['color', 100],
  ['x', 100],
  ['y', 100],
]);
const isOfPointer = (field: string, value: unknown): boolean =>
  typeof value !== 'object' && `${value}`.length <= (POINTER.get(field) ?? -1);

/** Each move is told to all who look at the board. */
const pointing: Condition = ({ isEntry, ids, after }) => {
  if (after === null) return true;
  if (isEntry) return isOfPointer(ids.field as string, after);
  return !ids.field && isBranch(after) && Object.entries(after).every(([field, value]) => isOfPointer(field, value));
};

const signingForRule: Condition = ({ ids, after, look, find }) => {
  const { userId, text } = (after ?? {}) as Plain;
  return isSaidByRule(look, find, ids.g as string, { userId, text });
};

/** Far more than an event takes. All of them are read when the phone's app starts. */
const MOST_LETTERS_OF_EVENT = 300_000;

const inviting: Condition = ({ me, ids, after, look, find }) =>
  typeof after === 'string' &&
  after.length <= MOST_LETTERS_OF_EVENT &&
  me !== null &&
  isLinked(look, find, me, ids.u as string);

/**
 * What others are shown in somebody's name bears the name that this person has: the phone that asks whether to take an
 * event over knows nothing else of who sends it, and a pointer on a whiteboard has no profile beside it.
 */
export function signedEntry(caller: Caller, path: string[], value: unknown, look: Look): unknown {
  const [first, second, , field] = path;
  const isEvent = first === 'pending_events' && second !== caller?.uid;
  const isPointer = second === 'mouse_events';
  if (!caller || !(isEvent || isPointer) || !value) return value;
  const name = nameOf(look, caller.uid);
  if (isPointer) {
    const signature = new Map<string, unknown>([
      ['userId', caller.uid],
      ['username', name],
    ]);
    if (field) return signature.get(field) ?? value;
    if (typeof value !== 'object') return value;
    return Object.fromEntries(Object.entries(value).map(([part, each]) => [part, signature.get(part) ?? each]));
  }
  if (typeof value !== 'string' || value.length > MOST_LETTERS_OF_EVENT) return value;
  const event = parsedOrNull(value);
  // Phones read also what is too deep for us.
  // To copy a list of a hundred thousand takes long.
  return JSON.stringify({ ...(typeof event === 'object' && !Array.isArray(event) && event), organizer: name });
}

/** Far more than one has. */
const MOST_LETTERS_OF_TOKEN = 10_000;

/** One text: whoever had signed up with somebody's address could fill a map there for hours, which its owner has removed. */
const registering: Condition = ({ isEntry, after }) =>
  isEntry && (after === null || (typeof after === 'string' && after.length <= MOST_LETTERS_OF_TOKEN));

interface Rights {
  read: Condition;
  write: Condition;
}

const ownAll: Rights = { read: own, write: own };

/** What the first two parts of a path say goes for all below them. The first row that fits holds. */
const table: Record<string, Rights> = {
  'pushTokens/{u}/token': { read: own, write: all(own, registering) },
  'task_comments/{g}/{t}/{ms}': {
    read: talkReader,
    write: all(addingEntry, member, any(signingIt, signingForRule), legible),
  },
  'task_history/{g}/{t}/{ms}': { read: all(asShown, talkReader), write: all(addingEntry, member, signingIt, legible) },
  'board_history/{g}/{ms}': { read: all(asShown, member), write: all(addingEntry, member, signingIt, legible) },
  'task_rankings/{u}': ownAll,
  'note_rankings/{u}': ownAll,
  'completed_tasks/{u}/completed_tasks/{day}/{t}': ownAll,
  'calendars/{u}/calendar/{year}/{month}': ownAll,
  'pending_events/{u}/pending_events/{ms}': { read: own, write: any(all(own, removing), all(addingEntry, inviting)) },
  '{u}/todays_focus/{day}': ownAll,
  '{g}/board/{part}': { read: all(asDrawn, drawingReader), write: all(member, notAsStranger, drawing) },
  '{g}/mouse_events/{u}/{field}': { read: all(asDrawn, member), write: all(member, own, pointing) },
};

const rows = Object.entries(table).map(([pattern, rights]) => ({ parts: pattern.split('/'), rights }));

export function mayReadTree(
  caller: Caller,
  path: string[],
  look: Look,
  isLatest = false,
  isEmpty: () => boolean = () => false,
): boolean {
  const row = findRow(path);
  return row?.rights.read(toRequest(caller, path, row.parts, { look, isLatest, isEmpty })) ?? false;
}

export function mayWriteTree(
  caller: Caller,
  path: string[],
  isNew: boolean,
  after: unknown,
  look: Look,
  find: Find,
  before: () => unknown = () => null,
): boolean {
  const row = caller && findRow(path);
  return row?.rights.write(toRequest(caller, path, row.parts, { isNew, after, before, look, find })) ?? false;
}

/** To these places several people add, and nobody else can remove it. */
const GATHERED = [
  /^task_(comments|history)\/[^/]+\/[^/]+$/,
  /^board_history\/[^/]+$/,
  /^pending_events\/[^/]+\/pending_events$/,
  /^[^/]+\/mouse_events$/,
];
export const isGathered = (path: string[]): boolean => GATHERED.some((place) => place.test(path.join('/')));

/** By whose members it is decided who reads there. Undefined: it is somebody's own. */
export const folderOf = (path: string[]): string | undefined => path[findRow(path)?.parts.indexOf('{g}') ?? -1];

function findRow(path: string[]) {
  if (path.length < 2) return undefined;
  return rows.find(({ parts }) =>
    parts.every((part, i) => i >= path.length || part.startsWith('{') || part === path[i]),
  );
}

function toRequest(
  caller: Caller,
  path: string[],
  parts: string[],
  {
    isLatest = false,
    isNew = false,
    isEmpty = () => false,
    after = null,
    before = () => null,
    look,
    find = () => [],
  }: Pick<Request, 'look'> & Partial<Request>,
): Request {
  const ids: Record<string, string> = {};
  for (const [i, part] of parts.entries()) {
    if (part.startsWith('{') && i < path.length) ids[part.slice(1, -1)] = path[i] as string;
  }
  return {
    caller,
    me: caller?.uid ?? null,
    ids,
    isEntry: path.length === parts.length,
    depth: path.length,
    isLatest,
    isNew,
    isEmpty,
    after,
    before,
    look,
    find,
  };
}
