import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import type { Caller } from '../access/caller';
import { folderOf, isGathered, mayReadTree, mayWriteTree, signedEntry } from '../access/tree';
import type { Backend } from '../Backend';
import { inOrder, mayAddEntry, speaksAsStranger } from '../gathering';
import { inLine } from '../inLine';
import { lineOf } from '../limits';
import { noteFailure, refusalFor } from '../noteFailure';
import { noteRefusedWrite } from '../noteRefusedWrite';
import { Refusal } from '../Refusal';
import { Share } from '../Share';
import { DocumentError } from '../store/DocumentError';
import { evidenceIn } from '../store/evidence';
import { askerIn } from '../store/FairLine';
import { HeldResult, lettersOf } from '../store/HeldResult';
import { keepFor } from '../store/memory';
import type { Places } from '../store/Places';
import { begin, clearSoon, inSlices, isTurnOver, letOthersIn, nextTurn, type Sliced, shortTurn } from '../store/slices';
import { treeHash } from '../store/treeHash';
import type { TreeChange, TreeWrite } from '../store/treeListeners';
import { keysOf, placesTo, TreeFault, type TreeValue } from '../store/treeValues';
import type { BoardTurns } from './BoardTurns';
import { ClientLine, SharedText } from './ClientLine';
import { FrameJoiner, type SentMessage } from './frameJoiner';
import { allLatest, isLatestQuery, type LatestQuery, latestOf, readLatest } from './latestEntries';
import { type News, UntoldNews } from './UntoldNews';

interface Body {
  p?: unknown;
  d?: unknown;
  h?: unknown;
  q?: unknown;
  /** By which the client knows what it hears because of a query. */
  t?: unknown;
  cred?: unknown;
}

type Message = { t?: unknown; d?: { t?: unknown; r?: unknown; a?: unknown; b?: Body } } | null;

interface Answer {
  s: string;
  d: unknown;
}

/** Of all connections of one person. */
const PLACES = { atOnce: 2 };
/** In one merge. Each costs as much as many parts of one value. */
const MOST_PATHS = 1000;
/** The app listens to some at a time. Each of them is looked at when its folder changes. */
const MOST_LISTENED = 100;
/** Of these at one place, where a page reads on in a long talk. Or thousands would be told of each word that somebody says there. */
const MOST_AT_ONE_PLACE = 5;
/** Letters of memory that each of them takes beside its names. */
const LISTENED = 700;
/** Of one person: else thousands would each listen to all parts of what they change themselves. Each page has one. */
const MOST_CONNECTIONS = 500;
/** Changes that a client is still to hear of. It connects anew when it is so far behind. */
const MOST_UNTOLD = 5000;
/** Letters of memory that each of them takes, however many hear of the same. */
const UNTOLD = 200;
/**
 * Milliseconds in which a client hears at most once where each pointer is. Anybody may move theirs a thousand times a second, and the
 * system takes over seconds of that for a slow line, behind which all else would wait.
 */
const MOVES_MS = 50;
const POINTERS = /^\/[^/]+\/mouse_events(\/|$)/;
/** To sign in takes a token. What is made of no more waits for no place. */
const MOST_LETTERS_SIGNED_OUT = 4 * 1024;
const OK = { s: 'ok', d: '' };

/** All who listen to a place get the same, and whiteboards are large. */
const written = new WeakMap<TreeChange, SharedText>();

function textOf(change: TreeChange): SharedText {
  const { path, value, isMerge } = change;
  const text = written.get(change) ?? asText('d', { a: isMerge ? 'm' : 'd', b: { p: path, d: value } });
  written.set(change, text);
  return text;
}

/** Letters of each. Thousands may still have to hear of the same. */
const sizes = new WeakMap<TreeChange, number>();

function sizeOf(change: TreeChange): number {
  const size = sizes.get(change) ?? lettersOf(change.value);
  sizes.set(change, size);
  return size;
}

