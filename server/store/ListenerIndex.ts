/*
 * Keeps sets of listeners by place: a document's path, a collection's path, or a collection's name
 * after an asterisk and a slash. What is listened to gives one such key, a changed document three,
 * and both must be spelt alike or listeners miss changes.
 */
import type { Listener } from './Listener';
import type { Subject } from './live';

/** Finds listeners by a document, a collection, or all collections of one name. */
export class ListenerIndex {
  private readonly places = new Map<string, Set<Listener>>();

  at(place: string): Iterable<Listener> {
    return this.places.get(place) ?? [];
  }

  add(place: string, listener: Listener): void {
    const there = this.places.get(place);
    if (there) there.add(listener);
    else this.places.set(place, new Set([listener]));
  }

  remove(place: string, listener: Listener): void {
    const there = this.places.get(place);
    there?.delete(listener);
    // Without this, places nobody listens to any more would pile up.
    if (!there?.size) this.places.delete(place);
  }
}

const groupPlace = (name: string) => `*/${name}`;

/** Where somebody may listen who must hear of this document. */
export function placesOf(path: string): string[] {
  const collection = path.slice(0, path.lastIndexOf('/'));
  return [path, collection, groupPlace(collection.slice(collection.lastIndexOf('/') + 1))];
}

export function placeOf(subject: Subject): string {
  if (typeof subject === 'string') return subject;
  const { parent, collection, isGroup } = subject;
  if (isGroup) return groupPlace(collection);
  return parent ? `${parent}/${collection}` : collection;
}
