/*
 * Tries live searches against a real database in a temporary folder. A reader listens with a
 * search, catches up with what was written meanwhile, and is told of later commits through its
 * callback. The first test lets clients and writers run at random and compares what each client
 * holds with a fresh search; the others each set up one situation and bound its order, memory,
 * time or number of turns. Database, documents and live are shared by all tests, so later ones
 * write to paths of their own, and those that depend on rights/all set it first.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, expect, test } from 'vitest';
import type { Look, Plain } from '../access/caller';
import { inMemory } from '../testing/inMemory';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { openDocuments } from './documents';
import { HeldResult } from './HeldResult';
import { type LiveChange, openLive } from './live';
import { type CompiledQuery, compileQuery, type Query } from './queries';
import type { Reader } from './reading';
import { atOnce, nextTurn } from './slices';
import { toFields, toValue } from './values';
import type { Write } from './writes';

const database = openDatabase(temporaryFolder());
const documents = openDocuments(database, Date.now);
const live = openLive(documents);
afterAll(() => {
  database.close();
});

/**
 * A whole number from 0 up to, but without, `most`, so `!any(4)` is true about once in four times.
 */
const any = (most: number) => Math.floor(Math.random() * most);
const times = <T>(count: number, make: (n: number) => T) => Array.from({ length: count }, (_, n) => make(n));

const folders = ['goals/a', 'goals/b'];
/**
 * With 900 names in each of two folders, paths are soon written again, so documents change, go and
 * come back. One in four writes deletes, about one in six of the others has no rank, and one in
 * forty is 30,000 letters long.
 */
function write(): Write {
  const path = `${folders[any(2)]}/notes/n${any(900)}`;
  if (!any(4)) return { kind: 'delete', path };
  const words = 'x'.repeat(any(40) ? any(300) : 30_000);
  const fields = toFields({ rank: any(6) ? any(1000) : null, kind: any(4), isSecret: !any(5), words });
  return { kind: 'set', path, fields };
}
const open = (isOpen: boolean): Write => ({ kind: 'set', path: 'rights/all', fields: toFields({ isOpen }) });

const byRank = (isDescending: boolean) => [{ field: ['rank'], isDescending }];
const ofKind = (kind: number) => ({ field: ['kind'], test: '==' as const, value: toValue(kind) });
const above = (rank: number) => ({ field: ['rank'], test: '>' as const, value: toValue(rank) });
/**
 * Six searches in three places each: both folders together as a group, and either alone. Limits of
 * 5, 60 and 100 are often exceeded, so that others must move up when a document leaves; 3000 is
 * more than the 1800 possible notes and is never reached.
 */
const queries = [
  {},
  { filter: above(900) },
  { orderBy: byRank(false), limit: 5 },
  { filter: ofKind(2), orderBy: byRank(true), limit: 60 },
  { filter: above(950), orderBy: byRank(true), limit: 100 },
  { filter: ofKind(3), limit: 3000 },
].flatMap((query: Partial<Query>) =>
  ['', ...folders].map((parent) => compileQuery({ parent, collection: 'notes', isGroup: !parent, ...query })),
);

/**
 * Whether a secret document may be seen depends on another one, so a write to rights/all changes
 * what is found without touching a note.
 */
const maySee = (_: string, data: Plain | null, look: Look) => !data?.isSecret || !!look('rights/all')?.isOpen;
const readers: Pick<Reader, 'mayRead' | 'ruleFor'>[] = [
  { mayRead: () => true, ruleFor: () => 'each' },
  { mayRead: maySee, ruleFor: () => 'leaveOut' },
];

