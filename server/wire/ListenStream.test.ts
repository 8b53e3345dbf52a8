/*
 * Runs live readers and whole ListenStreams against a real database in a temporary folder, and
 * checks what they hear, when, and how long a commit keeps the process busy. A reader first
 * listens, then catches up, and from then on hears of commits through its callback; a stream
 * writes JSON to a line that may say it is full. Database and live are shared by all tests, so
 * each one closes its reader or stream, or later commits would still go to it.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { Look } from '../access/caller';
import { openDatabase } from '../store/database';
import { openDocuments } from '../store/documents';
import { HeldResult } from '../store/HeldResult';
import { openLive } from '../store/live';
import { compileQuery, type Filter } from '../store/queries';
import type { StoredDocument } from '../store/StoredDocument';
import { nextRound } from '../store/slices';
import { toFields, toValue } from '../store/values';
import { inMemory } from '../testing/inMemory';
import { temporaryFolder } from '../testing/temporaryFolder';
import { Names } from './firestoreForms';
import { ListenStream } from './ListenStream';

const database = openDatabase(temporaryFolder());
const documents = openDocuments(database, Date.now);
const live = openLive(documents);
/**
 * Lets everything be read and shows it unchanged. Tests about rights replace `mayRead` and keep
 * the rest.
 */
const everything = {
  mayRead: () => true,
  ruleFor: () => 'each' as const,
  show: (document: StoredDocument) => document,
};
afterAll(() => {
  database.close();
});

const set = (id: string, kind: string) =>
  documents.commit([{ kind: 'set', path: `notes/${id}`, fields: toFields({ kind }) }]);
// Tests change these three, and the first one counts on exactly three that match.
beforeEach(() => {
  for (const id of ['a', 'b', 'c']) set(id, 'wanted');
});

test('a document that leaves and comes back while a listener starts has never left', async () => {
  const reader = live.open(everything, 'here', () => {});
  const filter: Filter = { field: ['kind'], test: '==', value: toValue('wanted') };
  expect(
    (
      await reader.listen(1, compileQuery({ parent: '', collection: 'notes', filter }), {
        held: new HeldResult('here'),
      })
    )?.documents,
  ).toHaveLength(3);
  // Both writes fall between listen and catchUp. Only the outcome counts: `a` is reported as
  // changed, not as left, and the count stays 3.
  set('a', 'other');
  set('a', 'wanted');
  expect(reader.catchUp(1)).toMatchObject({ count: 3, change: { changed: [{ id: 'a' }], left: [], deleted: [] } });
  reader.close();
});

test('a client can’t resume from a moment when it had only a part of the documents', async () => {
  const names = new Names('norim-local');
  const sent: string[] = [];
  let isWritten = false;
  const stream = new ListenStream(documents, names, live, everything, 'here', {
    isFull: false,
    send(json) {
      sent.push(json);
      if (!json.includes('notes/b') || isWritten) return;
      // Noted before the write, because that may itself lead to another send before it returns.
      isWritten = true;
      set('elsewhere', 'wanted');
    },
  });
  const query = (collectionId: string) => ({ parent: names.root, structuredQuery: { from: [{ collectionId }] } });
  // The first target follows a document that the write above creates while the second target's
  // answer is still under way.
  const one = { documents: [`${names.root}/notes/elsewhere`] };
  await stream.receive({ addTarget: { targetId: 1, documents: one } }, new HeldResult('here'));
  // Drops the answer to the first target, whose own CURRENT and token would otherwise be found
  // first.
  sent.length = 0;
  await stream.receive({ addTarget: { targetId: 2, query: query('notes') } }, new HeldResult('here'));
  stream.end();
  const places = (text: string) => sent.findIndex((json) => json.includes(text));
  expect(isWritten).toBe(true);
  // The news for the first target comes in the middle of the second one's documents, before the
  // last of them. It must carry no token: the first one comes together with CURRENT, when the
  // client has everything.
  expect(places('notes/elsewhere')).toBeLessThan(places('notes/c'));
  expect(places('resumeToken')).toBe(places('"CURRENT"'));
});

