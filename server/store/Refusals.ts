import { digestOf } from './tokens';

const MOST_PLACES = 10_000;

/**
 * When somebody was last refused in a collection. A client drops the documents it may no longer read, but goes on
 * claiming to have them: what it heard before a refusal can't be built upon. Clients keep their documents when
 * another person signs in, so it doesn't matter who was refused.
 */
export class Refusals {
  /** By digests: anybody may name thousands of the longest places. */
  private readonly versions = new Map<string, number>();
  private forgotten = 0;

  /** `place` is a collection, or a document in it. */
  note(place: string, version: number): void {
    if (this.versions.size >= MOST_PLACES) {
      this.versions.clear();
      this.forgotten = version;
    }
    this.versions.set(digestOf(collectionOf(place)), version);
  }

  /** 0: never. */
  latest(collection: string): number {
    return this.versions.get(digestOf(collection)) ?? this.forgotten;
  }
}

function collectionOf(place: string): string {
  const parts = place.split('/');
  return parts.length % 2 ? place : parts.slice(0, -1).join('/');
}
