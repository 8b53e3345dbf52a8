import type { Plain } from '../access/caller';
import type { Change, Documents } from './documents';
import type { HeldResult } from './HeldResult';
import { KeptQuery } from './KeptQuery';
import { placeOf } from './listenerPlaces';
import type { Beginning, CaughtUp, LiveChange, Started, Subject } from './live';
import type { Places } from './Places';
import type { Refusals } from './Refusals';
import { findFor, LookedAt, type Reader } from './reading';
import type { StoredDocument } from './StoredDocument';
import { doneBy, nextTurn, type Sliced } from './slices';

interface All {
  documents: Documents;
  listening: Places<Client>;
  deciding: Places<Listener>;
  refusals: Refusals;
}

/** Whoever listens to something: they hear of one commit by all of it together. */
export interface Client {
  network: string;
  /** By the place they listen to. */
  listening: Places<Listener>;
  listeners(): Iterable<Listener>;
  /** What all of these have still to be told, commit by commit. It is sorted in the client's own turn, as thousands may miss the same. */
  missed: NewsAt[][];
  /** Changes in all of these. What is long counts as several. Of too many nothing is kept, and all is found anew. */
  missedInAll: number;
  tell(changes: LiveChange[]): void;
}

/** Without what stood there before: whoever has a long search there could delete more meanwhile than the memory holds. */
export type Missable = Pick<Change, 'path' | 'after'>;

/** What one commit has changed where somebody listens. Thousands may, so they have it in common. */
export interface News {
  changes: readonly Missable[];
  /** Of all documents. */
  letters: number;
}

export type NewsAt = [place: string, news: News];

export const NO_NEWS: News = { changes: [], letters: 0 };

/** Milliseconds, for all that one commit sets off. What is left goes on later. */
export const MOST_OF_SEARCHES = 20;

/** Documents. To compare, sort or tell more takes longer than others can wait. */
const MOST_AT_ONCE = 1000;
/** Letters. What is longer and has to be told counts as several: for that it is read once more. */
export const OF_ONE = 1000;

/** It takes no longer to search anew than to go through more. */
const MOST_MISSED = 5000;
const MOST_LETTERS_MISSED = 1_000_000;
const MOST_LETTERS_LEFT = 4_000_000;

export interface Missed {
  news: News[];
  /** Of all of them. Thousands may miss the same, and each commit adds to it. */
  count: number;
  letters: number;
  /** What was found has to be found anew. */
  isAllOpen: boolean;
}
const nothingMissed = (): Missed => ({ news: [], count: 0, letters: 0, isAllOpen: false });

export function missMore(missed = nothingMissed(), news = NO_NEWS, isRightChanged = false): Missed {
  if (missed.isAllOpen) return missed;
  if (news.changes.length) missed.news.push(news);
  missed.count += news.changes.length;
  missed.letters += news.letters;
  const isAllOpen = isRightChanged || missed.count > MOST_MISSED || missed.letters > MOST_LETTERS_MISSED;
  return isAllOpen ? { ...nothingMissed(), isAllOpen } : missed;
}

/** Only the last change of each document counts: one that left and came back has never left. */
export const latestIn = ({ news }: Missed): Missable[] => [
  ...new Map(news.flatMap(({ changes }) => changes.map((change) => [change.path, change]))).values(),
];

/** To find out takes longer than others can wait. */
const LATER = 'later';
type Followed = LiveChange | typeof LATER | null;

/** What belongs to the result, as far as the search itself tells. */
type Wanted = ReadonlySet<StoredDocument>;

/** Letters of memory that each document in a result takes beside its name. */
const MEMBER = 40;

/** What a client knows to be the result: each path with its version. Limited ones that are full are in their order. */
class Members extends Map<string, number> {
  /** Of memory. */
  letters = 0;

  constructor(documents: StoredDocument[] = []) {
    super();
    for (const { path, updated } of documents) this.set(path, updated);
  }

  override set(path: string, version: number): this {
    if (!this.has(path)) this.letters += path.length + MEMBER;
    return super.set(path, version);
  }

  override delete(path: string): boolean {
    const isThere = super.delete(path);
    if (isThere) this.letters -= path.length + MEMBER;
    return isThere;
  }
}

/** Follows one query, or one document, for somebody whose rights may change meanwhile. */
export class Listener {
  readonly place: string;
  private readonly wanted: KeptQuery | string;
  lookedAt: LookedAt;
  private members = new Members();
  /** What happens while a search goes on, and after the first one until `catchUp`. */
  private missed: Missed | null = nothingMissed();
  isEnded = false;

  constructor(
    private readonly id: number,
    subject: Subject,
    private readonly reader: Reader,
    readonly client: Client,
    private readonly all: All,
  ) {
    this.place = placeOf(subject);
    this.wanted = typeof subject === 'string' ? subject : new KeptQuery(subject);
    this.lookedAt = this.lookAnew();
  }

  /** Of memory, for its result and what the rights to it depend on. Both may grow as long as somebody listens. */
  get letters(): number {
    return this.members.letters + this.lookedAt.letters;
  }

  private get subject(): Subject {
    return typeof this.wanted === 'string' ? this.wanted : this.wanted.query;
  }

