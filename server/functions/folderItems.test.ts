/*
 * Checks what foldersOf and itemsIn give back, and at what cost. Some tests hand them small stubs
 * that count or delay nothing by themselves, others a real database in a temporary folder, filled
 * through documents.commit before the lists are read. The tests on cost look at memory, turns
 * between askers and repeated reads; the others at who may see a task, and from which folder it
 * comes.
 */
import { expect, test, vi } from 'vitest';
import { withoutRoom } from '@/data/rules/withoutRoom';
import type { GoalRecord } from '@/folders/records';
import type { Data, Reads } from '../store/Data';
import { openDatabase } from '../store/database';
import { openDocuments } from '../store/documents';
import { openLocalData } from '../store/localData';
import { openTree } from '../store/tree';
import { mergeOf, setOf } from '../store/writes';
import { inMemory } from '../testing/inMemory';
import { temporaryFolder } from '../testing/temporaryFolder';
import { foldersOf, itemsIn } from './folderItems';

/**
 * Odd and even tasks differ in shape, so the list is not made of one kind of object alone.
 */
const numbered = (n: number) => (n % 2 ? { 999: true } : { 999: true, isNothing: Number.NaN });

test('thousands of tasks with a number for a name take no room for all lower ones', async () => {
  const find = async () => Array.from({ length: 5000 }, (_, n) => ({ id: `${n}`, data: numbered(n), created: n }));
  const data = { find, look: async () => ({ access_level: 'PUBLIC' }) } as unknown as Reads;
  const before = await inMemory();
  const items = await itemsIn(data, null, [{ id: 'g' } as GoalRecord], 'task');
  // That is 2,000 bytes a task. Slots for 0 to 999, at 8 bytes each, would take 8,000 a task and
  // 40 MB for all 5000.
  expect((await inMemory()) - before).toBeLessThan(10_000_000);
  // Used after the measuring, so the list is still held while its room is counted.
  expect(items).toHaveLength(5000);
});

test('nor do thousands of entries in a list of folders, also where only the latest are read', async () => {
  const database = openDatabase(temporaryFolder());
  const documents = openDocuments(database, Date.now);
  const data = openLocalData({ database, documents, tree: openTree(database) });
  const entry = { type: 'PRIVATE', isCompleted: false, 999: true };
  documents.commit(
    Array.from({ length: 3000 }, (_, n) => [
      setOf(`goals/${n}`, { userId: 'eve' }),
      setOf(`users/eve/timeline/${n}`, Object.assign(withoutRoom({}), entry, { goalId: `${n}` })),
    ]).flat(),
  );
  const before = await inMemory();
  const folders = await foldersOf(data, 'eve');
  // The limit is far above the 3000 entries: it asks for the latest ones, yet leaves none out.
  const latest = await data.find({ collection: 'users/eve/timeline', latest: 10_000_000 });
  // Room for 1000 slots in each of the 3000 latest entries would already be 24 MB.
  expect((await inMemory()) - before).toBeLessThan(20_000_000);
  expect([folders.length, latest.length]).toEqual([3000, 3000]);
});

test('whoever asks for many long lists at once keeps nobody elsewhere waiting for theirs', async () => {
  const found = Array.from({ length: 5000 }, (_, n) => ({ id: `task${n}`, created: n }));
  const find = async () => found.map((each) => ({ ...each, data: {} }));
  const listFor = (asker: string) => {
    const data = { asker, find, look: async () => ({ access_level: 'PUBLIC' }) } as unknown as Reads;
    return itemsIn(data, null, [{ id: 'g' } as GoalRecord], 'task');
  };
  let done = 0;
  // All 20 are begun without waiting before Ann asks for her first list; done counts those that
  // have finished.
  const eves = Array.from({ length: 20 }, () => listFor('eve@library').then(() => done++));
  for (let n = 0; n < 3; n++) await listFor('ann@home');
  // In one line with them she would wait for nearly all.
  expect(done).toBeLessThan(10);
  // Waits for the rest, so that none runs on into the next test and a failure among them still
  // shows here.
  await Promise.all(eves);
});

