/*
 * Plays requests of several people against a planner that is started afresh for each test, and
 * checks who may change what others have made in a folder that is open to all. The folder "garden"
 * belongs to ann; eve and others join it by themselves, while bob mostly stands for somebody whom
 * ann has asked in. People act by requests through their own ask(), whereas planner.write puts
 * records in place as a starting point and planner.data reads back what was really stored. A
 * request that is taken may still have been stored only in part, so many tests look at both the
 * answer and the record.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { KINDS } from '@/data/records';
import { DAY, dayText } from '@/dates/rules/days';
import { alertedUsersOf } from '@/tasks/rules/reminderTimes';
import { POINT_COUNTERS } from '@/users/records';
import type { Plain } from '../access/caller';
import { toFields } from '../store/values';
import { folderOf, type Person, type Planner, startPlanner } from '../testing/planner';

/**
 * Both are set anew before each test, so nothing may read them while the file loads. Tables of
 * cases that need ann's id therefore hold functions, which are called inside the test.
 */
let planner: Planner;
let ann: Person;

/**
 * The ids run from 0 to 149. Tests take slices and single places of these, so a shorter list would
 * break their sums.
 */
const TASKS = Array.from({ length: 150 }, (_, n) => `goals/garden/task/${n}`);

// The clock starts at noon UTC on 10 March 2026, as months count from 0 here. The day '03-10-2026'
// in the tests below is thus the planner's today.
beforeEach(async () => {
  planner = await startPlanner(Date.UTC(2026, 2, 10, 12));
  ann = await planner.signUp('ann');
  // All tasks start with the same words, by which untouched() knows them again. None names anybody
  // in usersArray, so they begin as everybody's.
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
  // The mask names just the given fields, so the rest of a stored document stays as it is. For
  // null the whole expression is null, and the request below becomes a delete.
  const update = fields && {
    update: { name, fields: toFields(fields) },
    updateMask: { fieldPaths: Object.keys(fields) },
  };
  // Whatever makes the request fail gives false, not only a refusal. Where the reason matters,
  // tests call ask() themselves and look at the error or the answer.
  return ask(`/v1/${DOCUMENTS}:commit`, { writes: [update ?? { delete: name }] }).then(
    () => true,
    () => false,
  );
}

/**
 * A task that was deleted or reworded drops out of this count, while one that was only moved or
 * ticked off stays in it.
 */
const untouched = async () => {
  const tasks = await planner.data.find({ collection: 'goals/garden/task' });
  return tasks.filter(({ data }) => data.text === 'Dig').length;
};

/** Joins the garden by themself, as anybody may. */
async function joinGarden(name = 'eve'): Promise<Person> {
  // The record says nothing of who invited them, and that sets them apart from bob, whose record
  // has invitedBy. The check stands in here because a failed joining would make later refusals
  // prove nothing.
  const person = await planner.signUp(name);
  expect(await write(person, `goals/garden/users/${person.uid}`, { status: 'ACCEPTED' })).toBe(true);
  return person;
}

/**
 * Tasks in the tests start with these two. The cases below add a third, or leave only "Rake" by
 * slice(1).
 */
const STEPS = [
  { id: 1, text: 'Water' },
  { id: 2, text: 'Rake' },
];

// Each case is one set of fields, or null for a delete. The same set has to be refused to eve and
// taken from bob, which shows that it depends on who asks and not on the fields.
test.each<[string, Plain | null]>([
  ['deletes', null],
  ['empties', { text: '' }],
  ['words the title of', { title: 'Burn' }],
  ['describes', { details: 'Burn' }],
  ['leaves to nobody', { usersArray: [] }],
  ['puts off', { dueDate: '03-12-2036' }],
  ['has repeat', { isRecurrent: true, recurrenceInterval: 'DAILY' }],
  ['adds a step to', { subTasks: [...STEPS, { id: 3, text: 'Burn' }] }],
  ['takes a step from', { subTasks: STEPS.slice(1) }],
  ['labels', { labelsArray: [{ id: 1, text: 'Nonsense' }] }],
  ['adds something made up to', { junk: '' }],
])('a stranger in a folder that is open to all %s nothing of others', async (_, fields) => {
  const eve = await joinGarden();
  const bob = await planner.signUp('bob');
  await planner.write({ [`goals/garden/users/${bob.uid}`]: { status: 'ACCEPTED', invitedBy: ann.uid } });
  // The first two lie within the folder by their path. The archived one belongs to it only by the
  // goalId in its record.
  for (const path of ['goals/garden/task/it', 'goals/garden/diary/it', 'archived_tasks/old']) {
    const stored = { text: 'Dig', userId: ann.uid, goalId: 'garden', subTasks: STEPS, usersArray: [ann.uid] };
    await planner.write({ [path]: stored });
    expect(await write(eve, path, fields)).toBe(false);
    expect(await planner.data.read(path)).toEqual(stored);
    expect(await write(bob, path, fields)).toBe(true);
    // Bob's write has just changed or removed the record, so it is put back, this time as eve's
    // own. With what is hers she may do all that was refused before.
    await planner.write({ [path]: { ...stored, userId: eve.uid } });
    expect(await write(eve, path, fields)).toBe(true);
  }
});

test('a stranger in a folder that is open to all changes no task of others that early apps have moved there', async () => {
  const eve = await joinGarden();
  const path = 'goals/garden/task/it';
  // The path lies in the garden while goalId names another folder. Eve is a stranger by the path,
  // so a check that went by goalId alone would miss her.
  await planner.write({ [path]: { text: 'Dig', userId: ann.uid, goalId: 'shed' } });
  for (const fields of [{ text: 'Burn' }, null]) expect(await write(eve, path, fields)).toBe(false);
});

test('a stranger in a folder that is open to all does to the tasks of others what takes nothing away', async () => {
  const eve = await joinGarden();
  // The empty defaults only satisfy the types, as the list has 150 entries.
  const [path = '', everybodys = ''] = TASKS;
  // Somebody has to be named in usersArray first. Eve may add herself to people who are named, but
  // may not take a task that is everybody's for herself alone.
  await write(ann, path, { usersArray: ['bob'], subTasks: STEPS, alertedUsers: [ann.uid], isAlertMe: true });
  // These run one after the other on the same task, so each meets what those before it have left.
  for (const fields of [
    // Early apps call theirs what their person has only ticked off.
    { isCompleted: true, lastUpdate: 5, updateByUserId: eve.uid, userId: eve.uid },
    { columnId: 1, position: 7, chosenTaskStatus: { id: 1, title: 'Spring' } },
    { subTasks: STEPS.map((step) => ({ ...step, isCompleted: true })) },
    { usersArray: ['bob', eve.uid] },
    { alertedUsers: [ann.uid, eve.uid], isAlertMe: true },
    { [`${eve.uid}_completions`]: ['03-10-2026'] },
  ])
    expect(await write(eve, path, fields)).toBe(true);
  // The first write called the task eve's, and was taken, yet it still belongs to ann.
  expect(await planner.data.read(path)).toMatchObject({ userId: ann.uid, text: 'Dig', usersArray: ['bob', eve.uid] });
  // It is everybody's until somebody is named.
  expect(await write(eve, everybodys, { usersArray: [eve.uid] })).toBe(false);
});

test('when and by whom a task was finished, or a note worded, only a tick or new words change', async () => {
  const eve = await joinGarden();
  const stamp = { lastUpdate: 5, updateByUserId: ann.uid };
  const task = { text: 'Dig', userId: ann.uid, goalId: 'garden', isCompleted: true, ...stamp };
  const [done, note, daily] = ['goals/garden/task/done', 'goals/garden/diary/words', 'goals/garden/task/daily'];
  // The first two are stored as finished. The daily one is ticked off by dates in a list for each
  // person, so its isCompleted stays false.
  await planner.write({ [done]: task, [note]: task, [daily]: { ...task, isCompleted: false, isRecurrent: true } });
  const theirs = { lastUpdate: 9, updateByUserId: eve.uid };
  const ticks = `${eve.uid}_completions`;
  // Two may tick it off at the same moment, and early apps say again all that they know.
  for (const path of [done, note, daily]) {
    // None of these three is a tick: the first has only the stamp, the second repeats the stored
    // isCompleted (true, but false for the daily one), and the third moves the task with an empty
    // list of days. Each is taken, and lastUpdate stays 5 instead of becoming 9.
    for (const fields of [theirs, { ...theirs, isCompleted: path !== daily }, { ...theirs, position: 7, [ticks]: [] }])
      expect(await write(eve, path, fields)).toBe(true);
    expect(await planner.data.read(path)).toMatchObject(stamp);
  }
  // One new day in the list is a tick, so now the stamp goes over to eve.
  expect(await write(eve, daily, { ...theirs, [ticks]: ['03-10-2026'] })).toBe(true);
  // Taking a tick back counts as much as setting one.
  expect(await write(eve, done, { ...theirs, isCompleted: false })).toBe(true);
  expect(await write(ann, note, { text: 'Dug', lastUpdate: 9, updateByUserId: ann.uid })).toBe(true);
  for (const path of [done, daily]) expect(await planner.data.read(path)).toMatchObject(theirs);
  expect(await planner.data.read(note)).toMatchObject({ lastUpdate: 9 });
});

test('a task names nobody twice, nor again whom somebody takes from it who is out of the folder', async () => {
  const eve = await joinGarden();
  const [path = ''] = TASKS;
  // A thousand times the same person, of whom one entry may remain.
  const often = new Array(1000).fill(eve.uid);
  await write(ann, path, { alertedUsers: [ann.uid], isAlertMe: true, usersArray: [ann.uid, ann.uid] });
  expect(await write(eve, path, { alertedUsers: [ann.uid, ...often], isAlertMe: true })).toBe(true);
  const people = { alertedUsers: [ann.uid, eve.uid], usersArray: [ann.uid] };
  expect(await planner.data.read(path)).toMatchObject(people);
  // Ann's list leaves eve out, but eve is still in the folder, so her alert is kept.
  await write(ann, path, { alertedUsers: [ann.uid] });
  expect(await planner.data.read(path)).toMatchObject(people);
  // Once eve's record in the folder is gone, the very same write by ann does take her off the
  // list.
  await write(ann, `goals/garden/users/${eve.uid}`, null);
  await write(ann, path, { alertedUsers: [ann.uid] });
  expect(await planner.data.read(path)).toMatchObject({ alertedUsers: [ann.uid] });
});

test('a stranger in a folder that is open to all arranges nothing there, and puts nothing of others elsewhere', async () => {
  const eve = await joinGarden();
  // The lair is eve's own folder. She may write there, so what is refused below is taking the task
  // out of the garden.
  await planner.write(folderOf('lair', [eve.uid]));
  const task = { text: 'Dig', userId: ann.uid };
  const [path = ''] = TASKS;
  const name = (place: string) => `${DOCUMENTS}/${place}`;
  for (const place of ['goals/lair/task/0', 'archived_tasks/0']) {
    const fields = toFields({ ...task, goalId: place.startsWith('goals') ? 'lair' : 'garden' });
    // A move is a new copy and a delete in one commit. It has to fail as a whole, or a copy would
    // be left behind.
    const writes = [{ update: { name: name(place), fields } }, { delete: name(path) }];
    await expect(eve.ask(`/v1/${DOCUMENTS}:commit`, { writes })).rejects.toThrow('403');
  }
  for (const fields of [{ columns: [] }, { labelsArray: [] }, { customFields: [] }, { fixedGoalBackground: 'x' }])
    expect(await write(eve, 'goals/garden', { ...fields, lastUpdated: 5 })).toBe(false);
  // Whoever adds something there says so, and where the folder stands among their own.
  expect(await write(eve, 'goals/garden', { totalTasks: 151, lastUpdated: 5, rank: 2 })).toBe(true);
  // Her own task has the text "Dig" as well, so it must be deleted again before untouched() can
  // give 150.
  expect(await write(eve, 'goals/garden/task/own', { ...task, userId: eve.uid, goalId: 'garden' })).toBe(true);
  expect(await write(eve, 'goals/garden/task/own', null)).toBe(true);
  expect(await untouched()).toBe(TASKS.length);
});

test('apps are told what a stranger may not change, and go on with what they may', async () => {
  const eve = await joinGarden();
  // What the app had before its person changed something. Sent along as "opened", it shows which
  // fields of the item are really new.
  const opened = { id: '0', goalId: 'garden', text: 'Dig', userId: ann.uid, isCompleted: false };
  const send = async (change: Plain, more: Plain = {}) => {
    const item = { ...opened, ...change, timestamp: planner.clock.now };
    const job = { type: KINDS.task.jobType, isUpdate: true, name: JSON.stringify(change), item, ...more };
    const { accepted, rejected } = await eve.ask('/offline-sync/', { storedJobs: [job] });
    // Gives the reason of the first refusal, or else how many jobs were taken, so 1 means that the
    // single job went through.
    return rejected[0]?.reason ?? accepted.length;
  };
  // Compared with what was opened, the words are plainly a change of hers, so the job is refused.
  // A new column in the next one is not.
  expect(await send({ text: 'Burn', lastUpdated: 5 }, { opened })).toBe('not-allowed');
  expect(await send({ columnId: 1, subTasks: [], lastUpdated: 6 }, { opened })).toBe(1);
  // Early ones say all that they know.
  expect(await send({ text: 'Burn', position: 9 })).toBe(1);
  // That job came without "opened". It was taken, but only its position was stored and its words
  // were left out.
  expect(await planner.data.read('goals/garden/task/0')).toMatchObject({ text: 'Dig', position: 9, userId: ann.uid });
  const folder = { id: 'garden', columns: [{ id: 1, title: 'Spring' }] };
  const item = { ...folder, columns: [{ id: 2, title: 'Burn' }] };
  const storedJobs = [{ type: KINDS.goal.jobType, isUpdate: true, opened: folder, item }];
  expect(await eve.ask('/offline-sync/', { storedJobs })).toMatchObject({ rejected: [{ reason: 'not-allowed' }] });
});

test('of who comes by themself the list of people holds points, progress and the milestones of the folder, and little else', async () => {
  const [eve, bob] = [await joinGarden(), await planner.signUp('bob')];
  // The first twenty come to 1,230 letters and the whole hundred to 6,190. Eve's first write holds
  // twenty and is taken; the hundred are refused, as are 4,000 letters in another field.
  const words = (letter: string) => Array.from({ length: 100 }, (_, n) => `${n}${letter.repeat(60)}`);
  await planner.write({ [`goals/garden/users/${bob.uid}`]: { status: 'ACCEPTED', invitedBy: ann.uid } });
  const say = (person: Person, fields: Plain) => write(person, `goals/garden/users/${person.uid}`, fields);
  const points = Object.fromEntries(POINT_COUNTERS.map((counter) => [counter, 1_000_000]));
  expect(await say(eve, { ...points, currentProgress: 5, completedMilestones: words('a').slice(0, 20) })).toBe(true);
  expect(await say(eve, { completedMilestones: words('a') })).toBe(false);
  expect(await say(eve, { more: 'x'.repeat(4000) })).toBe(false);
  // Its owner may have taken out since what others have reached.
  expect(await say(bob, { completedMilestones: words('a') })).toBe(true);
  // Now the folder itself has all hundred milestones, so the list that was too long for eve before
  // is taken.
  await write(ann, 'goals/garden', { milestones: words('a') });
  expect(await say(eve, { completedMilestones: words('a') })).toBe(true);
});

test('strangers in one network say only so much in the chat of an open folder, nor fill the list of what its rules have done', async () => {
  const rule = 'goals/garden/automations/rule';
  await planner.write({ [rule]: { createdBy: ann.uid } });
  const strangers: Person[] = [];
  for (const name of ['eve', 'eva', 'evi', 'ivy']) strangers.push(await joinGarden(name));
  const kinds: [string, (uid: string) => Plain][] = [
    ['goals/garden/messages', (userId) => ({ userId, text: 'Hm' })],
    [`${rule}/history`, (ranBy) => ({ ranBy, task: { text: 'Dig' } })],
  ];
  // Chat and history are filled one after the other by the same four people, and each has to take
  // its full 3,000.
  for (const [place, recordOf] of kinds) {
    // A commit is taken or refused as a whole, so it adds 250 records or none. Person, turn and
    // number make up the id, so no record replaces another.
    const add = async ({ ask, uid }: Person, turn: number) => {
      const name = (n: number) => `${DOCUMENTS}/${place}/${uid}${turn}x${n}`;
      const writes = Array.from({ length: 250 }, (_, n) => ({
        update: { name: name(n), fields: toFields(recordOf(uid)) },
      }));
      return ask(`/v1/${DOCUMENTS}:commit`, { writes }).then(
        () => 250,
        () => 0,
      );
    };
    let added = 0;
    for (const person of strangers) for (let turn = 0; turn < 4; turn++) added += await add(person, turn);
    // Four people with four commits of 250 each would make 4,000. Twelve of the sixteen commits
    // are taken, so another account brings no further room.
    expect(added).toBe(3000);
    // They leave its people their room, and the owner takes out what they have left.
    expect(await add(ann, 0)).toBe(250);
    // This id is the first record of the first stranger's first turn, which was certainly among
    // those taken.
    expect(await write(ann, `${place}/${strangers[0]?.uid}0x0`, null)).toBe(true);
  }
});

test('who has joined a folder while it was open to all stays a stranger once it is closed, and nobody else is one', async () => {
  // At first the garden is shared by its link. Bob comes in that way, and eve only after it has
  // been opened to all, so the two differ just in how they joined.
  await planner.write(folderOf('garden', [ann.uid], { isSharedByLink: true }));
  const bob = await joinGarden('bob');
  await write(ann, 'goals/garden', { access_level: 'PUBLIC' });
  const eve = await joinGarden();
  // Each call below uses a task of its own, as a deleted one could not show anything a second
  // time.
  const deleteOne = (person: Person, at: number) => write(person, TASKS[at] as string, null);
  expect([await deleteOne(bob, 0), await deleteOne(eve, 1)]).toEqual([true, false]);
  await write(ann, 'goals/garden', { access_level: 'PRIVATE', isSharedByLink: false });
  // Eve tries to remove the mark from her record, or to set it to false. The answers do not matter
  // here, only that she still cannot delete afterwards.
  for (const fields of [{ hasSelfJoined: null }, { status: 'ACCEPTED', hasSelfJoined: false }])
    await write(eve, `goals/garden/users/${eve.uid}`, fields);
  expect([await deleteOne(bob, 2), await deleteOne(eve, 3)]).toEqual([true, false]);
  // They know its id, and come back by it once it is shared.
  await write(ann, 'goals/garden', { isSharedByLink: true });
  const record = `goals/garden/users/${eve.uid}`;
  // Her old record is gone and the new one was made by way of the link, as bob's was. She stays a
  // stranger nevertheless.
  expect([await write(eve, record, null), await write(eve, record, { status: 'ACCEPTED' })]).toEqual([true, true]);
  expect(await deleteOne(eve, 4)).toBe(false);
});

test('a stranger asks nobody into the folder, and whom they had asked before finds it closed', async () => {
  const [eve, bob, second] = [await joinGarden(), await planner.signUp('bob'), await planner.signUp('second')];
  for (const { uid } of [bob, second]) planner.prove(uid);
  await planner.write({ [`goals/garden/users/${bob.uid}`]: { status: 'ACCEPTED', invitedBy: ann.uid } });
  const place = `goals/garden/users/${second.uid}`;
  const askedBy = ({ uid }: Person) => ({ status: 'PENDING', invitedBy: uid });
  expect(await write(eve, place, askedBy(eve))).toBe(false);
  // Puts an invitation by eve in place directly, since her own request for it has just been
  // refused.
  await planner.write({ [place]: askedBy(eve) });
  await write(ann, 'goals/garden', { access_level: 'PRIVATE' });
  expect(await write(eve, place, askedBy(eve))).toBe(false);
  const join = () => write(second, place, { status: 'ACCEPTED' });
  // The invitation is there, but it comes from a stranger, so it opens nothing once the folder is
  // private.
  expect(await join()).toBe(false);
  // By somebody else they are asked anew.
  expect([await write(bob, place, askedBy(bob)), await join()]).toEqual([true, true]);
  expect(await planner.data.read(place)).toMatchObject({ invitedBy: bob.uid });
});

test('strangers leave room for the days on which others tick a task off', async () => {
  const path = TASKS[0] as string;
  // Whole days since the start of 1970, from which dayOf(n) gives the text for the day n days ago.
  const today = Math.floor(planner.clock.now / DAY);
  const dayOf = (n: number) => dayText(today - n);
  const isTaken: boolean[] = [];
  for (const name of ['eve', 'eva', 'evi', 'ivy']) {
    const eve = await joinGarden(name);
    isTaken.push(
      await write(eve, path, { [`${eve.uid}_completions`]: Array.from({ length: 900 }, (_, n) => dayOf(n)) }),
    );
  }
  // Three people with 900 days each make 2,700, which are taken. The fourth would bring it to
  // 3,600.
  expect(isTaken).toEqual([true, true, true, false]);
});

test('a stranger ticks off and moves some of what others have to do in folders that are open to all, and not all there is', async () => {
  const eve = await joinGarden();
  const isTaken: boolean[] = [];
  for (let turn = 0; turn < 29; turn++) {
    // Odd turns move the tasks to a column with a new number; even ones tick them off (0, 4, 8)
    // and take the tick back (2, 6, 10). So every turn changes each of the tasks, as a repeated
    // value would not count.
    const [field, value] = turn % 2 ? ['columnId', turn] : ['isCompleted', turn % 4 === 0];
    const writes = TASKS.slice(0, 105).map((path) => ({
      update: { name: `${DOCUMENTS}/${path}`, fields: toFields({ [field as string]: value }) },
      updateMask: { fieldPaths: [field] },
    }));
    isTaken.push(await eve.ask(`/v1/${DOCUMENTS}:commit`, { writes }).then(Boolean, () => false));
  }
  // 28 turns on 105 tasks are 2,940 ticks. One more turn would make 3,045 and is refused.
  expect(isTaken).toEqual([...new Array(28).fill(true), false]);
  // Phones say why.
  const item = { id: '149', goalId: 'garden', columnId: 7 };
  const storedJobs = [{ type: KINDS.task.jobType, isUpdate: true, opened: { ...item, columnId: null }, item }];
  // Whether these are taken is not looked at. They use up what may still be left after the large
  // commits, so that a single further move is too many.
  for (let n = 0; n < 60; n++) await write(eve, TASKS[n] as string, { columnId: 20 + n });
  // Task 149 was in none of the writes above, so the answer is about how much was done in all, not
  // about this task.
  expect(await eve.ask('/offline-sync/', { storedJobs })).toMatchObject({ rejected: [{ job: 0, reason: 'too-many' }] });
});

test('an alert of their own counts once for a class in an open folder, also where early apps leave out those of others', async () => {
  const eve = await joinGarden();
  // Changes all 150 tasks in one commit. An empty list also sets isAlertMe to false, as when
  // somebody turns their alert off.
  const alerted = (person: Person, uids: string[]) => {
    const fields = toFields({ isAlertMe: uids.length > 0, alertedUsers: uids });
    const writes = TASKS.map((path) => ({
      update: { name: `${DOCUMENTS}/${path}`, fields },
      updateMask: { fieldPaths: Object.keys(fields) },
    }));
    return person.ask(`/v1/${DOCUMENTS}:commit`, { writes }).then(Boolean, () => false);
  };
  await alerted(ann, [ann.uid]);
  // Eve turns her alert on and off by turns and never names ann. At one tick for each task, six
  // turns come to 900, well within what a stranger may do.
  for (let turn = 0; turn < 6; turn++) expect(await alerted(eve, turn % 2 ? [] : [eve.uid])).toBe(true);
});

test('nobody makes rules in a project that is open to all who has come there by themself', async () => {
  const [eve, bob] = [await joinGarden(), await planner.signUp('bob')];
  await planner.write({ [`goals/garden/users/${bob.uid}`]: { status: 'ACCEPTED', invitedBy: ann.uid } });
  // Both send the same rule, each under their own id and name, so only the way they came into the
  // folder differs.
  const make = (maker: Person) =>
    write(maker, `goals/garden/automations/${maker.uid}`, {
      createdBy: maker.uid,
      humanReadableString: 'when …',
      trigger: { property: {} },
      action: { typeCode: 'Add Comment', text: 'Well done' },
    });
  expect([await make(eve), await make(bob)]).toEqual([false, true]);
});

test('no stranger takes away the rules of a project that is open to all', async () => {
  const [eve, bob] = [await planner.signUp('eve'), await planner.signUp('bob')];
  await planner.write({
    [`goals/garden/users/${eve.uid}`]: { status: 'ACCEPTED', hasSelfJoined: true },
    [`goals/garden/users/${bob.uid}`]: { status: 'ACCEPTED', invitedBy: ann.uid },
    ...Object.fromEntries([ann, bob, eve].map(({ uid }) => [`goals/garden/automations/${uid}`, { createdBy: uid }])),
  });
  const remove = (person: Person, maker: Person) => write(person, `goals/garden/automations/${maker.uid}`, null);
  // Eve may take away the rule that she made herself. Ann's has to outlast her attempt, as bob
  // removes it next.
  expect([await remove(eve, ann), await remove(eve, eve)]).toEqual([false, true]);
  expect([await remove(bob, ann), await remove(ann, bob)]).toEqual([true, true]);
});

test.each<[string, (bob: string) => Record<string, Plain>]>([
  ['was asked into it', (bob) => ({ [`goals/garden/users/${bob}`]: { status: 'ACCEPTED', invitedBy: ann.uid } })],
  [
    'has come by themself and is in the same team',
    (bob) => ({
      [`goals/garden/users/${bob}`]: { status: 'ACCEPTED', hasSelfJoined: true },
      [`teams/${ann.uid}_${bob}`]: { ownerId: ann.uid, userId: bob },
      [`teams/${bob}_${ann.uid}`]: { ownerId: bob, userId: ann.uid },
    }),
  ],
])('whoever %s tidies up a folder that is open to all, as does its owner', async (_, recordsOf) => {
  const bob = await planner.signUp('bob');
  await planner.write(recordsOf(bob.uid));
  // Bob deletes 120 and ann the other 30, one request each, and none is held back for their
  // number.
  for (const path of TASKS.slice(0, 120)) expect(await write(bob, path, null)).toBe(true);
  for (const path of TASKS.slice(120)) expect(await write(ann, path, null)).toBe(true);
  expect(await untouched()).toBe(0);
});

test('what people have written stays theirs, whosever a guest calls it', async () => {
  // Who came by a folder's link may change all that is there.
  await planner.write(folderOf('garden', [ann.uid], { isSharedByLink: true }));
  const eve = await joinGarden();
  const [path = ''] = TASKS;
  // Eve names herself, somebody else and nobody. Each write is taken, but the task stays ann's.
  for (const userId of [eve.uid, 'cleo', null]) {
    expect(await write(eve, path, { userId })).toBe(true);
    expect(await planner.data.read(path)).toMatchObject({ userId: ann.uid });
  }
});

/**
 * What the task holds before each case. The dates and columns that a case sets to null must come
 * out of it as they are here.
 */
const CARD = { isCompleted: false, columnId: 1, dateCreated: 5 };

// Values that do not fit are not refused but put right: the text "soon" is stored as true, and a
// null column stays 1. The last case shows that a proper new column still goes through.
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
  // The rounds build on each other. Bob's empty list leaves ann, his own name is added in front of
  // hers, and a list with ann alone takes only him off again.
  for (const [alertedUsers, after] of [
    [[], [ann.uid]],
    [[bob.uid], [bob.uid, ann.uid]],
    [[ann.uid], [ann.uid]],
  ]) {
    expect(await write(bob, path, { isAlertMe: !!alertedUsers?.length, alertedUsers: alertedUsers ?? [] })).toBe(true);
    expect(await alerted()).toEqual(after);
  }
  // Ann may turn off her own. Bob is already off the list, so nobody is left on it.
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
    // Opening a closed folder is the other way to put one before everybody, so it is counted next
    // to those made open from the start.
    taken.opened += Number(await write(eve, `goals/closed${n}`, { access_level: 'PUBLIC' }));
  }
  // Of sixty rounds, fifty bring in an open folder both ways, a hundred in all. Closed ones are
  // all taken, as nobody else is shown them.
  expect(taken).toEqual({ PUBLIC: 50, PRIVATE: 60, opened: 50 });
  // Whatever stands there is still written in.
  expect(await write(eve, 'goals/open1', { title: 'Garden' })).toBe(true);
});
