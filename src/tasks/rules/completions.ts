import type { Completions } from '../records';
import { getRecurrentTaskCompletionsFieldName } from './dayTasks';

const holdsTicks = (field: string): boolean => field.endsWith('_completions');

/** The days that members ticked off, as far as they are known here. */
export const completionsIn = (item: object): Completions =>
  Object.fromEntries(Object.entries(item).filter(([field]) => holdsTicks(field)));

/** Which fields hold the days that others ticked off. */
export const ticksOfOthers = (uid: string | null): ((field: string) => boolean) => {
  const own = uid && getRecurrentTaskCompletionsFieldName(uid);
  return (field) => holdsTicks(field) && field !== own;
};

const PAST = ['formerRhythms', 'formerPlaces'];

/** For a copy, which has yet to be done. */
export const withoutPast = <Item extends object>(item: Item): Item =>
  Object.fromEntries(Object.entries(item).filter(([field]) => !holdsTicks(field) && !PAST.includes(field))) as Item;