/** Somebody's app: what it has of each search, as it was told. */
function openClient(n: number) {
  // Six clients share three networks, and in each there is one who may read everything and one who
  // may not: 0 and 3, 1 and 4, 2 and 5.
  const network = `network${n % 3}`;
  const rights = readers[n % 2] as (typeof readers)[0];
  const held = new Map<number, { query: CompiledQuery; documents: Map<string, number>; since?: number }>();
  // Keeps for each path the version in which it was last changed, so old content is noticed as
  // well as a missing document. What is told of a search that isn’t held at the moment is dropped.
  const apply = (changes: LiveChange[]) => {
    for (const { id, changed, left, hidden, deleted } of changes) {
      for (const { path, updated } of changed) held.get(id)?.documents.set(path, updated);
      for (const path of [...left.map((each) => each.path), ...hidden, ...deleted])
        held.get(id)?.documents.delete(path);
    }
  };
  const reader = live.open({ ...rights, show: (document) => document }, network, apply);
  async function listen(id: number): Promise<void> {
    const earlier = held.get(id);
    const since = earlier?.since;
    // A search can be resumed only as the one it was, so a new one is chosen just where there is
    // no version to go on from.
    const query = (since && earlier?.query) || (queries[any(queries.length)] as CompiledQuery);
    // From here until the answer has come nothing is applied for this id. The catch-up has to
    // bring what is missed.
    held.delete(id);
    const result = new HeldResult(network);
    const started = await reader.listen(id, query, { held: result, since });
    // A resumed search is answered with the differences only, which are laid over what was held.
    // Otherwise the answer is the whole and begins from nothing.
    const known = new Map(started?.isResumed ? earlier?.documents : []);
    for (const { path, updated } of started?.documents ?? []) known.set(path, updated);
    // `since` isn’t carried over: only expectRight sets it. So whoever asks again before then, as
    // below, asks for everything, with a search chosen anew.
    held.set(id, { query, documents: known });
    // Leaves time for the writers between the answer and the catch-up, whose change has to close
    // this gap.
    await pause(any(10));
    const caughtUp = reader.catchUp(id);
    if (caughtUp?.change) apply([caughtUp.change]);
    result.letGo();
    // Some are gone of which it heard nothing, so it asks anew.
    if (started?.isResumed && caughtUp?.count !== known.size) await listen(id);
  }
  // To be called when nobody writes any longer, else the search could find what the client can’t
  // have heard yet.
  async function expectRight() {
    while (reader.isBehind) await pause(5);
    for (const each of held.values()) {
      const mayRead = rights.mayRead === maySee;
      // The search filters by the same rule as the reader, with the rights as they are now. For
      // those who may read everything there is no filter.
      const found = atOnce(
        documents.search(each.query, mayRead ? ({ path, plain }) => maySee(path, plain, documents.look) : undefined),
      );
      const wanted = new Map(found.map(({ path, updated }) => [path, updated]));
      expect(each.documents, JSON.stringify(each.query)).toEqual(wanted);
      // What is held has just been found equal to this version, so the next round may resume from
      // it.
      each.since = documents.version;
    }
  }
  return { listen, expectRight, close: reader.close };
}

test('who listens has what a search finds, however many write meanwhile and whatever is told late', async () => {
  documents.commit([open(true), ...times(2000, write)]);
  const clients = times(6, openClient);
  // The first round starts each search from nothing. Later ones resume those that were checked at
  // the end of the round before.
  for (let round = 0; round < 4; round++) {
    const writeOnAndOn = async (network: string) => {
      for (let n = 0; n < 30; n++) {
        // Mostly one to ten writes at a time, but about once in fifteen times 400, and in one of
        // eight commits the right to see secrets is set as well, to open or closed by chance.
        const some = [...times(any(15) ? 1 + any(10) : 400, write), ...(any(8) ? [] : [open(!any(2))])];
        await database.writeSoon(() => documents.commit(some), network);
        await pause(any(10));
      }
    };
    // With eight ids and four turns an id may come twice in a round, and then its search is
    // replaced by another while changes are still on their way.
    const listenAnew = async ({ listen }: (typeof clients)[0]) => {
      for (let n = 0; n < 4; n++) await listen(any(8));
    };
    await Promise.all([...['ann', 'bob'].map(writeOnAndOn), ...clients.map(listenAnew)]);
    for (const { expectRight } of clients) await expectRight();
  }
  for (const { close } of clients) close();
}, 120_000);