test('nobody waits for the searches that one write sets off', async () => {
  // Ten are rare, 19990 to 19999, and the query shows the first five. When 19990 is deleted, 19995
  // has to be searched for to fill its place, for each of 300 listeners.
  const numbered = Array.from({ length: 20_000 }, (_, n) => ({ n, isRare: n >= 19_990 }));
  documents.commit(numbered.map((plain) => ({ kind: 'set', path: `many/${plain.n}`, fields: toFields(plain) })));
  const query = compileQuery({
    parent: '',
    collection: 'many',
    filter: { field: ['isRare'], test: '==', value: toValue(true) },
    orderBy: [{ field: ['n'], isDescending: false }],
    limit: 5,
  });
  const heard = new Map<number, string[]>();
  const reader = live.open(everything, 'here', (changes) => {
    for (const { id, changed, deleted } of changes) heard.set(id, [...changed.map((each) => each.id), ...deleted]);
  });
  for (let id = 0; id < 300; id++) {
    await reader.listen(id, query, { held: new HeldResult('here') });
    reader.catchUp(id);
  }
  // Of the processor: a busy machine lets tests wait.
  const start = process.cpuUsage();
  // Only the commit is measured. The searches may go on after it, which is why the listeners' news
  // is polled for.
  documents.commit([{ kind: 'delete', path: 'many/19990' }]);
  // cpuUsage counts microseconds, so this is a limit of 500 milliseconds.
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500);
  await expect.poll(() => heard.size, { timeout: 60_000 }).toBe(300);
  for (const changes of heard.values()) expect(changes).toEqual(['19995', 'many/19990']);
  reader.close();
}, 120_000);

test('who follows thousands hears some at a time that a small change shows or hides them', async () => {
  const numbered = Array.from({ length: 3500 }, (_, n) => n);
  documents.commit(numbered.map((n) => ({ kind: 'set', path: `behind/${n}`, fields: {} })));
  const open = (isOpen: boolean) =>
    documents.commit([{ kind: 'set', path: 'rights/door', fields: toFields({ isOpen }) }]);
  open(true);
  // One small document decides about all 3500, so each change of it hides or shows every one of
  // them.
  const mayRead = (_path: string, _data: unknown, look: Look) => !!look('rights/door')?.isOpen;
  let told: number[] = [];
  const reader = live.open({ ...everything, mayRead, ruleFor: () => 'leaveOut' }, 'here', (changes) =>
    told.push(...changes.map(({ changed, hidden }) => changed.length + hidden.length)),
  );
  await reader.listen(1, compileQuery({ parent: '', collection: 'behind' }), { held: new HeldResult('here') });
  reader.catchUp(1);
  for (const isOpen of [false, true]) {
    // Emptied before the commit, so that what is told during it counts too.
    told = [];
    open(isOpen);
    await expect.poll(() => told.reduce((sum, count) => sum + count, 0)).toBe(3500);
    // With at most 1000 in one change, 3500 documents take at least four.
    expect(Math.max(...told)).toBeLessThanOrEqual(1000);
  }
  reader.close();
});

test('nobody waits while something changes among thousands of which somebody follows the first million', async () => {
  const numbered = Array.from({ length: 30_000 }, (_, n) => n);
  documents.commit(numbered.map((n) => ({ kind: 'set', path: `ordered/${n}`, fields: toFields({ n }) })));
  const orderBy = [{ field: ['n'], isDescending: false }];
  const heard: string[] = [];
  const reader = live.open(everything, 'here', (changes) =>
    heard.push(...changes.flatMap(({ changed }) => changed.map(({ id }) => id))),
  );
  // The limit is far above the 30,000 documents, so all of them belong to the result and none can
  // move up from outside.
  const query = compileQuery({ parent: '', collection: 'ordered', orderBy, limit: 1_000_000 });
  await reader.listen(1, query, { held: new HeldResult('here') });
  reader.catchUp(1);
  const start = process.cpuUsage();
  // From 0 to -1 the document stays first, so it is the only one to be heard of.
  documents.commit([{ kind: 'set', path: 'ordered/0', fields: toFields({ n: -1 }) }]);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(50);
  await expect.poll(() => heard).toEqual(['0']);
  reader.close();
});

