import type { Plain } from '../access/caller';
import { type Fields, toPlain } from './values';

/** One state of a document; a change makes a new one. */
export class StoredDocument {
  private asPlain: Plain | undefined;

  constructor(
    readonly path: string,
    /** The fields as JSON: so they lie on the disk, and go out again unread. */
    readonly text: string,
    /** Versions: microseconds, no two commits have the same. */
    readonly created: number,
    readonly updated: number,
    /** The uid of who wrote it last; null: the backend itself. */
    readonly writer: string | null,
    private parsed?: Fields,
  ) {}

  get id(): string {
    return this.path.slice(this.path.lastIndexOf('/') + 1);
  }

  /** Letters, and what each document costs beside them. Once somebody has looked at it, it takes about six times as much. */
  get weight(): number {
    return this.text.length + 300;
  }

  get fields(): Fields {
    this.parsed ??= JSON.parse(this.text) as Fields;
    return this.parsed;
  }

  get plain(): Plain {
    this.asPlain ??= toPlain(this.fields);
    return this.asPlain;
  }
}

/** What has gone from memory comes back as another object. But no two commits have the same version. */
export const isSameState = (a: StoredDocument | null | undefined, b: StoredDocument | null | undefined): boolean =>
  a?.path === b?.path && a?.updated === b?.updated;
