import { isDeepStrictEqual } from 'node:util';
import type { Milliseconds } from '@/agenda/records';
import { POINT_COUNTERS } from '@/users/records';
import type { Find, Look, Person, Plain } from './caller';
import { holds, isAddressInvited, isMember, isOwner, isParticipant, isReader, isTemplateAdmin } from './people';

/** One document that somebody wants to read or write. */
export interface Request {
  caller: Person;
  me: string;
  /** The ids in the path by the names that the table gives them: {g: 'g1', t: 't1'}. */
  ids: Record<string, string>;
  /** As it stands; null when it is to be made. */
  stored: Plain | null;
  /** As it shall stand; null when it is only read, or to be removed. */
  next: Plain | null;
  look: Look;
  find: Find;
  now: Milliseconds;
  /** What the same batch makes of a document, or else what stands. */
  lookAhead: Look;
  /** Asked so, whoever is refused learns whether that is for the size of what they write. */
  isOfAnySize?: boolean;
}

export type Condition = (request: Request) => boolean;

type Test<Asked extends unknown[]> = (...asked: Asked) => boolean;

export const all =
  <Asked extends unknown[]>(...tests: Test<Asked>[]): Test<Asked> =>
  (...asked) =>
    tests.every((test) => test(...asked));

export const any =
  <Asked extends unknown[]>(...tests: Test<Asked>[]): Test<Asked> =>
  (...asked) =>
    tests.some((test) => test(...asked));

// Who I am

export const signedIn: Condition = () => true;
export const own: Condition = ({ me, ids }) => ids.u === me;
export const member: Condition = ({ me, ids, look }) => isMember(look, ids.g as string, me);
export const reader: Condition = ({ caller, ids, look }) => isReader(look, ids.g as string, caller);
/** Of the person's own record: it tells the app that a proven address would open the folder. */
export const addressInvited: Condition = ({ me, ids, look }) =>
  ids.u === me && isAddressInvited(look, ids.g as string, me);
export const owner: Condition = ({ me, ids, look }) => isOwner(look, ids.g as string, me);
export const participant: Condition = ({ me, ids, look }) => isParticipant(look, ids.m as string, me);
export const templateAdmin: Condition = ({ caller, look }) => isTemplateAdmin(look, caller);

/** The stored document carries my uid. */
export const mine =
  (field: string): Condition =>
  ({ me, stored }) =>
    stored?.[field] === me;

export const listed =
  (field: string): Condition =>
  ({ me, stored }) =>
    holds(stored?.[field], me);

// What is written

/** The new content carries my uid. */
export const naming =
  (field: string): Condition =>
  ({ me, next }) =>
    next?.[field] === me;

export const listing =
  (field: string): Condition =>
  ({ me, next }) =>
    holds(next?.[field], me);

export const saying =
  (field: string, value: unknown): Condition =>
  ({ next }) =>
    next?.[field] === value;

/** The field repeats an id of the path; what older records lack, they may go on lacking. */
export const repeating =
  (field: string, id: string): Condition =>
  ({ ids, stored, next }) =>
    next?.[field] === ids[id] || (stored !== null && stored[field] === next?.[field]);

export const isSame = (stored: Plain | null, next: Plain | null, field: string): boolean =>
  isDeepStrictEqual(stored?.[field] ?? null, next?.[field] ?? null);

export const keeping =
  (...fields: string[]): Condition =>
  ({ stored, next }) =>
    fields.every((field) => isSame(stored, next, field));

/** Like `keeping`, but a missing flag may be written as false. */
export const keepingFlags =
  (...fields: string[]): Condition =>
  ({ stored, next }) =>
    fields.every((field) => !stored?.[field] === !next?.[field]);

/** What a field may become, seen from what it was. */
export type Step = (was: unknown, is: unknown, request: Request) => boolean;

/**
 * A new field that says nothing is a change, too: thousands of them fill a record, and where somebody sees a part of it,
 * one may stand in the place of what they don't see.
 */
const isUntouched = (stored: Plain | null, next: Plain | null, field: string): boolean =>
  isSame(stored, next, field) && (Object.hasOwn(stored ?? {}, field) || !Object.hasOwn(next ?? {}, field));

