import type { Change, Documents } from './documents';
import type { CompiledQuery } from './queries';
import { findFor, LookedAt, type Reader } from './reading';
import type { StoredDocument } from './StoredDocument';

/** What somebody listens to: the documents of a query, or one document by its path. */
export type Subject = CompiledQuery | string;

export interface LiveChange {
  id: number;
  /** New in the result, or changed. */
  changed: StoredDocument[];
  /** No longer in the result, although they exist. */
  left: StoredDocument[];
  /** Out of the result, and out of what the reader may know. */
  hidden: string[];
  deleted: string[];
  /** The reader lost the right to listen, which ends it. */
  isRefused: boolean;
}

export interface Started {
  /** All that match; only those changed since, if `isResumed`. */
  documents: StoredDocument[];
  isResumed: boolean;
  /** How many match in all. */
  count: number;
}

export interface LiveReader {
  /** Null: refused. `since` is the version that the listener knows already. */
  listen(id: number, subject: Subject, since?: number): Started | null;
  stop(id: number): void;
  close(): void;
}

export interface Live {
  /** All changes of one commit come together. */
  open(reader: Reader, onChange: (changes: LiveChange[]) => void): LiveReader;
}

export function openLive(documents: Documents): Live {
  /** By what they listen to (see `placesOf`), so that a commit finds those it concerns and no others. */
  const listeners = new Index();
  /** By the documents that their rights were read from. */
  const deciding = new Index();

  documents.onStored((changes) => {
    const touched = new Map<Listener, { changes: Change[]; isRightChanged: boolean }>();
    const touch = (listener: Listener) => {
      const entry = touched.get(listener) ?? { changes: [], isRightChanged: false };
      touched.set(listener, entry);
      return entry;
    };
    for (const change of changes) {
      for (const place of placesOf(change.path))
        for (const listener of listeners.at(place)) touch(listener).changes.push(change);
      for (const listener of deciding.at(change.path))
        if (listener.lookedAt.isTouchedBy(change)) touch(listener).isRightChanged = true;
    }

    const told = new Map<Listener['tell'], LiveChange[]>();
    for (const [listener, { changes, isRightChanged }] of touched) {
      const change = listener.followOrEnd(changes, isRightChanged);
      if (change) told.set(listener.tell, [...(told.get(listener.tell) ?? []), change]);
    }
    for (const [tell, changes] of told) tell(changes);
  });

  return {
    open(reader, onChange) {
      const own = new Map<number, Listener>();
      const stop = (id: number) => {
        own.get(id)?.end();
        own.delete(id);
      };
      const tell = (changes: LiveChange[]) => {
        for (const { id, isRefused } of changes) if (isRefused) stop(id);
        onChange(changes);
      };
      return {
        listen(id, subject, since) {
          stop(id);
          const listener = new Listener(id, subject, reader, tell, documents, listeners, deciding);
          const started = listener.start(since);
          if (started) own.set(id, listener);
          else listener.end();
          return started;
        },
        stop,
        close() {
          for (const id of [...own.keys()]) stop(id);
        },
      };
    },
  };
}

class Index {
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
    if (!there?.size) this.places.delete(place);
  }
}

const groupPlace = (name: string) => `*/${name}`;

/** The document itself, its collection, and all collections of that name. */
function placesOf(path: string): string[] {
  const collection = path.slice(0, path.lastIndexOf('/'));
  return [path, collection, groupPlace(collection.slice(collection.lastIndexOf('/') + 1))];
}

function placeOf(subject: Subject): string {
  if (typeof subject === 'string') return subject;
  const { parent, collection, isGroup } = subject;
  if (isGroup) return groupPlace(collection);
  return parent ? `${parent}/${collection}` : collection;
}

class Listener {
  lookedAt: LookedAt;
  private members = new Map<string, StoredDocument>();
  private readonly place: string;

  constructor(
    private readonly id: number,
    private readonly subject: Subject,
    private readonly reader: Reader,
    readonly tell: (changes: LiveChange[]) => void,
    private readonly documents: Documents,
    private readonly listeners: Index,
    private readonly deciding: Index,
  ) {
    this.place = placeOf(subject);
    this.lookedAt = this.lookAnew();
  }

