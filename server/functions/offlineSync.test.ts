/*
 * Runs the offline queue end to end: each test starts a planner, signs people up, posts stored
 * jobs to /offline-sync/ and then reads what was stored, told or refused. The helpers job and sync
 * build and send a queue, and read looks at the stored documents past the request. The planner and
 * the people are set anew before each test, while the counter that stamps jobs runs on through the
 * whole run. A job's position in the sent list is its name in the answer, so the order of jobs in
 * a list matters to what is expected. Several tests send the same job objects twice on purpose,
 * because a repeated queue has to keep its timestamps and ids.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { KINDS, type Kind } from '@/data/records';
import { changeAt, queuedChangeAt } from '@/data/rules/toldChanges';
import { DAY } from '@/dates/rules/days';
import { Refusal } from '../Refusal';
import { askerIn } from '../store/FairLine';
import { KnownStates } from '../store/KnownStates';
import { restOf } from '../store/rests';
import { nextTurn } from '../store/slices';
import { toFields } from '../store/values';
import { folderOf, type Person, type Planner, startPlanner } from '../testing/planner';

/**
 * Ten in the morning UTC is 22:00 of the same day in Auckland, where Ann lives. Jobs are stamped
 * from an hour earlier, 21:00 there, so 04-14-2026 is the right day in both zones. A later hour
 * could move the expected day keys.
 */
const now = Date.parse('2026-04-14T10:00:00Z');
let planner: Planner;
let ann: Person;
let ben: Person;

// Each test gets its own planner and fresh uids, so nothing stored by one can reach the next. The
// folder's totalTasks is 2 because two tasks are written beside it; tests that expect 3 or 2 later
// count from there. Ann comes first in the list and acts as owner, Ben is the other member.
beforeEach(async () => {
  planner = await startPlanner(now);
  [ann, ben] = [await planner.signUp('ann'), await planner.signUp('ben')];
  await planner.write({
    ...folderOf('home', [ann.uid, ben.uid], { totalTasks: 2 }),
    [`users/${ann.uid}`]: { timezone: 'Pacific/Auckland' },
    'goals/home/task/old': { text: 'Old', goalId: 'home', isCompleted: false, usersArray: [ann.uid] },
    'goals/home/task/doomed': { text: 'Doomed', goalId: 'home', isCompleted: false },
    'goals/home/routine/walk': { title: 'Walk', goalId: 'home', userId: ann.uid, dailyGoal: 2 },
  });
});
// Without this each test would leave its planner running beside the next one.
afterEach(() => planner.close());

/**
 * The default for who is read at each call, not once, so it is the Ann of the current test
 * although beforeEach replaces her. Jobs go out exactly as given, which lets tests pass null or
 * malformed ones.
 */
const sync = (storedJobs: unknown[], who = ann) =>
  who.ask(`/offline-sync/?userId=${who.uid}`, { userId: who.uid, storedJobs, globalState: {} });
const read = (path: string) => planner.data.read(path);
const tasksAtHome = () => planner.data.find({ collection: 'goals/home/task' });

/**
 * Grows by one millisecond with each job and isn't reset between tests, so a job built later is
 * newer. Tests also take stamps from it for stored records, to place them between two jobs. It
 * starts an hour back, so ordinary jobs lie before the planner's clock.
 */
let moment = now - 3_600_000;
/**
 * The item is spread last, so a test can replace the folder or the timestamp. With no flag the job
 * stands for making something. What the phone had before the edit, opened, is left out here: tests
 * for later apps add it around the result, and its absence is what marks an early app's job.
 */
const job = (kind: Kind, item: object, flag?: 'isUpdate' | 'isDelete' | 'isComplete') => ({
  type: KINDS[kind].jobType,
  item: { goalId: 'home', timestamp: moment++, ...item },
  ...(flag && { [flag]: true }),
});

// The first lookup of what the phone knew is made to hog the processor, and the person's line must
// then show a rest. The queue has two jobs, so the time has to be charged even when only one of
// them is slow.
test('whose phone keeps all others waiting with one of several changes has to rest', async () => {
  vi.spyOn(KnownStates.prototype, 'of').mockImplementationOnce(() => {
    // cpuUsage counts in microseconds, so this burns two seconds of processor time in one go. A
    // timer would not do: it would let other requests in while it waits, and nobody would be kept
    // waiting.
    for (const start = process.cpuUsage(); process.cpuUsage(start).user < 2_000_000; );
    return null;
  });
  const changes = [
    job('task', { id: 'OFFLINE_1', text: 'New' }),
    job('task', { id: 'old', text: 'Renamed' }, 'isUpdate'),
  ];
  // The answer itself doesn't matter here. The empty catch keeps a refusal from failing the run as
  // an unhandled rejection, while the next line watches the rest build up.
  void sync(changes).catch(() => {});
  await expect.poll(() => restOf(askerIn('127.0.0.1', ann.uid))).toBeGreaterThan(0);
});

// Eve asks for records she may not touch amid large ones of her own. If sizes were added up before
// rights are checked, a refusal for size would tell her that the other record exists and how long
// it is.
test('nobody finds out what others have by how much of their own there is room for beside it', async () => {
  const eve = await planner.signUp('eve');
  // Five records of 799,000 letters make 3,995,000. One of 9,000 more brings that to 4,004,000, so
  // whether the foreign record counts decides on which side of four million the sum falls.
  const own = Array.from({ length: 5 }, (_, n) => `users/${eve.uid}/agenda/${n}`);
  // The thread's id is both uids in sorted order, joined by an underscore. Unsorted, the path
  // would depend on which uid happened to be drawn first.
  const talk = `message_threads/${[ann.uid, ben.uid].sort().join('_')}`;
  const letters = (count: number) => ({ text: 'x'.repeat(count) });
  await planner.write({
    ...Object.fromEntries(own.map((path) => [path, letters(799_000)])),
    [`users/${eve.uid}/agenda/last`]: {},
    [talk]: { users_array: [ann.uid, ben.uid], ...letters(9000) },
    [`users/${ann.uid}/posts_liked/p`]: letters(9000),
    'goals/home/task/old': { details: '1234567890', goalId: 'home', ...letters(9000) },
  });
  const ask = async (path: string, more: object = {}) => {
    // The foreign path stands between her own large records and one more small one, so a running
    // sum would have passed it before the bundle ends. Only that path gets the extra request, such
    // as a raise.
    const documents = [...own, path, `users/${eve.uid}/agenda/last`].map((each) => ({
      path: each,
      fields: {},
      ...(each === path && more),
    }));
    return (await sync([job('bundle', { id: path, documents })], eve)).rejected[0]?.reason;
  };
  const isThere = [talk, `users/${ann.uid}/posts_liked/p`, 'goals/home/task/old'];
  expect(await Promise.all(isThere.map((path) => ask(path)))).toEqual(isThere.map(() => 'not-allowed'));
  // The field to be raised holds a text of digits, not a number. The answer must be the same as
  // for a plain edit, or it would give away something about what stands in the field.
  expect(await ask('goals/home/task/old', { raise: { details: 1e15 } })).toBe('not-allowed');
});

// The task at home reminds Ben but not Ann. Eve makes a task in her own folder that claims the
// other as its former place and names one of the two. Both guesses must get one answer, or
// comparing them would reveal who is reminded.
test('nobody finds out whom a closed task reminds by what may be made of it in a folder of their own', async () => {
  const eve = await planner.signUp('eve');
  await planner.write({
    ...folderOf('cellar', [eve.uid]),
    'goals/home/task/old': { goalId: 'home', text: 'See the doctor', isAlertMe: true, alertedUsers: [ben.uid] },
  });
  // Thirty fields of 9,000 letters are 270,000 in all. They make the new task large, so that a
  // refusal for its size could show through if it came before the one for rights.
  const long = Object.fromEntries(Array.from({ length: 30 }, (_, n) => [`field${n}`, 'x'.repeat(9000)]));
  const ask = async (uid: string) => {
    const formerPlaces = [{ goalId: 'home', id: 'old' }];
    const fields = { userId: eve.uid, goalId: 'cellar', text: 'x', alertedUsers: [uid], formerPlaces, ...long };
    const documents = [
      { path: `goals/cellar/task/${uid}`, fields },
      { path: 'goals/home/task/old', fields: null },
    ];
    return (await sync([job('bundle', { id: uid, documents })], eve)).rejected[0]?.reason;
  };
  expect([await ask(ben.uid), await ask(ann.uid)]).toEqual(['not-allowed', 'not-allowed']);
});

