import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { openDocuments } from './documents';
import { evidenceIn } from './evidence';
import { compileQuery, type Query } from './queries';
import { toFields, toValue } from './values';
import type { Write } from './writes';

const database = openDatabase(temporaryFolder());
const documents = openDocuments(database, Date.now);
afterAll(() => {
  database.close();
});

const set = (path: string, plain: Record<string, unknown>): Write => ({ kind: 'set', path, fields: toFields(plain) });

test('the first of a large collection are right, whatever was written since they were last asked for', async () => {
  const ranks = [1, 2, 2.5, '3', null, undefined];
  const any = (most: number) => Math.floor(Math.random() * most);
  const write = () => set(`notes/n${any(3000)}`, { rank: ranks[any(6)], kind: any(3) });
  documents.commit(Array.from({ length: 6000 }, write));
  const queries: Partial<Query>[] = [
    {},
    { orderBy: [{ field: ['rank'], isDescending: false }] },
    { orderBy: [{ field: ['rank'], isDescending: true }], offset: 7 },
    { orderBy: [{ field: ['rank'], isDescending: false }], filter: { field: ['kind'], test: '==', value: toValue(1) } },
    { filter: { field: ['rank'], test: '>', value: toValue(1) } },
  ];
  for (let round = 0; round < 30; round++) {
    for (const query of queries) {
      const whole = compileQuery({ parent: '', collection: 'notes', ...query, offset: 0 });
      const expected = documents.find(whole).slice(query.offset ?? 0, (query.offset ?? 0) + 40);
      const found = documents.find(compileQuery({ parent: '', collection: 'notes', ...query, limit: 40 }));
      expect(found.map(({ path }) => path)).toEqual(expected.map(({ path }) => path));
    }
    documents.commit([...Array.from({ length: any(200) }, write), { kind: 'delete', path: `notes/n${any(3000)}` }]);
    const undone = () =>
      database.write(() => {
        documents.commit([write(), write()]);
        throw new Error('undone');
      });
    expect(undone).toThrow('undone');
    await pause(1);
  }
});

test('those who write at the same time share a commit, and none suffers from the others', async () => {
  // However busy the machine is.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  const told: string[][] = [];
  documents.onStored((changes) => told.push(changes.map(({ path }) => path)));
  const add = (id: string, more: Write[] = []) =>
    database.writeSoon(() => documents.commit([set(`shared/${id}`, { id }), ...more]));
  const refuse = () =>
    database.writeSoon(() => {
      documents.commit([set('shared/a', { id: 'spoilt' }), set('shared/refused', {})]);
      throw new Error('refused');
    });
  const outcomes = await Promise.allSettled([
    add('a'),
    refuse(),
    add('b', [{ kind: 'verify', path: 'shared/a', mustBe: { exists: true } }]),
    add('c', [{ kind: 'verify', path: 'shared/refused', mustBe: { exists: true } }]),
  ]);
  clock.mockRestore();
  expect(outcomes.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled', 'rejected']);
  expect(told).toEqual([['shared/a', 'shared/b']]);
  const stored = database.sql.prepare("SELECT id FROM documents WHERE collection = 'shared'").pluck().all();
  expect([stored, documents.look('shared/a'), documents.look('shared/refused')]).toEqual([
    ['a', 'b'],
    { id: 'a' },
    null,
  ]);
});

test('rights are decided without a look at all that somebody stored', () => {
  documents.commit(Array.from({ length: 3000 }, (_, n) => set(`users/eve/timeline/${n}`, { goalId: `g${n}` })));
  const evidence = evidenceIn(documents);
  expect(evidence.find('users/eve/timeline')).toHaveLength(1000);
  expect(evidence.find('users/eve/timeline', 'goalId', 'g0')).toEqual([{ goalId: 'g0' }]);
  const lookOnAndOn = () => Array.from({ length: 500 }, () => evidence.find('users/eve/timeline'));
  expect(lookOnAndOn).toThrow('too much');
});

test('one write that the disk has no room for does not take the others with it', async () => {
  const { page_count: pages } = database.sql.prepare('PRAGMA page_count').get() as { page_count: number };
  database.sql.exec(`PRAGMA max_page_count = ${pages + 50}`);
  const add = (id: string, text: string) =>
    database.writeSoon(() => documents.commit([set(`full/${id}`, { text })]).version);
  const outcomes = await Promise.allSettled([add('a', 'small'), add('b', 'x'.repeat(1_000_000)), add('c', 'small')]);
  database.sql.exec('PRAGMA max_page_count = 1000000');
  expect(outcomes).toMatchObject([
    { status: 'fulfilled' },
    { reason: { code: 'SQLITE_FULL' } },
    { status: 'fulfilled' },
  ]);
  const stored = database.sql.prepare("SELECT id FROM documents WHERE collection = 'full'").pluck().all();
  expect([stored, documents.look('full/b')]).toEqual([['a', 'c'], null]);
});