/** Nothing but these fields changes, and each only as its step allows. */
export const changing =
  (steps: Record<string, Step>): Condition =>
  (request) => {
    const { stored, next } = request;
    return Object.keys({ ...stored, ...next }).every(
      (field) =>
        isUntouched(stored, next, field) ||
        (Object.hasOwn(steps, field) && steps[field]?.(stored?.[field], next?.[field], request)),
    );
  };

export const changesOnly = (...fields: string[]): Condition => changing(forAll(fields, anything));

export const forAll = (fields: readonly string[], step: Step): Record<string, Step> =>
  Object.fromEntries(fields.map((field) => [field, step]));

export const anything: Step = () => true;
export const number: Step = (_, is) => Number.isFinite(is);
/** Compared with the sum: beside a fraction that somebody has put there, one more can be further away than by one. */
export const upTo =
  (most: number): Step =>
  (was, is) => {
    const from = Number(was ?? 0);
    return typeof is === 'number' && is >= from && is <= from + most;
  };

/** I put myself on a list, or take myself off. */
export const meInOrOut: Step = (was, is, { me }) => {
  const others = (list: unknown) => (Array.isArray(list) ? list.filter((each) => each !== me) : []);
  const mentions = Array.isArray(is) ? is.filter((each) => each === me).length : 0;
  return (is == null || Array.isArray(is)) && mentions <= 1 && isDeepStrictEqual(others(was), others(is));
};

/** What comes by itself onto other people's screens, in lists of notices and chats, is short. */
const shortTexts = ['text', 'title', 'name', 'description', 'latestComment', 'notificationText', 'notifcationText'];
const ids = ['type', 'postId', 'attachmentId', 'messageThreadId', 'challengeId', 'categoryId', 'postTypeId'];
const numbers: string[] = [
  'dateCreated',
  'lastUpdated',
  'lastUdpated',
  'totalLikes',
  'totalComments',
  'totalRubies',
  ...POINT_COUNTERS,
];

/** Ten times what the app lets people write at once. */
const LONGEST_TEXT = 10_000;

const isLegible = (field: string, value: unknown, before: unknown): boolean => {
  if (value == null) return true;
  // What was longer before that was asked can be shortened bit by bit.
  const most = typeof before === 'string' ? Math.max(LONGEST_TEXT, before.length) : LONGEST_TEXT;
  if (shortTexts.includes(field)) return typeof value === 'string' && value.length <= most;
  if (ids.includes(field)) return typeof value === 'string';
  return !numbers.includes(field) || Number.isFinite(value);
};

/** A device gets all of a record, however little of it is shown, and many at a time of what others send. */
export const upToLetters =
  (most: number): Condition =>
  ({ stored, next, isOfAnySize }) =>
    isOfAnySize || lettersOf(next) <= Math.max(most, lettersOf(stored));

/**
 * To read any value takes as long as so many letters, which are less than people write in one. Of empty lists a short record
 * could hold a hundred thousand.
 */
const LETTERS_OF_VALUE = 15;

const countValues = (value: unknown): number =>
  value && typeof value === 'object'
    ? Object.values(value).reduce<number>((sum, each) => sum + countValues(each), 1)
    : 1;

export const lettersOf = (record: Request['next']): number =>
  Math.max(JSON.stringify(record).length, countValues(record) * LETTERS_OF_VALUE);

/** People on slow lines wait for each byte, and a letter of many scripts takes three. What is no letter may take six. */
export const bytesOf = (value: unknown): number => Buffer.byteLength(JSON.stringify(value ?? null));

export const upToBytes =
  (most: number): Condition =>
  ({ stored, next, isOfAnySize }) =>
    isOfAnySize || weightOf(next) <= Math.max(most, weightOf(stored));

export const weightOf = (record: Request['next']): number => Math.max(bytesOf(record), lettersOf(record));

export const legible: Condition = ({ stored, next }) =>
  Object.entries(next ?? {}).every(
    ([field, value]) => isLegible(field, value, stored?.[field]) || isSame(stored, next, field),
  );
