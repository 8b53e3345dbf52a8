import { emptyLike, withValues } from '@/data/rules/withoutRoom';
import { truncateString } from '@/kit/rules/truncateString';
import { ANONYMOUS } from '@/social/records';
import type { TaskRecord } from '@/tasks/records';
import { ticksOfOthers } from '@/tasks/rules/completions';
import { getRecurrentTaskCompletionsFieldName } from '@/tasks/rules/dayTasks';
import { PROFILE_FIELDS } from '@/users/records';
import { shownName } from '@/users/rules/shownName';
import type { Caller, Look, Person, Plain } from './caller';
import { holds, isId, isMember } from './people';

/**
 * What others see of a record that isn't all meant for them. What is hidden from somebody they can't search by either,
 * nor name in a write: what comes of that would tell it.
 */
export interface View {
  isHidden(field: string): boolean;
  /** What they read where these fields stand. */
  instead: Plain;
  /** They may name it in a write all the same: apps write all of a record back as they know it. */
  isWritable?: true;
}

const ofProfile = new Set<string>([...PROFILE_FIELDS, 'teamIds']);
const notOnProfile: View['isHidden'] = (field) => !ofProfile.has(field);

/**
 * Letters of a field, as JSON. Apps read hundreds of people at a time, and anybody may join a folder with as many accounts.
 * Longer are only pictures that stand in their own address, which nobody is shown.
 */
const LONGEST = new Map([
  ['aboutMe', 20_000],
  ['profilePic', 2000],
  ['profileCoverPic', 2000],
]);
const LONGEST_OF_OTHERS = 200;

function profileIn(user: Plain): View {
  const isLong = (field: string) =>
    (JSON.stringify(user[field]) ?? '').length > (LONGEST.get(field) ?? LONGEST_OF_OTHERS);
  const missing = Object.fromEntries(PROFILE_FIELDS.filter(isLong).map((field) => [field, null]));
  return { isHidden: notOnProfile, instead: { ...missing, name: shownName(user.name, user), teamIds: [] } };
}

/** Thousands may look at the same person. */
const profiles = new WeakMap<Plain, View>();

function profileOf(user: Plain, me: string): View {
  const known = profiles.get(user);
  const view = known ?? profileIn(user);
  if (!known) profiles.set(user, view);
  // By this list people find their own team.
  return holds(user.teamIds, me) ? { ...view, instead: { ...view.instead, teamIds: [me] } } : view;
}

/** Apps put the author there when they read it. Whatever is stored under that name poses as somebody. */
const SIGNED: View = { isHidden: (field) => field === 'user', instead: {} };
/** The goal that a post is about names its owner, and is the same in what they have signed. */
const UNSIGNED: View = {
  isHidden: (field) => ['userId', 'user', 'goalId'].includes(field),
  instead: { userId: ANONYMOUS },
};

/** Whoever knows the id of a folder that is shared by link opens it, and its link isn't for all who read the post. */
const UNATTACHED: View = { isHidden: (field) => field === 'goalId' || SIGNED.isHidden(field), instead: {} };

function postOf({ isIncognito, userId, user, goalId }: Plain, me: string, look: Look): View | null {
  if (userId === me) return null;
  if (isIncognito) return UNSIGNED;
  if (isId(goalId) && look(`goals/${goalId}`)?.access_level !== 'PUBLIC') return UNATTACHED;
  return user === undefined ? null : SIGNED;
}

/** Where an item lay before, and with which tasks it had to do there. */
export const PLACES = ['formerPlaces', 'dependenciesArray'] as const satisfies (keyof TaskRecord)[];
/** Folders. Items come from a few, and anybody may name hundreds, for which everybody would wait who reads them. */
const MOST_LOOKED_AT = 10;

/** Nearly none does, and thousands hear of each change. */
export const namesPlaces = (item: Plain): boolean => PLACES.some((field) => (item[field] as unknown[] | null)?.length);