// The list is in an awkward order: the check-in comes first, its habit and folder last, and a task
// is ticked off by its offline id. It is sent once, again, and then twice at the same moment, and
// the stored state has to be the same after each.
test('a day offline arrives exactly once, however often it is sent', async () => {
  const day = [
    job('checkin', {
      routineId: 'OFFLINE_2',
      dateRestrictedTo: '04-14-2026',
      total: 1,
      goalId: 'OFFLINE_1',
    }),
    job('task', { id: 'OFFLINE_3', text: 'New', rank: 4, user: { name: 'Ann' }, goal: { id: 'home' } }),
    job('task', { id: 'OFFLINE_4', text: 'After', dependenciesArray: [{ taskId: 'OFFLINE_3', goalId: 'home' }] }),
    job('task', { id: 'OFFLINE_3', text: 'New', isCompleted: true }, 'isComplete'),
    job('task', { id: 'old', text: 'Renamed' }, 'isUpdate'),
    job('task', { id: 'doomed' }, 'isDelete'),
    job('note', { id: 'OFFLINE_5', text: 'Note', filesArray: [{ uri: 'https://x' }] }),
    job('event', { id: 'phone.1', title: 'Lunch', date: '2026-04-14', bgColors: ['red', 'red'] }),
    job('routine', { id: 'OFFLINE_2', title: 'Read', goalId: 'OFFLINE_1', total: 1 }),
    job('goal', { id: 'OFFLINE_1', title: 'Away', access_level: 'PRIVATE' }),
  ];
  const everything = day.map((_, position) => position);
  // Positions may come back in another order than they were sent, as a folder has to be there
  // before what lies in it. That is why they are sorted before they are compared.
  const first = await sync(day);
  expect(first).toMatchObject({ rejected: [], ids: { OFFLINE_3: expect.not.stringContaining('OFFLINE') } });
  expect([...first.accepted].sort((a, b) => a - b)).toEqual(everything);

  // Runs after each sending. It reads the real ids from the first answer, so it also fails if a
  // repeat had made second copies under new ids.
  const check = async () => {
    const { OFFLINE_1: folder, OFFLINE_2: habit, OFFLINE_3: done, OFFLINE_4: after } = first.ids;
    expect((await tasksAtHome()).map(({ id }) => id).sort()).toEqual([after, done, 'old'].sort());
    expect(await read(`goals/home/task/${done}`)).toMatchObject({ text: 'New', isCompleted: true, userId: ann.uid });
    // The phone sent a rank with this task; it must not end up in the record, which everybody in
    // the folder reads.
    expect(await read(`goals/home/task/${done}`)).not.toHaveProperty('rank');
    expect(await read(`goals/home/task/${after}`)).toMatchObject({ dependenciesArray: [{ taskId: done }] });
    expect(await read('goals/home/task/old')).toMatchObject({ text: 'Renamed', usersArray: [ann.uid] });
    // Two tasks at the start, two made and one deleted give 3. A repeat that counted again would
    // show here as 4 or 5 even if no second task were stored.
    expect(await read('goals/home')).toMatchObject({ totalTasks: 3, totalNotes: 1 });
    expect(await read(`goals/${folder}`)).toMatchObject({ title: 'Away', userId: ann.uid, totalRoutines: 1 });
    expect(await read(`goals/${folder}/routine/${habit}`)).toMatchObject({ title: 'Read', goalId: folder });
    const checkin = `goals/${folder}/routine/${habit}/users/${ann.uid}/checkins/04-14-2026`;
    expect(await read(checkin)).toMatchObject({ total: 1, formatedDate: '04-14-2026', monthYear: '04-2026' });
    const events = await planner.data.find({ collection: `users/${ann.uid}/agenda` });
    // The event lies under an id of its own and keeps the phone's as phoneEventId. Matching
    // against a list of one also proves that the repeats have added no second event.
    expect(events).toMatchObject([{ data: { phoneEventId: 'phone.1', title: 'Lunch', day: '14' } }]);
    // The list of two equal colours that was sent is kept as a single value under the phone's
    // event id.
    expect(await read(`users/${ann.uid}`)).toMatchObject({ userEvents: { 'phone.1': { bgColors: 'red' } } });
    // In Auckland it was evening already.
    const ticked = await planner.data.readTree(`completed_tasks/${ann.uid}/completed_tasks/04-14-2026`);
    // Just the task that was ticked off has an entry on that day, not the renamed or the newly
    // made one.
    expect(Object.keys(ticked ?? {})).toEqual([done]);
  };
  await check();
  const again = await sync(day);
  // Equal answers, ids included: a phone that lost the first answer must learn the same real ids
  // from the second. Drawing new ones would leave its later jobs pointing at nothing.
  expect(again).toEqual(first);
  await check();
  // Sent at the same moment, neither request can rely on the other having finished. The id for
  // each offline id is therefore read and set within one change, and both get the one that was
  // stored first.
  const [one, two] = await Promise.all([sync(day), sync(day)]);
  expect([one, two]).toEqual([first, first]);
  await check();

  // Still under its offline id, as the phone hadn't heard of the real one.
  await sync([job('task', { id: 'OFFLINE_4', text: 'Later' })]);
  expect(await read(`goals/home/task/${first.ids.OFFLINE_4}`)).toMatchObject({ text: 'Later' });
  await planner.write({ [`goals/home/task/${first.ids.OFFLINE_4}`]: null });
  // The task had been made once under this offline id and was then deleted. The job counts as done
  // so that the phone drops it, but nothing is made again: the folder keeps two tasks, the renamed
  // one and the one ticked off.
  expect((await sync([job('task', { id: 'OFFLINE_4', text: 'Back' })])).accepted).toEqual([0]);
  expect(await tasksAtHome()).toHaveLength(2);
});

// The item tells what the person saw when they deleted. Ben's details are not in it, so the
// deletion is refused as used and the text stays for everybody.
test('a phone that was away deletes what its person has seen, not what others have written there since', async () => {
  const old = { id: 'old', text: 'Old', isCompleted: false, usersArray: [ann.uid] };
  const deletion = () => ({ ...job('task', old, 'isDelete'), opened: null });
  const details = 'Three pages by Ben';
  await planner.write({ 'goals/home/task/old': { ...old, goalId: 'home', details } });
  // A clock that runs a day ahead makes the deletion look newer than Ben's words. What was seen
  // has to decide, not the timestamp, so this one is refused as well.
  const byFastClock = job('task', { ...old, timestamp: now + 86_400_000 }, 'isDelete');
  const deletions = [deletion(), { ...byFastClock, opened: null }];
  const refused = deletions.map((_, position) => ({ job: position, reason: 'used' }));
  expect(await sync(deletions)).toMatchObject({ rejected: refused });
  expect(await read('goals/home/task/old')).toMatchObject({ details });
  // Ticks and places are nothing that somebody would miss.
  await planner.write({
    'goals/home/task/old': { ...old, goalId: 'home', columnId: 2, ben_completions: ['04-13-2026'] },
  });
  // Now only a column and somebody's ticked days differ from what was seen. The same deletion goes
  // through, and the task is gone.
  expect(await sync([deletion()])).toMatchObject({ rejected: [] });
  expect(await read('goals/home/task/old')).toBeNull();
});

// Eve sends guesses of a secret text in six shapes that would end differently if the guess were
// compared with what is stored. Each must be refused for lack of rights before any comparison, so
// the right guess looks like the wrong ones.
test('who was put out of a folder finds out by no refusal what a task there says by now', async () => {
  const eve = await planner.signUp('eve');
  const task = { id: 'old', text: 'Code of the door', isCompleted: false };
  const subTasks = [{ id: 1, text: '4711' }];
  await planner.write({
    'goals/home': { userId: ann.uid, customFields: subTasks, columns: [{ id: '4711' }] },
    'goals/home/task/old': { ...task, goalId: 'home', details: '4711', subTasks },
  });
  // Only the middle value is what the task says; its neighbours are wrong by one. Three values in
  // six shapes make 18 jobs, and a single other reason among the answers would tell them apart.
  const guesses = ['4710', '4711', '4712'].flatMap((details) => {
    const known = { ...task, details };
    // Together with what stands there it would be too long, unless just that was changed.
    const long = { ...task, details: 'x'.repeat(10_000) };
    // To be merged with other words than the own ones, this would have to be a text.
    const odd = { id: 1, text: 'Code', innerHTML: 5 };
    const [fields, opened] = [{ subTasks: [{ id: 1, text: details }] }, { subTasks: [odd] }];
    const folder = { id: 'home', customFields: fields.subTasks };
    const bundle = { id: details, documents: [{ path: 'goals/home/task/old', fields, opened }] };
    return [
      { ...job('task', { ...task, ...fields }, 'isUpdate'), opened: { ...task, ...opened } },
      { ...job('goal', folder, 'isUpdate'), opened: { id: 'home', customFields: [odd] } },
      { ...job('bundle', bundle), opened: null },
      { ...job('task', known, 'isDelete'), opened: null },
      { ...job('task', long, 'isUpdate'), opened: known },
      // A card whose column isn't there would come into the first one, with a status that can be stored.
      { ...job('task', { id: `new ${details}`, columnId: details, chosenTaskStatus: 5 }), opened: null },
    ];
  });
  const { rejected } = await sync(guesses, eve);
  // The order of the answers doesn't matter here, since each expected reason is the same. The
  // count does: a job that was accepted would make the list shorter and fail the test.
  expect(rejected.map(({ reason }: { reason: string }) => reason)).toEqual(guesses.map(() => 'not-allowed'));
});

// Removing a document that isn't there is accepted from anybody. It must leave no news in the
// folder, because news after the owner's last look would stop the deletion that follows.
test('who was put out of a folder keeps its owner from nothing by removing there what isn’t', async () => {
  const documents = [{ path: 'goals/home/task/none', fields: null }];
  await sync([job('bundle', { id: 'none', documents })], await planner.signUp('eve'));
  // The owner looked a second before the planner's now and was shown nothing. Anything told since
  // then would count as unseen, so this deletion passes only if Eve's removal was not told.
  const deletion = job('goal', { id: 'home', shownAt: now - 1000, shown: [] }, 'isDelete');
  expect(await sync([deletion])).toMatchObject({ rejected: [] });
  expect(await read('goals/home')).toBeNull();
});

// A habit that others count is only hidden when it is deleted. If a stranger could count it, or if
// her old days still mattered, its owner could not get rid of it.
test('who was put out of a folder keeps no habit there from being deleted by counting it', async () => {
  const [eve, walk] = [await planner.signUp('eve'), 'goals/home/routine/walk'];
  const documents = `/v1/projects/norim-local/databases/(default)/documents`;
  // Document names start at projects, so the leading /v1/ of four letters is cut off. The same
  // constant serves as the address of the request and as the stem of the names.
  const day = { name: `${documents.slice(4)}/${walk}/users/${eve.uid}/checkins/04-14-2026`, fields: {} };
  await expect(eve.ask(`${documents}:commit`, { writes: [{ update: day }] })).rejects.toThrow('403');
  const count = () => job('checkin', { routineId: 'walk', dateRestrictedTo: '04-14-2026', total: 1 });
  const rejected = [{ job: 1, reason: 'gone' }];
  // The same count is sent twice, without and with opened. The early app's job is taken as done,
  // the later one hears that the habit is gone to her. Nothing here may tell her more about it.
  expect(await sync([count(), { ...count(), opened: null }], eve)).toMatchObject({ accepted: [0], rejected });
  // As she may have done before.
  const counted = (uid: string) => ({ [`${walk}/users/${uid}`]: {}, [`${walk}/users/${uid}/checkins/04-13-2026`]: {} });
  // Both Ann and Eve have counted on the day before. Ben, the only other member, has not, so just
  // Eve's old days could turn the deletion into hiding, and they must not.
  await planner.write({ ...counted(ann.uid), ...counted(eve.uid) });
  await sync([job('routine', { id: 'walk' }, 'isDelete')]);
  expect(await read(walk)).toBeNull();
});