test('who hears that hundreds more may be read has them in their order', async () => {
  // Ranks 0 to 399 are secret, so at first only the 300 from 400 on are found, fewer than the
  // limit of 600.
  documents.commit([
    open(false),
    ...times(700, (rank): Write => {
      return { kind: 'set', path: `ranked/${rank}`, fields: toFields({ rank, isSecret: rank < 400 }) };
    }),
  ]);
  const heard: string[] = [];
  const reader = live.open(
    { mayRead: maySee, ruleFor: () => 'leaveOut', show: (document) => document },
    'here',
    (all) => heard.push(...all.flatMap(({ changed }) => changed.map(({ id }) => id))),
  );
  const query = compileQuery({ parent: '', collection: 'ranked', orderBy: byRank(false), limit: 600 });
  await reader.listen(1, query, { held: new HeldResult('here') });
  reader.catchUp(1);
  // Now the first 600 are ranks 0 to 599: 400 of them are new to the reader, and those from 600 on
  // leave.
  documents.commit([open(true)]);
  await expect.poll(() => heard.length).toBe(400);
  // Rank 450 belongs among the first 600 only if the many that came at once were put in their
  // order.
  documents.commit([{ kind: 'set', path: 'ranked/new', fields: toFields({ rank: 450 }) }]);
  await expect.poll(() => heard.at(-1)).toBe('new');
  reader.close();
});

test('who listens to the first few hears of each that comes between them, in whatever order they have come', async () => {
  const heard: string[] = [];
  const reader = live.open({ mayRead: () => true, ruleFor: () => 'each', show: (each) => each }, 'here', (all) =>
    heard.push(...all.flatMap(({ changed }) => changed.map(({ id }) => id))),
  );
  const query = compileQuery({ parent: '', collection: 'first', orderBy: byRank(false), limit: 3 });
  await reader.listen(1, query, { held: new HeldResult('here') });
  reader.catchUp(1);
  // Each is among the lowest three when it comes: 25 takes the place of 30, and then 15 that of
  // 25. So all five are told, in the order of writing and not of rank.
  const ranks = [30, 20, 10, 25, 15];
  for (const rank of ranks) documents.commit([{ kind: 'set', path: `first/${rank}`, fields: toFields({ rank }) }]);
  await expect.poll(() => heard).toEqual(ranks.map(String));
  reader.close();
});

// Being behind is something a client could notice, so a write that it may not read must not cause
// it.
test('nobody hears, be it by a pause, that others have written what they would find if they might', async () => {
  const crowd = (rank: number, isSecret: boolean): Write => {
    return { kind: 'set', path: `crowd/${rank}`, fields: toFields({ rank, isSecret }) };
  };
  documents.commit([open(false), ...times(1100, (rank) => crowd(rank, false))]);
  const reader = live.open({ mayRead: maySee, ruleFor: () => 'leaveOut', show: (each) => each }, 'here', () => {});
  const query = compileQuery({ parent: '', collection: 'crowd', orderBy: byRank(false), limit: 1100 });
  await reader.listen(1, query, { held: new HeldResult('here') });
  reader.catchUp(1);
  let rank = 5;
  // Each call writes a new document with a rank just above 5, well within the limit, so that only
  // the secret decides whether it concerns the reader. It asks in the same turn as the commit,
  // before anything can have been told.
  const isNoticed = (isSecret: boolean) => {
    rank += 0.01;
    documents.commit([crowd(rank, isSecret)]);
    return reader.isBehind;
  };
  // For a moment after a long commit nobody is told anything at once.
  await expect.poll(() => isNoticed(true)).toBe(false);
  // The same write without the secret does count, which shows that the check above can fail at
  // all.
  expect(isNoticed(false)).toBe(true);
  reader.close();
});

test('who is still to hear of what has gone keeps none of it in memory', async () => {
  const places = times(40, (n) => `goals/gone/notes/${n}`);
  // Forty documents of 1.9 million letters are 76 million. If the deletions kept their words for
  // this reader, memory would grow well beyond the 40 million allowed below.
  const fields = toFields({ words: 'x'.repeat(1_900_000) });
  for (const path of places) documents.commit([{ kind: 'set', path, fields }]);
  const reader = live.open({ mayRead: () => true, ruleFor: () => 'each', show: (each) => each }, 'here', () => {});
  const query = compileQuery({ parent: 'goals/gone', collection: 'notes', filter: above(1) });
  const held = new HeldResult('here');
  // Without a catch-up after it, so the reader still has to hear of the deletions when memory is
  // measured.
  await reader.listen(1, query, { held });
  const before = await inMemory();
  for (const path of places) documents.commit([{ kind: 'delete', path }]);
  expect((await inMemory()) - before).toBeLessThan(40_000_000);
  reader.close();
  held.letGo();
});

