import type { Query } from './queries';

const groupPlace = (name: string) => `*/${name}`;

/** Where somebody may listen who must hear of this document. */
export function placesOf(path: string): string[] {
  const collection = path.slice(0, path.lastIndexOf('/'));
  return [path, collection, groupPlace(collection.slice(collection.lastIndexOf('/') + 1))];
}

export function placeOf(subject: Query | string): string {
  if (typeof subject === 'string') return subject;
  const { parent, collection, isGroup } = subject;
  if (isGroup) return groupPlace(collection);
  return parent ? `${parent}/${collection}` : collection;
}

/**
 * The place of a group doesn’t tell its parent, so the beginning of the path is compared too.
 */
export const isWithin = (path: string, query: Query): boolean =>
  placesOf(path).includes(placeOf(query)) && (!query.parent || path.startsWith(`${query.parent}/`));