// Ids with OFFLINE in them normally mean that something is still to come from the phone. Here
// others have put such ids into stored records, and a job that carries them along must not wait
// for things that will not arrive.
test('nobody keeps others from changing a task, or in their folder, by fields that name what a phone has yet to send', async () => {
  const documents = `/v1/projects/norim-local/databases/(default)/documents`;
  // Writes single fields past the queue. The mask names just those, so the rest of the record
  // stays as it is; without it the update would replace the whole document.
  const fill = (who: Person, path: string, fields: Record<string, string>) => {
    const update = { name: `${documents.slice(4)}/${path}`, fields: toFields(fields) };
    const updateMask = { fieldPaths: Object.keys(fields) };
    return who.ask(`${documents}:commit`, { writes: [{ update, updateMask }] });
  };
  await fill(ben, 'goals/home/task/old', { routineId: 'OFFLINE_8', taskId: 'OFFLINE_9' });
  await fill(ann, 'goals/home', { goalId: 'OFFLINE_8', taskId: 'OFFLINE_9' });
  // Phones send all of a record.
  const [task, folder] = [{ id: 'old', ...(await read('goals/home/task/old')) }, await read('goals/home')];
  const edit = { ...job('task', { ...task, text: 'New' }, 'isUpdate'), opened: task };
  expect(await sync([edit])).toMatchObject({ rejected: [] });
  expect(await read('goals/home/task/old')).toMatchObject({ text: 'New' });
  // Ben isn't the owner, so deleting the folder means leaving it. The odd ids in the folder's
  // record come along with his job and must not hold it up.
  expect(await sync([job('goal', { ...folder, id: 'home' }, 'isDelete')], ben)).toMatchObject({ rejected: [] });
  expect(await read(`goals/home/users/${ben.uid}`)).toBeNull();
});

// The heap holds 3,000 offline ids in a field that phones don't use for naming. Ids in the known
// naming fields are noted first, so the dependency gets its real id even though the heap alone
// would use up the limit of 1,000.
test('who changes a task that others have filled with names of unsent things waits for few of them', async () => {
  const heap = Array.from({ length: 3000 }, (_, n) => ({ id: `OFFLINE heap ${n}` }));
  const task = { id: 'old', goalId: 'home', text: 'Old', aHeap: heap };
  await planner.write({ 'goals/home/task/old': task });
  const dependenciesArray = [{ taskId: 'OFFLINE_1', goalId: 'home' }];
  const edit = { ...job('task', { ...task, dependenciesArray }, 'isUpdate'), opened: task };
  const { ids } = await sync([edit, job('task', { id: 'OFFLINE_1', text: 'New' })]);
  // The dependency must point to the task made by the second job, while the heap has to come back
  // with the ids it had.
  const stored = { aHeap: heap, dependenciesArray: [{ taskId: ids.OFFLINE_1 }] };
  expect(await read('goals/home/task/old')).toMatchObject(stored);
  const drawn = await planner.data.find({ collection: `offline_sync/${ann.uid}/ids` });
  // One record adds at most 1,000 ids that weren't noted before. The margin to 1,100 leaves room
  // for the few that the rest of the queue names; without the limit it would be about 3,000.
  expect(drawn.length).toBeLessThan(1100);
});

// Early apps send no opened. The server remembers what it last gave the phone and uses that as the
// state the edit began from, so fields the person didn't touch can be told from those they did.
test('a phone of an early version, which sends all of a record, takes from nobody what they have written since', async () => {
  const note = { text: 'Tea', title: 'Tea', goalId: 'home', userId: ann.uid };
  const columns = [{ id: 1, title: 'To do' }];
  await planner.write({
    ...folderOf('home', [ann.uid, ben.uid], { columns }),
    'goals/home/task/old': { ...(await read('goals/home/task/old')), body: 'Oars', dueDate: '04-14-2026' },
    'goals/home/diary/n': note,
  });
  // This request is what the later merges depend on: it makes the server note the records as the
  // phone now knows them. Without it the whole records sent below would be stored over the changes
  // of others.
  const { tasks, notes, todaysProgress } = await ann.get('/all-user-data/', { userId: ann.uid });
  // The old description is taken out of the copy and sent under details below, so the test also
  // covers a text that changes its field between reading and writing.
  const { body, ...task } = tasks.find(({ id }: { id: string }) => id === 'old');
  const [known, folder] = [notes[0], todaysProgress.allMyGoals[0]];
  const add = { id: 2, title: 'Done' };
  // Others write after the phone has read: a second column, a longer description in the newer
  // field, a later due date and a second line in the note. The phone knows of none of these.
  await planner.write({
    'goals/home': { ...(await read('goals/home')), columns: [...columns, add] },
    'goals/home/task/old': {
      ...(await read('goals/home/task/old')),
      body: null,
      details: 'Oars\nSails',
      dueDate: '04-15-2026',
    },
    'goals/home/diary/n': { ...note, text: 'Tea\nMilk', title: 'Tea\nMilk' },
  });
  await sync([
    job('goal', { ...folder, title: 'Boat' }, 'isUpdate'),
    job('task', { ...task, text: 'New', details: `Old ${body}` }, 'isUpdate'),
    job('note', { ...known, text: 'Green tea' }, 'isUpdate'),
  ]);
  expect(await read('goals/home')).toMatchObject({ title: 'Boat', columns: [...columns, add] });
  // The phone knew Oars and sends Old Oars, while Oars with a second line is stored. The merge
  // keeps both: the new beginning and the line Sails. The due date was sent as the 14th but
  // unchanged from what the phone knew, so the 15th stands.
  expect(await read('goals/home/task/old')).toMatchObject({
    text: 'New',
    details: 'Old Oars\nSails',
    dueDate: '04-15-2026',
  });
  expect(await read('goals/home/diary/n')).toMatchObject({ text: 'Green tea\nMilk' });

  // It has seen them by now, and takes them back.
  await ann.get('/all-user-data/', { userId: ann.uid });
  // Reading again makes the changes of others part of what the phone knows, so sending the old
  // values now is a wish to undo them. The clock and the timestamp move on a minute, since stamps
  // from the counter lie an hour back.
  planner.clock.now += 60_000;
  await sync([job('task', { ...task, details: body, timestamp: planner.clock.now }, 'isUpdate')]);
  expect(await read('goals/home/task/old')).toMatchObject({ details: 'Oars', dueDate: '04-14-2026' });
});

// The phone adds a column numbered 2 although the first one has that number. The new column has to
// get along without taking it, because cards find their column by its number.
test('a column to which a phone of an early version gives the number of another one stays one, and keeps its cards', async () => {
  const first = { id: 2, title: 'To do' };
  await planner.write(folderOf('home', [ann.uid, ben.uid], { columns: [first] }));
  const { todaysProgress } = await ann.get('/all-user-data/', { userId: ann.uid });
  const [folder] = todaysProgress.allMyGoals;
  const columns = [{ id: 2, title: 'New' }, first];
  // As one that was offline sends what it has done, and as one that is online.
  await sync(['Boat', 'Ship'].map((title) => job('goal', { ...folder, columns, title }, 'isUpdate')));
  const stored = (await read('goals/home'))?.columns;
  expect(stored).toEqual([{ id: expect.any(Number), title: 'New' }, first]);
  // A minute later the phone still sends its own numbering. The columns stay as stored, and the
  // title returns to home, as this job carries the one the phone had read.
  planner.clock.now += 60_000;
  await sync([job('goal', { ...folder, columns, timestamp: planner.clock.now }, 'isUpdate')]);
  expect(await read('goals/home')).toMatchObject({ title: 'home', columns: stored });
});

// One folder is open and the phone closes it, the other is closed and the phone still says open.
// Nothing was read before, so the server can't tell an old value from a wish; the narrower access
// wins in both, and the titles change all the same.
test('a phone of an early version closes folders, and opens none that was closed meanwhile', async () => {
  const open = { access_level: 'PUBLIC', isSharedByLink: true };
  const closed = { access_level: 'PRIVATE', isSharedByLink: false };
  await planner.write({ ...folderOf('club', [ann.uid], open), ...folderOf('diary', [ann.uid], closed) });
  await sync([
    job('goal', { id: 'club', title: 'Boat', ...closed }, 'isUpdate'),
    job('goal', { id: 'diary', title: 'Boat', ...open }, 'isUpdate'),
  ]);
  for (const id of ['club', 'diary']) expect(await read(`goals/${id}`)).toMatchObject({ title: 'Boat', ...closed });
});

// A hundred further turns of the phone's own telling are written after the queue has told of its
// task. If both shared their places, one of these would have replaced the queued news.
test('what a phone tells by itself takes the place of nothing that is told of its queue', async () => {
  const { ids } = await sync([job('task', { id: 'OFFLINE_20', text: 'New' })]);
  const own = Array.from({ length: 100 }, (_, turn) => changeAt('goals/home', ann.uid, turn));
  await planner.write(Object.fromEntries(own.map((path) => [path, { paths: ['goals/home'], at: now, device: 'x' }])));
  const told = await planner.data.find({ collection: 'goals/home/changes' });
  expect(told.flatMap(({ data }) => data.paths)).toContain(`goals/home/task/${ids.OFFLINE_20}`);
});

// The turn counter outlives single tests, so it isn't known which place comes next. Thirty places
// are filled with recent news of 500 paths each, and the one that is used must take over the old
// paths without growing.
test('who does things without a pause tells others of no more at once than by hand', async () => {
  const places = Array.from({ length: 30 }, (_, turn) => queuedChangeAt('goals/home', ann.uid, turn));
  const paths = Array.from({ length: 500 }, (_, n) => `goals/home/task/${n}`);
  await planner.write(Object.fromEntries(places.map((place) => [place, { at: now, device: '', paths }])));
  await sync([job('task', { id: 'old', text: 'Renamed' }, 'isUpdate')]);
  const told = (await Promise.all(places.map(read))).map((change) => change?.paths as string[]);
  // The new path goes to the front and the last old one drops out: 1 + 499 is 500 again. Exactly
  // one of the places may begin with the new path.
  const latest = ['goals/home/task/old', ...paths.slice(0, -1)];
  expect(told.filter(([path]) => path === latest[0])).toEqual([latest]);
});

