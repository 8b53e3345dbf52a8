/*
 * Tests what the planner hands out of a person's data: their whole day, lists of tasks, notes and
 * folders, boards for guests, history, streaks and busy times. A test seeds records by
 * planner.write, or by planner.data.change where it matters under whose uid something is stored,
 * then asks as a signed-in person or as a guest. Many fill folders with megabytes and check that
 * the answer still has what belongs to the person. The planner, Ann and Ben are shared variables,
 * set anew before each test. Tests about Google start a second planner, with the global fetch
 * replaced until the test ends.
 */
import { randomBytes, randomInt } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { deflateRawSync } from 'node:zlib';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { KINDS } from '@/data/records';
import { chunkArrayIntoSmallerChunks } from '@/data/rules/lists';
import { progressOfDay } from '@/home/rules/dayProgress';
import type { TaskRecord } from '@/tasks/records';
import { getValidTasksForSelectedDate } from '@/tasks/rules/dayTasks';
import type { Change } from '../store/Data';
import { HeldResult } from '../store/HeldResult';
import { digestOf } from '../store/tokens';
import { inMemory } from '../testing/inMemory';
import { folderOf, type Person, type Planner, startPlanner } from '../testing/planner';

const HOUR = 3_600_000;
// Tuesday, half past one at night in Berlin and still Monday in London.
const now = Date.parse('2026-04-13T23:30:00Z');
/**
 * These three have no value until beforeEach has run, so they can't be read while the tests are
 * being collected. That is why a table of test.each that needs a uid holds functions which get it
 * later.
 */
let planner: Planner;
let ann: Person;
let ben: Person;

beforeEach(async () => {
  planner = await startPlanner(now);
  [ann, ben] = [await planner.signUp('ann'), await planner.signUp('ben')];
});
// Closes just the planner of beforeEach. One that startWithGoogle has started is closed by its own
// onTestFinished.
afterEach(() => planner.close());

/**
 * Query fields, hence strings throughout. The hours are the offset of the person's clock from UTC,
 * and timestamp is the moment moved by them: 23:30 UTC on 13 April with 2 hours becomes 01:30 on
 * the 14th. The day isn't derived from that, so a caller has to pass one that agrees, here
 * 04-14-2026.
 */
const dayFields = (uid: string, hours: number, day: string, moment = now) => ({
  userId: uid,
  userLocalTimestamp: String(moment),
  timestamp: String(moment + hours * HOUR),
  currentDayFormatted: day,
  getRoutinesToo: 'true',
});

/**
 * An open task made by Ann and for Ann. The given fields come last and win, so usersArray: null
 * makes it a task that names nobody and is everybody's.
 */
const task = (fields: object) => ({ isCompleted: false, userId: ann.uid, usersArray: [ann.uid], ...fields });
/**
 * Done at two check-ins a day, and begun 90 days before now, on 13 January 2026, so that it exists
 * on the days that the tests ask about.
 */
const habit = (fields: object) => ({ dailyGoal: 2, isStartHabit: true, dateCreated: now - 90 * 24 * HOUR, ...fields });

/** In the folder "club", as long as usual ones. */
function makeTasks({ uid }: Pick<Person, 'uid'>, id: string, count: number, fields: object) {
  // Hides the helper of the same name. It has no usersArray unless the fields bring one, so by
  // default it belongs to everybody in the folder.
  const task = { isCompleted: false, details: 'x'.repeat(2700), ...fields };
  const work = async (change: Change) => {
    for (let n = 0; n < count; n++) change.set(`goals/club/task/${id}${n}`, task);
  };
  // Stores them under this uid. The tests about what one member has filled a folder with depend on
  // it, since userId in the fields is a mere claim that can name somebody else.
  return planner.data.change(work, { uid, demandSession() {} });
}

/**
 * The day that several tests count. On 14 April Ann has one habit due, walk, with 5 check-ins for
 * a goal of 2; sundays falls on another day, and hidden carries her uid as the mark that she hides
 * it. Of her tasks one is ticked off, done, and one overdue, late. The null for goals/gone must
 * come after the spread of folderOf, as the later key wins: it leaves a membership whose folder is
 * no more.
 */
async function planDay() {
  await planner.write({
    ...folderOf('home', [ann.uid, ben.uid]),
    ...folderOf('gone', [ann.uid]),
    'goals/gone': null,
    'goals/home/routine/walk': habit({ title: 'Walk' }),
    'goals/home/routine/sundays': habit({ chosenDays: ['SUNDAY'] }),
    'goals/home/routine/hidden': habit({ [ann.uid]: true }),
    [`goals/home/routine/walk/users/${ann.uid}/checkins/04-14-2026`]: { total: 5 },
    'goals/home/task/late': task({ hasDueDate: true, dueDate: '04-01-2026' }),
    'goals/home/task/bens': task({ hasDueDate: true, dueDate: '04-14-2026', userId: ben.uid, usersArray: [ben.uid] }),
    'goals/home/task/done': task({ isCompleted: true }),
    'goals/home/task/daily': task({ isCompleted: true, isRecurrent: true }),
    'goals/home/diary/mine': { text: 'a', userId: ann.uid },
    'goals/home/diary/bens': { text: 'b', userId: ben.uid },
    [`users/${ann.uid}`]: { name: 'Ann' },
    [`users/${ann.uid}/private/integrations`]: { fcmToken: 'secret' },
  });
  // What was ticked off is kept apart from the task itself, by person and day, as JSON text. This
  // entry is the one finished task in the progress of 0.75.
  await planner.data.change(async (change) =>
    change.setTree(`completed_tasks/${ann.uid}/completed_tasks/04-14-2026/done`, JSON.stringify({ goalId: 'home' })),
  );
}

// egg and hen name each other as the original, so following ownerGoalId would never end unless
// something stops it; both stay in the list. copy, with Ann alone in it, gives way to real. bens
// names real too, but Ben is in it, and it stays.
test('copies of folders that lead to each other keep nobody busy, and nobody calls one so that others are in', async () => {
  await planner.write({
    ...folderOf('egg', [ann.uid], { ownerGoalId: 'hen' }),
    ...folderOf('hen', [ann.uid], { ownerGoalId: 'egg' }),
    ...folderOf('copy', [ann.uid], { ownerGoalId: 'real' }),
    ...folderOf('real', [ann.uid]),
    ...folderOf('bens', [ben.uid, ann.uid], { ownerGoalId: 'real' }),
  });
  const folders: { id: string }[] = await ann.ask('getUserGoals', { userId: ann.uid });
  expect(folders.map(({ id }) => id).sort()).toEqual(['bens', 'egg', 'hen', 'real']);
});

test('a huge folder with many tasks can still be looked at', async () => {
  const tasks = Array.from({ length: 300 }, (_, n) => [`goals/huge/task/t${n}`, task({})]);
  // Spelled out beside each of the 300 tasks, this would make an answer of 570 million letters.
  const description = 'x'.repeat(1_900_000);
  await planner.write({
    ...folderOf('huge', [ann.uid], { access_level: 'PUBLIC', description }),
    ...Object.fromEntries(tasks),
  });
  const board = await planner.send('/norim-local/us-central1/WEB_getBoardForGuestMode', { data: { bd: 'huge' } });
  expect(board.result.tasks.items).toHaveLength(300);
  expect(board.result.tasks.items[0].goal.description).toBe(description);
});

test("all of a company's tasks come, and the app opens however many folders others have filled", async () => {
  const fill = async (id: string, count: number) => {
    await planner.write(folderOf(id, [ben.uid, ann.uid]));
    const large = task({ details: 'x'.repeat(1_900_000) });
    for (let n = 0; n < count; n++) await planner.write({ [`goals/${id}/task/t${n}`]: large });
  };
  const tasksIn = async (folder: string) => {
    const { tasks } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
    return tasks.filter(({ goalId }: { goalId: string }) => goalId === folder).length;
  };
  // As thousands of tasks take.
  await fill('company', 8);
  expect(await tasksIn('company')).toBe(8);
  // Ninety more tasks of 1.9 million letters, 171 million in all, and written before the folder
  // home. Nothing is demanded of these six, just that they don't crowd out the small task that is
  // written last.
  for (const id of ['a', 'b', 'c', 'd', 'e', 'f']) await fill(id, 15);
  await planner.write({ ...folderOf('home', [ben.uid, ann.uid]), 'goals/home/task/late': task({}) });
  expect(await tasksIn('home')).toBe(1);
});

