import { ticksOfOthers } from '@/tasks/rules/completions';
import type { Request } from './conditions';
import { isId, isOwner } from './people';

export interface QueryShape {
  /** "goals/g1/task", or the last part for a group. */
  collection: string;
  isGroup: boolean;
  where: [field: string, test: string, value: unknown][];
  /** Beside those it has some of which only one must hold. */
  hasChoices: boolean;
  /** All by which it chooses, these as well. */
  fields: string[];
  orderBy: string[];
  isNewestFirst: boolean;
  /** It begins in the middle of what it finds. */
  isContinued: boolean;
  limit?: number;
}

/**
 * Where rights depend on each document, only queries that can't meet a closed one are let through. Otherwise
 * the refusal itself would tell: "is there a private folder of hers whose title begins with B?"
 */
export type Search = (query: QueryShape, request: Request) => boolean;

export const asking =
  (field: string, value: unknown): Search =>
  ({ where }) =>
    where.some(([name, test, wanted]) => name === field && test === '==' && wanted === value);

export const askingForMe =
  (field: string): Search =>
  (query, request) =>
    asking(field, request.me)(query, request);

const listing =
  (field: string): Search =>
  ({ where }, { me }) =>
    where.some(([name, test, wanted]) => name === field && test === 'array-contains' && wanted === me);

/** A thread has a field for each of its two people, named by their uids. */
export const myThreads: Search = (query, request) =>
  listing('users_array')(query, request) || asking(request.me, true)(query, request);

export const ownOrOfMyFolder: Search = ({ where }, { me, ids, look }) =>
  ids.u === me ||
  where.some(([name, test, id]) => name === 'goalId' && test === '==' && isId(id) && isOwner(look, id, me));

/** To ask for more, or for another order, would tell what profiles keep to themselves. */
const byThisAlone =
  (wanted: string): Search =>
  ({ where, hasChoices, orderBy }) =>
    where.length === 1 && !hasChoices && orderBy.every((field) => field === wanted || field === '__name__');

/**
 * Not everybody is shown of which other folders an item tells, and nobody on which days somebody else has ticked it off, or what
 * early apps stored with it. By its order, or by a guess, they would find it out.
 */
export const isByHidden = ({ fields, orderBy }: QueryShape, uid: string): boolean => {
  const isOfOthers = ticksOfOthers(uid);
  return [...fields, ...orderBy].some(
    (field) =>
      isOfOthers(field) || /^(task|trigger|action|formerPlaces|dependenciesArray|user|goal|workspaceId)\b/.test(field),
  );
};

/** The ids were given to the person; nothing else is asked of the documents. */
export const byIdsAlone: Search = (query, request) =>
  byThisAlone('__name__')(query, request) && query.where[0]?.[0] === '__name__';

/**
 * Where ids are made of two people's uids. A search by the id of two others would take another time where there is something between
 * them.
 */
export const notByIds: Search = ({ fields }) => !fields.includes('__name__');

/** Of what these tell not everything is shown. */
export const byTimeAlone: Search = ({ where, hasChoices, orderBy }) =>
  !where.length && !hasChoices && orderBy.every((field) => field === 'dateCreated' || field === '__name__');

/** Who hides that a post is theirs is found by it by nobody else, nor is a folder by what was posted about it. */
export const hidingAuthors: Search = (query, request) => {
  if (askingForMe('userId')(query, request)) return true;
  const asked = [...query.orderBy, ...query.fields];
  // Some apps have stored the author beside it, and the post's goal is theirs.
  const hidden = asking('isIncognito', false)(query, request) ? /^goalId\b/ : /^(userId|user|goalId)\b/;
  return !asked.some((field) => hidden.test(field));
};

/**
 * Nobody lists all people: one sees one's team, and who earned points last. Anybody may put themself into somebody's
 * team, and in the order of these lists they would find out who else is in it.
 */
export const myTeamMates: Search = (...asked) => byThisAlone('__name__')(...asked) && listing('teamIds')(...asked);
export const latestEarners: Search = (query, request) =>
  (query.limit ?? Number.POSITIVE_INFINITY) <= 6 &&
  query.isNewestFirst &&
  !query.isContinued &&
  byThisAlone('lastUpdatedPoints')(query, request) &&
  query.where.every(([name, test]) => name === 'lastUpdatedPoints' && test === '>');

/** What it names the person may read. Others would list everybody's who ever shared a folder by link. */
export const namesFolder = ({ where }: Pick<QueryShape, 'where'>, path: string): boolean =>
  where.some(([name, test, id]) => name === 'goalId' && test === '==' && isId(id) && path.startsWith(`goals/${id}/`));