  async start({ held, since }: Beginning): Promise<Started | null> {
    this.client.listening.add(this.place, this);
    this.all.listening.add(this.place, this.client);
    held.lookAt(this.place);
    const found = await held.find(() => this.findAll());
    if (!found) return null;
    this.members = new Members(found);
    const isResumed = since !== undefined && this.canResume(since);
    return { documents: isResumed ? found.filter(({ updated }) => updated > since) : found, isResumed };
  }

  /** Null: refused. */
  catchUp(): CaughtUp | null {
    const change = this.followMissed(performance.now() + MOST_OF_SEARCHES);
    const count = this.members.size;
    if (change === LATER) return { change: null, count, isLate: true };
    return change?.isRefused ? null : { change, count, isLate: false };
  }

  end(): void {
    const { client, place } = this;
    this.isEnded = true;
    client.listening.remove(place, this);
    if (!client.listening.has(place)) this.all.listening.remove(place, client);
    this.forgetLooks();
  }

  /** Null when the result is as it was. */
  follow(news: News, isRightChanged: boolean, searchUntil: number): Followed {
    if (!this.missed) return this.orEnd(() => this.followNow(news.changes, isRightChanged, searchUntil));
    this.missed = missMore(this.missed, news, isRightChanged);
    return null;
  }

  /** False: it has something else to wait for, and goes on by itself then. */
  postpone(news: News, isRightChanged: boolean): boolean {
    const isFree = !this.missed;
    this.missed = missMore(this.missed ?? undefined, news, isRightChanged);
    return isFree;
  }

  followPostponed(searchUntil: number): Followed {
    return this.isEnded ? null : this.orEnd(() => this.followMissed(searchUntil));
  }

  /** After `LATER`. Tells some at a time: a tiny change of rights may show or hide all that somebody has stored. */
  async *searchAnew(held: HeldResult): AsyncIterable<LiveChange> {
    // Else some of it may have been found with a right that is gone.
    const holds = () => !this.isEnded && !this.missed?.isAllOpen;
    if (this.isEnded) return;
    try {
      held.lookAt(this.place);
      const found = await held.find(() => {
        this.missed = nothingMissed();
        return this.findAll();
      });
      if (!holds()) return;
      for (const change of this.newsIn(found)) {
        const outcome = this.outcome(change);
        if (outcome) yield outcome;
        await nextTurn(held.asker);
        if (!holds()) return;
      }
      if (!this.missed?.news.length) this.missed = null;
    } catch (error) {
      yield this.failed(error);
    }
  }

  /** Something was changed while it searched. */
  get isBehind(): boolean {
    return !!this.missed && !this.isEnded;
  }

  private followMissed(searchUntil: number): Followed {
    const missed = this.missed ?? nothingMissed();
    this.missed = null;
    return this.followNow(latestIn(missed), missed.isAllOpen, searchUntil);
  }

  /** A fault with one listener must not keep the others from hearing. */
  private orEnd(follow: () => Followed): Followed {
    try {
      return follow();
    } catch (error) {
      return this.failed(error);
    }
  }

  private followNow(changes: readonly Missable[], isRightChanged: boolean, searchUntil: number): Followed {
    if (!changes.length && !isRightChanged) return null;
    const hasLimit = isLimited(this.subject);
    const wanted = isRightChanged ? null : this.wantedAmong(changes);
    if (wanted && hasLimit && !this.isLimitedMoved(changes, wanted)) return null;
    const change = nothingNew(this.id);
    if (wanted && (!hasLimit || this.hasRoomFor(changes)))
      return this.outcome(changes.every((each) => this.followOne(each, wanted, change)) ? change : this.refusal);
    const { size } = this.members;
    const isQuick = size < MOST_AT_ONCE && performance.now() < searchUntil;
    const found = isQuick && doneBy(searchUntil, this.findAll());
    if (found && (found.result ?? []).reduce((sum, each) => sum + this.weigh(each), size) < MOST_AT_ONCE) {
      const [news = change] = this.newsIn(found.result);
      return this.outcome(news);
    }
    this.missed = nothingMissed();
    return LATER;
  }

  private get refusal(): LiveChange {
    return { ...nothingNew(this.id), isRefused: true };
  }

  private outcome(change: LiveChange): LiveChange | null {
    const { changed, left, hidden, deleted, isRefused } = change;
    return isRefused || changed.length + left.length + hidden.length + deleted.length ? change : null;
  }

  private failed(error: unknown): LiveChange {
    console.error(`Listening to ${this.place} failed:`, error);
    return this.refusal;
  }

  /** Resumed listeners are told what changed. Rights and limits can move documents that didn't. */
  private canResume(since: number): boolean {
    const { subject, place, reader, lookedAt, all } = this;
    if (typeof subject === 'string' || isLimited(subject)) return false;
    if (since > all.documents.version || since <= all.refusals.latest(place)) return false;
    return reader.ruleFor(subject, lookedAt.look) === 'each';
  }

  private weigh({ path, updated, letters }: StoredDocument): number {
    return this.members.get(path) === updated ? 1 : 1 + Math.floor(letters / OF_ONE);
  }