test('where a team has more tasks than anybody can go through, each finds all of their own', async () => {
  await planner.write(folderOf('company', [ben.uid, ann.uid]));
  const write = (id: string, { uid }: Person) => {
    const done = { isCompleted: true, userId: uid, usersArray: [uid], details: 'x'.repeat(1_900_000) };
    return planner.write({ [`goals/company/task/${id}`]: done });
  };
  // 38 million letters of finished tasks that name Ben, ahead of the single one that names Ann. A
  // reader that stopped at some size before it looked at usersArray might never get to walk.
  for (let n = 0; n < 20; n++) await write(`t${n}`, ben);
  await write('walk', ann);
  const request = { userId: ann.uid, isTasks: 'true', getIsCompleted: 'true' };
  const done: { id: string }[] = await ann.get('getAllUserTasksOrNotesV4', request);
  expect(done.map(({ id }) => id)).toEqual(['walk']);
});

test('who is on each card of a large team finds all that was done there in a year', async () => {
  await planner.write(folderOf('company', [ben.uid, ann.uid]));
  // As six thousand cards take.
  const done = task({ isCompleted: true, details: 'x'.repeat(1_200_000) });
  // 18 million letters, and each task names Ann. Unlike in the test above nothing can be sifted
  // out by person, so the full list has to come.
  for (let n = 0; n < 15; n++) await planner.write({ [`goals/company/task/t${n}`]: done });
  const request = { userId: ann.uid, isTasks: 'true', getIsCompleted: 'true' };
  expect(await ann.get('getAllUserTasksOrNotesV4', request)).toHaveLength(15);
});

test('of thousands of habits that a guest has made in a folder few belong to a day, and all of its others', async () => {
  await planner.write(folderOf('club', [ann.uid, ben.uid]));
  const make = ({ uid }: Person, id: string, count: number) => {
    const habit = { userId: uid, goalId: 'club', title: 'Walk' };
    const work = async (change: Change) => {
      for (let n = 0; n < count; n++) change.set(`goals/club/routine/${id}${n}`, habit);
    };
    return planner.data.change(work, { uid, demandSession() {} });
  };
  // 2400 habits of Ben's and then 20 of Dora's, whose ids sort behind his. Fewer than 2000 may
  // come, so some of Ben's have to go, but none of hers: it depends on who stored them, not on
  // their place in the row.
  for (const part of 'abcdef') await make(ben, part, 400);
  await make(await planner.signUp('dora'), 'z', 20);
  const { todaysProgress } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  const ids: string[] = todaysProgress.allMyRoutines.map(({ id }: { id: string }) => id);
  expect(ids.length).toBeLessThan(2000);
  expect(ids.filter((id) => id.startsWith('z'))).toHaveLength(20);
});

test('of what a guest has filled a folder with, a part belongs to a day, and all that its owner, others and oneself have there', async () => {
  const [cy, dora] = [await planner.signUp('cy'), await planner.signUp('dora')];
  // folderOf takes the owner first, so Ann owns this folder and the other three are guests in it.
  await planner.write(folderOf('club', [ann.uid, ben.uid, cy.uid, dora.uid]));
  // For everybody, as nobody is named.
  for (const part of 'abcdef') await makeTasks(ben, part, 500, { userId: ben.uid });
  for (const part of 'op') await makeTasks(ann, part, 500, { userId: ann.uid });
  await makeTasks(dora, 's', 80, { userId: dora.uid });
  for (const part of 'xyz') await makeTasks(cy, part, 500, { userId: cy.uid, usersArray: [cy.uid] });
  const { tasks } = await cy.get('/all-user-data/', dayFields(cy.uid, 2, '04-14-2026'));
  const countOf = ({ uid }: Person) => tasks.filter(({ userId }: { userId: string }) => userId === uid).length;
  // Cy asks, and gets all 1000 of the owner, all 80 of a guest who has few and all 1500 of their
  // own. Of Ben's 3000 fewer than 2100 come, so the limit falls on what one guest puts into the
  // days of others, not on the folder as a whole.
  expect([ann, dora, cy].map(countOf)).toEqual([1000, 80, 1500]);
  expect(countOf(ben)).toBeLessThan(2100);
});

// Each row has a name, the number of tasks and of notes, and the letters that Ben hides in each of
// them. Together these are 3,000,000 and 2,600,000 letters, once in few large records and once in
// many small ones, so a limit on the size of a single record would hardly do for the second row.
test.each([
  ['much in some', 150, 10_000],
  ['some in many', 1000, 1300],
])(
  'what a guest has hidden in the work of others holds up nobody’s phone at each start: %s',
  async (_, count, letters) => {
    await planner.write(folderOf('club', [ann.uid, ben.uid]));
    const asBen = { uid: ben.uid, demandSession() {} };
    // Of a script whose letters take three bytes, in no order that could be packed.
    const unseenText = () =>
      Array.from({ length: letters }, () => String.fromCharCode(randomInt(0x4e00, 0x9fff))).join('');
    const ids = Array.from({ length: count }, (_, n) => n);
    const note = { userId: ann.uid, text: 'Minutes' };
    // In portions of 50, first written as Ann's and then changed by Ben. The order counts: merge
    // adds unseen to a record that is there and leaves the other fields, so userId and text stay
    // as they were.
    for (const some of chunkArrayIntoSmallerChunks(ids, 50)) {
      const places = some.flatMap((n) => [`goals/club/task/${n}`, `goals/club/diary/${n}`]);
      await planner.write(
        Object.fromEntries(places.map((path) => [path, path.includes('task') ? task({ text: 'Sow' }) : note])),
      );
      const hide = async (change: Change) => {
        for (const path of places) change.merge(path, { unseen: unseenText() });
      };
      await planner.data.change(hide, asBen);
    }
    const { tasks, notes } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
    // Letters drawn from some 21,000 need more than 14 bits apiece however they are packed. The
    // hidden text would thus take over 5 MB in the first row and over 4 MB in the second, far past
    // this limit.
    expect(deflateRawSync(JSON.stringify([tasks, notes])).length).toBeLessThan(1_000_000);
    // Nobody misses what they have to do, nor what they have written.
    const words = [tasks, notes].map((list) => list.map(({ text }: TaskRecord) => text));
    expect(words).toEqual(['Sow', 'Minutes'].map((text) => Array(count).fill(text)));
  },
);

test('a habit in which a guest has hidden something has its goal in the days of all members, but of those who hide it', async () => {
  const whatDayShows = { title: 'Drink', isStartHabit: true, dailyGoal: 8, unit: 'glasses', selectedTime: '09:00 AM' };
  await planner.write(folderOf('club', [ann.uid, ben.uid]));
  const hidden = (change: Change) => {
    for (let n = 0; n < 150; n++)
      change.merge(`goals/club/routine/${n}`, { unseen: randomBytes(20_000).toString('base64') });
  };
  // The last one, number 149, carries Ann's uid as the mark that she hides it; spreading false
  // adds nothing to the others. So 149 of the 150 are expected.
  const habits = Array.from({ length: 150 }, (_, n) => [
    `goals/club/routine/${n}`,
    { ...whatDayShows, goalId: 'club', userId: ann.uid, ...(n === 149 && { [ann.uid]: true }) },
  ]);
  await planner.write(Object.fromEntries(habits));
  await planner.data.change(async (change) => hidden(change), { uid: ben.uid, demandSession() {} });
  const { todaysProgress } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  expect(todaysProgress.allMyRoutines).toEqual(Array(149).fill(expect.objectContaining(whatDayShows)));
});

