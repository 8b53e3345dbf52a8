import type { Completions } from '../records';
import { getRecurrentTaskCompletionsFieldName } from './dayTasks';

const isTicks = ([field]: [string, unknown]): boolean => field.endsWith('_completions');

/** The days that members ticked off, as far as they are known here. */
export const completionsIn = (item: object): Completions => Object.fromEntries(Object.entries(item).filter(isTicks));

/** Which fields hold the days that others ticked off. */
export const ticksOfOthers = (uid: string | null): ((field: string) => boolean) => {
  const own = uid && getRecurrentTaskCompletionsFieldName(uid);
  return (field) => field.endsWith('_completions') && field !== own;
};

const PAST = ['formerRhythms', 'formerPlaces'];

/** For a copy, which has yet to be done. */
export const withoutPast = <Item extends object>(item: Item): Item =>
  Object.fromEntries(Object.entries(item).filter((entry) => !isTicks(entry) && !PAST.includes(entry[0]))) as Item;
