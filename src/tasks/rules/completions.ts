import type { Completions } from '../records';

/** The days that all members ticked off. */
export const completionsIn = (item: object): Completions =>
  Object.fromEntries(Object.entries(item).filter(([field]) => field.endsWith('_completions')));