test('nor do guests hold anybody up who fill each other’s tasks with what a day shows', async () => {
  const [cy, folder] = [await planner.signUp('cy'), folderOf('club', [ann.uid, ben.uid])];
  await planner.write({ ...folder, [`goals/club/users/${cy.uid}`]: { status: 'ACCEPTED' } });
  const unpacked = (letters: number) =>
    Array.from({ length: letters }, () => String.fromCharCode(randomInt(0x4e00, 0x9fff))).join('');
  const change = (as: Person, fields: () => object) =>
    planner.data.change(
      async (change) => {
        // fields is called anew for each task, which matters for the random texts. One text of
        // some 12 KB, repeated 500 times, lies within the 32 KB that deflate looks back; it would
        // be packed to almost nothing, and the limit below would hold whatever the planner sends.
        for (let n = 0; n < 500; n++) change.merge(`goals/club/task/${n}`, { ...fields() });
      },
      { uid: as.uid, demandSession() {} },
    );
  await change(ben, () => task({ userId: ben.uid, text: unpacked(2900), details: unpacked(900), time: unpacked(290) }));
  // Cy touches each task after Ben has filled it. So the last to change a record isn't the one who
  // brought in its bulk, and a count that goes by the last hand alone would miss Ben's 2 million
  // letters.
  await change(cy, () => ({ position: 1 }));
  const { tasks } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  expect(deflateRawSync(JSON.stringify(tasks)).length).toBeLessThan(1_000_000);
});

test('nor does what the owner of a folder has hidden there hold up who has joined it', async () => {
  await planner.write(folderOf('club', [ben.uid, ann.uid]));
  for (let n = 0; n < 200; n++) {
    // 20,000 bytes make 26,668 letters in base64, so the 200 tasks hide 5.3 million, more than
    // twice the limit below.
    const hidden = task({ unseen: randomBytes(20_000).toString('base64') });
    await planner.data.change(async (change) => change.set(`goals/club/task/${n}`, hidden), {
      uid: ben.uid,
      demandSession() {},
    });
  }
  const { tasks } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  expect(JSON.stringify(tasks).length).toBeLessThan(2_000_000);
});

test('a folder in which a guest has hidden something stands beside few of its habits in a day', async () => {
  // Some 93,000 letters in base64. Beside each of the 30 habits that would make 2.8 million, while
  // the limit below has room for five.
  const columns = [{ id: 1, title: 'To do', unseen: randomBytes(70_000).toString('base64') }];
  await planner.write(folderOf('club', [ann.uid, ben.uid], { columns }));
  const habits = Array.from({ length: 30 }, (_, n) => [`goals/club/routine/${n}`, { userId: ann.uid, title: 'Walk' }]);
  await planner.write(Object.fromEntries(habits));
  const { todaysProgress } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  expect(todaysProgress.allMyRoutines).toHaveLength(30);
  expect(JSON.stringify(todaysProgress).length).toBeLessThan(500_000);
});

// The functions get Ben's uid when the test runs, as he has none while this table is made. Two
// rows change userId and two leave it, so neither that field nor the last change can tell whose
// day a task belongs to.
test.each<[string, (uid: string) => object]>([
  ['moved', () => ({ position: 2 })],
  ['called their own', (uid) => ({ userId: uid })],
  ['called nobody’s', () => ({ userId: null })],
  ['hidden something in', () => ({ unseen: randomBytes(4000).toString('base64') })],
])(
  'what a guest has %s belongs to the days of others as before, however much of theirs is there',
  async (_, changing) => {
    await planner.write(folderOf('club', [ann.uid, ben.uid]));
    // By the folder's link.
    await planner.write({ [`goals/club/users/${ben.uid}`]: { status: 'ACCEPTED' } });
    const asGuest = { uid: ben.uid, demandSession() {} };
    const fill = async (change: Change) => {
      // Ben's own mass: 50 tasks with 32,000 hidden letters, 50 with some 2700, and 50 plain ones
      // below. Their ids begin with 0 and 1 and sort before own0 to own19, which a reader in the
      // order of ids would reach last.
      for (let n = 0; n < 100; n++) {
        const unseen = randomBytes(n < 50 ? 24_000 : 2000).toString('base64');
        change.set(`goals/club/task/0${n}`, { isCompleted: false, userId: ben.uid, text: 'Milk', unseen });
      }
      for (let n = 0; n < 50; n++) change.set(`goals/club/task/1${n}`, { isCompleted: false, userId: ben.uid });
    };
    await planner.data.change(fill, asGuest);
    const own = Array.from({ length: 20 }, (_, n) => `own${n}`);
    await planner.write(Object.fromEntries(own.map((id) => [`goals/club/task/${id}`, task({ position: 1 })])));
    const touch = async (change: Change) => {
      for (const id of own) change.merge(`goals/club/task/${id}`, { ...changing(ben.uid) });
    };
    // Comes after the 20 tasks were written for Ann, so that Ben is the last who had a hand in
    // each of them.
    await planner.data.change(touch, asGuest);
    const { tasks } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
    expect(tasks.map(({ id }: TaskRecord) => id)).toEqual(expect.arrayContaining(own));
  },
);

test('whoever has made them, all tasks that a large team has for everybody belong to each day', async () => {
  await planner.write(folderOf('club', [ann.uid, ben.uid]));
  for (const part of 'abcd') await makeTasks(ben, part, 500, { userId: ben.uid });
  // These 3000 and Ben's 2000 make the 5000 expected. The underscore keeps the ids apart: without
  // it number 10 of m1 and number 0 of m11 would both be m110, and one would overwrite the other.
  for (let n = 0; n < 60; n++) await makeTasks({ uid: `m${n}` }, `m${n}_`, 50, { userId: `m${n}` });
  const { tasks } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  expect(tasks).toHaveLength(5000);
});

test('what all members of a folder see alike is made once for all of them, and each day that one ticked off is theirs', async () => {
  const cy = await planner.signUp('cy');
  await planner.write(folderOf('club', [ann.uid, ben.uid, cy.uid]));
  await makeTasks(ann, 'a', 300, { userId: ann.uid, usersArray: null });
  const ticked = { isRecurrent: true, usersArray: null, [`${ben.uid}_completions`]: ['04-13-2026'] };
  await planner.write({ 'goals/club/task/daily': task(ticked) });
  const tasksOf = async (person: Person) => {
    const { tasks } = await person.get('/all-user-data/', dayFields(person.uid, 2, '04-14-2026'));
    return new Map<string, TaskRecord>(tasks.map((each: TaskRecord) => [each.id, each]));
  };
  // Has to come before the spy, so that whatever can be shared is made by then. Ben and Cy get 301
  // tasks each afterwards, and fewer than 100 calls of JSON.stringify for both show that theirs
  // aren't written out one by one.
  await tasksOf(ann);
  const made = vi.spyOn(JSON, 'stringify');
  const [bens, cys] = [await tasksOf(ben), await tasksOf(cy)];
  expect(made.mock.calls.length).toBeLessThan(100);
  made.mockRestore();
  expect([bens.size, cys.size]).toEqual([301, 301]);
  const done = `${ben.uid}_completions`;
  // Where sharing ends: the days on which Ben has ticked off daily are in his answer and not in
  // Cy's.
  expect([bens.get('daily'), cys.get('daily')].map((daily) => daily && done in daily)).toEqual([true, false]);
  // A stored change has to replace what was shared, or Ben would go on seeing the former a7.
  await planner.write({ 'goals/club/task/a7': task({ text: 'Changed', usersArray: null }) });
  expect((await tasksOf(ben)).get('a7')).toMatchObject({ text: 'Changed' });
});

test('tasks that somebody has ticked off are made once for all others, in their day as well as in the folder', async () => {
  const [cy, dora] = [await planner.signUp('cy'), await planner.signUp('dora')];
  await planner.write(folderOf('club', [ann.uid, ben.uid, cy.uid, dora.uid]));
  const [anns, doras] = [ann, dora].map(({ uid }) => `${uid}_completions`) as [string, string];
  await makeTasks(ann, 'a', 300, { userId: ann.uid, usersArray: null, [anns]: ['04-13-2026'] });
  // Replaces a7 by one in which Dora has a list too, though an empty one. Hence the counts below:
  // 0 for Ben and Cy, who have no list anywhere, 1 for Dora and 300 for Ann.
  await planner.write({ 'goals/club/task/a7': task({ usersArray: null, [anns]: ['04-13-2026'], [doras]: [] }) });
  const folder = '/v1/projects/norim-local/databases/(default)/documents/goals/club:runQuery';
  const ticksSeenBy = async (person: Person) => {
    const day = await person.get('/all-user-data/', dayFields(person.uid, 2, '04-14-2026'));
    const found = await person.ask(folder, { structuredQuery: { from: [{ collectionId: 'task' }] } });
    expect([day.tasks.length, found.length]).toEqual([300, 300]);
    // Counts the keys that end in _completions, as a text split at n places gives n + 1 pieces.
    return [day.tasks, found].map((seen) => JSON.stringify(seen).split('_completions"').length - 1);
  };
  expect(await ticksSeenBy(ben)).toEqual([0, 0]);
  const made = vi.spyOn(JSON, 'stringify');
  expect(await ticksSeenBy(cy)).toEqual([0, 0]);
  // A result of more than 2700 letters holds at least one whole task, since the details alone have
  // 2700. Written out one by one for the day and for the folder, Cy's would be about 600.
  expect(made.mock.results.filter(({ value }) => value?.length > 2700).length).toBeLessThan(100);
  made.mockRestore();
  expect(await ticksSeenBy(dora)).toEqual([1, 1]);
  expect(await ticksSeenBy(ann)).toEqual([300, 300]);
});