/**
 * Whoever knows the id of a folder that is shared by link opens it, so nobody hears of others by what lies in one but who
 * `isIn` them. Gives the lists that name such folders, without these.
 */
export function placesTold(item: Plain, folderId: unknown, isIn: (folderId: string) => boolean): Plain {
  if (!namesPlaces(item)) return {};
  const known = new Map<unknown, boolean>([[folderId, true]]);
  const isTold = (place: Partial<TaskRecord> | null): boolean => {
    const { goalId = folderId } = place ?? {};
    const isKnown = known.get(goalId) ?? (isId(goalId) && known.size <= MOST_LOOKED_AT && isIn(goalId));
    known.set(goalId, isKnown);
    return isKnown;
  };
  const lists = PLACES.flatMap((field) => {
    const places = Array.isArray(item[field]) ? item[field] : [];
    const told = places.filter(isTold);
    return told.length < places.length ? [[field, told]] : [];
  });
  return Object.fromEntries(lists);
}

/** Tasks and notes. */
export const itemPath = /^(goals\/[^/]+\/(task|diary)|archived_tasks)\/[^/]+$/;

/** Early apps stored with an item all that they knew then of its author and its folder. Nobody needs it, and more read the item. */
const LEFTOVERS = ['user', 'goal', 'workspaceId'];

/** Which fields of an item somebody isn't shown: these, and the days that others have ticked off. */
export function hiddenFrom(uid: string | null): (field: string) => boolean {
  const isOfOthers = ticksOfOthers(uid);
  return (field) => isOfOthers(field) || LEFTOVERS.includes(field);
}

/** Lines of a list that shows two hundred, of which nobody can take one away. */
const MOST_OF_NAME = 1000;
const shortName = (name: unknown) => (typeof name === 'string' ? truncateString(name, MOST_OF_NAME) : null);

/** Thousands may look at the same item, and most of them see the same of it. */
const items = new WeakMap<Plain, { view: View; seen: string }>();

function itemOf(item: Plain, folderId: unknown, me: string, isIn: (folderId: string) => boolean): View | null {
  const lists = placesTold(item, folderId, isIn);
  // What a rule has done tells of it by a copy, of which pages show the name. All else may have been taken out before others came.
  const copy = (item.task ?? {}) as Plain;
  const { title, text } = copy;
  const ofCopy =
    item.ranBy === me
      ? { ...copy, ...placesTold(copy, folderId, isIn) }
      : { title: shortName(title), text: shortName(text) };
  const instead = item.task ? { ...lists, task: ofCopy } : lists;
  // Each sees the days that they ticked off themself: where hundreds do so for months, they would all load a megabyte with each
  // tick.
  const isHidden = hiddenFrom(me);
  if (!Object.keys(instead).length && !Object.keys(item).some(isHidden)) return null;
  if (getRecurrentTaskCompletionsFieldName(me) in item) return { isHidden, instead, isWritable: true };
  const seen = JSON.stringify([lists, item.task ? ofCopy : null]);
  const known = items.get(item);
  if (known?.seen === seen) return known.view;
  const view: View = { isHidden: hiddenFrom(null), instead, isWritable: true };
  items.set(item, { view, seen });
  return view;
}

/** Early apps stored with a rule all whom it could name, with their addresses. Nobody needs these, and whoever joins reads it. */
const isRule = (path: string): boolean => /^goals\/[^/]+\/automations\/[^/]+$/.test(path);

function withoutAddresses(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(withoutAddresses);
  if (!value || Object.getPrototypeOf(value) !== Object.prototype) return value;
  const copy = withValues(value as Plain, withoutAddresses);
  delete copy.email;
  return copy;
}

const rules = new WeakMap<Plain, View>();

function ruleOf(rule: Plain): View {
  const known = rules.get(rule);
  if (known) return known;
  const [trigger, action] = [rule.trigger, rule.action].map(withoutAddresses);
  const view: View = { isHidden: () => false, instead: { trigger, action } };
  rules.set(rule, view);
  return view;
}