test('a phone of an early version stores what its person does, whatever a stranger had told in their account', async () => {
  // Until now anybody could.
  const places = Array.from({ length: 30 }, (_, turn) => queuedChangeAt(`users/${ann.uid}`, ann.uid, turn));
  // With a time this far ahead the difference is negative and so below ten seconds, which makes
  // the entry count as fresh news. Its paths are then read although they are a number, and that
  // must not stop the person's own job.
  const unreadable = { paths: 1, at: Number.MAX_SAFE_INTEGER, device: '' };
  await planner.write(Object.fromEntries(places.map((place) => [place, unreadable])));
  expect(await sync([job('goal', { id: 'OFFLINE_21', title: 'Boat' })])).toMatchObject({ accepted: [0] });
});

// The phone can't know whether its request had arrived. One of the two tasks is missing and the
// other is there; both jobs are accepted, but only the missing one is added, so the count goes
// from 2 to 3.
test('what was made while the connection went is stored once, whether it had arrived or not', async () => {
  const made = ['lost', 'old'].map((id) => job('task', { id, text: 'Made' }));
  expect((await sync(made)).accepted).toEqual([0, 1]);
  expect(await read('goals/home/task/lost')).toMatchObject({ text: 'Made', userId: ann.uid });
  expect(await read('goals/home')).toMatchObject({ totalTasks: 3 });
  await planner.write({ 'goals/home/task/lost': null });
  // The very same jobs, old timestamps included, come again after the task was deleted. It had
  // been made once, so it stays away.
  await sync(made);
  expect(await read('goals/home/task/lost')).toBeNull();
});

// Each row gives a kind, an item and where it ends up. The uid isn't known when the table is
// built, so ANN stands in the path until the test runs. These ids come from online apps and have
// no offline id to remember them by.
test.each([
  ['task', { id: 'brief', text: 'Brief' }, 'goals/home/task/brief'],
  ['note', { id: 'brief', text: 'Brief' }, 'goals/home/diary/brief'],
  ['routine', { id: 'brief', title: 'Brief' }, 'goals/home/routine/brief'],
  ['goal', { id: 'brief', title: 'Brief', access_level: 'PRIVATE' }, 'goals/brief'],
  ['reminder', { id: 'brief', reminderText: 'Brief' }, 'users/ANN/alarms/home/reminders/brief'],
  ['event', { id: 'brief', title: 'Brief', date: '2026-04-14' }, 'users/ANN/agenda'],
  ['bundle', { id: 'brief' }, 'goals/home/messages/brief'],
] as const)('a %s stays deleted when the request that makes it comes last', async (kind, item, place) => {
  const path = place.replace('ANN', ann.uid);
  const fields = { text: 'Brief', userId: ann.uid, dateCreated: now, isSystem: false };
  // For a bundle the same path is either written or removed; for other kinds this is false, and
  // spreading false adds nothing to the item.
  const write = (isMade: boolean) => kind === 'bundle' && { documents: [{ path, fields: isMade ? fields : null }] };
  const make = () => ({ ...job(kind, { ...item, ...write(true) }), opened: null });
  // An event isn't stored under the phone's id, so the whole collection is looked at instead of
  // one path.
  const isThere = async () =>
    kind === 'event' ? (await planner.data.find({ collection: path })).length > 0 : !!(await read(path));
  // Built before the deletion and therefore stamped earlier, but sent after it. That is the
  // request that was overtaken on its way.
  const late = make();
  const deletion = { ...job(kind, { ...item, ...write(false) }, 'isDelete'), opened: null };
  // Nothing is there yet to delete. It is accepted all the same and has to be remembered, or the
  // late request would bring the item back.
  expect(await sync([deletion])).toMatchObject({ rejected: [] });
  expect(await sync([late])).toMatchObject({ accepted: [0] });
  expect(await isThere()).toBe(false);
  // Somebody may make it anew.
  await sync([make()]);
  expect(await isThere()).toBe(true);
});

// Eight of ten jobs are refused, each for its own fault, and the last two still arrive. The
// position in the list is the key under which each reason is expected.
test('refuses what the person may not do, and takes the rest', async () => {
  await planner.write({
    ...folderOf('foreign', [ben.uid]),
    'goals/foreign/task/t': { text: 'Mine', goalId: 'foreign' },
  });
  const jobs = [
    job('task', { id: 't', goalId: 'foreign', text: 'Hacked' }, 'isUpdate'),
    job('task', { id: 'OFFLINE_9', goalId: 'foreign', text: 'Smuggled' }),
    job('task', { id: 'OFFLINE_10', text: 'Photo', filesArray: [{ uri: 'file:///photo.jpg' }] }),
    job('task', { id: '../../users/x', text: 'Odd' }),
    job('task', { id: 'OFFLINE_11', text: 'Odd', __name__: 'x' }),
    job('routine', { id: 'OFFLINE_12', goalId: 'OFFLINE_unknown' }),
    { type: 99, item: {} },
    null,
    job('task', { id: 'old', text: 'Fine' }, 'isUpdate'),
    job('task', { id: 'deleted meanwhile', text: 'Fine' }, 'isUpdate'),
  ];
  const { accepted, rejected, ids } = await sync(jobs);
  const reasons = Object.fromEntries(rejected.map((each: { job: number; reason: string }) => [each.job, each.reason]));
  expect(reasons).toEqual({
    0: 'not-allowed',
    1: 'not-allowed',
    2: 'local-file',
    3: 'invalid',
    4: 'invalid',
    5: 'not-allowed',
    6: 'invalid',
    7: 'invalid',
  });
  // Job 9 changes a task that isn't there and is still accepted, so an early phone doesn't send it
  // for good. No ids are handed out, since each job that would have made something was refused.
  expect([accepted, ids]).toEqual([[8, 9], {}]);
  expect(await read('goals/foreign/task/t')).toMatchObject({ text: 'Mine' });
  // The signed-in person and the one named in the request must be the same, even for an empty
  // queue.
  await expect(ben.ask('/offline-sync/', { userId: ann.uid, storedJobs: [] })).rejects.toThrow('403');

  // The refused job comes again under its old offline id, now with an uploaded picture. It has to
  // be accepted, so the refusal may not have marked the id as used.
  const uploaded = {
    ...jobs[2],
    item: { ...(jobs[2] as { item: object }).item, filesArray: [{ uri: 'https://photo' }] },
  };
  expect((await sync([uploaded])).accepted).toEqual([0]);
});

// The folder was marked as completed by its owner. Ben may add no task to it any more, but a note
// is fine, and Ann as the owner may still add both.
test('who puts a task into a folder that its owner has finished meanwhile is told so, but not about a note', async () => {
  const finished = { typeCode: 4, isMarkedCompletedByOwner: true };
  await planner.write(folderOf('boat', [ann.uid, ben.uid], finished));
  const make = (kind: Kind) => ({ ...job(kind, { id: 'OFFLINE_1', goalId: 'boat', text: 'Milk' }), opened: null });
  const answers = [await sync([make('task')], ben), await sync([make('note')], ben), await sync([make('task')], ann)];
  expect(answers.map(({ rejected }) => rejected.map(({ reason }: { reason: string }) => reason))).toEqual([
    ['not-allowed'],
    [],
    [],
  ]);
});

// Both people wrote at length into the same field. Ben's text has 700 times 12, or 8,400 letters,
// Ann's 3,000; each alone stays below ten thousand, together they are 11,400. Cutting either would
// lose words, so the edit is refused and the phone hears of it.
test('whose words have no room beside what others have written meanwhile hears of it', async () => {
  const theirs = 'Ben writes. '.repeat(700);
  const mine = 'Ann writes. '.repeat(250);
  await planner.write({
    'goals/home': { ...(await read('goals/home')), description: theirs },
    'goals/home/task/old': { text: 'Old', goalId: 'home', details: theirs },
    'goals/home/diary/n': { text: theirs, goalId: 'home', userId: ann.uid },
  });
  // The long field is missing from opened, so Ann's text is an addition, not a replacement for
  // Ben's. That forces the merge to keep both.
  const edit = (kind: Kind, opened: object, fields: object) => ({
    ...job(kind, { ...opened, ...fields, lastUpdated: now }, 'isUpdate'),
    opened,
  });
  const { rejected } = await sync([
    edit('goal', { id: 'home' }, { description: mine }),
    edit('task', { id: 'old', text: 'Old' }, { details: mine }),
    edit('note', { id: 'n', text: '' }, { text: mine }),
  ]);
  expect(rejected.map(({ reason }: { reason: string }) => reason)).toEqual(['invalid', 'invalid', 'invalid']);
  expect(await read('goals/home/task/old')).toMatchObject({ details: theirs });
});

// The day comes with the tick, four days after the planner's now, and decides where it is entered.
// It is only needed for that and must not stay in the task.
test('a tick counts for the day on which it was made, wherever that was', async () => {
  await planner.write({ 'goals/home/task/pills': { goalId: 'home', isCompleted: false } });
  const item = { id: 'pills', isCompleted: true, dateRestrictedTo: '04-18-2026' };
  await sync([job('task', item, 'isComplete')]);
  const days = await planner.data.readTree(`completed_tasks/${ann.uid}/completed_tasks`);
  expect(Object.keys(days as object)).toEqual(['04-18-2026']);
  expect(await read('goals/home/task/pills')).not.toHaveProperty('dateRestrictedTo');
});

// The phone knew the task as a single one, while it repeats by now. Completing it for good would
// take the later days away, so it stays open and only the given day is noted for Ann.
test('who ticks off a task that somebody lets repeat meanwhile has done it for that day', async () => {
  await planner.write({ 'goals/home/task/pills': { goalId: 'home', isRecurrent: true, isCompleted: false } });
  const item = { id: 'pills', isCompleted: true, dateRestrictedTo: '04-13-2026' };
  const ticked = { ...job('task', item, 'isComplete'), opened: { ...item, isCompleted: false } };
  await sync([ticked]);
  expect(await read('goals/home/task/pills')).toMatchObject({
    isCompleted: false,
    [`${ann.uid}_completions`]: ['04-13-2026'],
  });
  expect(await planner.data.readTree(`completed_tasks/${ann.uid}/completed_tasks/04-13-2026/pills`)).toContain('pills');
});

// Both jobs have the same phone id, so the second must change the stored copy instead of adding
// another. The whole day was 1,440 minutes; the hour and its 60 must replace that, with allDay
// turned off.
test('an event that was moved from a whole day to an hour is known at that hour', async () => {
  const fair = { id: 'phone.1', title: 'Fair', date: '2026-04-14' };
  await sync([job('event', { ...fair, allDay: true, time: '12:00 am', duration: 1440 })]);
  const copies = () => planner.data.find({ collection: `users/${ann.uid}/agenda` });
  expect(await copies()).toMatchObject([{ data: { allDay: true } }]);
  await sync([job('event', { ...fair, allDay: false, time: '10:00 am', duration: 60 })]);
  expect(await copies()).toMatchObject([{ data: { allDay: false, eventTime: '10:00 am', duration: 60 } }]);
});