test('whose days begin one after the other wait once for the long notes that others have filled a folder with', async () => {
  const cy = await planner.signUp('cy');
  await planner.write(folderOf('club', [ann.uid, ben.uid, cy.uid]));
  const note = (userId: string) => ({ userId, text: 'Minutes', innerHTML: 'word '.repeat(15_000) });
  const anns = Array.from({ length: 40 }, (_, n) => [`goals/club/diary/a${n}`, note(ann.uid)]);
  await planner.write({ ...Object.fromEntries(anns), 'goals/club/diary/c': note(cy.uid) });
  const notesOf = async ({ get, uid }: Person) =>
    (await get('/all-user-data/', dayFields(uid, 2, '04-14-2026'))).notes.map(({ id }: TaskRecord) => id);
  // Ben has written no note and gets none. His call is there so that the planner has gone through
  // the 41 long notes once before Cy asks.
  expect(await notesOf(ben)).toEqual([]);
  // What was made of long texts goes.
  await inMemory();
  const read = vi.spyOn(JSON, 'parse');
  expect(await notesOf(cy)).toEqual(['c']);
  // A note has over 75,000 letters, so this counts how often one is parsed whole. Cy's own may be
  // among them, but Ann's 40 may not all be read again.
  expect(read.mock.calls.filter(([text]) => text.length > 70_000).length).toBeLessThan(10);
  read.mockRestore();
});

test('a folder that a guest has given hundreds of columns fills no day by its habits, and others still stand beside theirs', async () => {
  // 210,000 letters of titles. Beside each of the 100 habits in club they would make 21 million,
  // ten times the limit below.
  const columns = Array.from({ length: 300 }, (_, id) => ({ id, title: 'x'.repeat(700) }));
  await planner.write({
    ...folderOf('club', [ann.uid, ben.uid], { columns }),
    ...folderOf('home', [ann.uid, ben.uid]),
  });
  for (const folder of ['club', 'home'])
    await planner.write(
      Object.fromEntries(Array.from({ length: 100 }, (_, n) => [`goals/${folder}/routine/${folder}${n}`, habit({})])),
    );
  const { todaysProgress } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  expect(JSON.stringify(todaysProgress).length).toBeLessThan(2_000_000);
  const ofHome = todaysProgress.allMyRoutines.filter(({ goalId }: { goalId: string }) => goalId === 'home');
  expect(ofHome.filter(({ goal }: { goal: unknown }) => goal)).toHaveLength(100);
});

test('whatever one member has filled a folder with, all see there what others have to do', async () => {
  for (const id of ['team', ...'abcdefghi']) await planner.write(folderOf(id, [ann.uid, ben.uid]));
  // The helper puts Ann's uid into userId and usersArray, though somebody else stores the task.
  // Who has filled the folder can be told by the uid of the change alone.
  const write = ({ uid }: Person, id: string, letters: number) => {
    const work = async (change: Change) => change.set(`goals/team/task/${id}`, task({ more: 'x'.repeat(letters) }));
    return planner.data.change(work, { uid, demandSession() {} });
  };
  // As much as he may, and as is told of all tasks there.
  for (const [id, count, letters] of [
    ['a', 33, 900_000],
    ['b', 300, 5000],
    ['c', 80, 1],
  ] as const)
    for (let n = 0; n < count; n++) await write(ben, id + n, letters);
  // Comes last, behind 413 tasks with some 31 million letters of Ben's, and from somebody who
  // isn't in the folder's list of members.
  await write(await planner.signUp('cy'), 'due', 0);
  const { tasks } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  expect(tasks.map(({ id }: { id: string }) => id)).toContain('due');
});

// In the first row Ann's notes lie in a folder of Ben's, in the second in one where she is alone.
// They have 19.8 and 27 million letters, beside 47.5 million that Ben's folder open holds.
test.each([
  ['home', 22],
  ['private', 30],
])('whatever others have filled folders with, one finds all of one’s own: %s', async (home, count) => {
  for (const id of ['open', 'home', ...'abcdefgh']) await planner.write(folderOf(id, [ben.uid, ann.uid]));
  await planner.write(folderOf('private', [ann.uid]));
  for (let n = 0; n < 25; n++)
    await planner.write({ [`goals/open/task/t${n}`]: task({ details: 'x'.repeat(1_900_000) }) });
  // As eight thousand notes take.
  const note = { userId: ann.uid, text: 'x'.repeat(900_000) };
  for (let n = 0; n < count; n++) {
    const write = async (change: Change) => change.set(`goals/${home}/diary/${n}`, note);
    await planner.data.change(write, { uid: ann.uid, demandSession() {} });
  }
  const { notes } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  expect(notes).toHaveLength(count);
});

test('nobody has anything to do in a board that its owner has closed, but can read it', async () => {
  const due = { hasDueDate: true, dueDate: '04-14-2026', usersArray: [ben.uid] };
  // Both are closed alike and differ in typeCode. With 3 the mark takes tasks and habits out of
  // Ben's day, with 1 it doesn't. The folders themselves and the notes stay in both cases.
  await planner.write({
    ...folderOf('shut', [ann.uid, ben.uid], { typeCode: 3, isMarkedCompletedByOwner: true }),
    ...folderOf('goal', [ann.uid, ben.uid], { typeCode: 1, isMarkedCompletedByOwner: true }),
  });
  const content = ['shut', 'goal'].flatMap((id) => [
    [`goals/${id}/task/of-${id}`, task(due)],
    [`goals/${id}/routine/of-${id}`, habit({})],
    [`goals/${id}/diary/of-${id}`, { text: 'a', userId: ben.uid }],
  ]);
  await planner.write({ ...Object.fromEntries(content), [`users/${ben.uid}`]: { name: 'Ben' } });
  const { todaysProgress, tasks, notes } = await ben.get('/all-user-data/', dayFields(ben.uid, 2, '04-14-2026'));
  const lists = [todaysProgress.allMyGoals, todaysProgress.allMyRoutines, tasks, notes];
  expect(lists.map((list) => list.map(({ id }: { id: string }) => id).sort())).toEqual([
    ['goal', 'shut'],
    ['of-goal'],
    ['of-goal'],
    ['of-goal', 'of-shut'],
  ]);
});

test('all data of a person comes at once, with the progress that the app itself would count', async () => {
  await planDay();
  const reply = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));

  const ids = (items: { id: string }[]) => items.map(({ id }) => id).sort();
  const { allMyGoals, allMyRoutines, ...progress } = reply.todaysProgress;
  // gone is missing as its record is deleted. Below, sundays is listed although it isn't due: the
  // list has what Ann follows, while totalRoutines counts what the day asks for. Of the tasks,
  // bens names Ben alone and done is finished, whereas daily recurs and stays.
  expect(ids(allMyGoals)).toEqual(['home']);
  expect(ids(allMyRoutines)).toEqual(['sundays', 'walk']);
  expect(allMyRoutines[0]).toMatchObject({ goalId: 'home', goal: { id: 'home' } });
  expect([ids(reply.tasks), ids(reply.notes)]).toEqual([['daily', 'late'], ['mine']]);
  expect(reply.currentUser).toMatchObject({ id: ann.uid, fcmToken: 'secret' });
  // The habit counts as 1, since 5 check-ins for a goal of 2 are no more than done. Of two tasks
  // one is ticked off, which is 0.5. The mean of both is 0.75; counting all three things alike
  // would give 0.67.
  expect(progress).toMatchObject({ progress: 0.75, totalRoutines: 1, totalRoutinesCompleted: 1 });

  // Counts the same day by the rules of the app, from what the answer contains, so a change to one
  // side alone fails here. The finished task isn't in reply.tasks, which is why the number ticked
  // off is given by hand.
  const tasksDue = getValidTasksForSelectedDate(reply.tasks, ['home'], '04-14-2026', ann.uid, '04-14-2026');
  const work = { routines: allMyRoutines, tasksDue, tasksTickedOff: 1, checkinsOf: () => 5 };
  expect(progressOfDay(work, '04-14-2026').progress).toBe(progress.progress);

  const widget = await ann.get('getWidgetDataV15', dayFields(ann.uid, 2, '04-14-2026'));
  expect(widget).toMatchObject({ progress: 0.75, allMyRoutines: [{ id: 'walk' }] });
});