test('nobody waits while a folder changes on whose longest words the rights of thousands hang', async () => {
  const access = 'x'.repeat(200_000);
  // Only `n` changes between writes. The long text stays equal, and with it everybody's right to
  // read.
  const write = (n: number) =>
    documents.commit([{ kind: 'set', path: 'folders/folder', fields: toFields({ n, access }) }]);
  write(1);
  const mayRead = (_path: string, _data: unknown, look: Look) => look('folders/folder')?.access !== 'closed';
  const reader = live.open({ ...everything, mayRead }, 'here', () => {});
  for (let id = 0; id < 3000; id++) {
    await reader.listen(id, 'notes/a', { held: new HeldResult('here') });
    reader.catchUp(id);
  }
  const start = process.cpuUsage();
  // To go through 200,000 letters again for each of 3000 listeners would be 600 million.
  write(2);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500);
  reader.close();
});

test('who listens behind thousands of others hears later, and of nothing twice', async () => {
  const listenTo = async (onChange: Parameters<typeof live.open>[2]) => {
    const reader = live.open(everything, 'here', onChange);
    await reader.listen(1, 'notes/a', { held: new HeldResult('here') });
    reader.catchUp(1);
    return reader;
  };
  // Opened first and busy for 50 ms with each change, so that whoever listens after it falls
  // behind.
  const slow = await listenTo(() => {
    for (const end = performance.now() + 50; performance.now() < end; );
  });
  const heard: unknown[] = [];
  const last = await listenTo((changes) => heard.push(changes[0]?.changed.map(({ plain }) => plain.kind)));
  // Neither state has reached the last reader when its commit returns. It then hears once, of
  // `second` alone: the state in between is passed over, not told late.
  for (const kind of ['first', 'second']) {
    set('a', kind);
    // The client must not go on from here.
    expect([last.isBehind, heard]).toEqual([true, []]);
  }
  await expect.poll(() => heard).toEqual([['second']]);
  expect(last.isBehind).toBe(false);
  for (const reader of [slow, last]) reader.close();
});

test('who listens in hundreds of ways to what changes without end holds little until they hear of it', async () => {
  const ids = Array.from({ length: 100 }, (_, n) => `${n}`);
  const write = (n: number) =>
    documents.commit(ids.map((id) => ({ kind: 'set', path: `endless/${id}`, fields: toFields({ n }) })));
  write(0);
  // Only the first callback to run takes 50 ms. That is enough to leave the other readers behind
  // while the writes go on.
  let isBusy = true;
  const heard = ids.map(() => new Map<string, unknown>());
  const readers = heard.map((known) =>
    live.open(everything, 'here', (changes) => {
      // The others hear later.
      for (const end = performance.now() + 50; isBusy && performance.now() < end; );
      isBusy = false;
      for (const { changed } of changes) for (const { id, plain } of changed) known.set(id, plain.n);
    }),
  );
  // 100 readers with 100 documents each are 10,000 listeners. If each of 600 writes were kept for
  // them, six million changes would pile up.
  for (const reader of readers)
    for (const [n, id] of ids.entries()) {
      await reader.listen(n, `endless/${id}`, { held: new HeldResult('here') });
      reader.catchUp(n);
    }
  const before = await inMemory();
  for (let n = 1; n <= 600; n++) write(n);
  expect((await inMemory()) - before).toBeLessThan(20_000_000);
  // The maps keep the last value heard for each document, so states in between may be missing, but
  // not the final one.
  const latest = new Map(ids.map((id) => [id, 600]));
  await expect.poll(() => heard.slice(1), { timeout: 20_000 }).toEqual(heard.slice(1).map(() => latest));
  for (const reader of readers) reader.close();
}, 60_000);