// Ann's phone sends the whole record, with an empty list for Ben. Only her own days may be taken
// from it, and as the task repeats, her completed state becomes a day and not the end of the task.
test('members keep their own days of a repeating task', async () => {
  await planner.write({
    'goals/home/task/daily': {
      goalId: 'home',
      isRecurrent: true,
      isCompleted: false,
      [`${ben.uid}_completions`]: ['04-14-2026'],
    },
  });
  const item = { id: 'daily', isRecurrent: true, isCompleted: true, [`${ann.uid}_completions`]: ['04-14-2026'] };
  await sync([job('task', { ...item, [`${ben.uid}_completions`]: [] }, 'isUpdate')]);
  expect(await read('goals/home/task/daily')).toMatchObject({
    isCompleted: false,
    [`${ann.uid}_completions`]: ['04-14-2026'],
    [`${ben.uid}_completions`]: ['04-14-2026'],
  });
  expect(await planner.data.readTree(`completed_tasks/${ann.uid}/completed_tasks/04-14-2026/daily`)).toContain('daily');
});

// The stamps decide: the first job is built before the stored count and loses, the second after it
// and wins. The note was not part of the newer job and stays.
test('a newer check-in stands, and an older one makes way', async () => {
  const path = `goals/home/routine/walk/users/${ann.uid}/checkins/04-14-2026`;
  const checkin = (total: number) => job('checkin', { routineId: 'walk', dateRestrictedTo: '04-14-2026', total });
  const old = checkin(1);
  await planner.write({ [path]: { total: 2, note: 'Rain', lastUpdated: moment++ } });
  await sync([old]);
  expect(await read(path)).toMatchObject({ total: 2 });
  await sync([checkin(3)]);
  expect(await read(path)).toMatchObject({ total: 3, note: 'Rain' });
});

// The deletion claims a time 1e11 milliseconds ahead, more than three years. If that were
// believed, each check-in on this day would count as older for as long. The count that follows has
// an ordinary stamp and must be stored.
test('nor does it give way to who had the account before, and said that all days to come are deleted', async () => {
  const day = { routineId: 'walk', dateRestrictedTo: '04-15-2026' };
  const path = `goals/home/routine/walk/users/${ann.uid}/checkins/04-15-2026`;
  await sync([job('checkin', { ...day, timestamp: now + 1e11 }, 'isDelete')]);
  await planner.write({ [path]: null });
  await sync([{ ...job('checkin', { ...day, total: 1 }), opened: null }]);
  expect(await read(path)).toMatchObject({ total: 1 });
});

// Phones hand out small numbers for events, so the same number can mean another event later. The
// deletion reaches the planner two days before, with a stamp far ahead; the new event 17 has to be
// stored regardless.
test('nor do events, which phones number', async () => {
  planner.clock.now -= 2 * DAY;
  await sync([job('event', { id: '17', timestamp: now + 1e11 }, 'isDelete')]);
  planner.clock.now = now;
  const lunch = job('event', { id: '17', title: 'Lunch', date: '2026-04-17', timestamp: now });
  await sync([{ ...lunch, opened: null }]);
  const events = await planner.data.find({ collection: `users/${ann.uid}/agenda` });
  expect(events).toMatchObject([{ data: { title: 'Lunch' } }]);
});

// With countsUp a job means the difference to what the phone knew, not a new total. From 0 to 1 on
// top of a stored 4 makes 5, and from 4 to 6 on top of 6 makes 8.
test('taps made offline add to what others counted, and a newer count swallows neither them nor a note', async () => {
  const path = `goals/home/routine/walk/users/${ann.uid}/checkins/04-14-2026`;
  const taps = (known: number, total: number, more = {}) => ({
    ...job('checkin', { routineId: 'walk', dateRestrictedTo: '04-14-2026', total, countsUp: true, ...more }),
    opened: { total: known },
  });
  await planner.write({ [path]: { total: 4, lastUpdated: moment++ } });
  await sync([taps(0, 1)]);
  expect(await read(path)).toMatchObject({ total: 5 });
  // Both jobs are built before the stored count below gets its stamp, so they are older than it.
  // By stamps alone they would be dropped, together with the note.
  const early = taps(4, 6, { note: 'Rain' });
  const set = { ...taps(5, 2), item: { ...taps(5, 2).item, countsUp: false } };
  await planner.write({ [path]: { total: 6, lastUpdated: moment++ } });
  await sync([early]);
  expect(await read(path)).toMatchObject({ total: 8, note: 'Rain' });
  await sync([set]);
  // The person went from 5 to 2, three fewer. Taken from the stored 8 that leaves 5, so the taps
  // of another device are kept although this job doesn't count up.
  expect(await read(path)).toMatchObject({ total: 5 });
});

// Both members have a streak on the habit. Deleting it would take Ben's away, so the record stays
// and only gets a field named by Ann's uid, which hides it for her.
test('a habit that others follow is hidden, not deleted', async () => {
  const streaks = { currentStreak: 1 };
  await planner.write({
    [`goals/home/routine/walk/users/${ann.uid}`]: streaks,
    [`goals/home/routine/walk/users/${ben.uid}`]: streaks,
  });
  await sync([job('routine', { id: 'walk' }, 'isDelete')]);
  expect(await read('goals/home/routine/walk')).toMatchObject({ title: 'Walk', [ann.uid]: true });
});

// Whose habit it is and who asks decide together. Ben can only hide Eve's habit for himself. The
// owner removes it, as Eve is no member, but Ben's habit is a member's and is merely hidden for
// her.
test('a folder’s owner takes out what somebody who was put out has made a habit, and only hides what is others’', async () => {
  const eve = await planner.signUp('eve');
  const madeBy = ({ uid }: Person) => ({ title: 'Shame', goalId: 'home', userId: uid });
  await planner.write({ 'goals/home/routine/hers': madeBy(eve), 'goals/home/routine/his': madeBy(ben) });
  const removal = (id: string) => job('routine', { id }, 'isDelete');
  await sync([removal('hers')], ben);
  expect(await read('goals/home/routine/hers')).toMatchObject({ [ben.uid]: true });
  await sync([removal('hers'), removal('his')]);
  expect(await read('goals/home/routine/hers')).toBeNull();
  expect(await read('goals/home/routine/his')).toMatchObject({ [ann.uid]: true });
});

// Posts point to what they belong to by id and by collection. Both posts name the diary, so the
// task with the same id as one of them must leave that post alone.
test('a note takes its post along, and a task no post that has its id', async () => {
  const postOf = (attachmentId: string) => ({ userId: ann.uid, attachmentId, attachmentCollectionName: 'diary' });
  const item = { text: 'Odd', goalId: 'home' };
  const posts = { 'posts/a': postOf('a'), 'posts/b': postOf('b') };
  await planner.write({ ...posts, 'goals/home/diary/a': item, 'goals/home/task/b': item });
  await sync([job('note', { id: 'a' }, 'isDelete'), job('task', { id: 'b' }, 'isDelete')]);
  expect([await read('posts/a'), await read('posts/b')]).toEqual([null, postOf('b')]);
});

// Here the browser's way of deleting is used: one commit removes the habit and lowers the folder's
// count. Nobody else has counted the run, so it goes; Ben has days on the walk, so that is only
// hidden.
test('who deletes a habit takes from nobody the days that they have counted', async () => {
  const [walk, day] = ['goals/home/routine/walk', 'checkins/04-13-2026'];
  await planner.write({
    [`${walk}/users/${ann.uid}/${day}`]: { total: 1 },
    [`${walk}/users/${ben.uid}/${day}`]: { total: 2 },
    'goals/home/routine/run': { title: 'Run', goalId: 'home', userId: ann.uid },
    'goals/home': { ...(await read('goals/home')), totalRoutines: 2 },
    [`goals/home/routine/run/users/${ann.uid}/${day}`]: { total: 1 },
  });
  const path = `/v1/projects/norim-local/databases/(default)/documents`;
  const home = `${path.slice(4)}/goals/home`;
  for (const [left, id] of ['run', 'walk'].entries()) {
    // Each commit sets the count that the client expects: 1 after the first habit, 0 after the
    // second. Integers travel as strings in Firestore's JSON.
    const count = { name: home, fields: { totalRoutines: { integerValue: `${1 - left}` } } };
    const writes = [
      { delete: `${home}/routine/${id}` },
      { update: count, updateMask: { fieldPaths: ['totalRoutines'] } },
    ];
    await ann.ask(`${path}:commit`, { writes });
  }
  // The count of 0 sent with the walk must not be taken over, because the habit is still there.
  // Taking it would leave the folder counting fewer habits than it holds.
  expect(await read('goals/home')).toMatchObject({ totalRoutines: 1 });
  expect(await read(walk)).toMatchObject({ title: 'Walk', [ann.uid]: true });
  expect(await read('goals/home/routine/run')).toBeNull();
});

// One job type means three things: for Ben, isDelete with a completed state finishes the folder
// and without one leaves it; for the owner it deletes. The steps build on each other, so their
// order can't be changed.
test('folders: members change what is theirs to change, leave, and complete; owners delete', async () => {
  const edit = { id: 'home', title: 'Taken over', rank: 3, totalTasks: 99 };
  expect((await sync([job('goal', edit, 'isUpdate')], ben)).accepted).toEqual([0]);
  // Ben sent a title and a count as well. Without opened these are dropped quietly and the rank is
  // kept, so the job is accepted although only a part of it was his to change.
  expect(await read('goals/home')).toMatchObject({ title: 'home', rank: 3, totalTasks: 2 });

  await sync([job('goal', { id: 'home', myGoalData: { isCompleted: true } }, 'isDelete')], ben);
  expect(await read(`users/${ben.uid}/timeline/home`)).toMatchObject({ isCompleted: true });
  // Ben has finished it for himself, in his timeline. The mark on the folder belongs to the owner,
  // and it would bar members from adding tasks.
  expect(await read('goals/home')).not.toHaveProperty('isMarkedCompletedByOwner');

  await sync([job('goal', { id: 'home' }, 'isDelete')], ben);
  expect([await read(`goals/home/users/${ben.uid}`), await read(`users/${ben.uid}/timeline/home`)]).toEqual([
    null,
    null,
  ]);
  expect(await read('goals/home')).toMatchObject({ totalUsers: 1 });

  await sync([job('goal', { id: 'home' }, 'isDelete')]);
  // The deleted folder is kept under deleted_goals, so its title can still be read there.
  expect([await read('goals/home'), await read('deleted_goals/home')]).toMatchObject([null, { title: 'home' }]);
});