test('who follows the latest of what has become very long is told shortly that all of it has made room', async () => {
  const told: LiveChange[] = [];
  const reader = live.open(
    { mayRead: () => true, ruleFor: () => 'each', show: (each) => each },
    'here',
    (changes) => void told.push(...changes),
  );
  const places = times(30, (n) => `messages/long${n}`);
  const write = (path: string, dateCreated: number, letters = 0) =>
    documents.commit([{ kind: 'set', path, fields: toFields({ dateCreated, words: 'x'.repeat(letters) }) }]);
  const latest = { orderBy: [{ field: ['dateCreated'], isDescending: true }], limit: 40 };
  await reader.listen(1, compileQuery({ parent: '', collection: 'messages', ...latest }), {
    held: new HeldResult('here'),
  });
  reader.catchUp(1);
  // Each is written short first and long afterwards, so that 57 million letters belong to a search
  // that began with next to nothing.
  for (const letters of [0, 1_900_000]) for (const [n, path] of places.entries()) write(path, n, letters);
  const paths = times(40, (n) => `messages/new${n}`);
  // With the limit of 40, these 40 newer ones push out all 30 long ones at once.
  documents.commit(paths.map((path) => ({ kind: 'set', path, fields: toFields({ dateCreated: 1000 }) })));
  // What goes is told either with its text, in `left`, or by its path alone, in `hidden`. For the
  // client both mean the same.
  const gone = () => told.flatMap(({ left, hidden }) => [...left.map(({ path }) => path), ...hidden]);
  await expect.poll(() => gone().sort()).toEqual([...places].sort());
  const letters = told.flatMap(({ left }) => left).reduce((sum, { text }) => sum + text.length, 0);
  // Leaves room for the full text of five at most, so the others have to be told by their paths.
  expect(letters).toBeLessThan(10_000_000);
  reader.close();
});

test('however many follow the same long records, each in a network of their own, who reads something else finds a place', async () => {
  const words = 'x'.repeat(300_000);
  const write = (path: string): Write => ({ kind: 'set', path, fields: toFields({ words }) });
  documents.commit([write('posts/new'), write('diaries/mine')]);
  const all = { mayRead: () => true, ruleFor: () => 'each', show: (document) => document } satisfies Reader;
  const query = compileQuery({ parent: '', collection: 'posts', limit: 8 });
  // Each has a network and a result of its own, and none is let go before the other search has its
  // answer. Together they would hold 60 times 300,000 letters.
  const crowd = times(60, (n) => new HeldResult(`home${n}`));
  const begun = crowd.map((held, n) => live.open(all, `home${n}`, () => {}).listen(1, query, { held }));
  // Waits for the first only, since the others may still be waiting for room themselves.
  await Promise.race(begun);
  const other = new HeldResult('office');
  expect(await other.find(() => documents.search(compileQuery({ parent: '', collection: 'diaries' })))).toHaveLength(1);
  for (const held of [other, ...crowd]) held.letGo();
  // Whether those in the crowd are answered or refused doesn’t matter here, but they must have
  // ended before the next test.
  await Promise.allSettled(begun);
});

test('hundreds of changes are compared with a search that takes long only until others shall come in between, and all are told', async () => {
  const heard = new Set<string>();
  const hear = ([change]: LiveChange[]) => change?.changed.forEach(({ id }) => void heard.add(id));
  const reader = live.open({ mayRead: () => true, ruleFor: () => 'each', show: (each) => each }, 'here', hear);
  let looked = 0;
  // Keeps the thread busy for a millisecond, as a costly comparison would. 300 of them in one go
  // would hold up everybody for 0.3 seconds.
  const matches = () => {
    for (const end = performance.now() + 1; performance.now() < end; );
    looked += 1;
    return true;
  };
  const query = { ...compileQuery({ parent: '', collection: 'compared' }), matches };
  await reader.listen(1, query, { held: new HeldResult('here') });
  reader.catchUp(1);
  documents.commit(times(300, (n) => ({ kind: 'set', path: `compared/${n}`, fields: {} })));
  // Read right after the commit, in the same turn, so this counts only what the commit itself has
  // compared. The rest has to come later, in parts.
  expect(looked).toBeLessThan(50);
  await expect.poll(() => heard.size).toBe(300);
  reader.close();
});