test('a folder is held once, however many entries of a list lead to it', async () => {
  const find = async () =>
    Array.from({ length: 500 }, (_, n) => ({ id: `${n}`, data: { goalId: n % 2 ? 'g' : 'copy' } }));
  // Even entries name a copy that points to 'g', odd ones name 'g' itself, so all 500 lead to one
  // folder by two paths.
  const look = async (path: string) =>
    path === 'goals/copy' ? { userId: 'eve', ownerGoalId: 'g' } : { userId: 'eve' };
  const read = vi.fn(look);
  const ifItFits = <T>(work: () => T) => work();
  const folders = await foldersOf({ find, look, read, ifItFits } as unknown as Data, 'eve');
  expect(folders.map(({ folder }) => folder.id)).toEqual(['g']);
  // One read for each of the two paths, not for each of the 500 entries. Only read is a spy; calls
  // of look are not counted.
  expect(read).toHaveBeenCalledTimes(2);
});

test('what stood in a folder while it was closed is read by nobody who hears only once it is open again', async () => {
  const database = openDatabase(temporaryFolder());
  const documents = openDocuments(database, Date.now);
  const data = openLocalData({ database, documents, tree: openTree(database) });
  documents.commit([setOf('goals/g', { access_level: 'PRIVATE' }), setOf('goals/g/task/t', { text: 'of Ann alone' })]);
  // While it is looked through.
  const isWanted = () =>
    !!documents.commit([{ kind: 'delete', path: 'goals/g/task/t' }, mergeOf('goals/g', { access_level: 'PUBLIC' })]);
  // The task goes and the folder opens in a single commit, so at no moment does the task stand in
  // an open folder. An answer that holds it would have joined the earlier task with the later
  // access.
  expect(await itemsIn(data, null, [{ id: 'g' } as GoalRecord], 'task', { isWanted })).toEqual([]);
});

test('who was only asked into a folder finds nothing there that was written after its link was closed', async () => {
  const database = openDatabase(temporaryFolder());
  const documents = openDocuments(database, Date.now);
  const data = openLocalData({ database, documents, tree: openTree(database) });
  documents.commit([
    setOf('goals/g', { isSharedByLink: false }),
    setOf('goals/g/task/t', { text: 'of Ann alone' }),
    // Anybody may have signed up with the address. They came by the link, and waited until now.
    setOf('goals/g/users/eve', { status: 'PENDING', invitedBy: 'ann' }),
  ]);
  // Eve does have a record in the folder, but it is PENDING and the link is closed, so the list
  // comes back empty instead of failing.
  expect(await itemsIn(data, 'eve', [{ id: 'g' } as GoalRecord], 'task')).toEqual([]);
});

test('a task that was brought back from the archive is there, whoever has given theirs its id meanwhile', async () => {
  const database = openDatabase(temporaryFolder());
  const documents = openDocuments(database, Date.now);
  const data = openLocalData({ database, documents, tree: openTree(database) });
  // Ann is ACCEPTED in both folders and both get a task "t", so neither access nor id tells them
  // apart. Eve's comes first, so taking the first match would give the wrong one.
  const folders = [
    { id: 'trap', userId: 'eve', totalUsers: 2 },
    { id: 'home', userId: 'ann' },
  ];
  for (const { id, ...folder } of folders) {
    documents.commit([setOf(`goals/${id}`, folder), setOf(`goals/${id}/users/ann`, { status: 'ACCEPTED' })]);
    documents.commit([setOf(`goals/${id}/task/t`, { text: id })]);
  }
  // For lists toMatchObject compares the length, too: the task of "trap" may not appear beside
  // Ann's own.
  expect(await itemsIn(data, 'ann', folders as GoalRecord[], 'task')).toMatchObject([{ text: 'home' }]);
});

test('a list that an early version has stored with gaps is still left out where folders are taken from it', async () => {
  const database = openDatabase(temporaryFolder());
  const documents = openDocuments(database, Date.now);
  const data = openLocalData({ database, documents, tree: openTree(database) });
  const dependenciesArray = [null, { taskId: 't2', goalId: 'secret' }];
  documents.commit([setOf('goals/g', { access_level: 'PUBLIC' }), setOf('goals/g/task/t', { dependenciesArray })]);
  // The whole list is missing, not just its gap, and with it the id of the folder "secret". What
  // remains is the task's id and its folder's, neither of which was in the stored record.
  expect(await itemsIn(data, null, [{ id: 'g' } as GoalRecord], 'task')).toEqual([{ id: 't', goalId: 'g' }]);
});