// Three kinds of broken input follow: a field of the wrong type, half a letter in an id, and
// nesting too deep to walk. In each case the sound job in the same queue must still be stored.
test('one broken item keeps nothing else from arriving', async () => {
  const broken = job('event', { id: 'phone.2', title: 'Lunch', date: '2026-04-14', bgColors: 'red' });
  const reply = await sync([broken, null, job('task', { id: 'old', text: 'Renamed' }, 'isUpdate')]);
  expect(reply.accepted).toEqual([2]);
  expect(reply.rejected).toHaveLength(2);

  // Others put into a record what they like, and the phone sends all of it when its person ticks it off.
  const subTasks = [{ id: 'OFFLINE\ud800', text: 'Step' }];
  expect(await sync([job('task', { id: 'old', subTasks }, 'isUpdate')])).toMatchObject({ accepted: [0] });

  const jobs = [job('task', { id: 'old', text: 'DEEP' }), job('task', { id: 'old', text: 'Flat' }, 'isUpdate')];
  // The deep value is put into the finished text, since building it as an object and turning that
  // into JSON could overflow the stack here in the test. The device can't be made into a string
  // either, and must not fail the queue.
  const text = JSON.stringify({ storedJobs: jobs, device: { toString: 1 } }).replace('"DEEP"', nested(50_000));
  expect(await ann.ask('/offline-sync/', text)).toMatchObject({
    accepted: [1],
    rejected: [{ job: 0, reason: 'invalid' }],
  });
});

// The odd entries are compared with what the phone sends back. NaN and the infinities become null
// in JSON, and an entry without an id can't be found by one, so matching has to manage without
// exact equality.
test.each([
  ['as it was drawn', { id: 'x' }],
  ['without an id', {}],
  ['with what JSON doesn’t know', { id: 'x', more: [Number.NaN, Number.NEGATIVE_INFINITY, Buffer.from('x')] }],
  ['without an id, with that', { more: [Number.NaN, new Date(now), Buffer.from('x')] }],
  ['named as what a phone has made', { id: 'OFFLINE_x' }],
])('what a member has put into a folder’s lists others change once and take out again: %s', async (_, odd) => {
  const item = { text: 'Shame', title: 'Shame', ...odd };
  for (const [kind, path, lists] of [
    ['goal', 'goals/home', ['labelsArray', 'customFields']],
    ['task', 'goals/home/task/old', ['subTasks', 'filesArray', 'labelsArray']],
  ] as const) {
    const all = (list: object[]) => Object.fromEntries(lists.map((name) => [name, list]));
    // The field alike holds the same offline id as one of the odd entries. Replacing it in one
    // place but not in the other would make the phone's record differ from the stored one.
    await planner.write({ [path]: { ...(await read(path)), ...all([item]), alike: { id: 'OFFLINE_x' } } });
    // First the entry is changed, then the list is emptied. The record is read anew for each step,
    // so the second edit starts from what the first has left.
    for (const left of [[{ ...item, text: 'Shade' }], []]) {
      const opened = { id: path.split('/').at(-1), ...(await read(path)) };
      const edit = job(kind, { ...opened, ...all(left) }, 'isUpdate');
      expect(await sync([{ ...edit, opened }])).toMatchObject({ rejected: [] });
      expect(await read(path)).toMatchObject(all(left.map(({ text }) => expect.objectContaining({ text }))));
    }
  }
});

test.each([
  ['goal', 'goals/home', 'labelsArray', [Number.NaN]],
  ['task', 'goals/home/task/old', 'subTasks', [Number.POSITIVE_INFINITY]],
  ['task', 'goals/home/task/old', 'itemCustomValuesObject', { size: Number.NaN }],
] as const)('no member keeps others from adding something: %s %s %s', async (kind, path, list, odd) => {
  const name = `projects/norim-local/databases/(default)/documents/${path}`;
  const update = { name, fields: toFields({ [list]: odd }) };
  const commit = { writes: [{ update, updateMask: { fieldPaths: [list] } }] };
  // Whether this write is taken or refused doesn't matter. In both cases the edit that follows has
  // to succeed, so a refusal is ignored.
  await ben.ask('/v1/projects/norim-local/databases/(default)/documents:commit', commit).catch(() => {});
  // A phone gets records as JSON, where NaN and Infinity turn into null. Going through text once
  // gives opened the same shape, which then differs from what may be stored.
  const opened = JSON.parse(JSON.stringify({ id: path.split('/').at(-1), ...(await read(path)) }));
  const more = Array.isArray(odd)
    ? [...(opened[list] ?? []), { id: 'x', text: 'New' }]
    : { ...opened[list], colour: 'red' };
  const edit = job(kind, { ...opened, [list]: more }, 'isUpdate');
  expect(await sync([{ ...edit, opened }])).toMatchObject({ rejected: [] });
});

// The stored text has 3,000 times 18 letters and 7 more, 54,007. What was there before may stay or
// get shorter; only making it longer, here twice as long, is refused.
test('what earlier versions took stays, and a phone goes on with it', async () => {
  const details = `${'Once upon a time. '.repeat(3000)}The end`;
  const opened = { id: 'old', goalId: 'home', text: 'Old', details, isCompleted: false };
  await planner.write({ 'goals/home/task/old': opened });
  const edit = (more: object) => ({ ...job('task', { ...opened, ...more }, 'isUpdate'), opened });
  const shorter = details.replace('Once upon a time. ', '');
  // The second edit starts from the long text although the first has been stored by then. They
  // change different fields, so both arrive. The third would grow the text and is refused without
  // harm to them.
  const jobs = [edit({ text: 'Novel' }), edit({ details: shorter }), edit({ details: details + details })];
  expect(await sync(jobs)).toMatchObject({ accepted: [0, 1], rejected: [{ job: 2, reason: 'invalid' }] });
  expect(await read('goals/home/task/old')).toMatchObject({ text: 'Novel', details: shorter });
  const all = await ann.get('/all-user-data/', { userId: ann.uid, timestamp: `${now}`, userLocalTimestamp: `${now}` });
  expect(all.tasks.find(({ id }: { id: string }) => id === 'old').details).toBe(shorter);

  // The oldest tasks have their description in another field, and notes no title.
  const novel = { id: 'novel', goalId: 'home', text: 'Novel', body: details };
  const note = { id: 'novel', goalId: 'home', userId: ann.uid, text: details };
  await planner.write({ 'goals/home/task/novel': novel, 'goals/home/diary/novel': note });
  const others = [
    { ...job('task', { ...novel, isCompleted: true }, 'isComplete'), opened: novel },
    { ...job('note', { ...note, text: shorter }, 'isUpdate'), opened: note },
  ];
  // Ticking a task or shortening a note must not fail because of a long text that the person
  // didn't make longer, whichever field it is in.
  expect(await sync(others)).toMatchObject({ accepted: [0, 1] });
  // The tick also carries the old description over: it was stored as body and is found under
  // details afterwards, at its full length.
  expect(await read('goals/home/task/novel')).toMatchObject({ details, isCompleted: true });
  expect(await read('goals/home/diary/novel')).toMatchObject({ text: shorter });

  // Pages don't know of a file that only somebody's phone has.
  const photo = { id: 'photo', goalId: 'home', text: 'Photo', filesArray: [{ uri: 'file:///photo.jpg' }] };
  await planner.write({ 'goals/home/task/photo': photo });
  // A new task with a file that only a phone has is refused, but here the file was stored before.
  // The person merely ticks the task off, so it goes through, as does the deletion after it.
  const tick = { ...job('task', { ...photo, isCompleted: true }, 'isComplete'), opened: photo };
  expect(await sync([tick])).toMatchObject({ accepted: [0] });
  expect(await read('goals/home/task/photo')).toMatchObject({ isCompleted: true });
  expect(await sync([{ ...job('task', photo, 'isDelete'), opened: null }])).toMatchObject({ accepted: [0] });
  expect(await read('goals/home/task/photo')).toBeNull();
});

/** Forty phones bring what their people have done in a night. */
async function comeBackAtOnce() {
  const colleagues = await Promise.all(Array.from({ length: 40 }, (_, n) => planner.signUp(`colleague${n}`)));
  const night = () => Array.from({ length: 15 }, (_, n) => job('event', { id: `phone.${n}`, title: 'Lunch' }));
  // A search would let others in while it counts.
  const events = planner.database.sql.prepare("SELECT id FROM documents WHERE collectionGroup = 'agenda'");
  const countTaken = () => events.all().length;
  const end = Promise.all(colleagues.map((each) => sync(night(), each)));
  await expect.poll(countTaken, { interval: 5 }).toBeGreaterThan(40);
  return { countTaken, end };
}

// Ben asks again and again while the rush lasts, one request at a time. Each await also lets the
// callback run that ends the loop. If the rush held the server, he would get through only a few
// times.
test('others are served while the work of weeks is taken over', async () => {
  let isOver = false;
  const end = (await comeBackAtOnce()).end.then(() => {
    isOver = true;
  });
  let served = 0;
  for (; !isOver; served++) await ben.ask(`/all-user-data/?userId=${ben.uid}`, { userId: ben.uid });
  expect(served).toBeGreaterThan(30);
  await end;
});

// A thousand long works stand in line, and thirty people then save two edits each. The counter
// tells how many works had their turn before the last edit was stored: below 30 means less than
// one for each person.
test('what people save waits for no long works, nor for what others save', async () => {
  const people = await Promise.all(Array.from({ length: 30 }, (_, at) => planner.signUp(`colleague${at}`)));
  let turns = 0;
  const works = Array.from({ length: 1000 }, () =>
    nextTurn('127.0.0.1').then(() => {
      turns += 1;
    }),
  );
  const edit = (id: string, aboutMe: string) => job('person', { id, aboutMe }, 'isUpdate');
  await Promise.all(people.map((one) => sync([edit(one.uid, 'Sails'), edit(one.uid, 'Rows')], one)));
  // Has to be read before the works are awaited, as by then it would be 1,000.
  const waitedFor = turns;
  await Promise.all(works);
  expect(waitedFor).toBeLessThan(30);
});