/** The sender's ID token holds no longer: the connection ends, and the client comes back with a new one. */
class EndedToken extends Error {}

/** What a client listens to: all that is at the path, or the latest there. */
interface Listened {
  path: string;
  latest?: LatestQuery;
  tag?: number;
  round: number;
  stop(): void;
}

interface ToldNews extends News {
  name: string;
  listened: Listened;
}

/** Who listens, and where. */
export interface TreeListening {
  session: TreeSession;
  name: string;
  /** Its first parts, which name the folder or person that decides on it. */
  place: string;
}

interface Surroundings {
  /** The name by which the client reaches this backend. */
  host: string;
  network: string;
  /** Of all connections, by the folder alone: one may be called like the place where everybody listens to comments. */
  listening: Places<TreeListening>;
  /** By who has signed in there. */
  connections: Places<TreeSession>;
  turns: BoardTurns;
  noteSignIn(isSignedIn: boolean): void;
}

/** One connection. Requests are answered in order, each before the next is looked at. */
export class TreeSession {
  private token: string | undefined;
  private uid: string | undefined;
  private isOver = false;
  private listens = new Map<string, Listened>();
  private readonly frames: FrameJoiner;
  private readonly unsent: Share;
  /** Letters that are kept for all it listens to. */
  private listening = 0;
  private readonly untold = this.newsEach(0);
  /** Apart, so that nothing else waits for them. */
  private readonly untoldMoves = this.newsEach(MOVES_MS);
  /** What has changed, and is kept until the client has been told. */
  private readonly unheard = new Set<TreeChange>();
  private readonly line: ClientLine;
  private letGo = () => {};
  private turn = Promise.resolve();
  /** Requests that wait for their turn. */
  private waiting: SentMessage[] = [];
  /** The latest request, and what was read for it, until it is answered. */
  private held: HeldResult;

  constructor(
    private backend: Backend,
    private socket: WebSocket,
    private readonly around: Surroundings,
  ) {
    const { host, network } = around;
    const giveUp = () => socket.terminate();
    this.frames = new FrameJoiner(network, giveUp);
    this.unsent = new Share(network, giveUp);
    this.line = new ClientLine(socket, network, () => this.hasRoom());
    this.held = new HeldResult(this.asker);
    this.belongTo();
    this.send('c', { t: 'h', d: { ts: backend.now(), v: '5', h: host, s: randomUUID() } });
  }

  /** A frame as it came; null for a binary one. */
  take(frame: string | null): void {
    if (this.isOver) return;
    try {
      const message = this.frames.take(frame ?? '');
      if (message) this.handleInTurn(message);
    } catch (error) {
      this.fail(error);
    }
  }

  /** Many large requests may arrive together. Until this one has its turn, no more are read. */
  private handleInTurn(sent: SentMessage): void {
    this.waiting.push(sent);
    this.socket.pause();
    const answer = async () => {
      // Whoever has yet to sign in waits for none of the pages of their company.
      const asker = this.uid ? this.asker : `short ${this.around.network}`;
      await begin(asker, this.waiting[0]?.size ?? 0);
      const message = this.waiting.shift();
      if (!this.waiting.length) this.socket.resume();
      if (this.isOver || !message) return;
      const { frames, size } = message;
      this.held = new HeldResult(this.asker);
      try {
        if (this.token === undefined && size > MOST_LETTERS_SIGNED_OUT) this.denyUnread(frames[0]);
        // The frames aren't kept beside what they make.
        else await this.handle((await this.held.parse(frames.splice(0).join(''))) as Message);
      } catch (error) {
        this.fail(error);
      } finally {
        this.held.letGo();
        this.frames.noteAnswered(message);
      }
    };
    this.turn = this.turn.then(() => {
      // Hundreds may have waited, and each would take a turn from others in their network.
      if (this.isOver) return undefined;
      const person = this.backend.callerOf(this.token)?.uid;
      // Anybody may open as many connections as they like. Whoever has to rest for minutes would fill the memory with those that
      // have hung up.
      const answered = person ? inLine(`tree ${lineOf(this.backend, person)}`, answer, PLACES) : answer();
      return answered.catch(() => this.socket.terminate());
    });
  }