test('who follows hundreds of long records by as many searches hears of some at a time when these are opened', async () => {
  // All 200 searches depend on the same document, so a single commit opens them together, and each
  // look at the rule costs 0.4 milliseconds.
  const mayRead = (_path: string, _data: Plain | null, look: Look) => {
    for (const end = performance.now() + 0.4; performance.now() < end; );
    return !!look('rights/door')?.isOpen;
  };
  const told: number[] = [];
  const lettersIn = (changes: LiveChange[]) =>
    changes.flatMap(({ changed }) => changed).reduce((sum, { letters }) => sum + letters, 0);
  const reader = live.open({ mayRead, ruleFor: () => 'leaveOut', show: (each) => each }, 'here', (changes) =>
    told.push(lettersIn(changes)),
  );
  for (const id of times(200, Number)) {
    documents.commit([{ kind: 'set', path: `opened/${id}/notes/n`, fields: toFields({ words: 'x'.repeat(60_000) }) }]);
    const query = compileQuery({ parent: `opened/${id}`, collection: 'notes' });
    await reader.listen(id, query, { held: new HeldResult('here') });
    reader.catchUp(id);
  }
  documents.commit([{ kind: 'set', path: 'rights/door', fields: toFields({ isOpen: true }) }]);
  await expect.poll(() => told.reduce((sum, letters) => sum + letters, 0)).toBeGreaterThan(200 * 60_000);
  // Together they are 12 million letters, so no single telling may carry as much as a quarter of
  // them.
  expect(Math.max(...told)).toBeLessThan(3_000_000);
  reader.close();
});

test('who listens in thousands of folders counts with all that their rights there depend on', async () => {
  for (const n of times(2000, Number)) documents.commit([{ kind: 'set', path: `goals/f${n}/far/it`, fields: {} }]);
  // None of these rights exist, so nothing is found. What takes memory is only what has to be
  // remembered: 2000 documents whose appearance would change the answer, for each of 50 searches.
  const mayRead: Reader['mayRead'] = (path, _, look) => !!look(`rights/${path}`);
  const reader = live.open({ mayRead, ruleFor: () => 'leaveOut', show: (each) => each }, 'here', () => {});
  const before = await inMemory();
  for (const id of times(50, Number)) {
    const held = new HeldResult('here');
    await reader.listen(id, compileQuery({ parent: '', collection: 'far', isGroup: true }), { held });
    reader.catchUp(id);
    // Only what the reader itself holds shall be measured, not the results.
    held.letGo();
  }
  // Each letter stands for two bytes, about.
  expect((await inMemory()) - before).toBeLessThan(3 * reader.letters);
  reader.close();
});

test('who listens in hundreds of ways where there is little yet counts with all that comes there', async () => {
  const reader = live.open({ mayRead: () => true, ruleFor: () => 'each', show: (each) => each }, 'here', () => {});
  // All begin with an empty result. Then each of 1000 documents belongs to 500 searches, half a
  // million entries that the reader’s `letters` must have grown with.
  for (const id of times(500, Number)) {
    await reader.listen(id, compileQuery({ parent: '', collection: 'grown' }), { held: new HeldResult('here') });
    reader.catchUp(id);
  }
  const before = await inMemory();
  for (const n of times(1000, Number)) documents.commit([{ kind: 'set', path: `grown/${n}`, fields: {} }]);
  await expect.poll(() => reader.isBehind).toBe(false);
  expect((await inMemory()) - before).toBeLessThan(3 * reader.letters);
  for (const n of times(1000, Number)) documents.commit([{ kind: 'delete', path: `grown/${n}` }]);
  // What has gone must be taken off again to the last letter, or a reader who stays long would
  // seem to hold more and more.
  await expect.poll(() => reader.letters).toBe(0);
  reader.close();
});