test('a phone hears of what it can ring for, and no page shows: once of a challenge that everybody sees', async () => {
  const alarms = `users/${ann.uid}/alarms`;
  const rent = { hasReminder: true, isRecurrent: true, reminderText: 'Rent', Interval: 'HOUR', reminderTime: 1 };
  // Each spoils one thing in rent: a text that is a number, a time that is an object, an interval
  // of 0, an hour of 99, and triggers that repeat by seconds, at hour 24, without a minute or
  // without any time. An hour given as the string 08, as in rent itself, is accepted.
  const odd = [
    { reminderText: 5 },
    { reminderTime: {} },
    { displayText: 'Every 0 hour(s)' },
    { Interval: 'DAY', displayText: 'Every day at 99:5' },
    ...[{ seconds: 60 }, { hour: 24, minute: 0 }, { hour: 8 }, {}].map((at) => ({ trigger: { repeats: true, ...at } })),
  ];
  // Under spring, a differs from this by recurring and b by its trigger, and neither comes; c and
  // d are alike, so one of them rings. e belongs to a challenge that isn't published and f to none
  // that exists, and both are left out.
  const start = { hasReminder: true, isOfChallenge: true, isRecurrent: false, reminderTime: 1 };
  await planner.write({
    'challenges/spring': { title: 'Spring', isPublished: true },
    'challenges/own': { title: 'Own', createdBy: ann.uid },
    [`${alarms}/mine/reminders/rent`]: { ...rent, trigger: { repeats: true, hour: '08', minute: 0, weekday: 2 } },
    [`${alarms}/mine/reminders/early`]: { ...rent, displayText: 'Every 3 hour(s)' },
    // One that a phone refuses would keep it from ringing for any other.
    ...Object.fromEntries(odd.map((fields, n) => [`${alarms}/mine/reminders/odd${n}`, { ...rent, ...fields }])),
    [`${alarms}/spring/reminders/a`]: { ...start, isRecurrent: true },
    [`${alarms}/spring/reminders/b`]: { ...start, trigger: { repeats: true, seconds: 60 } },
    [`${alarms}/spring/reminders/c`]: start,
    [`${alarms}/spring/reminders/d`]: start,
    [`${alarms}/own/reminders/e`]: start,
    [`${alarms}/none/reminders/f`]: start,
    ...Object.fromEntries(['mine', 'spring', 'own', 'none'].map((goalId) => [`${alarms}/${goalId}`, { goalId }])),
  });
  const { reminders } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  expect(reminders.map(({ id }: { id: string }) => id).sort()).toEqual(['c', 'early', 'rent']);
});

test('the app begins for whoever gets their address back, however much a stranger has left there', async () => {
  await planner.write({ ...folderOf('mine', [ann.uid]), [`users/${ann.uid}`]: { name: 'Ann' } });
  const begin = () => ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  /** More than one answer holds. */
  const fill = async (place: string, fields: object) => {
    for (let n = 0; n < 26; n++)
      await planner.write({ [`${place}/huge${n}`]: { ...fields, filler: 'x'.repeat(2_000_000) } });
  };
  await fill('goals/mine/task', task({}));
  await fill('goals/mine/diary', { userId: ann.uid, hasDueDate: true });
  const alarms = `users/${ann.uid}/alarms/mine`;
  await fill(`${alarms}/reminders`, {});
  // These three are no JSON and have 27 million letters together, so the day has to do without
  // them and not fail.
  for (const part of ['a', 'b', 'c'])
    await planner.data.change(async (change) =>
      change.setTree(`completed_tasks/${ann.uid}/completed_tasks/04-14-2026/${part}`, 'x'.repeat(9_000_000)),
    );
  await planner.write({
    ...folderOf('new', [ann.uid]),
    'goals/new/routine/walk': habit({}),
    'goals/new/task/own': task({}),
    'goals/mine/diary/own': { userId: ann.uid, text: 'Hi' },
    [alarms]: { goalId: 'mine' },
    [`${alarms}/reminders/own`]: { hours: 9 },
  });
  const { todaysProgress, ...reply } = await begin();
  expect(todaysProgress).toMatchObject({
    allMyGoals: [{ id: 'mine' }, { id: 'new' }],
    allMyRoutines: [{ id: 'walk' }],
  });
  expect(reply.currentUser).toMatchObject({ id: ann.uid });
  // The lists may lose huge records, but not the small one that was written after them in the same
  // place.
  for (const list of [reply.tasks, reply.notes, reply.reminders])
    expect(list.map(({ id }: { id: string }) => id)).toContain('own');

  // Now the person's own list of folders is filled too, with 26 entries that lead to mine. It
  // still comes once, though behind new.
  await fill(`users/${ann.uid}/timeline`, { goalId: 'mine', type: 'PRIVATE', isCompleted: false });
  const folders = [{ id: 'new' }, { id: 'mine' }];
  expect(await begin()).toMatchObject({ currentUser: { id: ann.uid }, todaysProgress: { allMyGoals: folders } });
  await fill('goals', { userId: ann.uid });
  for (let n = 0; n < 26; n++)
    await planner.write({
      [`users/${ann.uid}/timeline/${n}`]: { goalId: `huge${n}`, type: 'PRIVATE', isCompleted: false },
    });
  // By now 26 entries lead to huge folders that bear Ann's uid. toMatchObject compares the length
  // of arrays as well, so the folder written last has to be the single one in the answer.
  await planner.write(folderOf('hers', [ann.uid]));
  expect((await begin()).todaysProgress.allMyGoals).toMatchObject([{ id: 'hers' }]);
});

test('nobody who has stored something odd among what they ticked off loses sight of their day', async () => {
  await planDay();
  // Turning this into a string throws a TypeError, as its toString is no function and valueOf
  // gives back an object. It is stored once as a whole entry and once as the goalId in one, and
  // then the day, the widget and the history each have to read past it.
  const odd = { toString: 1 };
  const place = `completed_tasks/${ann.uid}/completed_tasks/04-14-2026`;
  await planner.data.change(async (change) => {
    change.setTree(`${place}/record`, odd);
    change.setTree(`${place}/text`, JSON.stringify({ goalId: odd }));
  });
  const day = dayFields(ann.uid, 2, '04-14-2026');
  expect((await ann.get('/all-user-data/', day)).currentUser.id).toBe(ann.uid);
  expect((await ann.get('getWidgetDataV15', day)).allMyRoutines).toHaveLength(1);
  const range = { start: new Date(now), end: new Date(now), goalIds: ['home'] };
  expect(await ann.ask('getRoutinesCheckinHistoryForDatesV5', { ...day, ...range })).toHaveLength(1);
});

test.each([
  ['Europe/Berlin', 2],
  // There it was still Sunday, of the week before, when the habit was made.
  ['America/New_York', -4],
])('a habit of each second Monday is due on the same ones in %s', async (timezone, hours) => {
  // 23:00 UTC on 1 February is midnight on Monday the 2nd in Berlin, but Sunday evening in New
  // York. dateCreatedFormatted keeps the day that was meant. From there to 13 April it is 70 days,
  // or 10 weeks, an even number, so the habit is due. Counted from the week of that Sunday it
  // would be 11, and it wouldn't be.
  await planner.write({
    ...folderOf('home', [ann.uid]),
    [`users/${ann.uid}`]: { timezone },
    'goals/home/routine/mondays': habit({
      chosenDays: ['MONDAY'],
      recurrenceInterval: 'WEEKLY',
      interval: 2,
      dateCreated: Date.parse('2026-02-01T23:00:00Z'),
      dateCreatedFormatted: '02-02-2026',
    }),
  });
  const monday = Date.parse('2026-04-13T16:00:00Z');
  const reply = await ann.get('getWidgetDataV15', dayFields(ann.uid, hours, '04-13-2026', monday));
  expect(reply.totalRoutines).toBe(1);
});

