import type { StoredDocument } from './StoredDocument';

/** How all documents were when a search began, whatever is written while it lets others in between. */
export class Moment {
  /** How those were that have been written since. Null: not there. */
  private readonly before = new Map<string, StoredDocument | null>();

  beginAnew(): void {
    this.before.clear();
  }

  noteChange(path: string, before: StoredDocument | null): void {
    if (!this.before.has(path)) this.before.set(path, before);
  }

  /** Undefined: it is as it was. */
  get(path: string): StoredDocument | null | undefined {
    return this.before.get(path);
  }

  /** `documents` are read bit by bit as they are now, by `compare`. They come as they were, in the same order. */
  *restore(
    documents: Iterable<StoredDocument>,
    compare: (a: StoredDocument, b: StoredDocument) => number,
    isWanted: (document: StoredDocument) => boolean,
  ): Iterable<StoredDocument> {
    const { before } = this;
    /** They are to come between the others. */
    let changed: StoredDocument[] = [];
    let noted = 0;
    let last: StoredDocument | undefined;
    const nextChanged = () => {
      if (noted < before.size) {
        const isToCome = (document: StoredDocument) => isWanted(document) && !(last && compare(document, last) <= 0);
        const more = [...before.values()].slice(noted).filter((each) => each !== null);
        changed = [...changed, ...more.filter(isToCome)].sort(compare);
        noted = before.size;
      }
      return changed[0];
    };
    for (const document of documents) {
      for (let next = nextChanged(); next && compare(next, document) <= 0; next = nextChanged()) {
        changed.shift();
        last = next;
        yield next;
      }
      if (before.has(document.path)) continue;
      last = document;
      yield document;
    }
    for (let next = nextChanged(); next; next = nextChanged()) {
      changed.shift();
      last = next;
      yield next;
    }
  }
}
