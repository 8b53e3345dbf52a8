import { isDeepStrictEqual } from 'node:util';
import type { Caller } from '../access/caller';
import {
  findRefused,
  isClosedTo,
  mayFindAnywhere,
  mayReadDocument,
  type QueryShape,
  queryRule,
} from '../access/documents';
import { isPersonOfThread } from '../access/documentTable';
import { namesFolder } from '../access/searches';
import { fieldsIn, hiddenFrom, isFormerVersion, seesWhole, setsUnread, type View, viewOf } from '../access/views';
import type { Backend } from '../Backend';
import { noteRefusedWrite } from '../noteRefusedWrite';
import { DocumentError, invalid } from '../store/DocumentError';
import type { Change, Documents } from '../store/documents';
import { evidenceIn } from '../store/evidence';
import {
  type CompiledQuery,
  certainFilters,
  type FieldFilter,
  fieldFilters,
  hasChoices,
  isName,
} from '../store/queries';
import type { Reader } from '../store/reading';
import { StoredDocument } from '../store/StoredDocument';
import { plainValue, Reference, toValue } from '../store/values';
import type { Transform, Write } from '../store/writes';

/** The access rules, as the document database asks for them. */
export const readerFor = (caller: Caller, { look }: Pick<Documents, 'look'>): Reader => ({
  mayRead: (path, data, look, query) =>
    query?.isGroup && !namesFolder(shapeOf(query), path)
      ? mayFindAnywhere(caller, path, data, look)
      : mayReadDocument(caller, path, data, look),
  closedPlaces(look, query) {
    const known = new Map<unknown, 'closed' | 'shared by link' | 'open'>();
    return (document) => {
      const [collection, id] = document.path.split('/');
      const isArchive = collection === 'archived_tasks';
      const folderId = isArchive ? plainValue(document.fields.goalId ?? toValue(null)) : id;
      const isClosed = (isArchive: boolean) => isClosedTo(caller, { folderId, isArchive }, look);
      const isByLink = () => query?.isGroup && look(`goals/${folderId}`)?.access_level !== 'PUBLIC' && isClosed(true);
      const place = known.get(folderId) ?? (isClosed(isArchive) ? 'closed' : isByLink() ? 'shared by link' : 'open');
      known.set(folderId, place);
      // Its tasks hold the folder's id, and whoever knows that opens it.
      return place === 'shared by link'
        ? !this.mayRead(document.path, document.plain, look, query)
        : place === 'closed';
    };
  },
  ruleFor: (query, look) => queryRule(caller, shapeOf(query), look),
  // Apps look for somebody's talk with another person by a field of each one's name, which no index knows.
  certainOf({ parent, collection, isGroup, filter }) {
    if (!caller || collection !== 'message_threads' || parent || isGroup) return [];
    const all = certainFilters(filter);
    const named = all.flatMap(({ field, test, value }) =>
      test === '==' && 'booleanValue' in value && value.booleanValue && field.length === 1
        ? field.filter(isPersonOfThread)
        : [],
    );
    const listed = all.filter(({ test }) => test === 'array-contains').map(({ value }) => plainValue(value));
    // An index looks for the first two. Were these two others their talk would be read, and how long that takes would tell that
    // there is one.
    const people = new Set([caller.uid, ...named]);
    if (people.size === 1 && listed[0] === caller.uid) return [];
    return [...people].map((uid) => ({ field: ['users_array'], test: 'array-contains', value: toValue(uid) }));
  },
  openIn({ collection, filter, isGroup }, look) {
    const all = certainFilters(filter);
    if (!isGroup && collection === 'goals') return all.find(({ field, test }) => isName(field) && test === 'in');
    const isMe = ({ value }: FieldFilter) => plainValue(value) === caller?.uid;
    const known = all.filter((each) => {
      const [name = ''] = each.field;
      if (each.field.length > 1) return false;
      return each.test === '=='
        ? name === 'goalId' || (/^(userId|archivedByUserId)$/.test(name) && isMe(each))
        : name === 'usersArray' && each.test === 'array-contains' && isMe(each);
    });
    const isClosed = known.some(
      ({ field: [name], value }) =>
        name === 'goalId' && isClosedTo(caller, { folderId: plainValue(value), isArchive: !isGroup }, look),
    );
    // Not even how much is in there.
    if (isClosed) return { any: [] };
    return known.length ? { all: known } : undefined;
  },
  show(document) {
    const view = viewOf(caller, document.path, () => document.plain, look, document.writer);
    return view ? seenIn(view, document) : document;
  },
});