test('the history counts overdue tasks today only, and can be narrowed', async () => {
  await planDay();
  const range = { start: new Date(now - 24 * HOUR), end: new Date(now + 24 * HOUR) };
  const ask = (more: object, who = ann) =>
    who.ask('getRoutinesCheckinHistoryForDatesV5', { ...dayFields(ann.uid, 2, '04-14-2026'), ...range, ...more });

  // One day to each side of now gives three days. late was due on 1 April and counts on the 14th
  // alone, where it makes the total of 2 together with the task ticked off that day.
  expect(await ask({})).toMatchObject([
    { date: '04-13-2026', routineAndTasksProgress: 0, totalRoutines: 1, totalTasks: 0, isPartial: false },
    { date: '04-14-2026', routineAndTasksProgress: 0.75, totalRoutines: 1, totalTasks: 2, isPartial: true },
    { date: '04-15-2026', routineAndTasksProgress: 0, totalRoutines: 1, totalTasks: 0 },
  ]);
  const walkOnly = { routines: [{ id: 'walk', goalId: 'home' }] };
  expect((await ask(walkOnly))[1]).toMatchObject({ isComplete: true, totalTasks: 0 });
  expect((await ask(walkOnly, ben))[1]).toMatchObject({ isComplete: true });
  // Once, however many folders lead to it: each time it would be held anew.
  await planner.write(folderOf('copy', [ann.uid], { ownerGoalId: 'home' }));
  const twice = { routines: [...walkOnly.routines, { id: 'walk', goalId: 'copy' }] };
  expect((await ask(twice))[1]).toMatchObject({ totalRoutines: 1 });
  await expect(ask({ goalIds: ['secret'] }, ben)).rejects.toThrow('403');
  // Nor by a folder that both share, and whose owner calls it a copy of that one.
  await planner.write({
    ...folderOf('secret', [ann.uid]),
    'goals/secret/routine/pills': habit({ title: 'Pills' }),
    ...folderOf('trap', [ben.uid, ann.uid], { ownerGoalId: 'secret' }),
  });
  const pills = { routines: [{ id: 'pills', goalId: 'trap' }] };
  // The question isn't refused, as Ben is in trap, but it finds no habit: that trap is a copy of
  // secret is his own word, and he is no member there.
  expect((await ask(pills, ben))[1]).toMatchObject({ totalRoutines: 0 });
  await expect(ask({ end: new Date(now + 9999 * 24 * HOUR) })).rejects.toThrow('400');
});

test('the chart of a shared habit waits for nothing else that its members have', async () => {
  await planDay();
  const habits = Array.from({ length: 4000 }, (_, n) => [`goals/full/routine/h${n}`, habit({ title: `Habit ${n}` })]);
  await planner.write({ ...folderOf('full', [ann.uid]), ...Object.fromEntries(habits) });
  // Parsing 200,000 entries and going through 4000 habits is the work that a question about one
  // habit must not cause. Both are Ann's, and neither has to do with the folder that Ben shares.
  const done = JSON.stringify({ goalId: 'full', subTasks: Array.from({ length: 200_000 }, (_, id) => ({ id })) });
  await planner.data.change(async (change) =>
    change.setTree(`completed_tasks/${ann.uid}/completed_tasks/04-13-2026/long`, done),
  );
  const workOf = async (more: object) => {
    // Takes the time of the whole process, the test's own share included. The two questions are
    // compared with each other and not with a fixed time, which would depend on the machine.
    const before = process.cpuUsage();
    const range = { start: new Date(now - 6 * 24 * HOUR), end: new Date(now) };
    const asked = { ...dayFields(ann.uid, 2, '04-14-2026'), ...range, ...more };
    expect(await ben.ask('getRoutinesCheckinHistoryForDatesV5', asked)).toHaveLength(7);
    return process.cpuUsage(before).user;
  };
  const wholeDays = await workOf({});
  expect(await workOf({ routines: [{ id: 'walk', goalId: 'home' }] })).toBeLessThan(wholeDays / 30);
});