test('what somebody saves at this moment waits for nothing that their colleagues have done in a night', async () => {
  const { countTaken, end } = await comeBackAtOnce();
  // Holds how many events of the colleagues were stored while each of Ben's five edits was on its
  // way.
  const waitedFor: number[] = [];
  for (const text of ['Once', 'Twice', 'Again', 'And again', 'At last']) {
    const before = countTaken();
    await sync([job('task', { id: 'old', text }, 'isUpdate')], ben);
    waitedFor.push(countTaken() - before);
  }
  await end;
  // A busy machine takes over more in the same moment now and then. If they took turns, it would be one of each of the forty every time.
  expect(Math.min(...waitedFor)).toBeLessThan(30);
});

// Forty edits touch a record of half a million letters, each changing a few. A copy for each would
// be 20 million letters, well above the 12 million that the answer may have.
test('many small changes of a large record fill no memory with its copies', async () => {
  const long = 'x'.repeat(500_000);
  await planner.write({ ...folderOf('home', [ann.uid]), 'goals/home/task/t': { text: 'Old', goalId: 'home', long } });
  // Neither this text nor the long field matches the stored record, so the server has to read and
  // merge each time instead of taking the phone's state as it is.
  const opened = { id: 't', goalId: 'home', text: 'Older' };
  const jobs = Array.from({ length: 40 }, (_, i) => ({
    ...job('task', { ...opened, text: `New ${i}` }, 'isUpdate'),
    opened,
  }));
  const reply = await sync(jobs);
  expect(reply.accepted).toHaveLength(40);
  expect(JSON.stringify(reply).length).toBeLessThan(12_000_000);
});

// The queue is long enough to be still at work when the password changes. That ends the session,
// and the running request has to stop with 401 instead of storing the rest.
test('what somebody sends ends with their session', async () => {
  const accounts = (method: string, request: object) =>
    planner.send(`/identitytoolkit.googleapis.com/v1/accounts:${method}`, request);
  const { idToken } = await accounts('signInWithPassword', { email: 'ann@example.test', password: 'secret1' });
  const jobs = Array.from({ length: 3000 }, (_, i) => job('task', { id: `OFFLINE long ${i}` }));
  // The expectation is set up before anything is awaited. The refusal may come during the password
  // change, and without somebody listening it would count as unhandled.
  const reply = expect(sync(jobs)).rejects.toThrow('401');
  await accounts('update', { idToken, password: 'secret2' });
  await reply;
});

/**
 * Writes JSON by hand, so that depth costs no stack: two levels give [[]].
 */
const nested = (levels: number) => `${'['.repeat(levels)}${']'.repeat(levels)}`;

// Sent as raw text to another function than the queue, so the limits hold for requests in general.
// Each row breaks one of them: 20,000 levels, 3,000,000 letters, 300,001 values, and an object
// whose toString is a number and can't be called.
test.each([
  ['too deep', nested(20_000), '413'],
  ['too long', `"${'x'.repeat(3_000_000)}"`, '413'],
  ['of too many values', `[${'0,'.repeat(300_000)}0]`, '413'],
  ['of what nobody can make a text of', '{"start":[{"toString":1}]}', '400'],
])('a request that is %s is refused', async (_, data, status) => {
  await expect(ann.ask('getIntelligentSlots', `{"data":${data}}`)).rejects.toThrow(status);
});

// None of the three tasks is in the folder any more, and still each deletion is accepted. What
// counts is the archive: the first goes, the second stays because its job itself says when it was
// archived.
test('what was deleted goes from the archive, too, unless an older app has just put it there itself', async () => {
  const archived = { text: 'Old', goalId: 'home', dateArchived: now, archivedByUserId: ben.uid };
  await planner.write({ 'archived_tasks/old': archived, 'archived_tasks/hers': archived, 'goals/home/task/old': null });
  await planner.write({ 'archived_tasks/foreign': { ...archived, goalId: 'elsewhere' } });
  const jobs = [{ id: 'old' }, { id: 'hers', dateArchived: now }, { id: 'foreign' }];
  expect((await sync(jobs.map((item) => job('task', item, 'isDelete')))).accepted).toEqual([0, 1, 2]);
  const left = await planner.data.find({ collection: 'archived_tasks' });
  // The foreign one lies in the archive under another folder than the job names. The id alone
  // isn't enough to remove it.
  expect(left.map(({ id }) => id).sort()).toEqual(['foreign', 'hers']);
});

// Moving makes a new record and removes the old one, and has to do both or neither. Each row
// spoils one end: the source can't be read, the target can't be written, or the source is no
// longer there.
test.each([
  ['from where the person may not read', 'bens', 'home', 'not-allowed'],
  ['to where they may not write', 'home', 'bens', 'not-allowed'],
  ['after somebody has deleted it', 'gone', 'home', 'gone'],
])('nothing goes to another folder %s, and what was there stays', async (_, from, to, reason) => {
  await planner.write({
    ...folderOf('bens', [ben.uid]),
    'goals/bens/task/deck': { text: 'Deck', details: 'Scrub', goalId: 'bens' },
    'goals/home/task/deck': { text: 'Deck', details: 'Scrub', goalId: 'home' },
  });
  const movedFrom = { id: 'deck', goalId: from, text: 'Deck', details: '' };
  const move = { ...job('task', { id: 'OFFLINE_1', text: 'Deck', goalId: to }), opened: null, movedFrom };
  // A second move that starts from the result of the first. As that was refused, its source
  // doesn't exist, and the person must not get a half-empty card at home made from the phone's
  // copy.
  const onwards = { ...job('task', { id: 'OFFLINE_2', text: 'Deck' }), opened: null, movedFrom: move.item };
  expect((await sync([move, onwards])).rejected).toEqual([
    { job: 0, reason },
    { job: 1, reason: 'not-allowed' },
  ]);
  // The deck at home is still there in each of the rows, and neither offline task has been made.
  expect((await tasksAtHome()).map(({ id }) => id).sort()).toEqual(['deck', 'doomed', 'old']);
  expect(await read('goals/bens/task/deck')).toMatchObject({ details: 'Scrub' });
});

// The move fails because its source is gone. The later edits know the task only by its offline id;
// if they were allowed to make it from the phone's copy, the deleted task would be back in the
// other folder.
test('what others have moved or deleted isn’t back when somebody who moved it offline goes on with it there', async () => {
  await planner.write(folderOf('boat', [ann.uid]));
  const movedFrom = { id: 'gone', goalId: 'home', text: 'Deck' };
  const item = { id: 'OFFLINE_1', text: 'Deck', goalId: 'boat' };
  const later = (flag: 'isUpdate' | 'isComplete', change: object) => ({
    ...job('task', { ...item, ...change }, flag),
    opened: item,
  });
  const { rejected } = await sync([
    { ...job('task', item), opened: null, movedFrom },
    later('isUpdate', { details: 'Scrub' }),
    later('isComplete', { isCompleted: true }),
  ]);
  expect(rejected.map(({ reason }: { reason: string }) => reason)).toEqual(['gone', 'gone', 'gone']);
  expect(await planner.data.find({ collection: 'goals/boat/task' })).toEqual([]);
});

// What was attached appears neither in the job nor in the state the phone moved from. It therefore
// has to be read from the old record, or the move would lose it.
test.each([
  ['task', 'task', { text: 'Deck', filesArray: [{ name: 'plan.txt', uri: 'https://x/plan' }] }],
  ['note', 'diary', { text: 'Deck', imageUrl: 'https://x/deck.jpg' }],
] as const)('a %s takes to another folder what others have attached to it meanwhile', async (kind, place, attached) => {
  await planner.write({ ...folderOf('boat', [ann.uid]), [`goals/home/${place}/deck`]: attached });
  const movedFrom = { id: 'deck', goalId: 'home', text: 'Deck' };
  await sync([{ ...job(kind, { id: 'new', text: 'Deck', goalId: 'boat' }), opened: null, movedFrom }]);
  expect(await read(`goals/boat/${place}/new`)).toMatchObject(attached);
});

// The only column left is number 2, while both cards ask for 1. A card in a column that doesn't
// exist would be seen nowhere, so each gets column 2 and the status that goes with its title.
test('a card whose column was deleted meanwhile comes into the first one, whether it was made or moved', async () => {
  await planner.write({
    ...folderOf('home', [ann.uid], { columns: [{ id: 2, title: 'Doing' }] }),
    'goals/home/task/old': { text: 'Old', goalId: 'home', columnId: 2, position: 1 },
  });
  const opened = { id: 'old', goalId: 'home', text: 'Old', columnId: 2, position: 1 };
  const moved = { ...job('task', { ...opened, columnId: 1, position: 0 }, 'isUpdate'), opened };
  const { accepted } = await sync([moved, job('task', { id: 'OFFLINE_1', text: 'New', columnId: 1 })]);
  expect(accepted).toEqual([0, 1]);
  const cards = (await tasksAtHome()).map(({ data }) => data).filter(({ text }) => text !== 'Doomed');
  expect(cards).toMatchObject([
    { columnId: 2, chosenTaskStatus: { title: 'Doing' } },
    { columnId: 2, chosenTaskStatus: { title: 'Doing' } },
  ]);
});

