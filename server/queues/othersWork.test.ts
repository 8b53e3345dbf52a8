import { afterEach, beforeEach, expect, test } from 'vitest';
import { KINDS } from '@/data/records';
import { alertedUsersOf } from '@/tasks/rules/reminderTimes';
import type { Plain } from '../access/caller';
import { toFields } from '../store/values';
import { folderOf, type Person, type Planner, startPlanner } from '../testing/planner';

let planner: Planner;
let ann: Person;

const TASKS = Array.from({ length: 150 }, (_, n) => `goals/garden/task/${n}`);

beforeEach(async () => {
  planner = await startPlanner(Date.UTC(2026, 2, 10, 12));
  ann = await planner.signUp('ann');
  const task = { text: 'Dig', userId: ann.uid, goalId: 'garden', isCompleted: false };
  const columns = [{ id: 1, title: 'Spring' }];
  await planner.write({
    ...folderOf('garden', [ann.uid], { access_level: 'PUBLIC', columns }),
    ...Object.fromEntries(TASKS.map((path) => [path, task])),
  });
});
afterEach(() => planner.close());

const DOCUMENTS = 'projects/norim-local/databases/(default)/documents';

/** Null removes a document. Gives whether it was taken. */
function write({ ask }: Person, path: string, fields: Plain | null): Promise<boolean> {
  const name = `${DOCUMENTS}/${path}`;
  const update = fields && {
    update: { name, fields: toFields(fields) },
    updateMask: { fieldPaths: Object.keys(fields) },
  };
  return ask(`/v1/${DOCUMENTS}:commit`, { writes: [update ?? { delete: name }] }).then(
    () => true,
    () => false,
  );
}

const untouched = async () => {
  const tasks = await planner.data.find({ collection: 'goals/garden/task' });
  return tasks.filter(({ data }) => data.text === 'Dig').length;
};

test.each<[string, (uid: string) => (Plain | null)[], left: number]>([
  ['deletes', () => [null], 50],
  ['words anew', () => [{ text: '' }], 50],
  // Each of both counts, as it stays what it was.
  ['calls their own, and deletes', (uid) => [{ userId: uid }, null], 100],
])(
  'a stranger who joins a folder that is open to all, and %s what is there, leaves most of it',
  async (_, stepsOf, left) => {
    const eve = await planner.signUp('eve');
    expect(await write(eve, `goals/garden/users/${eve.uid}`, { status: 'ACCEPTED' })).toBe(true);
    for (const path of TASKS) for (const step of stepsOf(eve.uid)) await write(eve, path, step);
    expect(await untouched()).toBe(left);
    expect(await write(eve, 'goals/garden', { columns: [] })).toBe(false);
    // Who takes part there goes on.
    expect(await write(eve, TASKS[149] as string, { isCompleted: true })).toBe(true);
    const own = { text: 'Mine', userId: eve.uid, goalId: 'garden' };
    expect(await write(eve, 'goals/garden/task/own', own)).toBe(true);
    expect(await write(eve, 'goals/garden/task/own', null)).toBe(true);
  },
);

test('a stranger ticks off and moves some of what others have to do in folders that are open to all, and not all there is', async () => {
  const eve = await planner.signUp('eve');
  await write(eve, `goals/garden/users/${eve.uid}`, { status: 'ACCEPTED' });
  const isTaken: boolean[] = [];
  for (let turn = 0; turn < 10; turn++) {
    const [field, value] = turn % 2 ? ['columnId', turn] : ['isCompleted', turn % 4 === 0];
    const writes = TASKS.slice(0, 105).map((path) => ({
      update: { name: `${DOCUMENTS}/${path}`, fields: toFields({ [field as string]: value }) },
      updateMask: { fieldPaths: [field] },
    }));
    isTaken.push(await eve.ask(`/v1/${DOCUMENTS}:commit`, { writes }).then(Boolean, () => false));
  }
  expect(isTaken).toEqual([...new Array(9).fill(true), false]);
});

