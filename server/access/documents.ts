import { isOfflineId } from '@/data/rules/offlineIds';
import { hasLocalFile } from '@/data/rules/offlineJobs';
import { isOwnMatter, isReadable, isStorable, isWhole } from '@/data/rules/shapes';
import { isDocumentPath } from '@/data/rules/toldChanges';
import { canBePlace } from '../store/treeValues';
import type { Write } from '../store/writes';
import type { Caller, Find, Look, Person, Plain } from './caller';
import { isSame, own, type Request } from './conditions';
import { documentTable, formerRecord, type Rights } from './documentTable';
import { holds, isId, isMember, isReader } from './people';
import { isByHidden, type QueryShape } from './searches';

export type { QueryShape };

export interface DocumentChange {
  path: string;
  before: Plain | null;
  after: Plain | null;
}

/** A missing document reads as missing, not as refused, to whoever may ask for it. */
export function mayReadDocument(caller: Caller, path: string, data: Plain | null, look: Look): boolean {
  const row = caller && findRow(path);
  if (!row) return false;
  const condition = row.rights.read ?? row.rights.readEach;
  if (!condition) return false;
  return data === null ? mayAskFor(caller, path, look) : condition(toRequest(caller, row, { stored: data, look }));
}

/** Whether somebody may learn if there is such a document. */
export function mayAskFor(caller: Caller, path: string, look: Look): boolean {
  const row = caller && findRow(path);
  if (!row) return false;
  const { ask, read } = row.rights;
  const condition = ask ?? (read === own ? own : null);
  return !condition || condition(toRequest(caller, row, { stored: null, look }));
}

/** Whether somebody may learn what stands there, or that nothing does. */
export const mayHearOf = (caller: Caller, path: string, stored: Plain | null, look: Look): boolean =>
  stored ? mayReadDocument(caller, path, stored, look) : mayAskFor(caller, path, look);

/**
 * Whether somebody may write at a place at all. What is closed to them they don't change unseen, whatever rights say of its content: how
 * long that takes, or whether there is room for it, would tell what it is. `read` isn't called for what they may not ask for.
 */
export function mayWriteAt(caller: Caller, path: string, read: () => Plain | null, look: Look): boolean {
  const row = caller && findRow(path);
  if (!row) return false;
  if (Object.values(row.ids).includes(caller.uid)) return true;
  if (row.rights.unseen) return row.rights.unseen.isOpen(row.ids);
  if (!mayAskFor(caller, path, look)) return false;
  const stored = read();
  return !stored || mayReadDocument(caller, path, stored, look);
}

/** For a place of which the writer sees nothing. */
export const takesUnseen = (write: Write): boolean => findRow(write.path)?.rights.unseen?.takes(write) ?? true;

/** Whether somebody reads nothing in a folder, or in its archive. */
export const isClosedTo = (
  caller: Caller,
  { folderId, isArchive }: { folderId: unknown; isArchive: boolean },
  look: Look,
): boolean =>
  !caller || !isId(folderId) || !(isArchive ? isMember(look, folderId, caller.uid) : isReader(look, folderId, caller));

/**
 * In all folders at once one finds what lies in one's own, and of what one may read elsewhere what names one: a client
 * that has it at hand would wait for ever for a search that leaves it out. Whoever knows the id of a folder that is shared
 * by link opens it, so only what one has written there oneself leads to that.
 */
export function mayFindAnywhere(caller: Caller, path: string, data: Plain | null, look: Look): boolean {
  const folderId = /^goals\/([^/]+)\//.exec(path)?.[1];
  if (!caller || !folderId) return false;
  if (isMember(look, folderId, caller.uid)) return true;
  const isMine = data?.userId === caller.uid;
  const isMoved = !!(data?.formerPlaces as unknown[] | null)?.length;
  const isTold =
    look(`goals/${folderId}`)?.access_level === 'PUBLIC'
      ? isMine || holds(data?.usersArray, caller.uid)
      : isMine && !isMoved;
  return isTold && mayReadDocument(caller, path, data, look);
}

/**
 * "each": the query is refused whole if it meets a document that may not be read;
 * "leaveOut": such documents are skipped before the limit counts.
 */
export function queryRule(caller: Caller, query: QueryShape, look: Look): 'each' | 'leaveOut' | 'refuse' {
  if (!caller || isByHidden(query, caller.uid)) return 'refuse';
  if (query.isGroup) return openGroups.includes(query.collection) ? 'leaveOut' : 'refuse';
  const row = findRow(`${query.collection}/?`);
  if (!row) return 'refuse';
  if (query.collection === 'archived_tasks' || isByIds(query)) return 'leaveOut';
  const { read, searches } = row.rights;
  const request = toRequest(caller, row, { stored: {}, look });
  const isAllowed = (!read || read(request)) && (!searches || searches(query, request));
  return isAllowed && (read || searches) ? 'each' : 'refuse';
}

const openGroups = ['task', 'diary'];

/** Folders in a person's timeline may be gone or closed to them by now. */
const isByIds = ({ collection, where }: QueryShape) =>
  collection === 'goals' && where.some(([field, test]) => field === '__name__' && test === 'in');

/** What stood before a batch or transaction: nobody gains a right by an earlier write of the same one. */
export type Circumstances = Pick<Request, 'look' | 'find' | 'now'>;

/**
 * Paths that are known to be allowed. Whoever reads bit by bit asks again for each: of a hundred large documents all would
 * be looked through hundreds of times.
 */
type Passed = { passed?: Set<string> };

export interface Refused {
  path: string;
  /** They might write there, but nobody writes this. */
  isIllegible: boolean;
}

