import type { Completions } from '../records';

const isTicks = ([field]: [string, unknown]): boolean => field.endsWith('_completions');

/** The days that all members ticked off. */
export const completionsIn = (item: object): Completions => Object.fromEntries(Object.entries(item).filter(isTicks));

const PAST = ['formerRhythms', 'formerPlaces'];

/** For a copy, which has yet to be done. */
export const withoutPast = <Item extends object>(item: Item): Item =>
  Object.fromEntries(Object.entries(item).filter((entry) => !isTicks(entry) && !PAST.includes(entry[0]))) as Item;