test.each<[string, (uid: string) => Plain]>([
  [
    'ticks off steps',
    () => ({
      subTasks: [
        { id: 1, text: 'Water', isCompleted: true },
        { id: 2, text: 'Rake' },
      ],
    }),
  ],
  ['takes tasks on', (uid) => ({ usersArray: ['bob', uid], dueDate: '03-12-2026' })],
])('who takes part in a folder that is open to all, and %s, goes on with more than a hundred', async (_, fieldsOf) => {
  const eve = await planner.signUp('eve');
  await write(eve, `goals/garden/users/${eve.uid}`, { status: 'ACCEPTED' });
  const subTasks = [
    { id: 1, text: 'Water' },
    { id: 2, text: 'Rake', isCompleted: false },
  ];
  const before = { text: 'Dig', userId: ann.uid, goalId: 'garden', isCompleted: false, subTasks, usersArray: ['bob'] };
  await planner.write(Object.fromEntries(TASKS.map((path) => [path, before])));
  for (const path of TASKS) expect(await write(eve, path, fieldsOf(eve.uid))).toBe(true);
  // To take away what others have said there is something else.
  const isTaken: boolean[] = [];
  for (const path of TASKS)
    isTaken.push(await write(eve, path, { subTasks: [{ id: 1, text: 'Water' }], usersArray: [] }));
  expect(isTaken.filter(Boolean)).toHaveLength(100);
  // Phones say why.
  const item = { id: '149', goalId: 'garden', text: 'Burn', timestamp: 1 };
  const storedJobs = [{ type: KINDS.task.jobType, isUpdate: true, item }];
  expect(await eve.ask(`/offline-sync/?userId=${eve.uid}`, { storedJobs })).toMatchObject({
    rejected: [{ job: 0, reason: 'too-many' }],
  });
});

test('no stranger has the owner of a folder that is open to all delete by a rule what they are working on', async () => {
  const [eve, bob] = [await planner.signUp('eve'), await planner.signUp('bob')];
  await planner.write({
    [`goals/garden/users/${eve.uid}`]: { status: 'ACCEPTED' },
    [`goals/garden/users/${bob.uid}`]: { status: 'ACCEPTED', invitedBy: ann.uid },
  });
  const make = (maker: Person, action: Plain) => {
    const rule = { createdBy: maker.uid, humanReadableString: 'when …', trigger: { property: {} }, action };
    return write(maker, `goals/garden/automations/${maker.uid} ${JSON.stringify(action)}`, rule);
  };
  for (const action of [
    { typeCode: 'Delete Task' },
    { typeCode: 'Archive Task' },
    { typeCode: 'Change Field', property: { value: 'text' }, text: '-' },
    { typeCode: 'Change Field', property: { isCustomField: true, customFieldId: 7 }, text: '-' },
  ])
    expect([await make(eve, action), await make(bob, action)]).toEqual([false, true]);
  expect(await make(eve, { typeCode: 'Add Comment', text: 'Well done' })).toBe(true);
});

test('no stranger takes away the rules of a project that is open to all', async () => {
  const [eve, bob] = [await planner.signUp('eve'), await planner.signUp('bob')];
  await planner.write({
    [`goals/garden/users/${eve.uid}`]: { status: 'ACCEPTED' },
    [`goals/garden/users/${bob.uid}`]: { status: 'ACCEPTED', invitedBy: ann.uid },
    ...Object.fromEntries([ann, bob, eve].map(({ uid }) => [`goals/garden/automations/${uid}`, { createdBy: uid }])),
  });
  const remove = (person: Person, maker: Person) => write(person, `goals/garden/automations/${maker.uid}`, null);
  expect([await remove(eve, ann), await remove(eve, eve)]).toEqual([false, true]);
  expect([await remove(bob, ann), await remove(ann, bob)]).toEqual([true, true]);
});