/** All changes of one batch or transaction together. Null: the person may make them all. */
export function findRefused(
  caller: Caller,
  changes: DocumentChange[],
  { look, find, now, passed = new Set() }: Circumstances & Passed,
): Refused | null {
  if (!caller) return { path: changes[0]?.path ?? '', isIllegible: false };
  const batch = new Map<string, DocumentChange>();
  for (const change of changes) {
    // Two small steps for one document are one big step.
    const earlier = batch.get(change.path);
    batch.set(change.path, earlier ? { ...earlier, after: change.after } : change);
  }
  const lookAhead: Look = (path) => {
    const change = batch.get(path);
    return change ? change.after : look(path);
  };

  const isLegibleThere = (change: DocumentChange): boolean => isLegible(change, formerOf(change, look, lookAhead));

  const isAllowed = ({ path, before, after }: DocumentChange, isOfAnySize = false): boolean => {
    const row = findRow(path);
    if (!row) return false;
    const { create, update, remove } = row.rights;
    // Others read it as well: one odd value would take their screens with it.
    if (!isLegibleThere({ path, before, after })) return false;
    // Removing what isn't there changes nothing; clients do it to be sure.
    if (!before && !after) return mayAskFor(caller, path, look);
    // Requests can't name others. Everybody would see it, and nobody could change it or hear of it.
    if (!before && !isDocumentPath(path)) return false;
    // Apps make addresses of these ids, also the one that signs a phone's page in: it must not lead anywhere else. And
    // places in the tree, where what is said of a task lies: it knows no such names, and nobody could open the task.
    const isOfFolder = /^(goals|archived_tasks)\//.test(path);
    if (!before && isOfFolder && (/[\\?%\p{Cc}]/u.test(path) || !canBePlace(path))) return false;
    // What each object has, such as "constructor", apps don't take for an id: whoever joined such a folder could never leave it.
    if (!before && isOfFolder && path.split('/').some((part) => part in Object.prototype)) return false;
    // Phones take it for something of their own that waits to be sent: nobody could tick it off or delete it there.
    if (!before && !isOwnMatter(path) && path.split('/').some(isOfflineId)) return false;
    const condition = !before ? create : after ? update : remove;
    const request = { stored: before, next: after, look, find, now, lookAhead, isOfAnySize };
    return condition?.(toRequest(caller, row, request)) ?? false;
  };
  const isClosed = ({ path, before }: DocumentChange) =>
    !passed.has(path) && !mayWriteAt(caller, path, () => before, look);
  // What the others may become depends on what such a place holds.
  const closed = [...batch.values()].find(isClosed);
  if (closed) return { path: closed.path, isIllegible: false };

  const refused = [...batch.values()].find((change) => {
    if (!passed.has(change.path) && !isAllowed(change)) return true;
    passed.add(change.path);
    return false;
  });
  return refused ? { path: refused.path, isIllegible: !isLegibleThere(refused) || isAllowed(refused, true) } : null;
}

/** Copies of deleted folders, as odd as those were. */
const isReadByNobody = (path: string): boolean => path.startsWith('deleted_goals/');

/**
 * What the document was, or where it was: what goes into the archive, out of it or to another folder holds as much as
 * before, and so does the copy by which rules tell what has changed.
 */
export function formerOf({ path, before, after }: DocumentChange, look: Look, lookAhead: Look): Plain | null {
  if (path.includes('/OLD_TASKS/')) return look(path.replace('/OLD_TASKS/', '/task/'));
  const ids = findRow(path)?.ids ?? {};
  if (before || !after || !(ids.t || ids.n) || !isReadable('formerPlaces', after.formerPlaces)) return before;
  return formerRecord({ ids, next: after, look, lookAhead });
}

/**
 * Phones upload what lies at such an address as soon as their person changes the record, and all who read it get the
 * new one. So nobody names a file of somebody else's phone: its session lies in one.
 */
const namesLocalFile = (before: Plain | null, after: Plain): boolean =>
  hasLocalFile(after) &&
  hasLocalFile(Object.fromEntries(Object.entries(after).filter(([field]) => !isSame(before, after, field))));

const isLegible = ({ path, after }: DocumentChange, before: Plain | null): boolean =>
  !after ||
  isOwnMatter(path) ||
  isReadByNobody(path) ||
  (isWhole(path.split('/').at(-2) ?? '', after) &&
    !namesLocalFile(before, after) &&
    Object.entries(after).every(([field, value]) => isSame(before, after, field) || isStorable(field, value, before)));

interface Row {
  rights: Rights;
  ids: Record<string, string>;
}

function toRequest(
  caller: Person,
  { ids }: Row,
  {
    stored,
    next = null,
    look,
    find = nothing,
    now = 0,
    lookAhead = look,
    isOfAnySize,
  }: Pick<Request, 'stored' | 'look'> & Partial<Request>,
): Request {
  return { caller, me: caller.uid, ids, stored, next, look, find, now, lookAhead, isOfAnySize };
}

const nothing: Find = () => [];

/** Rows by their collections: "goals/task". */
const rows = new Map(
  Object.entries(documentTable).map(([pattern, rights]) => {
    const parts = pattern.split('/');
    return [collectionsOf(parts), { rights, names: parts.filter((_, i) => i % 2) }];
  }),
);

function collectionsOf(parts: string[]): string {
  return parts.filter((_, i) => i % 2 === 0).join('/');
}

function findRow(path: string): Row | null {
  const parts = path.split('/');
  const row = parts.length % 2 ? undefined : rows.get(collectionsOf(parts));
  if (!row) return null;
  const ids: Record<string, string> = {};
  for (const [i, name] of row.names.entries()) {
    const id = parts[2 * i + 1] as string;
    if (name.startsWith('{')) ids[name.slice(1, -1)] = id;
    else if (name !== id) return null;
  }
  return { rights: row.rights, ids };
}
