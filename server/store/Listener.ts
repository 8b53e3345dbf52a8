import type { Change, Documents } from './documents';
import { KeptQuery } from './KeptQuery';
import { placeOf } from './listenerPlaces';
import type { Beginning, CaughtUp, LiveChange, Started, Subject } from './live';
import type { Places } from './Places';
import type { Refusals } from './Refusals';
import { findFor, LookedAt, type Reader } from './reading';
import type { StoredDocument } from './StoredDocument';
import { doneBy, inSlices, nextTurn, type Sliced } from './slices';

interface All {
  documents: Documents;
  listening: Places<Listener>;
  deciding: Places<Listener>;
  refusals: Refusals;
  /** When the searches that one commit sets off have taken long enough. What is left goes on in slices. */
  searchUntil: number;
}

/** Milliseconds. */
export const MOST_OF_SEARCHES = 20;

type Missed = { changes: Map<string, Change>; isRightChanged: boolean };
const nothingMissed = (): Missed => ({ changes: new Map(), isRightChanged: false });

/** Follows one query, or one document, for somebody whose rights may change meanwhile. */
export class Listener {
  readonly place: string;
  private readonly wanted: KeptQuery | string;
  lookedAt: LookedAt;
  /** What the client knows to be the result: each path with its version. Limited ones are in their order. */
  private members = new Map<string, number>();
  /** What happens while a search goes on, and after the first one until `catchUp`. */
  private missed: Missed | null = nothingMissed();
  private isEnded = false;

  constructor(
    private readonly id: number,
    subject: Subject,
    private readonly reader: Reader,
    readonly tell: (changes: LiveChange[]) => void,
    private readonly all: All,
  ) {
    this.place = placeOf(subject);
    this.wanted = typeof subject === 'string' ? subject : new KeptQuery(subject);
    this.lookedAt = this.lookAnew();
  }

  private get subject(): Subject {
    return typeof this.wanted === 'string' ? this.wanted : this.wanted.query;
  }

  async start({ held, since }: Beginning): Promise<Started | null> {
    this.all.listening.add(this.place, this);
    const found = await held.find(() => this.findAll());
    if (!found) return null;
    this.members = versionsOf(found);
    const isResumed = since !== undefined && this.canResume(since);
    return { documents: isResumed ? found.filter(({ updated }) => updated > since) : found, isResumed };
  }

  catchUp(): CaughtUp | null {
    this.all.searchUntil = performance.now() + MOST_OF_SEARCHES;
    const change = this.followMissed();
    return change?.isRefused ? null : { change, count: this.members.size };
  }

  end(): void {
    this.isEnded = true;
    this.all.listening.remove(this.place, this);
    this.forgetLooks();
  }

  followOrEnd(changes: Change[], isRightChanged: boolean): LiveChange | null {
    if (!this.missed) return this.orEnd(() => this.follow(changes, isRightChanged));
    this.miss(changes, isRightChanged);
    return null;
  }

  /** False: it has something else to wait for, and goes on by itself then. */
  postpone(changes: Change[], isRightChanged: boolean): boolean {
    const isFree = !this.missed;
    this.missed ??= nothingMissed();
    this.miss(changes, isRightChanged);
    return isFree;
  }

  followPostponed(): LiveChange | null {
    return this.isEnded ? null : this.orEnd(() => this.followMissed());
  }

  /** Only the last change of each document counts: one that left and came back has never left. */
  private miss(changes: Change[], isRightChanged: boolean): void {
    if (!this.missed) return;
    for (const change of changes) this.missed.changes.set(change.path, change);
    this.missed.isRightChanged ||= isRightChanged;
  }

  /** A fault with one listener must not keep the others from hearing. */
  private orEnd(follow: () => LiveChange | null): LiveChange | null {
    try {
      return follow();
    } catch (error) {
      return this.failed(error);
    }
  }

  private followMissed(): LiveChange | null {
    const { changes, isRightChanged } = this.missed ?? nothingMissed();
    this.missed = null;
    return changes.size || isRightChanged ? this.follow([...changes.values()], isRightChanged) : null;
  }

  /** Null when the result is as it was, or must be searched for at length: then it is told later. */
  private follow(changes: Change[], isRightChanged: boolean): LiveChange | null {
    const hasLimit = isLimited(this.subject);
    if (hasLimit && !isRightChanged && !changes.some((each) => this.movesLimited(each))) return null;
    if (isRightChanged) this.lookedAt = this.lookAnew();
    const change = nothingNew(this.id);
    if (!isRightChanged && (!hasLimit || this.hasRoom())) return this.outcome(this.followAll(changes, change), change);
    const search = this.findAll();
    const found = doneBy(this.all.searchUntil, search);
    if (found) return this.outcome(this.compareAll(found.result, change), change);
    // Clients resume unlimited results by what they heard last, so those can't come later.
    if (!hasLimit) return { ...change, isOutdated: true };
    this.missed = nothingMissed();
    void this.searchOn(search);
    return null;
  }

  private async searchOn(search: Sliced<StoredDocument[] | null>): Promise<void> {
    const tellOf = (change: LiveChange | null) => {
      if (change && !this.isEnded) this.tell([change]);
    };
    try {
      await nextTurn();
      const found = await inSlices(search);
      if (this.isEnded) return;
      const change = nothingNew(this.id);
      // Else some of it may have been found with a right that is gone.
      if (!this.missed?.isRightChanged) tellOf(this.outcome(this.compareAll(found, change), change));
      if (!this.isEnded) tellOf(this.followMissed());
    } catch (error) {
      tellOf(this.failed(error));
    }
  }

