import { once } from 'node:events';
import { statSync } from 'node:fs';
import { join } from 'node:path';
import { MessageChannel } from 'node:worker_threads';
import Libsql from 'libsql';
import { groupsOf } from '@/data/rules/lists';
import { helperThread } from '../helperThread';
import { noteFailure } from '../noteFailure';
import { Refusal } from '../Refusal';
import type { DiskRoom } from './diskRoom';
import { FairLine, NOBODYS, networkOfAsker } from './FairLine';
import { keepFor } from './memory';
import { openPrivateFolder } from './privateFolder';
import { Recent } from './Recent';
import { boundTime, countTime, goOnFor, nowServed } from './rests';
import { letOthersCome, nextRound } from './slices';

/** The one SQLite file under all stores. Each store makes its own tables in it. */
export interface Database {
  folder: string;
  sql: Libsql.Database;
  /** All of `work` or nothing of it. Inside another `write` it becomes part of that one. */
  write<T>(work: () => T): T;
  /**
   * As `write`, in a moment: all that wait by then share one commit to the disk, which takes longer than most of
   * them. Nothing comes in between, and those of one person run in their order. One that throws is undone alone.
   */
  writeSoon<T>(work: () => T, asker?: string): Promise<T>;
  /** As `writeSoon`, before all that waits: for whom that always comes in between. */
  writeNow<T>(work: () => T, asker?: string): Promise<T>;
  /** From where the `writeSoon` was asked for that goes on. */
  readonly network: string;
  /** For what makes the file larger. Throws when whose `writeSoon` this is may fill no more of the disk. */
  demandRoom(what?: 'documents' | 'deletions', growth?: number): void;
  /** Runs when the outermost `write` stands on the disk, and never if that was undone. Outside of one: at once. */
  afterWrite(work: () => void): void;
  /** Runs when the outermost `write` is undone, the latest first: for what a store keeps in memory. */
  ifUndone(work: () => void): void;
  /** Before `close`: what is moved meanwhile beside this thread would be left half done, and end the process by a fault. */
  untilMoved(): Promise<unknown>;
  close(): void;
}

/**
 * How long those who wait together may hold up everybody else; the next ones then share another commit. Where the disk
 * takes longer than that for one, as many go together as are done in the same time.
 */
const MOST_MILLISECONDS = 20;
const MOST_ON_SLOW_DISK = 300;
/** So many times as long after each commit, until it is known anew what the disk takes for little. */
const FORGETS = 1.25;
/**
 * Each may lie on a page of its own, and an ordinary disk takes so many in a millisecond. Few words change hundreds, in next to none of this
 * thread's time.
 */
const ROWS_A_MILLISECOND = 30;
/**
 * Bytes. What is removed leaves room in this file alone, and none for photos: whoever had filled the disk with texts, and deleted
 * them, would keep everybody from adding any for good.
 */
const WORTH_SHRINKING = 50_000_000;
/**
 * Bytes. What stands in the log moves into the file all the time, but not while somebody copies the database: whoever changes what they
 * have makes gigabytes of it meanwhile, and on a full disk nothing could move there afterwards. So what is longer counts as theirs.
 */
const MOST_OF_LOG = 32 * 1024 * 1024;
/** Milliseconds until it is worth while to look whether the copy is made. */
const LOOK = 500;
/**
 * Bytes. What is longer moves into the file beside all else: few words may change thousands of pages that lie far apart, which take an
 * ordinary disk seconds.
 */
const USUAL_LOG = 16 * 1024 * 1024;
/**
 * Once no more of it is left, all writes wait for that. Where it grows by another usual length meanwhile, networks that have more
 * of it wait until it is moved.
 */
const LITTLE_OF_LOG = 1 / 16;
const threadForLog = helperThread(new URL('./moveLog.mjs', import.meta.url), 'Shortening the log');
/** All wait at the start until the rest has been copied. */
const MOST_TO_COPY = 500_000_000;
/** Milliseconds, after which half of what it took to tell of a network's write is forgotten. */
const LATELY = 60_000;
/** People who have written something lately. */
const MOST_KNOWN = 10_000;