  end(): void {
    this.isOver = true;
    // Whoever sent them, or would hear of them, may have to rest for minutes.
    this.waiting = [];
    this.untold.clear();
    this.untoldMoves.clear();
    this.line.goOn();
    this.unheard.clear();
    this.frames.end();
    this.unsent.hold(0);
    const left = [...this.listens.values()];
    this.listens.clear();
    this.belongTo();
    clearSoon(this.around.network, stopAll(left));
  }

  /** Nobody who is signed out can write anything, and to take much of that apart would keep others waiting. */
  private denyUnread(start = ''): void {
    const [, number] = /^\{"t":"d","d":\{"r":(\d{1,15}),/.exec(start) ?? [];
    if (!number) throw new RangeError('The message is too long');
    this.send('d', { r: Number(number), b: DENIED });
  }

  /** Others are served between the steps of a large request. */
  private async handle(message: Message): Promise<void> {
    const data = message?.d;
    if (!data) return;
    if (message.t === 'c') {
      if (data.t === 'p') this.send('c', { t: 'o', d: {} });
    } else if (typeof data.r === 'number') {
      await letOthersIn(this.asker);
      // Who has hung up meanwhile would listen for ever, as nobody ends that any more.
      if (this.isOver) return;
      const body = await this.answer(data.a, data.b ?? {});
      await letOthersIn(this.asker);
      // First what it has changed: the client would show the old value once more.
      const isMove = POINTERS.test(`${data.b?.p}`);
      const told = isMove ? undefined : this.untold.whenTold();
      if (told) this.line.goOn();
      await Promise.all([told, this.untoldMoves.whenTold()]);
      if (!this.isOver) this.send('d', { r: data.r, b: body });
    }
  }

  private async answer(action: unknown, body: Body): Promise<Answer> {
    // Nobody who is signed out writes anything, and to look through all that they send first would keep others waiting.
    if ((action === 'p' || action === 'm') && !this.caller()) return DENIED;
    try {
      switch (action) {
        case 's':
          return OK;
        case 'auth':
          return this.signIn(typeof body.cred === 'string' ? body.cred : '');
        case 'unauth':
          return this.signIn(undefined);
        case 'q':
          return await this.listen(body);
        case 'n':
          return this.unlisten(nameOf(body));
        case 'g':
          return await this.get(body);
        case 'p':
          return typeof body.h === 'string'
            ? await this.writeOver(body.h, pathOf(body), body.d)
            : await this.write({ [pathOf(body)]: body.d });
        case 'm':
          return await this.merge(body);
        default:
          return { s: 'not_supported', d: 'This backend has no such request' };
      }
    } catch (error) {
      if (error instanceof TreeFault || error instanceof DocumentError) return { s: 'invalid_data', d: error.message };
      const { status, message } = refusalFor(error);
      if (status !== 507) throw error;
      // Without an answer the client would open a new connection, and send the same once more, without end.
      noteFailure('The realtime tree', error);
      return { s: 'unavailable', d: message };
    }
  }

  /** Who has signed in. */
  get person(): string | undefined {
    return this.uid;
  }

  private get asker(): string {
    return askerIn(this.around.network, this.uid);
  }

  private signIn(token: string | undefined): Answer {
    this.token = token;
    const caller = this.caller();
    this.belongTo(caller?.uid);
    this.around.noteSignIn(!!caller);
    this.line.asker = this.asker;
    for (const share of [this.frames.share, this.unsent]) share.belongTo(this.asker);
    this.endForbidden([...this.listens.keys()], caller);
    return { s: 'ok', d: {} };
  }

  private belongTo(uid?: string): void {
    const { connections } = this.around;
    if (this.uid) connections.remove(this.uid, this);
    this.uid = uid;
    this.letGo();
    // Whoever has to rest hears of nothing for minutes, in which others may write the longest texts there again and again.
    const bytes = () => [...this.unheard].reduce((sum, change) => sum + 2 * sizeOf(change), 2 * this.frames.size);
    if (!this.isOver) this.letGo = keepFor(this.asker, () => this.socket.terminate(), bytes);
    if (!uid) return;
    connections.add(uid, this);
    const [oldest, ...others] = connections.at(uid);
    if (others.length >= MOST_CONNECTIONS) oldest?.socket.terminate();
  }

  /** Somebody joined or left the folder that is named there, or it was opened or closed. */
  checkRight(name: string): void {
    try {
      this.endForbidden([name], this.caller());
    } catch (error) {
      this.fail(error);
    }
  }

  noteRead(answer: string): void {
    this.line.noteRead(answer);
  }

  isListening(name: string): boolean {
    return this.listens.has(name);
  }

  private endForbidden(names: string[], caller: Caller): void {
    for (const name of names) {
      const listened = this.listens.get(name);
      if (listened && !this.mayRead(caller, listened)) this.revoke(name, listened);
    }
  }

  private async listen(body: Body): Promise<Answer> {
    const path = pathOf(body);
    const asked = queryIn(body);
    if (asked && !isLatestQuery(path, asked)) return NO_QUERIES;
    const latest = asked ?? this.latestAt(path);
    if (!this.mayRead(this.caller(), { path, latest })) return DENIED;
    const name = nameOf(body);
    this.unlisten(name);
    const there = [...this.listens.values()].filter((each) => each.path === path);
    if (this.listens.size >= MOST_LISTENED || there.length >= MOST_AT_ONE_PLACE)
      throw new TreeFault('One connection listens to too many places');
    const { tree, now } = this.backend;
    /** What changes before the client has the value. */
    let missed: TreeChange[] | null = [];
    const ends = [
      this.countListening(path),
      this.noteListening(name, path),
      tree.listen(path, (change) => {
        const seen = latest ? latestOf(path, change, now()) : change;
        if (!seen || this.isOver) return;
        this.unheard.add(seen);
        if (this.unheard.size > MOST_UNTOLD) this.socket.terminate();
        if (missed) missed.push(seen);
        else this.tellSoon({ name, listened, change: seen });
      }),
    ];
    const stop = () => {
      for (const end of ends) end();
      for (const change of missed ?? []) this.unheard.delete(change);
      missed = [];
    };
    // It is kept as long as somebody listens, and anything else than a number could fill the memory.
    const tag = asked && typeof body.t === 'number' ? body.t : undefined;
    const listened: Listened = { path, latest, tag, round: 0, stop };
    this.listens.set(name, listened);
    const value = await this.read(path, latest).catch((error) => {
      // What is too large can't be listened to, and all that comes there would be kept for the client.
      if (this.listens.get(name) === listened) this.unlisten(name);
      throw error;
    });
    // A client that has nothing yet sends "", and the hash of a large value takes long.
    const isKnown = body.h === '' ? value === null : body.h === (await this.hashOf(value));
    // Its rights may have ended meanwhile, or the connection.
    if (this.listens.get(name) !== listened) return OK;
    if (!isKnown) this.tell({ name, listened, change: { path, value } });
    const changes = missed;
    missed = null;
    for (const change of changes) this.tellSoon({ name, listened, change });
    return { s: 'ok', d: {} };
  }

  /** Each place on the way there is known by its whole name, and names may be long. */
  private countListening(path: string): () => void {
    const letters = placesTo(path).reduce((sum, place) => sum + place.length, LISTENED);
    this.listening += letters;
    return () => {
      this.listening -= letters;
    };
  }

  private noteListening(name: string, path: string): () => void {
    const { listening } = this.around;
    const parts = keysOf(path);
    const folder = folderOf(parts);
    if (folder === undefined) return () => {};
    const here = { session: this, name, place: parts.slice(0, 2).join('/') };
    listening.add(folder, here);
    return () => listening.remove(folder, here);
  }

  private unlisten(name: string): Answer {
    this.listens.get(name)?.stop();
    this.listens.delete(name);
    return OK;
  }

  /** Phones of earlier versions ask for all, also where their person may read only the latest. */
  private latestAt(path: string): LatestQuery | undefined {
    return this.mayRead(this.caller(), { path }) ? undefined : allLatest(path);
  }

  private async get(body: Body): Promise<Answer> {
    if (queryIn(body)) return NO_QUERIES;
    const path = pathOf(body);
    const latest = this.latestAt(path);
    if (!this.mayRead(this.caller(), { path, latest })) return DENIED;
    const { tree } = this.backend;
    const watch = tree.watch(path);
    const value = await this.read(path, latest).finally(watch.end);
    // A large one may have taken minutes to get its turn.
    if (!this.mayRead(this.caller(), { path, latest })) return DENIED;
    // As it is now, if that takes no time: who changes a large one without end would have it read so again and again.
    return { s: 'ok', d: latest || watch.isAsItWas || tree.isLarge(path) ? value : tree.get(path) };
  }

  private async read(path: string, latest?: LatestQuery, { isForWrite = false } = {}): Promise<TreeValue | null> {
    const { tree, now } = this.backend;
    if (latest) return this.held.find(() => readLatest(tree, path, latest, { now: now(), isTold: this.toldIn(path) }));
    // With a link to a whiteboard hundreds may open it at the same moment.
    if (tree.isLarge(path)) await nextTurn(this.asker);
    return this.held.find(() => {
      // Who hangs up and comes again does so more quickly than it is read, and all of them would stay in memory until then.
      if (this.isOver && !isForWrite) throw new TreeFault('The client has gone');
      // Or whoever adds much to it would take it from everybody else, and nobody could remove that.
      return isGathered(keysOf(path)) ? tree.readMost(path) : tree.read(path);
    });
  }

  /** The log of a folder repeats what was said of its tasks, for whoever may read that there. */
  private toldIn(path: string): (taskId: TreeValue) => boolean {
    const [log, folder = ''] = keysOf(path);
    const { look } = this.backend.documents;
    const caller = this.caller();
    const mayRead = (...task: string[]) => mayReadTree(caller, ['task_comments', folder, ...task], look);
    if (log !== 'board_history' || mayRead()) return () => true;
    const known = new Map<string, boolean>();
    return (taskId) => {
      const id = `${taskId}`;
      const isTold = known.get(id) ?? mayRead(id);
      known.set(id, isTold);
      return isTold;
    };
  }

  private hashOf = (value: TreeValue | null) => inSlices(treeHash(value), this.asker);

  private merge(body: Body): Promise<Answer> {
    const path = pathOf(body);
    if (!body.d || typeof body.d !== 'object') throw new TreeFault('Only a map can be merged');
    const entries = Object.entries(body.d);
    if (entries.length > MOST_PATHS) throw new TreeFault('Too many paths are changed at once');
    return this.write(Object.fromEntries(entries.map(([key, value]) => [`${path}/${key}`, value])));
  }

  private async write(values: Record<string, unknown>): Promise<Answer> {
    const { database, tree } = this.backend;
    const writes = await this.prepare(values);
    const { network, turns } = this.around;
    const boards = [...new Set(writes.flatMap(({ path }) => boardIn(path) ?? []))];
    const saver = { person: this.uid ?? '', network };
    // Only who may write there stands in the line.
    if (!boards.every((board) => this.mayDrawOn(board))) return DENIED;
    for (const board of boards) await turns.wait(board, saver);
    await letOthersIn(this.asker);
    // Small ones of many people go to the disk together.
    const writing = database.writeSoon(() => {
      if (!this.mayWrite(writes)) return DENIED;
      tree.update(writes);
      return OK;
    }, this.asker);
    const answer = await writing.finally(() => {
      for (const board of boards) turns.noteDone(board, saver);
    });
    await tree.whenTold(writes);
    return answer;
  }

  /** Only if what is stored there still has this hash. A few letters can ask for that of the largest value. */
  private async writeOver(hash: string, path: string, next: unknown): Promise<Answer> {
    const { database, tree } = this.backend;
    const writes = await this.prepare({ [path]: next });
    const { network, turns } = this.around;
    const [board, saver] = [boardIn(path), { person: this.uid ?? '', network }];
    await letOthersIn(this.asker);
    // Whether they know the hash tells them whether they have guessed what stands there.
    if (!this.mayRead(this.caller(), { path })) return DENIED;
    if (!(board ? this.mayDrawOn(board) : this.mayWrite(writes))) return DENIED;
    if (board) await turns.wait(board, saver);
    let isOvertaken = false;
    let answer: Answer;
    const watch = tree.watch(path);
    try {
      const isKnown = hash === (await this.hashOf(await this.read(path, undefined, { isForWrite: true })));
      answer = await database.writeSoon(() => {
        isOvertaken = !isKnown || !watch.isAsItWas;
        if (isOvertaken) return { s: 'datastale', d: 'The value has changed' };
        // Their rights may have ended meanwhile.
        if (!this.mayWrite(writes)) return DENIED;
        tree.update(writes);
        return OK;
      }, this.asker);
    } finally {
      watch.end();
      if (board && isOvertaken) turns.noteOvertaken(board, saver);
      else if (board) turns.noteDone(board, saver);
    }
    await tree.whenTold(writes);
    return answer;
  }

  private async prepare(values: Record<string, unknown>): Promise<TreeWrite[]> {
    const { documents, tree, now } = this.backend;
    const signed: [path: string, value: unknown][] = [];
    for (const [path, value] of Object.entries(values)) {
      // Events that others are asked to take over are read for it, and somebody may send eighty of the longest.
      await letOthersIn(this.asker);
      signed.push(inOrder(path, signedEntry(this.caller(), keysOf(path), value, documents.look), now()));
    }
    return tree.prepare(Object.fromEntries(signed));
  }

  /** Whatever that is: to look through a drawing takes long, and is bounded where it is written. */
  private mayDrawOn = (board: string) => this.mayWrite([{ path: board, value: null }]);

  private mayWrite(writes: TreeWrite[]): boolean {
    const { tree, documents } = this.backend;
    const caller = this.caller();
    const { look, find } = evidenceIn(documents);
    for (const { path, value } of writes) {
      const before = () => tree.get(path);
      const mayWrite = (isNew: boolean) => mayWriteTree(caller, keysOf(path), isNew, value, look, find, before);
      const isNew = !tree.has(path);
      // A client that has lost the reply sends again what can only be added once.
      const isSentAgain = () => !isNew && value !== null && mayWrite(true) && tree.holds(path, value);
      const isAllowed = mayWrite(isNew) ? !isNew || value === null || this.mayAdd(caller, path, value) : isSentAgain();
      if (isAllowed) continue;
      noteRefusedWrite(path);
      return false;
    }
    return true;
  }

  private mayAdd(caller: Caller, path: string, value: TreeValue): boolean {
    if (!caller) return false;
    const [keys, { uid }] = [keysOf(path), caller];
    const isStranger = speaksAsStranger(this.backend.documents.look, keys, uid);
    return mayAddEntry(this.backend, keys, value, { uid, network: this.around.network, isStranger });
  }

  private tellSoon(news: ToldNews): void {
    (POINTERS.test(news.listened.path) ? this.untoldMoves : this.untold).add(news);
    if (!this.hasRoom()) this.socket.terminate();
  }

  private newsEach(pause: number): UntoldNews<ToldNews> {
    return new UntoldNews({
      pause,
      // Thousands may listen, each to a hundred parts of what one tiny request changes. Others get in between.
      tellNext: async (take) => {
        await this.line.whenFree;
        // A page that moves its own pointer asks for the others' all the time.
        if (!pause && !this.isOver && !this.untold.isAsked) await this.line.whenRead(() => this.frames.size > 0);
        if (!this.isOver) await letOthersIn(this.asker);
        // All have begun by then, and each may listen to much.
        if (!this.isOver && isTurnOver()) await shortTurn(this.asker);
        const news = take();
        if (news) this.tell(news);
      },
      noteReplaced: ({ change }) => this.unheard.delete(change),
      fail: () => this.socket.terminate(),
    });
  }

  /** Rights are asked again each time, for a member may have left since. */
  private tell({ name, listened, change }: ToldNews): void {
    this.unheard.delete(change);
    if (this.listens.get(name) !== listened) return;
    try {
      if (this.mayRead(this.caller(), listened)) this.push(change, listened);
      else this.revoke(name, listened);
    } catch (error) {
      this.fail(error);
    }
  }

  private caller(): Caller {
    if (this.token === undefined) return null;
    const caller = this.backend.callerOf(this.token);
    if (!caller) throw new EndedToken();
    return caller;
  }

  private mayRead(caller: Caller, { path, latest }: Pick<Listened, 'path' | 'latest'>): boolean {
    const { documents, tree } = this.backend;
    return mayReadTree(caller, keysOf(path), documents.look, !!latest, () => !tree.has(path));
  }

  private revoke(name: string, { path, latest, tag }: Listened): void {
    this.unlisten(name);
    this.send('d', { a: 'c', b: { p: path, ...(tag !== undefined && { q: [latest] }) } });
  }

  private fail(error: unknown): void {
    this.end();
    if (error instanceof EndedToken) {
      this.send('d', { a: 'ac', b: { s: 'expired_token', d: 'The ID token has ended' } });
      return;
    }
    if (![SyntaxError, RangeError, Refusal].some((expected) => error instanceof expected))
      noteFailure('The realtime tree', error);
    this.socket.close(1008);
  }

  private push(change: TreeChange, { tag }: Listened): void {
    const shared = textOf(change);
    this.sendText(tag === undefined ? shared : withTag(shared, tag));
  }

  private send(type: 'c' | 'd', data: unknown): void {
    this.sendText(asText(type, data));
  }

  private sendText(text: SharedText): void {
    if (!this.line.send(text) || !this.hasRoom()) this.socket.terminate();
  }

  private hasRoom(): boolean {
    const untold = UNTOLD * (this.untold.size + this.untoldMoves.size);
    return this.unsent.hold(this.isOver ? 0 : this.listening + this.line.size + untold);
  }
}

function* stopAll(left: Listened[]): Sliced<void> {
  for (const { stop } of left) {
    stop();
    yield;
  }
}

const asText = (type: 'c' | 'd', data: unknown) => new SharedText(Buffer.from(JSON.stringify({ t: type, d: data })));

/** By its tag a client knows which of its queries is answered. It stands last, where the text ends with three braces. */
const withTag = ({ text }: SharedText, tag: number) =>
  new SharedText(Buffer.concat([text.subarray(0, -3), Buffer.from(`,"t":${tag}}}}`)]));

const DENIED = { s: 'permission_denied', d: 'Permission denied' };
const NO_QUERIES = { s: 'not_supported', d: 'This backend has no queries here' };

function pathOf({ p }: Body): string {
  if (typeof p !== 'string') throw new TreeFault('The path is missing');
  return `/${keysOf(p).join('/')}`;
}

/** Of a whiteboard, whichever part of it is written. */
const boardIn = (path: string): string | undefined => /^\/[^/]+\/board(?=\/|$)/.exec(path)?.[0];

const queryIn = ({ q }: Body): object | undefined =>
  q && typeof q === 'object' && Object.keys(q).length > 0 ? q : undefined;

/** Of what somebody listens to: a client may ask for several parts of the same place. */
const nameOf = (body: Body): string => `${pathOf(body)} ${JSON.stringify(queryIn(body) ?? '')}`;