  private outcome(isAllowed: boolean, change: LiveChange): LiveChange | null {
    if (!isAllowed) return { ...nothingNew(this.id), isRefused: true };
    const { changed, left, hidden, deleted } = change;
    return changed.length + left.length + hidden.length + deleted.length ? change : null;
  }

  private failed(error: unknown): LiveChange {
    console.error(`Listening to ${this.place} failed:`, error);
    return { ...nothingNew(this.id), isRefused: true };
  }

  /** Resumed listeners are told what changed. Rights and limits can move documents that didn't. */
  private canResume(since: number): boolean {
    const { subject, place, reader, lookedAt, all } = this;
    if (typeof subject === 'string' || isLimited(subject)) return false;
    if (since > all.documents.version || since <= all.refusals.latest(place)) return false;
    return reader.ruleFor(subject, lookedAt.look) === 'each';
  }

  private compareAll(found: StoredDocument[] | null, change: LiveChange): boolean {
    if (!found) return false;
    const before = this.members;
    this.members = versionsOf(found);
    for (const document of found) if (before.get(document.path) !== document.updated) change.changed.push(document);
    for (const path of before.keys()) if (!this.members.has(path)) this.sortOut(path, change);
    return true;
  }

  private followAll(changes: Change[], change: LiveChange): boolean {
    const known = isLimited(this.subject) ? new Set(this.members.keys()) : null;
    if (!changes.every((each) => this.followOne(each, change))) return false;
    if (known) this.keepFirst(known, change);
    return true;
  }

  /** A limited result that isn't full holds all that match: then nothing has to be searched for. */
  private hasRoom(): boolean {
    const { subject, members } = this;
    return typeof subject !== 'string' && !subject.offset && members.size < (subject.limit ?? 0);
  }

  /** Puts the members into their order, and lets go of those that are now beyond the limit. */
  private keepFirst(known: Set<string>, change: LiveChange): void {
    const { subject, members, all } = this;
    if (typeof subject === 'string') return;
    const ordered = [...members.keys()].flatMap((path) => all.documents.get(path) ?? []).sort(subject.compare);
    this.members = versionsOf(ordered.slice(0, subject.limit));
    change.changed = change.changed.filter(({ path }) => this.members.has(path));
    for (const { path } of ordered.slice(subject.limit)) if (known.has(path)) this.sortOut(path, change);
  }

  private followOne({ path, after }: Change, change: LiveChange): boolean {
    const isMember = this.members.has(path);
    if (after && this.includes(after)) {
      if (this.mayFind(after)) {
        this.members.set(path, after.updated);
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
    const document = this.all.documents.get(path);
    if (!document) change.deleted.push(path);
    else if (this.mayRead(path, document)) change.left.push(document);
    else change.hidden.push(path);
  }

  /** Can the change move anything in the result of a limited query? */
  private movesLimited({ path, after }: Change): boolean {
    return this.members.has(path) || (!!after && this.includes(after) && !this.isBeyondLimit(after));
  }

  private isBeyondLimit(document: StoredDocument): boolean {
    const { subject, members, all } = this;
    if (typeof subject === 'string' || members.size !== subject.limit) return false;
    const last = all.documents.get([...members.keys()].at(-1) ?? '');
    // If it has just lost its place, that is a change of its own.
    return !!last && subject.hasOrder(last) && subject.compare(document, last) > 0;
  }

  private includes(document: StoredDocument): boolean {
    const { subject } = this;
    if (typeof subject === 'string') return true;
    const isBelow = !subject.isGroup || !subject.parent || document.path.startsWith(`${subject.parent}/`);
    return isBelow && subject.matches(document);
  }

  private *findAll(): Sliced<StoredDocument[] | null> {
    const { subject, reader, lookedAt } = this;
    const { documents } = this.all;
    if (typeof subject !== 'string') return yield* findFor(reader, documents, subject, lookedAt.look);
    const document = documents.get(subject);
    if (!this.mayRead(subject, document)) return null;
    return document ? [document] : [];
  }

  private mayRead(path: string, document: StoredDocument | null): boolean {
    return this.reader.mayRead(path, document?.plain ?? null, this.lookedAt.look);
  }

  /** A search may leave out what its listener can read by name. */
  private mayFind({ path, plain }: StoredDocument): boolean {
    const query = typeof this.subject === 'string' ? undefined : this.subject;
    return this.reader.mayRead(path, plain, this.lookedAt.look, query);
  }

  private lookAnew(): LookedAt {
    this.forgetLooks();
    return new LookedAt(this.all.documents, (path) => {
      // A search may still be going on.
      if (!this.isEnded) this.all.deciding.add(path, this);
    });
  }

  private forgetLooks(): void {
    for (const path of this.lookedAt?.paths ?? []) this.all.deciding.remove(path, this);
  }
}

const nothingNew = (id: number): LiveChange => ({
  id,
  changed: [],
  left: [],
  hidden: [],
  deleted: [],
  isRefused: false,
});

const versionsOf = (documents: StoredDocument[]) => new Map(documents.map(({ path, updated }) => [path, updated]));

const isLimited = (subject: Subject) =>
  typeof subject !== 'string' && (subject.limit !== undefined || !!subject.offset);
