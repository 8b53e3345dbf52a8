import { LIST_NAMES } from '@/data/records';
import type { UserLists } from '../records';

/** All lists of the client store, and nothing else; those that aren't there are empty. */
export function userLists(source: Partial<UserLists> = {}): UserLists {
  const names: readonly (keyof UserLists)[] = [...LIST_NAMES, 'events'];
  return Object.fromEntries(names.map((name) => [name, source[name] ?? []])) as unknown as UserLists;
}