// Seven jobs go out twice. The first three are Ann's to send, with a notice to somebody who
// doesn't exist among them; the others write into a foreign folder, use a key with a dot, or give
// a text where fields belong.
test('a message and a comment arrive once, with their news; nobody writes more by them than by hand', async () => {
  await planner.write(folderOf('foreign', [ben.uid]));
  const notice = (id: string, toUserId: string) => ({
    path: `generic_notifications/${id}`,
    fields: { userId: ann.uid, toUserId, goalId: 'home', text: 'Hi', type: 'TASK_UPDATE', attachmentId: 'NONE' },
  });
  const entry = { userId: ann.uid, text: 'Blue', taskId: 'OFFLINE_9' };
  const message = (folder: string) => ({
    id: `m-${folder}`,
    documents: [
      {
        path: `goals/${folder}/messages/m`,
        fields: { text: 'Hi', userId: ann.uid, dateCreated: now, isSystem: false },
      },
      { path: `goals/${folder}`, fields: { latestComment: 'Hi' }, raise: { totalComments: 1 } },
    ],
  });
  const jobs = [
    job('task', { id: 'OFFLINE_9', text: 'Paint' }),
    job('bundle', {
      id: 'c',
      taskId: 'OFFLINE_9',
      documents: [],
      news: [notice('to-ben', ben.uid), notice('to-none', 'nobody')],
      entries: [{ path: 'task_comments/home/OFFLINE_9/1', value: entry }],
    }),
    job('bundle', message('home')),
    job('bundle', message('foreign')),
    job('bundle', { id: 'e', documents: [], entries: [{ path: 'task_comments/foreign/t/1', value: entry }] }),
    job('bundle', { id: 'f', documents: [], entries: [{ path: 'task_comments/home/t/1', value: { 'a.b': 1 } }] }),
    job('bundle', { id: 'g', documents: [{ path: 'goals/home', fields: 'all' }] }),
  ];
  const first = await sync(jobs);
  expect(first.rejected.map(({ job: at }: { job: number }) => at).sort()).toEqual([3, 4, 5, 6]);
  await sync(jobs);
  const task = first.ids.OFFLINE_9;
  // The offline id stood both in the entry's path and inside its value. Both must name the real
  // task, or the comment would lie under a task that nobody can open.
  expect(await planner.data.readTree(`task_comments/home/${task}`)).toEqual({ 1: { ...entry, taskId: task } });
  // Strangers may read the folder's record, and its chat is for members.
  expect(await read('goals/home')).toMatchObject({ totalComments: 1, latestComment: null });
  expect(await read('goals/foreign/messages/m')).toBeNull();
  const told = async () => (await planner.data.find({ collection: `users/${ben.uid}/notifications` })).length;
  // Notices may arrive after the answer, so the test waits for them. One means that the repeat has
  // told Ben nothing again.
  await expect.poll(told).toBe(1);
});

// The comment is stored first and the news after it. If that second write is turned away for lack
// of room, it has to be tried again, because the phone considers the comment done and won't send
// it any more.
test('others hear of a comment also when the memory was full after it was stored', async () => {
  const fields = { userId: ann.uid, toUserId: ben.uid, goalId: 'home', text: 'Hi', type: 'TASK_UPDATE' };
  const entry = { path: 'task_comments/home/old/1', value: { userId: ann.uid, text: 'Blue', taskId: 'old' } };
  const news = [{ path: 'generic_notifications/n', fields }];
  // Taken before the spy is put in its place, so that the replacement can still call the real one.
  const { writeSoon } = planner.database;
  let own = 0;
  vi.spyOn(planner.database, 'writeSoon').mockImplementation((run, asker = '') =>
    asker.startsWith(ann.uid) && ++own === 2 ? Promise.reject(new Refusal(503, 'Full')) : writeSoon(run, asker),
  );
  await sync([job('bundle', { id: 'c', taskId: 'old', documents: [], news, entries: [entry] })]);
  await expect.poll(() => planner.data.find({ collection: `users/${ben.uid}/notifications` })).toHaveLength(1);
  expect(own).toBe(3);
});

// Ben is to hear of 301 things at once and Cat of one, at the very end of the list. Too much for
// Ben may neither undo the comment nor keep the news after his from reaching her.
test('a comment stays although somebody has heard too much within an hour, and all others hear of it', async () => {
  const cat = await planner.signUp('cat');
  await planner.write(folderOf('home', [ann.uid, ben.uid, cat.uid]));
  const path = 'task_comments/home/old/1';
  const news = [...Array(301).fill(ben.uid), cat.uid].map((toUserId, n) => ({
    path: `generic_notifications/n${n}`,
    fields: { userId: ann.uid, toUserId, goalId: 'home', text: 'Hi', type: 'TASK_UPDATE' },
  }));
  const value = { userId: ann.uid, text: 'Blue', taskId: 'old' };
  const comment = { id: 'c', taskId: 'old', documents: [], news, entries: [{ path, value }] };
  expect(await sync([job('bundle', comment)])).toMatchObject({ accepted: [0] });
  expect(await planner.data.readTree(path)).toEqual(value);
  const told = ({ uid }: Person) => planner.data.find({ collection: `users/${uid}/notifications` });
  // Of one friend the newest stay in the list.
  await expect.poll(() => told(ben)).toHaveLength(50);
  await expect.poll(() => told(cat)).toHaveLength(1);
});

// Each pair names one document twice: first with a change that Ben may not make, then with one
// that looks harmless. Rights have to be checked for both, since looking only at the last for a
// path would let the first through.
test('no change hides behind an allowed one of the same document, or behind an odd spelling of its place', async () => {
  const twice = (path: string, fields: object | null, raise = {}) => [
    { path, fields },
    { path, fields: {}, raise },
  ];
  const entry = { userId: ben.uid, text: 'Where a task has its comments' };
  const bundles = [
    { documents: twice('goals/home', { userId: ben.uid }, { totalComments: 1 }) },
    { documents: twice('goals/home', null, { totalComments: 1 }) },
    { documents: twice(`users/${ann.uid}`, { name: 'Ben' }, { totalProfileVisits: 1 }) },
    { documents: twice(`users/${ben.uid}`, { isAdmin: true }) },
    { documents: [], entries: [{ path: 'task_comments/home//1', value: entry }] },
  ];
  const before = await Promise.all(['goals/home', `users/${ann.uid}`, `users/${ben.uid}`].map(read));
  const { accepted } = await sync(
    bundles.map((each, i) => job('bundle', { id: `b${i}`, ...each })),
    ben,
  );
  expect(accepted).toEqual([]);
  expect(await Promise.all(['goals/home', `users/${ann.uid}`, `users/${ben.uid}`].map(read))).toEqual(before);
  expect(await planner.data.readTree('task_comments/home')).toBeNull();
});

// The note in the job equals the one in opened, so the person hasn't changed it; only the total
// went from 1 to 2. Ann's other device wrote the stored note, and it stays.
test("a count on one device leaves the day's note of another", async () => {
  const day = { routineId: 'walk', dateRestrictedTo: '04-14-2026' };
  const path = `goals/home/routine/walk/users/${ann.uid}/checkins/04-14-2026`;
  await planner.write({ [path]: { ...day, total: 1, note: 'By the sea' } });
  const count = { ...job('checkin', { ...day, total: 2, note: 'Old' }), opened: { ...day, total: 1, note: 'Old' } };
  await sync([count]);
  expect(await read(path)).toMatchObject({ total: 2, note: 'By the sea' });
});

// The record has grown by 1.5 million letters. Leaving and deleting both have to work on it, as a
// folder too large to be removed would stay with its owner for good.
test('a folder that somebody has filled as far as they may is deleted by its owner', async () => {
  await planner.write({ 'goals/home': { ...(await read('goals/home')), filler: 'x'.repeat(1_500_000) } });
  expect((await sync([job('goal', { id: 'home' }, 'isDelete')], ben)).accepted).toEqual([0]);
  expect((await sync([job('goal', { id: 'home' }, 'isDelete')])).accepted).toEqual([0]);
  expect(await read('goals/home')).toBeNull();
});

// An edit is stored as a whole or not at all. Here the shorter title would be fine, but the
// columns come to more than 160,000 letters, and a title saved without them would look like
// success.
test('nobody is told that all of an edit was saved where a part of it was too long, or not theirs to change', async () => {
  const opened = { id: 'home', title: 'Home, where we all meet', columns: [{ id: 1, title: 'To do' }] };
  const full = [
    { id: 1, title: 'To do', unseen: 'x'.repeat(90_000) },
    ...Array.from({ length: 8 }, (_, id) => ({ id: id + 2, unseen: 'x'.repeat(9000) })),
  ];
  const edit = (changes: object) => ({ ...job('goal', { ...opened, ...changes }, 'isUpdate'), opened });
  await planner.write({ 'goals/home': { ...(await read('goals/home')), ...opened } });
  const before = await read('goals/home');
  const reply = await sync([edit({ title: 'Home', columns: full })]);
  expect(reply.rejected).toEqual([{ job: 0, reason: 'invalid' }]);
  // Nobody but its owner gives it another name.
  const columns = [{ id: 1, title: 'To do at home' }];
  // With opened the server knows that Ben changed the title on purpose, so he is told. An early
  // app's job without it has such fields dropped in silence.
  expect((await sync([edit({ title: 'Home', columns })], ben)).rejected).toEqual([{ job: 0, reason: 'not-allowed' }]);
  expect((await sync([edit({ columns: full })], ben)).rejected).toEqual([{ job: 0, reason: 'invalid' }]);
  expect(await read('goals/home')).toEqual(before);
});

// Years of events fill the person's own record with thousands of entries, under long ids or plain
// numbers. Profile edits, a new event and a raise of points all touch that record and have to go
// on working at this size.
test.each([
  ['an iPhone', 3000, (at: number) => `E621E1F8-C36C-495A-93FC-${at}`],
  ['an Android phone, which numbers events', 12_000, (at: number) => `${1000 + 7 * at}`],
])('who has planned for years on %s goes on with it, and with their profile', async (_, count, idOf) => {
  const noted = Array.from({ length: count }, (_, at) => [idOf(at), { bgColors: '#8c6bc8', categoryId: null }]);
  await planner.write({ [`users/${ann.uid}`]: { userEvents: Object.fromEntries(noted) } });
  const profile = { id: ann.uid, aboutMe: 'Sails' };
  const lunch = job('event', { id: 'new', title: 'Lunch', date: '2026-04-14', categoryId: 'food' });
  expect(await sync([{ ...job('person', profile, 'isUpdate'), opened: { id: ann.uid } }, lunch])).toMatchObject({
    rejected: [],
  });
  // Both jobs of one queue changed the same document. Finding the profile text and the new event
  // in it shows that neither has overwritten the other.
  const { aboutMe, userEvents } = (await read(`users/${ann.uid}`)) ?? {};
  expect([aboutMe, userEvents]).toMatchObject(['Sails', { new: { categoryId: 'food' } }]);

  const points = { id: '1', documents: [{ path: `users/${ann.uid}`, fields: {}, raise: { totalPoints: 5 } }] };
  const answer = await sync([{ ...job('bundle', points), opened: null }]);
  expect(answer).toEqual({ accepted: [0], rejected: [], ids: {} });
});