test.each<[string, (bob: string) => Record<string, Plain>]>([
  ['was asked into it', (bob) => ({ [`goals/garden/users/${bob}`]: { status: 'ACCEPTED', invitedBy: ann.uid } })],
  [
    'has come by themself and is in the same team',
    (bob) => ({
      [`goals/garden/users/${bob}`]: { status: 'ACCEPTED' },
      [`teams/${ann.uid}_${bob}`]: { ownerId: ann.uid, userId: bob },
      [`teams/${bob}_${ann.uid}`]: { ownerId: bob, userId: ann.uid },
    }),
  ],
])('whoever %s tidies up a folder that is open to all, as does its owner', async (_, recordsOf) => {
  const bob = await planner.signUp('bob');
  await planner.write(recordsOf(bob.uid));
  for (const path of TASKS.slice(0, 120)) expect(await write(bob, path, null)).toBe(true);
  for (const path of TASKS.slice(120)) expect(await write(ann, path, null)).toBe(true);
  expect(await untouched()).toBe(0);
});

test('what people have written stays theirs, whosever a guest calls it', async () => {
  const eve = await planner.signUp('eve');
  await planner.write({ [`goals/garden/users/${eve.uid}`]: { status: 'ACCEPTED' } });
  const [path = ''] = TASKS;
  for (const userId of [eve.uid, 'cleo', null]) {
    expect(await write(eve, path, { userId })).toBe(true);
    expect(await planner.data.read(path)).toMatchObject({ userId: ann.uid });
  }
});

const CARD = { isCompleted: false, columnId: 1, dateCreated: 5 };

test.each<[said: Plain, stored: Plain]>([
  [{ isCompleted: null }, CARD],
  [{ isCompleted: 'soon' }, { ...CARD, isCompleted: true }],
  [{ columnId: null, dateCreated: null }, CARD],
  [{ columnId: 2 }, { ...CARD, columnId: 2 }],
])('a task of which somebody says %o stays in its lists', async (said, stored) => {
  const [path = ''] = TASKS;
  await write(ann, path, CARD);
  expect(await write(ann, path, said)).toBe(true);
  expect(await planner.data.read(path)).toMatchObject(stored);
});

test('nobody turns off the alerts of others', async () => {
  const bob = await planner.signUp('bob');
  await planner.write({ [`goals/garden/users/${bob.uid}`]: { status: 'ACCEPTED', invitedBy: ann.uid } });
  const [path = '', early = ''] = TASKS;
  const alerted = async (place = path) => alertedUsersOf((await planner.data.read(place)) ?? {});
  await write(ann, path, { isAlertMe: true, alertedUsers: [ann.uid] });
  for (const [alertedUsers, after] of [
    [[], [ann.uid]],
    [[bob.uid], [bob.uid, ann.uid]],
    [[ann.uid], [ann.uid]],
  ]) {
    expect(await write(bob, path, { isAlertMe: !!alertedUsers?.length, alertedUsers: alertedUsers ?? [] })).toBe(true);
    expect(await alerted()).toEqual(after);
  }
  await write(ann, path, { isAlertMe: false, alertedUsers: [] });
  expect(await alerted()).toEqual([]);
  // Where nobody is named it is for whoever has made it.
  await write(ann, early, { isAlertMe: true });
  await write(bob, early, { isAlertMe: false });
  expect(await alerted(early)).toEqual([ann.uid]);
});

test('nobody buries the folders that are open to all below hundreds of their own', async () => {
  const eve = await planner.signUp('eve');
  const folder = (access_level: string) => ({ userId: eve.uid, title: 'Pills', access_level });
  const taken = { PUBLIC: 0, PRIVATE: 0, opened: 0 };
  for (let n = 0; n < 60; n++) {
    taken.PUBLIC += Number(await write(eve, `goals/open${n}`, folder('PUBLIC')));
    taken.PRIVATE += Number(await write(eve, `goals/closed${n}`, folder('PRIVATE')));
    taken.opened += Number(await write(eve, `goals/closed${n}`, { access_level: 'PUBLIC' }));
  }
  expect(taken).toEqual({ PUBLIC: 50, PRIVATE: 60, opened: 50 });
  // Whatever stands there is still written in.
  expect(await write(eve, 'goals/open1', { title: 'Garden' })).toBe(true);
});