/** Thousands may hear of the same document, and most of them see the same of it. */
const latelySeen = new WeakMap<StoredDocument, { view: View; seen: StoredDocument }>();

function seenIn(view: View, document: StoredDocument): StoredDocument {
  const known = latelySeen.get(document);
  if (known?.view === view) return known.seen;
  const { path, created, updated, writer } = document;
  const fields = fieldsIn(view, document.fields, toValue);
  const seen = new StoredDocument(path, JSON.stringify(fields), created, updated, writer, fields);
  latelySeen.set(document, { view, seen });
  return seen;
}

/** There everybody has something of their own, also who has left the folder. */
const isOfFolder = (path: string): boolean => /^(goals|archived_tasks)\//.test(path) && !path.includes('/users/');

export function namesHidden(caller: Caller, documents: Pick<Documents, 'get' | 'look'>, write: Write): boolean {
  if (write.kind !== 'set') return false;
  const { mask, transforms = [] } = write;
  const setting = transforms.filter(({ change }) => change !== 'increment').map(({ field }) => field);
  // Without a mask it takes the place of all that stands there.
  const set = [...(mask ?? [[]]), ...setting].map(([field = '']) => field);
  if (setsUnread(caller, write.path, set)) return true;
  const document = documents.get(write.path);
  if (!document) return false;
  // How long it takes to find out what a write changes tells what is there.
  if (isOfFolder(write.path) && readerFor(caller, documents).closedPlaces?.(documents.look)(document)) return true;
  // What such a change makes of a number is answered, and whether it has changed a list.
  const isHidden = hiddenFrom(caller?.uid ?? null);
  if (transforms.some(({ field: [name = ''] }) => isFormerVersion(write.path) || isHidden(name))) return true;
  const named = mask?.map(([field = '']) => field) ?? Object.keys(document.fields);
  const others = transforms.filter((transform) => !isAboutMe(caller, transform)).map(({ field }) => field[0] ?? '');
  return !seesWhole(caller, write.path, document.plain, [...named, ...others], documents.look);
}

/** So people come into somebody's team, and leave it. */
const isAboutMe = (caller: Caller, { change, value }: Transform): boolean =>
  (change === 'append' || change === 'removeAll') && isDeepStrictEqual(plainValue(value), [caller?.uid]);

export function mayChange(
  caller: Caller,
  { documents, now }: Pick<Backend, 'documents' | 'now'>,
): (changes: Change[]) => boolean {
  return (changes) => {
    const plain = changes.map(({ path, before, after }) => ({
      path,
      before: before?.plain ?? null,
      after: after?.plain ?? null,
    }));
    try {
      const refused = findRefused(caller, plain, { ...evidenceIn(documents), now: now() });
      if (refused) noteRefusedWrite(refused.path);
      if (refused?.isIllegible) throw invalid('A field holds more than it can, or something else than it should');
      return !refused;
    } catch (error) {
      if (error instanceof DocumentError) throw error;
      // Reported as a fault, the client would send the write again for ever.
      console.error('An access rule failed:', error);
      return false;
    }
  };
}

/** Whoever follows a long query hears of hundreds of documents at once, and each is weighed by it. */
const shapes = new WeakMap<CompiledQuery, QueryShape>();

function shapeOf(query: CompiledQuery): QueryShape {
  const shape = shapes.get(query) ?? shapeIn(query);
  shapes.set(query, shape);
  return shape;
}

function shapeIn(query: CompiledQuery): QueryShape {
  const { parent, collection, isGroup = false, filter, orderBy, limit, offset, start, end } = query;
  return {
    collection: parent && !isGroup ? `${parent}/${collection}` : collection,
    isGroup,
    where: certainFilters(filter).map(({ field, test, value }) => [field.join('.'), test, idsOf(plainValue(value))]),
    hasChoices: hasChoices(filter),
    fields: fieldFilters(filter).map(({ field }) => field.join('.')),
    orderBy: orderBy.map(({ field }) => field.join('.')),
    isNewestFirst: !!orderBy[0]?.isDescending,
    isContinued: !!(offset || start || end),
    limit,
  };
}

/** Documents are compared by full names; rules know them by their ids. */
function idsOf(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(idsOf);
  return value instanceof Reference ? value.path.slice(value.path.lastIndexOf('/') + 1) : value;
}