/**
 * Milliseconds for what waits at the end. The turns of its networks come first to who has written little; hundreds of long ones of a
 * single network would keep everybody from the next start for minutes. Nobody was told that they are stored, so apps send them again.
 */
const MOST_TO_CLOSE = 3000;

/** Of one person. Pages write little when they open, and a single write may take a tenth of a second. */
const WRITTEN_AT_ONCE = 3;

const WHOLE = { begin: 'BEGIN', end: 'COMMIT', undo: 'ROLLBACK' };
const PART = { begin: 'SAVEPOINT part', end: 'RELEASE part', undo: 'ROLLBACK TO part; RELEASE part' };

interface Waiting {
  asker: string;
  run: () => unknown;
  /** Told once the outcome stands on the disk. */
  done: (result: unknown) => void;
  fail: (error: unknown) => void;
  /** Its turn has come: what was sent for it is no longer kept for it alone. */
  begin?: () => void;
}

const [LOCK, DATABASE] = ['lock.db', 'norim.db'];

export function openDatabase(folder: string, room?: DiskRoom): Database {
  openPrivateFolder(folder, [LOCK, DATABASE]);
  // Stores keep much in memory: two processes on one folder would each overwrite what the other wrote. The system
  // frees this lock however the process ends.
  const lock = new Libsql(join(folder, LOCK));
  lock.exec('BEGIN EXCLUSIVE');
  const sql = new Libsql(join(folder, DATABASE));
  // FULL: what has been acknowledged must survive the machine's end, not only the process's.
  sql.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON;');
  const pageSize = numberOf(sql, 'PRAGMA page_size')();
  // Large batches touch more pages than the small defaults are made for: 32 MB of them stay at hand. The log keeps its usual length, as
  // adding to a file takes a disk several times as long. While the process starts nobody waits, and it may write much without a pause.
  sql.exec(`PRAGMA cache_size = -32768; PRAGMA journal_size_limit = ${USUAL_LOG};
    PRAGMA wal_autocheckpoint = ${USUAL_LOG / pageSize}`);
  void nextRound().then(() => sql.open && sql.exec('PRAGMA wal_autocheckpoint = 0'));

  const pageCount = numberOf(sql, 'PRAGMA page_count');
  const unusedPages = numberOf(sql, 'PRAGMA freelist_count');
  const changedRows = numberOf(sql, 'SELECT total_changes()');
  /** Milliseconds that the disk takes for what was changed until now, beside what it takes for the smallest change. */
  const timeForRows = () => changedRows() / ROWS_A_MILLISECOND;
  const unused = unusedPages() * pageSize;
  if (unused > WORTH_SHRINKING && pageCount() * pageSize - unused < Math.min(unused, MOST_TO_COPY)) shrink(sql);

  let isWriting = false;
  /** From where this write was asked for. */
  let network = NOBODYS;
  let isDeletion = false;
  let hasAskedForRoom = false;
  let ready: { asker: string; work: () => void }[] = [];
  const undoing: (() => void)[] = [];
  const queue = new FairLine<Waiting>(WRITTEN_AT_ONCE);
  /**
   * What the disk takes lately for the smallest change. More than that is due to what a commit holds: after one of thousands of pages
   * still more of them would else go together.
   */
  let littleTakes = Number.POSITIVE_INFINITY;
  /**
   * Large writes leave as much time to whoever reads or writes little, also those that somebody sends one after the other. The
   * disk's own is none that they could use.
   */
  let restsUntil = 0;
  /**
   * Small ones also leave as much, if there is anything else to do: else a few people who write without end would have nearly all
   * of the time, and whoever opens a page would wait for as many commits as it has connections.
   */
  let leavesUntil = 0;
  let isComing = false;
  /** What each person's last write took. After a large one theirs go alone, or others would hear of their own as late. */
  const took = new Recent<number>(MOST_KNOWN, () => 1);
  /** The same of each network's last newcomer: with a new account for each one would have all large ones pass for small. */
  const newcomerTook = new Recent<number>(MOST_KNOWN, () => 1);
  const isSmall = ({ asker }: Pick<Waiting, 'asker'>) =>
    (took.get(asker) ?? newcomerTook.get(networkOfAsker(asker)) ?? 0) <= MOST_MILLISECONDS;
  /**
   * What follows a write is done at once, also after many together: where thousands of pages hear of each, dozens would keep everybody
   * waiting for seconds. So what that took lately in a network counts for its next ones.
   */
  const telling = new Recent<{ time: number; at: number }>(MOST_KNOWN, () => 1);
  const tellingIn = (network: string): number => {
    const { time, at } = telling.get(network) ?? { time: 0, at: 0 };
    return time / 2 ** ((performance.now() - at) / LATELY);
  };
  /**
   * After one commit. What follows the first write tells of all documents that have changed, so it counts for nobody as more than each
   * took in the middle: else a company on a slow disk would soon have each of its writes go alone. Large ones do so in any case.
   */
  const noteTelling = (told: { asker: string; time: number }[]) => {
    const middle = middleOf(told);
    for (const [network, own] of groupsOf(told.filter(isSmall), ({ asker }) => networkOfAsker(asker))) {
      const time = Math.min(middle, middleOf(own));
      if (network !== NOBODYS && time > tellingIn(network)) telling.set(network, { time, at: performance.now() });
    }
  };

  function perform<T>(work: () => T, { begin, end, undo }: typeof WHOLE): T {
    const [readyBefore, undoingBefore, before] = [ready.length, undoing.length, timeForRows()];
    sql.exec(begin);
    try {
      const result = work();
      const worked = performance.now();
      sql.exec(end);
      if (end === WHOLE.end) {
        const commitTook = performance.now() - worked;
        littleTakes = Math.min(Math.max(1, commitTook - (timeForRows() - before)), littleTakes * FORGETS);
      }
      return result;
    } catch (error) {
      // A full disk ends the transaction by itself.
      if (sql.inTransaction) sql.exec(undo);
      ready.length = readyBefore;
      for (const each of undoing.splice(undoingBefore).reverse()) each();
      throw error;
    }
  }

  function write<T>(work: () => T): T {
    if (isWriting) return work();
    // Requests that lost their connection go on for a while. What they bring isn't at fault.
    if (!lock.open) throw new Refusal(503, 'The backend has ended');
    isWriting = true;
    try {
      return perform(work, WHOLE);
    } finally {
      isWriting = false;
      undoing.length = 0;
      const stored = ready;
      ready = [];
      noteTelling(stored.map((each) => ({ asker: each.asker, time: runStored(each) })));
    }
  }

  const demandRoom: Database['demandRoom'] = (what = 'documents', growth = 1) => {
    // What the backend does by itself has been asked for while there was room, or is a sign-up.
    // What a deletion sets off is part of it: else nobody could put somebody out, or delete a folder.
    isDeletion ||= what === 'deletions';
    if (network === NOBODYS || growth <= 0) return;
    hasAskedForRoom = true;
    room?.demand(network, isDeletion ? 'deletions' : what, unusedPages() * pageSize);
  };

  const log = join(folder, `${DATABASE}-wal`);
  let length = 0;
  let tooLong = 0;
  let lookAgain = 0;
  /** While it is moved. */
  let mayGrowTo = Number.POSITIVE_INFINITY;
  let moved: Promise<unknown> = Promise.resolve();
  /** Only a log of which all is moved begins anew, with the next write. */
  let lastMoved: Promise<unknown> = Promise.resolve();
  /** Milliseconds that this thread and the disk have taken for what each network has in the log, and for all of it. */
  const filledBy = new Map<string, number>();
  let filled = 0;
  const waitsForLog = ({ asker }: Waiting): boolean =>
    length > mayGrowTo && (filledBy.get(networkOfAsker(asker)) ?? 0) > LITTLE_OF_LOG * filled;

  function measureLog(): void {
    length = statSync(log, { throwIfNoEntry: false })?.size ?? 0;
    tooLong = Math.max(0, length - MOST_OF_LOG);
    // What is new lies in the log alone, and could never move into the file if others had taken the room that this needs.
    room?.expect(tooLong ? Math.max(0, pageCount() * pageSize - statSync(join(folder, DATABASE)).size) : 0);
  }

  /** Gives how many pages of the log stand in the file by then, or null if somebody still reads these as they were before. */
  async function moveSome(): Promise<number | null> {
    const { port1: answer, port2: question } = new MessageChannel();
    threadForLog().postMessage({ file: join(folder, DATABASE), port: question }, [question]);
    const [pages = null] = await Promise.race([once(answer, 'message'), once(answer, 'close')]);
    return pages;
  }

  async function moveLog(): Promise<void> {
    for (let [before, pages] = [0, 0]; pages - before >= LITTLE_OF_LOG * pages; ) {
      const more = await moveSome();
      if (more === null) {
        lookAgain = Math.max(lookAgain, performance.now() + LOOK);
        return;
      }
      [before, pages] = [pages, more];
    }
    // All writes wait for it, and would for ever if it failed.
    lastMoved = moveSome().catch((error) => noteFailure('Shortening the log', error));
    await lastMoved;
    if (!sql.open) return;
    filledBy.clear();
    filled = 0;
    // Others can use that room at once, and whoever is refused for want of it writes nothing with which the log would begin anew.
    if (tooLong) sql.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    measureLog();
  }

  function shortenLog(): void {
    if (mayGrowTo < Number.POSITIVE_INFINITY || performance.now() < lookAgain || length <= USUAL_LOG) return;
    mayGrowTo = length + USUAL_LOG;
    moved = moveLog()
      .catch((error) => noteFailure('Shortening the log', error))
      .finally(() => {
        mayGrowTo = Number.POSITIVE_INFINITY;
        if (!queue.isEmpty) writeNext();
      });
  }

  function noteLog(together: Waiting[]): void {
    const before = tooLong;
    measureLog();
    const each = (tooLong - before) / together.length;
    if (each > 0) for (const { asker } of together) room?.note(networkOfAsker(asker), 'documents', each);
  }

  function runFor(waiting: Waiting): unknown {
    const [before, disk, stop] = [pageCount(), timeForRows(), countTime(waiting.asker)];
    const from = networkOfAsker(waiting.asker);
    network = from;
    [isDeletion, hasAskedForRoom] = [false, false];
    waiting.begin?.();
    try {
      if (tooLong && network !== NOBODYS) room?.demand(network, 'documents');
      const result = network === NOBODYS ? waiting.run() : boundTime(waiting.run);
      const grown = pageCount() - before;
      // What is no longer than before may take many times as much in indexes.
      if (grown > 0 && !hasAskedForRoom) demandRoom('deletions');
      if (grown > 0) room?.note(network, isDeletion ? 'deletions' : 'documents', grown * pageSize);
      return result;
    } finally {
      network = NOBODYS;
      const passed = stop();
      const together = passed + timeForRows() - disk;
      filled += together;
      if (from !== NOBODYS) filledBy.set(from, (filledBy.get(from) ?? 0) + together);
      if (took.get(waiting.asker) === undefined) newcomerTook.set(networkOfAsker(waiting.asker), passed);
      took.set(waiting.asker, passed);
      queue.note(waiting.asker, passed);
    }
  }

  function writeWaiting(): void {
    isComing = false;
    const start = performance.now();
    const first = queue.next((waiting) => (start >= restsUntil || isSmall(waiting)) && !waitsForLog(waiting));
    if (first) writeTogether(first);
    const end = performance.now();
    const worked = Math.min(end - start - littleTakes, MOST_ON_SLOW_DISK);
    leavesUntil = end + Math.min(worked, MOST_MILLISECONDS);
    // Where the disk is slow, small ones together take as long all the time, and no large one would have its turn.
    if (first && !isSmall(first) && worked > 2 * MOST_MILLISECONDS) restsUntil = end + worked;
    if (queue.isEmpty) return;
    if (first) writeNext();
    else if (start < restsUntil) setTimeout(writeNext, restsUntil - end);
  }

  function writeNext(): void {
    if (!isComing)
      void letOthersCome(leavesUntil)
        .then(() => lastMoved)
        .then(writeWaiting);
    isComing = true;
  }

  function writeTogether(first: Waiting): void {
    const [together, before] = [[first], timeForRows()];
    const outcomes = new Map<Waiting, () => void>();
    const attempt = (waiting: Waiting, run: () => unknown) => {
      try {
        const result = run();
        outcomes.set(waiting, () => waiting.done(result));
      } catch (error) {
        outcomes.set(waiting, () => waiting.fail(error));
      }
    };
    let end = performance.now() + Math.min(Math.max(MOST_MILLISECONDS, littleTakes), MOST_ON_SLOW_DISK);
    try {
      write(() => {
        for (const waiting of together) {
          attempt(waiting, () => perform(() => runFor(waiting), PART));
          end -= tellingIn(networkOfAsker(waiting.asker));
          if (!sql.inTransaction) throw new Error('The disk refused a write');
          const isOver = performance.now() + timeForRows() - before >= end;
          const next = isOver ? undefined : queue.next((each) => isSmall(each) && !waitsForLog(each));
          if (next) together.push(next);
        }
      });
    } catch {
      // One that is too large for the disk must not take the others with it.
      for (const each of together) attempt(each, () => write(() => runFor(each)));
    }
    noteLog(together);
    shortenLog();
    void tellEach(outcomes);
  }

  /** One after the other: each may have much to do then. */
  async function tellEach(outcomes: Map<Waiting, () => void>): Promise<void> {
    for (const [{ asker }, tell] of outcomes) await goOnFor(asker, tell);
  }

  return {
    folder,
    sql,
    get network() {
      return network;
    },
    write,
    writeSoon<T>(run: () => T, asker = NOBODYS) {
      return new Promise<T>((done, fail) => {
        const waiting: Waiting = { asker, run, done: done as Waiting['done'], fail };
        waiting.begin = keepFor(asker, (reason) => {
          waiting.run = () => {
            throw reason;
          };
          fail(reason);
        });
        queue.add(asker, waiting);
        writeNext();
      });
    },
    writeNow<T>(run: () => T, asker = NOBODYS) {
      return new Promise<T>((done, fail) => {
        writeTogether({ asker, run, done: done as Waiting['done'], fail });
      });
    },
    demandRoom,
    afterWrite(work) {
      if (isWriting) ready.push({ asker: nowServed(), work });
      else work();
    },
    ifUndone(work) {
      if (isWriting) undoing.push(work);
    },
    untilMoved: () => moved,
    close() {
      if (!lock.open) return;
      [mayGrowTo, lookAgain] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
      const end = performance.now() + MOST_TO_CLOSE;
      for (; !queue.isEmpty && performance.now() < end; writeWaiting()) restsUntil = 0;
      // Whoever copies the one file has everything.
      emptyLog(sql);
      sql.close();
      lock.exec('ROLLBACK');
      lock.close();
    },
  };
}

const numberOf = (sql: Libsql.Database, query: string): (() => number) => {
  const statement = sql.prepare(query).raw();
  return () => (statement.get() as [number])[0];
};

function shrink(sql: Libsql.Database): void {
  try {
    sql.exec('VACUUM');
  } catch (error) {
    console.error('The database stays as large as it was:', error);
  }
  // Where the disk had no room for it, the log has taken what was left.
  emptyLog(sql);
}

/** Where there is no room for that, it stays beside the file, and the next start reads both. */
function emptyLog(sql: Libsql.Database): void {
  try {
    sql.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  } catch (error) {
    noteFailure('Shortening the log', error);
  }
}

const middleOf = (told: { time: number }[]) => told.reduce((sum, { time }) => sum + time, 0) / told.length;

/** The write stands; whoever made it must not be told otherwise. Gives how many milliseconds it took. */
function runStored({ asker, work }: { asker: string; work: () => void }): number {
  const stop = countTime(asker);
  try {
    work();
  } catch (error) {
    console.error('What follows a write failed:', error);
  }
  return stop();
}