test('a change of what the rights of hundreds depend on keeps others waiting no longer, and all hear of it', async () => {
  const paths = times(2000, (n) => `goals/f${n}/wide/it`);
  // The slashes are replaced so that each right is a document directly in `rights`.
  const rights = paths.map((path) => `rights/${path.replaceAll('/', ' ')}`);
  // Without `open` no path equals it, so at first nobody may read anything.
  const write = (some: string[], title: string, open?: string) =>
    documents.commit(some.map((path) => ({ kind: 'set', path, fields: toFields({ title, mayRead: path === open }) })));
  write([...paths, ...rights], 'Old');
  const told = new Set<number>();
  const reader = live.open(
    {
      mayRead: (path, _, look) => !!look(`rights/${path.replaceAll('/', ' ')}`)?.mayRead,
      ruleFor: () => 'leaveOut',
      show: (each) => each,
    },
    'here',
    (changes) => {
      for (const { id, changed } of changes) if (changed.length) told.add(id);
    },
  );
  for (const id of times(400, Number)) {
    const held = new HeldResult('here');
    await reader.listen(id, compileQuery({ parent: '', collection: 'wide', isGroup: true }), { held });
    reader.catchUp(id);
    held.letGo();
  }
  // Time of the processor, in microseconds, so that other programs on the machine don’t count.
  const start = process.cpuUsage();
  // All 2000 rights are written, on which 400 searches depend, 800,000 pairs in all. Only the last
  // right opens something, so each search has exactly one document to tell of, and finding it must
  // not be the commit’s work.
  write(rights, 'New', rights.at(-1));
  const { user, system } = process.cpuUsage(start);
  expect((user + system) / 1000).toBeLessThan(400);
  await expect.poll(() => told.size, { timeout: 200_000 }).toBe(400);
  reader.close();
});

test('nobody waits for a change that somebody follows in hundreds of thousands of ways, all of these hear of it, and end as quietly', async () => {
  const write = (n: number) =>
    documents.commit([{ kind: 'set', path: 'goals/a/followed/it', fields: toFields({ n }) }]);
  write(0);
  const reader: Reader = { mayRead: () => true, ruleFor: () => 'each', show: (each) => each };
  const latest = new Map<string, number>();
  // 100 pages with 2000 searches each follow one document, which makes 200,000 to be told.
  const pages = times(100, (page) =>
    live.open(reader, 'here', (changes) => {
      for (const { id, changed } of changes) for (const { updated } of changed) latest.set(`${page} ${id}`, updated);
    }),
  );
  for (const page of pages)
    for (const id of times(2000, Number)) {
      await page.listen(id, 'goals/a/followed/it', { held: new HeldResult('here') });
      page.catchUp(id);
    }
  const measure = (work: () => void) => {
    const start = process.cpuUsage();
    work();
    const { user, system } = process.cpuUsage(start);
    return (user + system) / 1000;
  };
  // The best of five, as a single run may contain a pause that has nothing to do with the commit.
  // Only the commit is measured; the telling comes after it.
  expect(Math.min(...times(5, (n) => measure(() => write(n + 1))))).toBeLessThan(50);
  // Writes in between may be skipped, but in the end each search must have been told the latest
  // version. The check goes through 200,000 entries, hence the longer interval.
  const isTold = () => latest.size === 200_000 && [...latest.values()].every((each) => each === documents.version);
  await expect.poll(isTold, { timeout: 100_000, interval: 500 }).toBe(true);
  const closePages = () => {
    for (const page of pages) page.close();
  };
  expect(measure(closePages)).toBeLessThan(50);
});

test('nobody waits until thousands have noted what of a large change they follow, and all hear of it', async () => {
  const ids = times(60, (n) => n + 1);
  const pathOf = (id: number) => `goals/a/noted/n${id}`;
  // Each commit writes all sixty, so they share one version, and isTold can compare each of the
  // 120,000 entries with the latest.
  const write = (n: number) =>
    documents.commit(ids.map((id) => ({ kind: 'set', path: pathOf(id), fields: toFields({ n }) })));
  write(0);
  const reader: Reader = { mayRead: () => true, ruleFor: () => 'each', show: (each) => each };
  const latest = new Map<string, number>();
  const pages = times(2000, (page) =>
    live.open(reader, 'here', (changes) => {
      for (const { id, changed } of changes) for (const { updated } of changed) latest.set(`${page} ${id}`, updated);
    }),
  );
  for (const page of pages)
    for (const id of ids) {
      await page.listen(id, pathOf(id), { held: new HeldResult('here') });
      page.catchUp(id);
    }
  const isTold = () => latest.size === 120_000 && [...latest.values()].every((each) => each === documents.version);
  // Only the second write of each round is measured, the one that finds 2000 readers already
  // behind.
  const took: number[] = [];
  for (let round = 0; round < 4; round++) {
    // From then on they are behind.
    write(1);
    const start = process.cpuUsage();
    write(2);
    const { user, system } = process.cpuUsage(start);
    took.push((user + system) / 1000);
    await expect.poll(isTold, { timeout: 100_000 }).toBe(true);
  }
  expect(Math.min(...took)).toBeLessThan(30);
  // More than is kept for each.
  for (let n = 0; n < 200; n++) write(n);
  await expect.poll(isTold, { timeout: 100_000 }).toBe(true);
  for (const page of pages) page.close();
});