test('others learn no more than they may', async () => {
  const cat = await planner.signUp('cat');
  await planner.write({
    ...folderOf('shared', [ann.uid, ben.uid]),
    ...folderOf('open', [ann.uid], { access_level: 'PUBLIC' }),
    'goals/shared/task/t': task({
      text: 'Doctor',
      details: 'x',
      usersArray: [ann.uid, 'friend'],
      hasDueDate: true,
      dueDate: '04-14-2026',
      time: '09:00 am',
    }),
    'goals/shared/task/undated': task({ text: 'Shoes' }),
  });
  const folders = (who: Person) => who.ask('getUserGoals', { userId: ann.uid });
  const tasks = (who: Person) => who.get('getAllUserTasksOrNotesV4', { userId: ann.uid, isTasks: 'true' });

  expect(await folders(cat)).toMatchObject([{ id: 'open', title: 'open', timelineData: null }]);
  expect(await folders(ben)).toEqual(expect.arrayContaining([{ id: 'shared', details: { id: 'shared' } }]));
  // Of the two tasks in shared Ben gets one, as undated has no time at which Ann could be busy.
  const [busy, ...more] = await tasks(ben);
  expect(more).toEqual([]);
  expect(busy).toMatchObject({ text: 'Busy', dueDate: '04-14-2026', time: '09:00 am' });
  expect(busy).not.toHaveProperty('details');
  expect(JSON.stringify(busy)).not.toContain('friend');
  // What is shared by link opens to whoever knows its name.
  await planner.write({
    ...folderOf('lent', [ann.uid], { isSharedByLink: true }),
    'goals/lent/task/later': task({ hasDueDate: true, dueDate: '04-15-2026' }),
  });
  const told = [await folders(ben), await tasks(ben)];
  // Nor does anybody find out who is in one whose id they know.
  for (const name of ['lent', 'later', digestOf('lent')]) expect(JSON.stringify(told)).not.toContain(name);
  // A task tells its folder by goalId, a folder itself by id. Whatever the answers give in place
  // of the name lent has to be the same in both, or a task couldn't be matched with its folder.
  const names = told.map((list) => list.map((each: { id: string; goalId?: string }) => each.goalId ?? each.id));
  expect(names[0]).toEqual(expect.arrayContaining(names[1]));
  await expect(tasks(cat)).rejects.toThrow('403');
  await expect(ben.get('getAllUserTasksOrNotesV4', { userId: ann.uid })).rejects.toThrow('403');
  expect(await tasks(ann)).toHaveLength(3);
  await expect(ben.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'))).rejects.toThrow('403');
});

test('a profile opens also where its person has filled fifty folders', async () => {
  const open = (id: string, more = {}) => folderOf(id, [ann.uid], { access_level: 'PUBLIC', ...more });
  const labelsArray = [{ text: 'x'.repeat(100_000) }];
  // Fifty times 100,000 letters are already more than is allowed below, so something has to be
  // left out, and it may not be the two small folders that are written last.
  for (let n = 0; n < 50; n++) await planner.write(open(`huge${n}`, { labelsArray }));
  await planner.write({ ...open('a small one'), ...open('the last one') });
  const told: { id: string }[] = await ben.ask('getUserGoals', { userId: ann.uid });
  expect(told.map(({ id }) => id)).toEqual(expect.arrayContaining(['a small one', 'the last one']));
  expect(JSON.stringify(told).length).toBeLessThan(5_000_000);
});

test("a task that names nobody is everybody's, open or done", async () => {
  const done = { isCompleted: true };
  const ofEarlierApp = { userId: ann.uid, isCompleted: false };
  await planner.write({
    ...folderOf('shared', [ann.uid, ben.uid]),
    'goals/shared/task/old': { ...ofEarlierApp, text: 'Old' },
    'goals/shared/task/oldDone': { ...ofEarlierApp, text: 'Old and done', ...done },
    'goals/shared/task/anns': task({ text: 'Hers', usersArray: [ann.uid], ...done }),
    'goals/shared/task/slip': task({ text: 'Ticked by Ben', usersArray: [ann.uid], updateByUserId: ben.uid, ...done }),
  });
  const list = async (who: Person, more = {}) => {
    const asked = { userId: who.uid, isTasks: 'true', ...more };
    return (await who.get('getAllUserTasksOrNotesV4', asked)).map(({ text }: { text: string }) => text).sort();
  };
  expect(await list(ben)).toEqual(['Old']);
  // Ticked by Ben names Ann alone, but has his uid in updateByUserId: whoever finished a task
  // finds it among the done ones. Hers has no such mark and stays out of his list.
  expect(await list(ben, { getIsCompleted: 'true' })).toEqual(['Old and done', 'Ticked by Ben']);
  expect(await list(ann, { getIsCompleted: 'true' })).toEqual(['Hers', 'Old and done', 'Ticked by Ben']);
});

test('a task that comes back from the archive stands in the lists, whoever has given its id to theirs', async () => {
  const dentist = task({ text: 'Dentist', goalId: 'mine' });
  await planner.write({ ...folderOf('mine', [ann.uid]), ...folderOf('club', [ben.uid, ann.uid]) });
  await planner.write({ 'goals/mine/task/t': dentist });
  await planner.write({ 'goals/club/task/t': task({ text: 'Nothing', goalId: 'club' }) });
  await planner.write({ 'archived_tasks/t': dentist, 'goals/mine/task/t': null });
  await planner.write({ 'goals/mine/task/t': dentist, 'archived_tasks/t': null });
  const { tasks } = await ann.get('/all-user-data/', dayFields(ann.uid, 2, '04-14-2026'));
  // A single task comes, although club has one with the same id that names Ann too. It has to be
  // the one that came back, not the one that was stored under this id in the meantime.
  expect(tasks).toMatchObject([{ text: 'Dentist' }]);
});

test("one's own list of folders opens neither foreign ones nor those that one was put out of", async () => {
  // An entry in one's timeline is no membership. secret has Ann alone in it, even if a task there
  // names Ben. choir is shared by its link, but the record under removed closes it to him.
  const entry = { type: 'JOINED', isCompleted: false };
  await planner.write({
    ...folderOf('secret', [ann.uid]),
    ...folderOf('choir', [ann.uid], { isSharedByLink: true }),
    [`goals/choir/removed/${ben.uid}`]: { removedBy: ann.uid },
    'goals/secret/task/t': task({ usersArray: [ben.uid] }),
    [`users/${ben.uid}/timeline/x`]: { ...entry, goalId: 'secret' },
    [`users/${ben.uid}/timeline/y`]: { ...entry, goalId: 'choir' },
  });
  const reply = await ben.get('/all-user-data/', dayFields(ben.uid, 2, '04-14-2026'));
  expect([reply.todaysProgress.allMyGoals, reply.tasks]).toEqual([[], []]);
});

test.each([
  ['its long list', 'getAllUserTasksOrNotesV4', {}],
  ['a long one', 'getUserGoals', { description: 'x'.repeat(300_000) }],
])('who is put out of a folder while they wait for %s gets none of it', async (_, name, folder) => {
  const tasks = Array.from({ length: 300 }, (_, n) => [`goals/bens/task/t${n}`, task({ text: 'x'.repeat(1000) })]);
  await planner.write({ ...folderOf('bens', [ben.uid, ann.uid], folder), ...Object.fromEntries(tasks) });
  // As many as hold something large at a time.
  const others = Array.from({ length: 22 }, (_, n) => new HeldResult(`network ${n}`));
  await Promise.all(others.map((other) => other.add(300_000)));
  // Not awaited, as it has to wait for room while the next lines go on. Ann loses her membership
  // meanwhile, and letGo then makes room. An answer for which membership was checked before the
  // wait alone would still have the folder in it. With too short a pause the test would pass
  // without trying this.
  const found = ann.ask(name, { userId: ann.uid, isTasks: 'true' });
  await pause(200);
  await planner.write({ [`goals/bens/users/${ann.uid}`]: null });
  for (const other of others) other.letGo();
  expect(await found).toEqual([]);
});

test('guests see open folders alone', async () => {
  await planner.write({
    ...folderOf('closed', [ann.uid]),
    ...folderOf('plain', [ann.uid], { isSharedByLink: true, typeCode: 4 }),
    ...folderOf('project', [ann.uid], { access_level: 'PUBLIC', typeCode: 3 }),
    [`users/${ann.uid}`]: { name: 'Ann', profilePic: 'ann.png', timezone: 'Europe/Berlin' },
    'goals/plain/task/open': task({ usersArray: [ann.uid, ben.uid] }),
    'goals/plain/task/done': task({ isCompleted: true }),
    'goals/project/task/done': task({ isCompleted: true }),
  });
  const look = async (bd: string, since?: number) =>
    (await planner.send('/norim-local/us-central1/WEB_getBoardForGuestMode', { data: { bd, since } })).result;
  expect(await look('closed')).toBeNull();
  // The finished task of plain isn't shown to guests, while that of project, with typeCode 3, is.
  // Ben is named by the open task but isn't among the people.
  expect(await look('plain')).toMatchObject({
    goal: { id: 'plain' },
    tasks: { items: [{ id: 'open', goalId: 'plain' }] },
    people: { items: [{ id: ann.uid, name: 'Ann', profilePic: 'ann.png' }] },
  });
  const { tasks, readAt } = await look('project');
  expect(tasks.items).toHaveLength(1);
  // Who has it asks for news alone.
  expect(await look('project', readAt)).toEqual({ isAsBefore: true });
  expect(await look('closed', readAt)).toBeNull();
  // The change bears exactly the time of the last answer and still counts as news. Were that
  // moment left out of the comparison, a change in the same millisecond would never reach the
  // guest.
  await planner.write({
    'goals/project/changes/ann_1': { at: readAt, paths: ['goals/project/task/done'], device: 'x' },
  });
  expect((await look('project', readAt)).tasks.items).toHaveLength(1);
});

test('streaks end on the day of the person, and free slots need no day at all', async () => {
  const checkin = (day: string) => [`goals/home/routine/walk/users/${ann.uid}/checkins/${day}`, { total: 2 }];
  await planner.write({
    ...folderOf('home', [ann.uid]),
    [`users/${ann.uid}`]: { timezone: 'Europe/Berlin' },
    'goals/home/routine/walk': habit({}),
    ...Object.fromEntries(['04-11-2026', '04-12-2026', '04-13-2026'].map(checkin)),
  });
  const question = {
    userId: ann.uid,
    goalId: 'home',
    routineId: 'walk',
    dateUserStartedRoutine: new Date(now - 99 * HOUR),
  };
  // In Berlin the 14th has begun, still without a check-in. The days from the 11th to the 13th
  // count as a current streak of 3 all the same, each with a total that just reaches the daily
  // goal of 2.
  expect(await ann.ask('calculateSteaksV3', question)).toEqual({ currentStreak: 3, longestStreak: 3 });
  expect(await ann.ask('calculateSteaksV3', { ...question, routineId: 'NONE' })).toBeNull();
  expect(await ann.ask('getIntelligentSlots', { data: [], requiredDuration: 20 })).toHaveLength(17);
});

test('linked people learn when somebody is busy, and nothing else', async () => {
  const event = { title: 'Therapy', duration: 50, startDate: '2026-03-23', eventTime: '09:00 am', isRecurrent: true };
  await planner.write({
    ...folderOf('shared', [ann.uid, ben.uid]),
    [`users/${ann.uid}`]: { timezone: 'Europe/Berlin' },
    [`users/${ann.uid}/agenda/weekly`]: { ...event, frequency: 'weekly', phoneEventId: 'p' },
  });
  const mirrored = { title: 'Dinner', durationInMinutes: 60, eventDateTimeStamp: Date.parse('2026-04-20T17:00Z') };
  // Of the two that are marked as all day the longer one, holiday, comes back as busy, and this
  // one doesn't.
  const allDay = { ...mirrored, isAllDay: true, eventDateTimeStamp: Date.parse('2026-04-21T00:00Z') };
  const holiday = { ...allDay, durationInMinutes: 3 * 24 * 60, eventDateTimeStamp: Date.parse('2026-04-27T22:00Z') };
  // Added to a date, so many minutes leave the range that Date can hold, and toISOString throws on
  // the result. The event has to come with its start nonetheless.
  const endless = { ...mirrored, durationInMinutes: 1e300, eventDateTimeStamp: Date.parse('2026-04-29T17:00Z') };
  await planner.data.change(async (change) =>
    change.setTree(`calendars/${ann.uid}/calendar/2026/4`, JSON.stringify([mirrored, allDay, holiday, endless])),
  );
  const range = { userId: ann.uid, minTime: '2026-03-22T00:00:00Z', maxTime: '2026-04-30T00:00:00Z' };
  const busy = await ben.ask('getGCalendarEventsV3', range);
  expect(busy.map((each: { start: { dateTime: string } }) => each.start.dateTime)).toEqual([
    // Nine o'clock stays nine o'clock when the clocks change between the two.
    '2026-03-23T08:00:00.000Z',
    '2026-03-30T07:00:00.000Z',
    '2026-04-20T17:00:00.000Z',
    '2026-04-27T22:00:00.000Z',
    '2026-04-29T17:00:00.000Z',
  ]);
  expect(JSON.stringify(busy)).not.toMatch(/Therapy|Dinner/);
  // Clocks say the same of the year 271822 before our era as of the one in it.
  expect(await ben.ask('getGCalendarEventsV3', { ...range, minTime: 0, maxTime: -8.64e15 })).toEqual([]);
  await expect((await planner.signUp('cat')).ask('getGCalendarEventsV3', range)).rejects.toThrow('403');
});

/**
 * Takes the part of Google: it gets the arguments of each fetch to an https address.
 */
type Answer = (address: string, how?: RequestInit) => Promise<Response>;

/** Everybody has let the app read their Google Calendar. */
async function startWithGoogle(names: string[], answer: Answer) {
  const linked = await startPlanner(now, { NORIM_GOOGLE_ID: 'norim', NORIM_GOOGLE_SECRET: 'secret' });
  // Has to be kept before fetch is replaced, as whatever isn't https still goes through it. The
  // address must be a string, since startsWith is called on it.
  const reach = fetch;
  vi.stubGlobal('fetch', (address: string, how?: RequestInit) =>
    (address.startsWith('https:') ? answer : reach)(address, how),
  );
  onTestFinished(async () => {
    vi.unstubAllGlobals();
    await linked.close();
  });
  const people = await Promise.all(names.map(linked.signUp));
  const uids = people.map(({ uid }) => uid);
  await linked.write(folderOf('firm', uids));
  for (const uid of uids)
    await linked.write({
      [`users/${uid}`]: { name: 'Eva' },
      [`users/${uid}/private/integrations`]: { gObject: { refresh_token: 'granted' } },
    });
  const range = { minTime: new Date(now).toISOString(), maxTime: new Date(now + 24 * HOUR).toISOString() };
  const begin = ({ uid, get }: Person) => get('/all-user-data/', { ...dayFields(uid, 2, '04-14-2026'), ...range });
  return { linked, people, begin };
}

/**
 * Here the promise settles when the caller gives up by the signal, and then it fails, as a real
 * fetch does on abort. Without a signal it would stay open for good. The spy is handed back so
 * that a test can see when Google was asked.
 */
async function startWithSilentGoogle(names: string[]) {
  const silent = vi.fn<Answer>(
    (_, { signal } = {}) =>
      new Promise((_, fail) => signal?.addEventListener('abort', () => fail(new Error('Nobody waits any more')))),
  );
  return { silent, ...(await startWithGoogle(names, silent)) };
}

test('of a calendar with thousands of long events Google sends only what is asked for', async () => {
  const times = { start: { dateTime: '2026-04-14T17:00:00.000Z' }, end: { dateTime: '2026-04-14T18:00:00.000Z' } };
  const event: Record<string, unknown> = {
    id: 'e',
    description: 'x'.repeat(8000),
    notes: 'x'.repeat(32_000),
    ...times,
  };
  const sent: number[] = [];
  const { people } = await startWithGoogle(['eva', 'finn'], async (address) => {
    const { searchParams } = new URL(address);
    // Answers in part, as Google does: with items(id,start) an event has these two fields, and
    // without the parameter all its 40,000 letters.
    const [, fields] = /^items\((.*)\)$/.exec(searchParams.get('fields') ?? '') ?? [];
    const names = fields?.split(',') ?? Object.keys(event);
    const some = Object.fromEntries(names.map((name) => [name, event[name]]));
    // A request without maxResults gets no events, as Number(null) is 0. The same reply serves for
    // a token and for a list, since it has both access_token and items.
    const items = Array(Number(searchParams.get('maxResults'))).fill(some);
    const reply = JSON.stringify({ access_token: 'a', items });
    sent.push(reply.length);
    return new Response(reply);
  });
  const [eva, finn] = people as [Person, Person];
  const range = { minTime: '2026-04-14T00:00:00Z', maxTime: '2026-04-15T00:00:00Z' };
  expect((await eva.ask('getGCalendarEventsV3', range))[0]).toEqual({
    id: 'e',
    description: event.description,
    ...times,
  });
  expect(await finn.ask('getGCalendarEventsV3', { ...range, userId: eva.uid })).toMatchObject([times]);
  // It is 100 MB altogether.
  expect(Math.max(...sent)).toBeLessThan(3_000_000);
  // Finn's question was the last. He learns the times alone, and the size shows that the
  // descriptions of 8000 letters weren't even fetched for him.
  expect(sent.at(-1)).toBeLessThan(300_000);
});

test('no colleague asks so often when somebody is busy that Google answers nothing about them any more', async () => {
  let answered = 0;
  const { people } = await startWithGoogle(['eva', 'finn'], async () => {
    answered += 1;
    return Response.json({ access_token: 'a', items: [] });
  });
  const [eva, finn] = people as [Person, Person];
  const range = { minTime: '2026-04-14T00:00:00Z', maxTime: '2026-04-15T00:00:00Z' };
  const ask = (who: Person) => who.ask('getGCalendarEventsV3', { ...range, userId: eva.uid });
  // allSettled, since those that are refused reject. Requests for a token are counted along with
  // the others.
  await Promise.allSettled(Array.from({ length: 700 }, () => ask(finn)));
  // It takes six hundred a minute.
  expect(answered).toBeLessThanOrEqual(600);
  expect(await ask(eva)).toEqual([]);
});

test('the app begins also while Google never answers, and nobody waits for a colleague’s', async () => {
  const { linked, silent, people, begin } = await startWithSilentGoogle(['eva', 'finn', 'gil']);
  // Of such long lists one network has few in memory at a time.
  for (let n = 0; n < 6; n++) await linked.write({ [`goals/firm/task/t${n}`]: task({ text: 'x'.repeat(900_000) }) });
  const asked = people.map(begin);
  // The first answer is enough: by then Google must have been asked for all three. If one kept its
  // room for a long list while it waited for Google, the others might not have got so far.
  const all = await Promise.race(asked);
  expect(silent).toHaveBeenCalledTimes(people.length);
  expect(all.todaysProgress.allMyGoals).toHaveLength(1);
  // An empty list would say that there are no events. The missing field leaves it open.
  expect(all).not.toHaveProperty('gCalendarEvents');
  // The other two are still under way and should end before the planner is closed.
  await Promise.all(asked);
});

test('an early phone, which sends all of a task, takes back no later change of what it got after it had waited for Google', async () => {
  const { linked, silent, people, begin } = await startWithSilentGoogle(['eva']);
  const [eva] = people as [Person];
  const plan = (dueDate: string) =>
    linked.write({ 'goals/firm/task/boat': task({ text: 'Boat', dueDate, usersArray: [eva.uid] }) });
  await plan('04-14-2026');
  const asked = begin(eva);
  // Lets the next change fall into the wait for Google. The answer must then say 15 April, which
  // it can't if the tasks were read before that wait.
  await expect.poll(() => silent.mock.calls.length).toBe(1);
  await plan('04-15-2026');
  const [boat] = (await asked).tasks;
  await plan('04-16-2026');
  // The phone sends back the whole task with the 15th that it was given, though it has changed the
  // text alone. Measured against what it got, dueDate is unchanged, so the 16th that was stored
  // since stays, and Ship is taken over.
  const job = { type: KINDS.task.jobType, isUpdate: true, item: { ...boat, text: 'Ship', timestamp: now } };
  await eva.ask('/offline-sync/', { userId: eva.uid, storedJobs: [job] });
  expect([boat.dueDate, await linked.data.read('goals/firm/task/boat')]).toMatchObject([
    '04-15-2026',
    { text: 'Ship', dueDate: '04-16-2026' },
  ]);
});