  /** In one piece if there is little. Whoever takes only some of it has noted just that as known. */
  private *newsIn(found: StoredDocument[] | null): Iterable<LiveChange> {
    if (!found) return yield this.refusal;
    const { members } = this;
    let change = nothingNew(this.id);
    let looked = 0;
    const isFull = (more = 1) => {
      looked += more;
      if (looked < MOST_AT_ONCE) return false;
      looked = 0;
      return true;
    };
    for (const document of found) {
      const { path, updated } = document;
      const weight = this.weigh(document);
      if (members.get(path) !== updated) change.changed.push(document);
      members.set(path, updated);
      if (!isFull(weight)) continue;
      yield change;
      change = nothingNew(this.id);
    }
    // Or few that are looked at twice would be told in two pieces, of which `followNow` takes the first.
    looked = 0;
    const next = new Members(found);
    for (const path of members.keys()) {
      if (!next.has(path)) {
        members.delete(path);
        this.sortOut(path, change);
      }
      if (!isFull()) continue;
      yield change;
      change = nothingNew(this.id);
    }
    this.members = next;
    yield change;
  }

  /**
   * A limited result that isn't full holds all that match, in any order: nothing has to be searched for. To put it into
   * order, all of it would have to be read, and somebody may have made each of them as long as can be.
   */
  private hasRoomFor(changes: readonly Missable[]): boolean {
    const { subject, members } = this;
    const most = typeof subject === 'string' || subject.offset ? 0 : (subject.limit ?? 0);
    return members.size + changes.length < Math.min(most, MOST_AT_ONCE);
  }

  private followOne({ path, after }: Missable, wanted: Wanted, change: LiveChange): boolean {
    const isMember = this.members.has(path);
    if (after && wanted.has(after)) {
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

  /** Hundreds may go at once, and to read all of each would take too long. Clients ask for what they still show. */
  private sortOut(path: string, change: LiveChange): void {
    const { documents } = this.all;
    const record = documents.look(path);
    const isTold = record && change.lettersLeft < MOST_LETTERS_LEFT && this.mayRead(path, record);
    const document = isTold ? documents.get(path) : null;
    if (document) change.left.push(document);
    else (record ? change.hidden : change.deleted).push(path);
    change.lettersLeft += document?.letters ?? 0;
  }

  /** Can the changes move anything in the result of a limited query? */
  private isLimitedMoved(changes: readonly Missable[], wanted: Wanted): boolean {
    const { subject, members, all } = this;
    if (typeof subject === 'string') return true;
    const last = members.size === subject.limit ? all.documents.get([...members.keys()].at(-1) ?? '') : null;
    // If it has just lost its place, that is a change of its own.
    const isBeyond = (document: StoredDocument) =>
      !!last && subject.hasOrder(last) && subject.compare(document, last) > 0;
    return changes.some(
      ({ path, after }) =>
        members.has(path) || (!!after && wanted.has(after) && !isBeyond(after) && !this.isLeftOut(after)),
    );
  }

  /** To search anew keeps the client from going on for a while: by that it would find out what others are just writing. */
  private isLeftOut(document: StoredDocument): boolean {
    const { subject, reader, lookedAt } = this;
    return (
      typeof subject !== 'string' && !this.mayFind(document) && reader.ruleFor(subject, lookedAt.look) === 'leaveOut'
    );
  }

  /** Null: to compare hundreds of lists with a long search takes longer than others can wait, so it begins anew, and lets them in. */
  private wantedAmong(changes: readonly Missable[]): Wanted | null {
    const { subject } = this;
    const end = performance.now() + MOST_OF_SEARCHES;
    const wanted = new Set<StoredDocument>();
    for (const { after } of changes) {
      if (performance.now() > end) return null;
      if (after && (typeof subject === 'string' || subject.matches(after))) wanted.add(after);
    }
    return wanted;
  }

  /**
   * To search in all folders, it may have to look at the rights to each of them. That doesn't add to what was found: a result
   * that is too large is refused, and would tell whether others have something like it.
   */
  private *findAll(): Sliced<StoredDocument[] | null> {
    this.lookedAt = this.lookAnew();
    const search = this.searchAll();
    try {
      for (;;) {
        const { done, value } = search.next();
        if (done) return value;
        yield Math.max(value ?? 0, this.lookedAt.letters);
      }
    } finally {
      search.return(null);
    }
  }

  private *searchAll(): Sliced<StoredDocument[] | null> {
    const { subject, reader, lookedAt } = this;
    const { documents } = this.all;
    if (typeof subject !== 'string') return yield* findFor(reader, documents, subject, lookedAt.look);
    const document = documents.get(subject);
    if (!this.mayRead(subject, document?.plain ?? null)) return null;
    return document ? [document] : [];
  }

  private mayRead(path: string, record: Plain | null): boolean {
    return this.reader.mayRead(path, record, this.lookedAt.look);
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
  lettersLeft: 0,
  hidden: [],
  deleted: [],
  isRefused: false,
});

const isLimited = (subject: Subject) =>
  typeof subject !== 'string' && (subject.limit !== undefined || !!subject.offset);