test('long records that change without end come as often as a client can take them, short ones in between', async () => {
  const names = new Names('norim-local');
  const sent: string[] = [];
  const line = { isFull: false, send: (json: string) => void sent.push(json) };
  const stream = new ListenStream(documents, names, live, everything, 'here', line);
  const query = { parent: names.root, structuredQuery: { from: [{ collectionId: 'posts' }] } };
  await stream.receive({ addTarget: { targetId: 1, query } }, new HeldResult('here'));
  const write = (n: number) => {
    for (const [id, length] of Object.entries({ long: 285_000, short: 10 })) {
      // The exclamation mark lets `states` find this number among the other digits in the JSON.
      const fields = toFields({ n: `${n}!`, text: 'x'.repeat(length) });
      documents.commit([{ kind: 'set', path: `posts/${id}`, fields }]);
    }
  };
  const states = (id: string) => sent.flatMap((json) => (json.includes(`posts/${id}`) ? /\d+!/.exec(json) : []));
  // Waiting for the short record after each write shows that it is told all 60 times, while the
  // long one is told less than half as often.
  for (let n = 0; n < 60; n++) {
    write(n);
    // After a change that took long to tell, as on a busy machine, the next ones are told in turn.
    await expect.poll(() => states('short')).toHaveLength(n + 1);
  }
  expect(states('long').length).toBeLessThan(30);
  // With it the client would go on without the latest state.
  expect(sent.at(-1)).not.toContain('resumeToken');
  line.isFull = true;
  sent.length = 0;
  // While the line is full nothing is sent, not even the short record. Once it is free, ten
  // changes of each come as one, the last, and then the token that was held back.
  for (let n = 60; n < 70; n++) write(n);
  expect(sent).toEqual([]);
  line.isFull = false;
  await expect.poll(() => [...states('long'), ...states('short')]).toEqual(['69!', '69!']);
  expect(sent.at(-1)).toContain('resumeToken');
  stream.end();
}, 30_000);

test('a client hears rarely of the shortest notes that somebody changes hundreds of times a second, and of the last state soon', async () => {
  const names = new Names('norim-local');
  const sent: string[] = [];
  const line = { isFull: false, send: (json: string) => void sent.push(json) };
  const stream = new ListenStream(documents, names, live, everything, 'here', line);
  const query = { parent: names.root, structuredQuery: { from: [{ collectionId: 'changes' }] } };
  await stream.receive({ addTarget: { targetId: 1, query } }, new HeldResult('here'));
  const states = () => sent.flatMap((json) => /\d+!/.exec(json) ?? []);
  const all = 1500;
  for (let n = 1; n <= all; n++) {
    // Thirty documents take turns, so each changes 50 times, and write 1500 falls on document 0.
    documents.commit([{ kind: 'set', path: `changes/${n % 30}`, fields: toFields({ n: `${n}!` }) }]);
    await nextRound();
  }
  await expect.poll(states).toContain(`${all}!`);
  // States that are soon replaced are left out, so fewer than 750 of the 1500 are sent.
  expect(states().length).toBeLessThan(all / 2);
  stream.end();
});

test('nobody waits while a line is free again for which thousands of records have changed', async () => {
  const names = new Names('norim-local');
  let sent = 0;
  const line = {
    isFull: false,
    send(json: string) {
      if (json.includes('documentChange')) sent += 1;
    },
  };
  const stream = new ListenStream(documents, names, live, everything, 'here', line);
  const query = { parent: names.root, structuredQuery: { from: [{ collectionId: 'tiny' }] } };
  await stream.receive({ addTarget: { targetId: 1, query } }, new HeldResult('here'));
  const all = 30_000;
  // A busy machine takes long for some commits, of which clients hear later.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  for (let first = 0; first < all; first += 100)
    for (const isFull of [false, true]) {
      line.isFull = isFull;
      const some = Array.from({ length: 100 }, (_, n) => `tiny/${first + n}`);
      documents.commit(some.map((path) => ({ kind: 'set', path, fields: toFields({ isFull }) })));
    }
  clock.mockRestore();
  // Exactly one message for each document so far, so the loop below counts only what was held
  // back.
  expect(sent).toBe(all);
  line.isFull = false;
  let longest = 0;
  while (sent < 2 * all) {
    const start = process.cpuUsage();
    await nextRound();
    // The longest single round matters, not the sum: sending 30,000 changes may take many rounds,
    // as long as others get their turn in between.
    longest = Math.max(longest, process.cpuUsage(start).user / 1000);
  }
  expect(longest).toBeLessThan(75);
  stream.end();
}, 60_000);
