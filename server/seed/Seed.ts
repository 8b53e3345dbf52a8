import type { Plain } from '../access/caller';

/** What all parts of the seed are given; each gives documents by their paths. */
export interface Seed {
  now: number;
  /** The address of a stored picture or sound, by its name. */
  file(name: string): string;
  /** uids by the names of `people`. */
  uidOf(name: string): string;
  templateAdmins: string[];
}

export type Documents = Record<string, Plain>;