test('of a thousand who leave at the same moment nobody is told of anything soon after', async () => {
  // Nothing is written before they leave, so whatever is counted here was told to somebody who had
  // gone already.
  let told = 0;
  const whole: Reader = { mayRead: () => true, ruleFor: () => 'each', show: (each) => each };
  const readers = times(1000, () => live.open(whole, 'attic', () => void told++));
  for (const reader of readers) {
    await reader.listen(1, 'goals/a/left/it', { held: new HeldResult('attic') });
    reader.catchUp(1);
  }
  for (const reader of readers) reader.close();
  // Gives anything that closing has left to do time to finish, before a write that the closed
  // readers would once have heard of.
  for (let turns = 0; turns < 20; turns++) await nextTurn('office');
  documents.commit([{ kind: 'set', path: 'goals/a/left/it', fields: {} }]);
  await nextTurn('office');
  expect(told).toBe(0);
});

test('however many hear of a change, each in a network of their own, they and a search elsewhere wait little for each other', async () => {
  let told = 0;
  // Keeps the thread busy on purpose: a pause would leave it to the others, and nobody would have
  // to wait.
  const work = (milliseconds: number) => {
    for (const end = performance.now() + milliseconds; performance.now() < end; );
  };
  const tell = () => {
    told += 1;
    work(1);
  };
  const query = compileQuery({ parent: 'goals/crowded', collection: 'notes' });
  const readers = times(200, (n) =>
    live.open({ mayRead: () => true, ruleFor: () => 'each', show: (each) => each }, `home${n}`, tell),
  );
  for (const reader of readers) {
    await reader.listen(1, query, { held: new HeldResult('home') });
    reader.catchUp(1);
  }
  documents.commit([{ kind: 'set', path: 'goals/crowded/notes/n', fields: {} }]);
  await nextTurn('office');
  // Telling all 200 takes 200 milliseconds at least. After one turn of somebody else fewer than
  // half may have been told, so the telling must have made way.
  expect(told).toBeLessThan(100);
  let turns = 1;
  // Now the other one works for 10 milliseconds in each turn, and still the readers have to get
  // on: 200 in fewer than 80 turns, so several are told between two of them.
  for (; told < 200; turns++) {
    work(10);
    await nextTurn('office');
  }
  expect(turns).toBeLessThan(80);
  for (const reader of readers) reader.close();
});

test.each([
  ['each in a network of their own', (n: number) => `home${n}`],
  ['as colleagues in one', () => 'company'],
])(
  'however much somebody else has going on, hundreds who are behind hear of a change soon, %s',
  async (_, networkOf) => {
    let told = 0;
    let isOver = false;
    const place = `goals/${networkOf(0)}`;
    const query = compileQuery({ parent: place, collection: 'notes' });
    const whole = { mayRead: () => true, ruleFor: () => 'each', show: (each) => each } satisfies Reader;
    const change = (id: string) =>
      documents.commit([{ kind: 'set', path: `${place}/${id}`, fields: toFields({ at: performance.now() }) }]);
    // Takes 30 milliseconds for each telling and then writes what it follows itself, so there is
    // always something new for it until `isOver` is set.
    const tellSlowly = () => {
      for (const end = performance.now() + 30; performance.now() < end; );
      setImmediate(() => isOver || change('own/n'));
    };
    const slow = live.open(whole, 'slow', tellSlowly);
    const readers = [slow, ...times(200, (n) => live.open(whole, networkOf(n), () => void told++))];
    for (const reader of readers) {
      await reader.listen(1, query, { held: new HeldResult('home') });
      reader.catchUp(1);
    }
    await slow.listen(2, compileQuery({ parent: place, collection: 'own' }), { held: new HeldResult('home') });
    slow.catchUp(2);
    change('notes/n');
    // The commit itself tells nobody; that begins in a later turn.
    expect(told).toBe(0);
    let turns = 0;
    // Bounded, so that readers who never hear fail the test and don’t keep it running forever.
    for (; told < 200 && turns < 100; turns++) await nextTurn('office');
    // Otherwise the slow reader’s writes would go on during the next tests.
    isOver = true;
    expect(turns).toBeLessThan(20);
    for (const reader of readers) reader.close();
  },
);