/** Apps look whether their person is one of them. */
const adminsTo = ({ email }: Person, { emails }: Plain): View => ({
  isHidden: () => false,
  instead: { emails: holds(emails, email) ? [email] : [] },
});

/**
 * Apps keep how a task was before each change, for the rules that whoever changes it sets off. Nobody else needs it, and what
 * was taken out of a task before they came isn't meant for them. Which rules have begun they tell each other there.
 */
const FORMER_VERSION: View = { isHidden: (field) => field !== 'begunRules', instead: {}, isWritable: true };
export const isFormerVersion = (path: string): boolean => /^goals\/[^/]+\/OLD_TASKS\/[^/]+$/.test(path);

/** Whether others have something there that this person doesn't see. */
export const isShownInParts = (caller: Caller, path: string): boolean =>
  (/^(users|posts|help)\/[^/]+$/.test(path) && path !== `users/${caller?.uid}`) || isFormerVersion(path);

/**
 * Null: this person sees all of it. `read` gives the record, which most of them needn't be read for. Without `writer` it's
 * somebody else's.
 */
export function viewOf(
  caller: Caller,
  path: string,
  read: () => Plain,
  look: Look,
  writer: string | null = null,
): View | null {
  const [collection, id, ...deeper] = path.split('/');
  if (!caller) return null;
  if (isFormerVersion(path) && writer !== caller.uid) return FORMER_VERSION;
  if (isRule(path)) return ruleOf(read());
  if (collection === 'archived_tasks' || (collection === 'goals' && deeper.length)) {
    const item = read();
    return itemOf(item, deeper.length ? id : item.goalId, caller.uid, (folderId) =>
      isMember(look, folderId, caller.uid),
    );
  }
  if (deeper.length) return null;
  if (collection === 'users') return id === caller.uid ? null : profileOf(read(), caller.uid);
  if (path === 'ADMIN/TEMPLATES_ADMINS') return adminsTo(caller, read());
  return collection === 'posts' || collection === 'help' ? postOf(read(), caller.uid, look) : null;
}

/** The fields that somebody sees, as they see them. */
export function fieldsIn<Value>(
  { isHidden, instead }: View,
  fields: Record<string, Value>,
  toValue: (plain: unknown) => Value,
): Record<string, Value> {
  const shown = emptyLike<Value>(fields);
  for (const [field, value] of Object.entries(fields)) {
    if (Object.hasOwn(instead, field)) shown[field] = toValue(instead[field]);
    else if (!isHidden(field)) shown[field] = value;
  }
  return shown;
}

export function seenBy(caller: Caller, path: string, record: Plain, look: Look): Plain {
  const view = viewOf(caller, path, () => record, look);
  return view ? fieldsIn(view, record, (value) => value) : record;
}

const earnedOnDay = /^users\/([^/]+)\/actions\/[^/]+$/;

/**
 * What somebody has earned today others raise, and never read. It grows by a few at most: whoever could say what it shall be
 * would find out by guesses what it is, and so how much that person has done.
 */
export function setsUnread(caller: Caller, path: string, fields: readonly string[]): boolean {
  const [, uid = caller?.uid] = earnedOnDay.exec(path) ?? [];
  return uid !== caller?.uid && fields.some((field) => field !== 'lastUpdatedPoints');
}

/**
 * Whoever names something else in a write would learn from the answer whether they have guessed it: to put somebody into a
 * list changes nothing where they are in it.
 */
export function seesWhole(caller: Caller, path: string, record: Plain, fields: readonly string[], look: Look): boolean {
  const view = viewOf(caller, path, () => record, look);
  return (
    !view || !!view.isWritable || !fields.some((field) => view.isHidden(field) || Object.hasOwn(view.instead, field))
  );
}