  start(since: number | undefined): Started | null {
    const found = this.findAll();
    if (!found) return null;
    this.members = byPath(found);
    this.listeners.add(this.place, this);
    const isResumed = since !== undefined && since <= this.documents.version && this.canResume();
    const documents = isResumed ? found.filter(({ updated }) => updated > since) : found;
    return { documents, isResumed, count: found.length };
  }

  end(): void {
    this.listeners.remove(this.place, this);
    this.forgetLooks();
  }

  /** A fault with one listener must not keep the others from hearing. */
  followOrEnd(changes: Change[], isRightChanged: boolean): LiveChange | null {
    try {
      return this.follow(changes, isRightChanged);
    } catch (error) {
      console.error(`Listening to ${this.place} failed:`, error);
      return { id: this.id, changed: [], left: [], hidden: [], deleted: [], isRefused: true };
    }
  }

  /** Null when the result is as it was. */
  private follow(changes: Change[], isRightChanged: boolean): LiveChange | null {
    const change: LiveChange = { id: this.id, changed: [], left: [], hidden: [], deleted: [], isRefused: false };
    const isAnew = isRightChanged || (isLimited(this.subject) && changes.some((each) => this.concerns(each)));
    if (isRightChanged) this.lookedAt = this.lookAnew();
    const isAllowed = isAnew ? this.compareAll(change) : changes.every((each) => this.followOne(each, change));
    if (!isAllowed) return { ...change, changed: [], left: [], isRefused: true };
    const { changed, left, hidden, deleted } = change;
    return changed.length + left.length + hidden.length + deleted.length ? change : null;
  }

  /** Resumed listeners are told what changed. Rights and limits can move documents that didn't. */
  private canResume(): boolean {
    const { subject, reader, lookedAt } = this;
    return typeof subject !== 'string' && !isLimited(subject) && reader.ruleFor(subject, lookedAt.look) === 'each';
  }

  private compareAll(change: LiveChange): boolean {
    const found = this.findAll();
    if (!found) return false;
    const before = this.members;
    this.members = byPath(found);
    for (const document of found) if (before.get(document.path) !== document) change.changed.push(document);
    for (const path of before.keys()) if (!this.members.has(path)) this.sortOut(path, change);
    return true;
  }

  private followOne({ path, after }: Change, change: LiveChange): boolean {
    const isMember = this.members.has(path);
    if (after && this.includes(after)) {
      if (this.mayRead(path, after)) {
        this.members.set(path, after);
        change.changed.push(after);
        return true;
      }
      if (typeof this.subject === 'string' || this.reader.ruleFor(this.subject, this.lookedAt.look) !== 'leaveOut')
        return false;
    }
    if (isMember) {
      this.members.delete(path);
      this.sortOut(path, change);
    }
    return true;
  }

  private sortOut(path: string, change: LiveChange): void {
    const document = this.documents.get(path);
    if (!document) change.deleted.push(path);
    else if (this.mayRead(path, document)) change.left.push(document);
    else change.hidden.push(path);
  }

  private concerns({ path, after }: Change): boolean {
    return this.members.has(path) || (!!after && this.includes(after));
  }

  private includes(document: StoredDocument): boolean {
    const { subject } = this;
    if (typeof subject === 'string') return true;
    const isBelow = !subject.isGroup || !subject.parent || document.path.startsWith(`${subject.parent}/`);
    return isBelow && subject.matches(document);
  }

  private findAll(): StoredDocument[] | null {
    const { subject, documents } = this;
    if (typeof subject !== 'string') return findFor(this.reader, documents, subject, this.lookedAt.look);
    const document = documents.get(subject);
    if (!this.mayRead(subject, document)) return null;
    return document ? [document] : [];
  }

  private mayRead(path: string, document: StoredDocument | null): boolean {
    return this.reader.mayRead(path, document?.plain ?? null, this.lookedAt.look);
  }

  private lookAnew(): LookedAt {
    this.forgetLooks();
    return new LookedAt(this.documents, (path) => this.deciding.add(path, this));
  }

  private forgetLooks(): void {
    for (const path of this.lookedAt?.paths ?? []) this.deciding.remove(path, this);
  }
}

const byPath = (documents: StoredDocument[]) => new Map(documents.map((document) => [document.path, document]));

const isLimited = (subject: Subject) =>
  typeof subject !== 'string' && (subject.limit !== undefined || !!subject.offset);
