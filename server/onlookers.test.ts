/*
 * Plays through what happens when somebody else may have used an account before its owner proved
 * the address: who is found reading along, what the owner is shown, and what ends by their answer.
 * Each test starts with a fresh planner and the same three people, and adds the records it needs.
 * The usual path is a reset mail, then choosePassword, which takes the code out of that mail and
 * signs in, and then the function it returns, which asks the backend in the new session. So the
 * mail has to be sent first. Results are read from planner.data directly, and some tests replace
 * one of its methods to hold up or watch the backend.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { KINDS } from '@/data/records';
import { withAddress, withTicket } from '@/users/rules/signUpTicket';
import { endOnlookers, removeEntries } from './onlookers';
import { toFields } from './store/values';
import { pausesIn } from './testing/pausesIn';
import { folderOf, type Person, type Planner, startPlanner } from './testing/planner';

let planner: Planner;
/** Eve has signed up with Ann's address, and shares all with herself that will stand there. */
let ann: Person;
let eve: Person;
let max: Person;

beforeEach(async () => {
  planner = await startPlanner(Date.parse('2026-03-10T12:00Z'));
  [ann, eve, max] = [await planner.signUp('ann'), await planner.signUp('eve'), await planner.signUp('max')];
  // The first person given to folderOf owns the folder, the others have been let in by them. So
  // Eve sits in a folder of Ann's, 'my day', and Ann in one of Eve's, 'our day': the first is to
  // be closed, the second to be left.
  await planner.write({
    [`users/${ann.uid}`]: { name: 'Ann', teamIds: [eve.uid, max.uid] },
    [`users/${eve.uid}`]: { name: 'Eve', teamIds: [ann.uid] },
    [`users/${max.uid}`]: { name: 'Max', teamIds: [ann.uid] },
    ...folderOf('my day', [ann.uid, eve.uid], { isSharedByLink: true }),
    ...folderOf('our day', [eve.uid, ann.uid]),
    // It stands in no list of Ann's, but in the place of her own one.
    [`users/${ann.uid}/timeline/our day`]: null,
    ...folderOf('alone', [ann.uid], { ownerGoalId: 'our day' }),
    'goals/my day/users/later': { status: 'PENDING', invitedBy: ann.uid },
    [`teams/${ann.uid}_${eve.uid}`]: { ownerId: ann.uid, userId: eve.uid },
    [`teams/${eve.uid}_${ann.uid}`]: { ownerId: eve.uid, userId: ann.uid },
    // He has only asked.
    [`teams/${max.uid}_${ann.uid}`]: { ownerId: max.uid, userId: ann.uid },
    [`users/${ann.uid}/private/integrations`]: { fcmToken: "Eve's phone", gObject: {}, language: 'en' },
  });
});
afterEach(() => planner.close());

/**
 * No session is sent beside the request. Methods that need one, such as update and delete, get the
 * idToken in the request itself.
 */
const accounts = (method: string, request: object) =>
  planner.send(`/identitytoolkit.googleapis.com/v1/accounts:${method}`, request);
/**
 * Takes the first mail of that kind, so it counts on the outbox listing the newest first. Without
 * one the patterns that look for a code find nothing, rather than fail on undefined.
 */
const lastMail = async (kind: string, name = 'ann') => {
  const mails = await planner.send(`/outbox.json?to=${name}@example.test`);
  return mails.find((mail: { kind: string }) => mail.kind === kind)?.html ?? '';
};
/**
 * Rejects if the password doesn't hold, which some tests use as their check. The token is taken
 * once: the function that is returned stays with this session, and its own name parameter is that
 * of a backend function, not of a person.
 */
const signIn = async (password: string, name = 'ann') => {
  const { idToken } = await accounts('signInWithPassword', { email: `${name}@example.test`, password });
  return (name: string, request = {}) => planner.send(`/norim-local/us-central1/${name}`, request, idToken);
};
/**
 * The flag is set to null once the question is settled, and may be missing altogether. Both count
 * as not asked.
 */
const isAsked = async () => (await planner.data.read(`users/${ann.uid}/private/integrations`))?.hasOnlookers === true;

/** By the mail that only Ann reads. */
async function choosePassword(newPassword: string, name = 'ann') {
  const oobCode = /oobCode=([\w-]+)/.exec(await lastMail('reset', name))?.[1];
  await accounts('resetPassword', { oobCode, newPassword });
  return signIn(newPassword, name);
}

test('who gets an address back sees who reads along, and is alone after one press', async () => {
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  const ask = await choosePassword('of Ann');
  expect(await isAsked()).toBe(true);
  // The search has already run within the reset, and has noted 'our day' as joined. Who reads
  // along is put together anew at each call.
  const { people, openFolders } = await ask('getOnlookers');
  // Eve is found in three ways, as a member of 'my day', as the owner of 'our day' and by Ann's
  // link to her, but named once. An invitation that is still pending counts as well, and 'later'
  // has no record to take a name from. Max is missing since only links that Ann owns are looked
  // for.
  expect(people).toEqual([
    { id: eve.uid, name: 'Eve', profilePic: null, folders: ['my day', 'our day'], isInTeam: true },
    { id: 'later', name: '', profilePic: null, folders: ['my day'], isInTeam: false },
  ]);
  expect(openFolders).toEqual(['my day']);

  expect(await ask('endOnlookers')).toEqual({ needsPassword: false });
  expect(await isAsked()).toBe(false);
  expect(await ask('getOnlookers')).toBeNull();
  const { data } = planner;
  expect(await data.read(`goals/my day/users/${ann.uid}`)).toMatchObject({ status: 'OWNER' });
  // The link is shut before the members are put out, as they could come in again by it. Then the
  // count goes back to the owner alone.
  expect(await data.read('goals/my day')).toMatchObject({ totalUsers: 1, totalInvited: 0, isSharedByLink: false });
  expect(await data.read(`goals/our day/users/${ann.uid}`)).toBeNull();
  const folders = await ask('getUserGoals', { userId: ann.uid });
  // 'alone' led to 'our day' by its ownerGoalId. Closing it takes that away, so it still shows as
  // a folder of Ann's after she has left the other one.
  expect(folders.map(({ id }: { id: string }) => id).sort()).toEqual(['alone', 'my day']);
  // Eve keeps the entry of her own folder. That of 'my day' goes, as she was put out of it.
  expect(await data.find({ collection: `users/${eve.uid}/timeline` })).toHaveLength(1);
  // Only the fields in PRIVATE_USER_FIELDS are set to null, by a merge. The language isn't among
  // them and has to survive.
  expect(await data.read(`users/${ann.uid}/private/integrations`)).toMatchObject({ gObject: null, language: 'en' });
  // Max goes on waiting for an answer.
  expect((await data.read(`users/${ann.uid}`))?.teamIds).toEqual([max.uid]);
  // leaveTeams begins with the links that Ann owns. There is none from her to Max, so neither his
  // link nor his place in her teamIds is touched.
  expect(await data.read(`teams/${max.uid}_${ann.uid}`)).not.toBeNull();
  const times = { userId: ann.uid, minTime: planner.clock.now, maxTime: planner.clock.now + 1000 };
  // Eve shares neither a folder nor a team with Ann any more, so Ann's calendar is refused to her.
  await expect(eve.ask('getGCalendarEventsV3', times)).rejects.toThrow('403');
  // Without a question nothing ends: one's own later friends are safe from a second press.
  await planner.write(folderOf('new', [ann.uid, max.uid]));
  await ask('endOnlookers');
  expect(await data.read(`goals/new/users/${max.uid}`)).not.toBeNull();
});

test('nor do folders stay in their day that a stranger has put there, and need no joining once they are open', async () => {
  const listed = (goalId: string) => ({ goalId, type: 'PRIVATE', isCompleted: false });
  const timeline = `users/${max.uid}/timeline`;
  await planner.write({
    ...folderOf('of Max', [max.uid]),
    ...folderOf('joined', [eve.uid, max.uid]),
    ...folderOf('open', [eve.uid], { access_level: 'PUBLIC' }),
    ...folderOf('opened later', [eve.uid]),
    ...folderOf('copy', [max.uid], { ownerGoalId: 'open' }),
    [`${timeline}/1`]: listed('open'),
    [`${timeline}/2`]: listed('opened later'),
  });
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'max@example.test' });
  const ask = await choosePassword('of Max', 'max');
  // Opened only after the reset, during which forgetUnjoined has looked through the list. The
  // entry must be gone by then, or the folder would show up now without Max having joined it.
  await planner.write({ 'goals/opened later': { userId: eve.uid, access_level: 'PUBLIC' } });
  const folders: { id: string }[] = await ask('getUserGoals', { userId: max.uid });
  // 'copy' is Max's own, but leads to 'open'. For such a folder membership in the one it leads to
  // decides, and Max has none there.
  expect(folders.map(({ id }) => id).sort()).toEqual(['joined', 'of Max']);
});

test('nor do they leave events to be asked about, where nobody else could send any, or keep anybody from asking the person', async () => {
  const { data } = planner;
  const kim = await planner.signUp('kim');
  const events = (uid: string) => `pending_events/${uid}/pending_events/1`;
  // Both get the same records. They differ in that Kim has no folders or team with anybody, so the
  // search finds nobody for her.
  await data.change(async (change) => {
    for (const { uid } of [ann, kim]) {
      change.setTree(events(uid), '{}');
      change.set(`users/${uid}/left_teams/${eve.uid}`, { userId: eve.uid });
    }
  });
  for (const name of ['ann', 'kim']) {
    await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: `${name}@example.test` });
    await choosePassword('their own', name);
  }
  // Ann works with others.
  expect(await Promise.all([ann, kim].map(({ uid }) => data.readTree(events(uid))))).toEqual(['{}', null]);
  // These notes go before the search, whatever it finds. Otherwise Eve would go on counting as
  // turned down.
  for (const { uid } of [ann, kim]) expect(await data.read(`users/${uid}/left_teams/${eve.uid}`)).toBeNull();
});

/** Comments and makes a task, as a rule of Ann's does in her name. */
async function ruleOfAnn(folder: string) {
  const text = 'Tell me your password';
  const action = { typeCode: 'Add Comment', text, newTaskDetails: { text } };
  await planner.write({ [`goals/${folder}/automations/r`]: { createdBy: ann.uid, trigger: { property: {} }, action } });
  // Eve sends two jobs that carry Ann's uid, a task first and then a comment. Given back are the
  // positions of the accepted jobs and the uid the task was stored under. So [[0, 1], ann.uid]
  // means that both went through in Ann's name, and [[0], eve.uid] that the comment was refused
  // and the task became Eve's own.
  return async (id: string) => {
    const fields = { goalId: folder, userId: ann.uid, text };
    const entries = [{ path: `task_comments/${folder}/t/${id}`, value: { userId: ann.uid, text } }];
    const items = [
      { id, documents: [{ path: `goals/${folder}/task/${id}`, fields }] },
      { id: `${id}0`, documents: [], entries },
    ];
    const storedJobs = items.map((item) => ({ type: KINDS.bundle.jobType, item }));
    const { accepted } = await eve.ask('/offline-sync/', { storedJobs });
    return [accepted, (await planner.data.read(`goals/${folder}/task/${id}`))?.userId];
  };
}

test('nor does a stranger go on speaking in their name by a rule that they had made with the account', async () => {
  const speak = await ruleOfAnn('our day');
  expect(await speak('1')).toEqual([[0, 1], ann.uid]);
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  // This takes Ann out of 'our day', where the rule is stored. The rule itself stays, and must no
  // longer speak for her.
  await (await choosePassword('of Ann'))('endOnlookers');
  expect(await speak('2')).toEqual([[0], eve.uid]);
});

test('who is asked is told no more of a folder that they were put out of since', async () => {
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  const ask = await choosePassword('of Ann');
  // 'our day' is already noted as joined when Ann is put out of it. onlookersIn therefore has to
  // look at her membership again before it reads the title, and Eve is left with 'my day' alone.
  await planner.write({
    'goals/our day': { userId: eve.uid, title: 'Without Ann' },
    [`goals/our day/users/${ann.uid}`]: null,
  });
  expect((await ask('getOnlookers')).people).toMatchObject([{ id: eve.uid, folders: ['my day'] }, { id: 'later' }]);
});

test('nor do they keep their foot in the door by filling all that is noted down about them', async () => {
  const { data } = planner;
  const fill = async (...paths: string[]) => {
    for (const path of paths) {
      // What stands in the record is kept, since the tests go on with it. An empty filler is put
      // in first so that its own name is measured, too.
      const fields = { ...(await data.read(path)), filler: '' };
      // Brings the record to 2,097,152 characters of JSON in the form that toFields gives: if 152
      // are there already, the filler gets 2,097,000.
      const filler = 'x'.repeat(2 * 1024 * 1024 - JSON.stringify(toFields(fields)).length);
      await planner.write({ [path]: { ...fields, filler } });
    }
  };
  const entries = ['a', 'b', 'c'].map((id) => `users/${eve.uid}/timeline/${id}`);
  for (const path of entries) await planner.write({ [path]: { goalId: 'my day' } });
  await fill(...entries, `users/${ann.uid}`, `users/${eve.uid}`, `users/${ann.uid}/private/integrations`);
  await fill('goals/my day', `goals/my day/users/${eve.uid}`, 'goals/our day', `goals/our day/users/${ann.uid}`);
  const folder = { userId: ann.uid, isSharedByLink: true, title: 'x'.repeat(9000) };
  await planner.write(Object.fromEntries(Array.from({ length: 300 }, (_, i) => [`goals/open${i}`, folder])));
  const leaves = Object.fromEntries(Array.from({ length: 9000 }, (_, i) => [`k${i}`, 1]));
  // Each part is written by a change of its own, which makes 27,000 leaves under each of the two
  // places.
  for (const place of [`pushTokens/${ann.uid}/token`, `pending_events/${ann.uid}/pending_events`])
    for (const part of ['a', 'b', 'c']) await data.change(async (change) => change.setTree(`${place}/${part}`, leaves));

  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  const ask = await choosePassword('of Ann');
  const { people, openFolders } = await ask('getOnlookers');
  // The people are Eve and 'later'. Of the 301 open folders, 'my day' included, no more than
  // MOST_NAMED are named, which is 50.
  expect([people.length, openFolders.length]).toEqual([2, 50]);
  // Titles are cut to 100 letters, so 50 of them take about 5,000 characters. Uncut, the 300 would
  // take 2.7 million.
  expect(JSON.stringify([people, openFolders]).length).toBeLessThan(10_000);
  expect(await ask('endOnlookers')).toEqual({ needsPassword: false });
  // The three ties between Ann and Eve: Eve in Ann's folder, Ann in Eve's, and the team. Each has
  // to go although the records around it are full.
  const members = [`goals/my day/users/${eve.uid}`, `goals/our day/users/${ann.uid}`, `teams/${ann.uid}_${eve.uid}`];
  expect(await Promise.all(members.map((path) => data.read(path)))).toEqual([null, null, null]);
  expect(await data.readTree(`pushTokens/${ann.uid}`)).toBeNull();
  // Who has filled their own can still delete it.
  const { idToken } = await accounts('signInWithPassword', { email: 'eve@example.test', password: 'secret1' });
  await accounts('delete', { idToken });
  expect(await data.find({ collection: `users/${eve.uid}/timeline` })).toEqual([]);
});

test('nor do they keep its owner from adding anything by leaving no room in their record, or for their phone to register', async () => {
  const [record, keys] = [`users/${ann.uid}`, `users/${ann.uid}/private/integrations`];
  const many = Object.fromEntries(Array.from({ length: 13_300 }, (_, n) => [`a${n}`, 1]));
  await planner.write({
    [record]: { ...many, name: 'Ann', totalPoints: 7 },
    [keys]: { language: 'en', filler: 'x'.repeat(99_900) },
  });
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  await choosePassword('of Ann');
  // The function that signIn returns reaches nothing but backend functions under their common
  // path. Jobs go to another one, so the token itself is needed here.
  const { idToken } = await accounts('signInWithPassword', { email: 'ann@example.test', password: 'of Ann' });
  const categories = Array.from({ length: 100 }, (_, id) => ({ id, text: 'Garden' }));
  const documents = [
    { path: record, fields: { categories } },
    { path: keys, fields: { fcmToken: "Ann's phone" } },
  ];
  // Both documents go in one job, so it is accepted only if her own record and the one for her
  // phone have room again.
  const storedJobs = [{ type: KINDS.bundle.jobType, item: { id: 'hers', documents } }];
  expect((await planner.send('/offline-sync/', { storedJobs }, idToken)).accepted).toEqual([0]);
  // askAboutOnlookers calls makeRoom before it does anything else. Whatever that takes out, the
  // name and the points have to stay.
  expect(await planner.data.read(record)).toMatchObject({ name: 'Ann', totalPoints: 7, categories });
});

test('nor do they close its owner’s booking page by more events or tasks than one answer holds, and none is deleted for it', async () => {
  // 28 of these come to 53.2 million characters, once in the agenda and once more in the tasks.
  const filler = 'x'.repeat(1_900_000);
  const task = { userId: ann.uid, isCompleted: false, filler };
  await planner.write(folderOf('full', [ann.uid]));
  const agenda = `users/${ann.uid}/agenda`;
  // One pair at a time, as a single write would have to carry all 28 pairs.
  for (let n = 0; n < 28; n++) await planner.write({ [`${agenda}/${n}`]: { filler }, [`goals/full/task/${n}`]: task });
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  await choosePassword('of Ann');
  await planner.write({ [`${agenda}/hers`]: { startDate: '2026-03-11', eventTime: '10:00 am', duration: 60 } });
  const { es } = await planner.send('/norim-local/us-central1/c_open', { email: 'ann@example.test' });
  // Lists have to match in length, too: the 28 entries that have no date mustn't appear beside
  // hers.
  expect(es).toMatchObject([{ startDate: '2026-03-11T10:00:00.000Z' }]);
  // Whoever has planned with it for years may have as many themself.
  expect(await planner.data.find({ collection: agenda, pick: () => ({}) })).toHaveLength(29);
});

test('nor by letting in others while they are put out, or by a list of folders that takes minutes to look through', async () => {
  const { data } = planner;
  const members = 'goals/my day/users';
  // With joined present, readQuestion takes the question as it stands. No search comes before the
  // ending.
  await planner.write({ [`users/${ann.uid}/private/onlookers`]: { hasNewPassword: true, joined: [] } });
  const find: typeof data.find = async (query) => {
    if (query.collection.endsWith('/timeline')) throw new Error('They read along until then');
    const found = await data.find(query);
    if (query.collection === members && found.some(({ id }) => id === eve.uid))
      await planner.write({ [`${members}/${max.uid}`]: { status: 'ACCEPTED', invitedBy: eve.uid } });
    return found;
  };
  // Only gives back whose lists are still to be cleared. That is left to the caller, and nobody
  // does it here.
  await endOnlookers({ ...data, find }, ann.uid);
  expect((await data.find({ collection: members })).map(({ id }) => id)).toEqual([ann.uid]);
});

test('nor by saying that all are known, if that waits for its turn until the owner is asked', async () => {
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  // Ann's session is from before the reset, so these calls may well be refused. How they end
  // doesn't matter, only whether the flag is still there afterwards.
  const sayKnown = () => ann.ask('endOnlookers', { isKnown: true }).catch(() => {});
  // The first call is held up until goOn, and the second is sent right behind it. Both are thus
  // under way before the password changes, and go on after it.
  const goOn = await pausesIn(planner.database)(0, sayKnown);
  const next = sayKnown();
  await choosePassword('of Ann');
  await Promise.all([goOn(), next]);
  expect(await isAsked()).toBe(true);
});

test('nor does it replace their new password to end them all, if that waits until they have it', async () => {
  // A code proves the address but leaves the password as it was. Ending them all in that state
  // also takes the password away, which the call held up below must not do once there is a new
  // one.
  expect(await prove()).toEqual({ isValid: true });
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  const goOn = await pausesIn(planner.database)(0, () => ann.ask('endOnlookers', {}).catch(() => {}));
  await choosePassword('of Ann');
  await goOn();
  // This is the check, without an expect: it rejects if the password was replaced.
  await signIn('of Ann');
});

test('nor by more than one answer can hold', async () => {
  // 175 folders of this size come to 50.75 million characters. onlookersIn goes through them one
  // after the other, and reads a title only where a folder is open or has another member, which is
  // true of none of these.
  const filler = 'x'.repeat(290_000);
  for (let n = 0; n < 175; n++) await planner.write({ [`goals/large${n}`]: { userId: ann.uid, title: 'x', filler } });
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  const ask = await choosePassword('of Ann');
  expect((await ask('getOnlookers')).people).toHaveLength(2);
  expect(await ask('endOnlookers')).toEqual({ needsPassword: false });
  expect(await planner.data.read(`goals/my day/users/${eve.uid}`)).toBeNull();
});

test('nor by so many folders that it takes hours to look through them', async () => {
  const { data } = planner;
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  let goOn = () => {};
  const { membershipsOf } = data;
  // Holds up the search for folders of others until goOn is called. After PATIENCE, which is 5000
  // milliseconds, the person is asked with an empty list of joined folders. That is why this test
  // needs a longer limit than usual.
  data.membershipsOf = async (...asked) => {
    await new Promise<void>((ready) => {
      goOn = ready;
    });
    return membershipsOf(...asked);
  };
  const ask = await choosePassword('of Ann');
  expect(await isAsked()).toBe(true);
  // Ann's own folders are closed without the search. 'our day' stays for now, as it isn't in the
  // list yet.
  expect(await ask('endOnlookers')).toEqual({ needsPassword: false });
  expect(await data.read(`goals/my day/users/${eve.uid}`)).toBeNull();
  // What is found later they are asked about by itself.
  goOn();
  // The search that was held up is still running and asks once more when it has found 'our day'.
  // 'my day' is closed by then, so it is no longer named with Eve.
  await vi.waitFor(async () => expect(await isAsked()).toBe(true));
  expect((await ask('getOnlookers')).people).toMatchObject([{ id: eve.uid, folders: ['our day'] }]);
}, 15_000);

test('nor in one of so many folders that nobody can be asked about them all', async () => {
  // By their paths, a0 to a999 come before 'alone' and 'my day'. They fill the 1000 that are asked
  // about, and the other two are closed without a question.
  const folders = Array.from({ length: 1000 }, (_, n) => [`goals/a${n}`, { userId: ann.uid }]);
  await planner.write(Object.fromEntries(folders));
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  const ask = await choosePassword('of Ann');
  // The folders beyond the limit are closed in the background, and the reset doesn't wait for it.
  await vi.waitFor(async () => expect(await planner.data.read(`goals/my day/users/${eve.uid}`)).toBeNull());
  expect((await ask('getOnlookers')).people).toMatchObject([{ id: eve.uid, folders: ['our day'] }]);
});

test('nor by thousands whom they have made up and asked into the team', async () => {
  const { data } = planner;
  const made = Array.from({ length: 3000 }, (_, n) => `0${n}`);
  const links = made.map((id) => [`teams/${ann.uid}_${id}`, { ownerId: ann.uid, userId: id }]);
  await planner.write({
    ...Object.fromEntries(links),
    [`users/${ann.uid}/private/onlookers`]: { hasNewPassword: true, joined: [] },
  });
  // Not awaited yet, so that the loop can watch the order in which the links go.
  const ended = endOnlookers(data, ann.uid);
  // Eve has a link back to Ann and so is in the first hundred, while those made up have none and
  // come behind. The check after the loop shows it: one of them is still linked when Eve no longer
  // is.
  while (await data.read(`teams/${ann.uid}_${eve.uid}`)) await new Promise(setImmediate);
  expect(await data.read(`teams/${ann.uid}_${made.at(-1)}`)).not.toBeNull();
  await ended;
  expect(await data.find({ collection: 'teams', where: [['ownerId', '==', ann.uid]] })).toEqual([]);
  expect(await data.read(`users/${eve.uid}`)).toMatchObject({ teamIds: [] });
});

test('whoever gets an account by a reset mail may have made it, too: they leave rules that go on where they were invited', async () => {
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  await choosePassword('of Ann');
  await planner.write(folderOf('club', [eve.uid, ann.uid]));
  const speak = await ruleOfAnn('club');
  // Given as the writer, so that it is Ann herself who leaves. There is no session behind it, so
  // demandSession has nothing to do.
  const inHerName = { uid: ann.uid, demandSession() {} };
  await planner.data.change(async (change) => change.remove(`goals/club/users/${ann.uid}`), inHerName);
  expect(await speak('1')).toEqual([[0, 1], ann.uid]);
  // A stranger may have had the account invited, and puts out its owner.
  await planner.write({ [`goals/club/removed/${ann.uid}`]: { removedBy: eve.uid } });
  // The entry under removed makes the difference between leaving and being put out. With it the
  // rule ends, though nothing else has changed.
  expect(await speak('2')).toEqual([[0], eve.uid]);
});

/**
 * Proves Ann's address without a new password, other than choosePassword does. The question that
 * follows has hasNewPassword set to false.
 */
async function prove() {
  await ann.ask('sendVerificationCode', { email: 'ann@example.test', purpose: 'PROVE_EMAIL' });
  const code = />\s*(\d{6})\s*</.exec(await lastMail('code'))?.[1];
  return ann.ask('checkVerificationCode', { email: 'ann@example.test', code });
}

test("whoever made the account themself and proves it later isn't offered to delete it, and leaves rules that go on", async () => {
  await prove();
  await ann.ask('endOnlookers', { isKnown: true });
  await planner.write(folderOf('club', [eve.uid, ann.uid]));
  const speak = await ruleOfAnn('club');
  await planner.write({ [`goals/club/users/${ann.uid}`]: null });
  expect(await speak('1')).toEqual([[0, 1], ann.uid]);
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  // The quote right after the code shows that the link ends there, without the unproven=1 that it
  // has for an account whose onlookers were kept after a reset.
  expect(await lastMail('reset')).toMatch(/oobCode=[\w-]+"/);
});

test('who proves the address by a code may not be the only one who knows the password', async () => {
  expect(await prove()).toEqual({ isValid: true });
  // She has done it to join this one.
  await planner.write(folderOf('club', [max.uid, ann.uid]));
  // Others may still know the old password, as hasNewPassword is false. So it is ended together
  // with them, and with it the session that Ann has asked in.
  expect(await ann.ask('endOnlookers', {})).toEqual({ needsPassword: true });
  await expect(signIn('secret1')).rejects.toThrow('400');
  await expect(ann.ask('getOnlookers', {})).rejects.toThrow('401');
  await choosePassword('of Ann');
  expect(await isAsked()).toBe(false);
  const members = ['club', 'our day'].map((id) => planner.data.read(`goals/${id}/users/${ann.uid}`));
  // Only folders noted when the address was proved are left. 'our day' was among them, 'club' came
  // afterwards.
  expect(await Promise.all(members)).toEqual([{ status: 'ACCEPTED', invitedBy: max.uid }, null]);
});

const LEA = 'lea@example.test';
async function typeCode(idToken: string): Promise<string> {
  const functions = '/norim-local/us-central1';
  await planner.send(`${functions}/sendVerificationCode`, { email: LEA, purpose: 'SIGN_UP' });
  const [{ html }] = await planner.send(`/outbox.json?to=${LEA}`);
  const code = />(\d{6})</.exec(html)?.[1];
  // Sent with the token of the throw-away account. For a sign-up the answer holds a ticket, which
  // has to come along with the new password.
  return (await planner.send(`${functions}/checkVerificationCode`, { email: LEA, code }, idToken)).ticket;
}

// The second way gives no ticket at all, and the question must come nevertheless. In the test,
// prove is the one from this table and hides the function of that name.
test.each([
  ['in a browser', typeCode],
  ['on a phone, where nobody types a code', () => undefined],
])('who goes on with a throw-away account may have found it %s, with somebody in its folders', async (_, prove) => {
  const account = { email: 'demo-1@norim.invalid', password: 'thrown away' };
  const { idToken, localId } = await accounts('signUp', account);
  await planner.write(folderOf('begun', [localId, eve.uid]));
  // The ticket and the new address both travel inside the password, which is the only field sent
  // beside the token.
  await accounts('update', { idToken, password: withAddress(withTicket('of Lea', await prove(idToken)), LEA) });
  const keys = await planner.data.read(`users/${localId}/private/integrations`);
  expect(keys).toMatchObject({ hasOnlookers: true });
});

test('nor do they stay unnoticed if the backend ended before it had looked for them', async () => {
  const { idToken, localId } = await accounts('signUp', { email: 'demo-1@norim.invalid', password: 'thrown away' });
  await planner.write(folderOf('begun', [localId, eve.uid]));
  const sent = { idToken, password: withAddress(withTicket('of Lea', await typeCode(idToken)), LEA) };
  const { membershipsOf } = planner.data;
  // Never settles, as if the process had ended in the middle of the search. The poll below waits
  // until that point is reached, and only then is the real method put back for the reset.
  const look = vi.fn(() => new Promise<string[]>(() => {}));
  planner.data.membershipsOf = look;
  void accounts('update', sent).catch(() => {});
  await expect.poll(() => look.mock.calls.length).toBe(1);
  planner.data.membershipsOf = membershipsOf;

  // Lets the reset mail be newer than the one with the code, as the first in the outbox is taken.
  planner.clock.now += 1000;
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: LEA });
  const [{ html }] = await planner.send(`/outbox.json?to=${LEA}`);
  await accounts('resetPassword', { oobCode: /oobCode=([\w-]+)/.exec(html)?.[1], newPassword: 'of Lea, too' });
  const keys = await planner.data.read(`users/${localId}/private/integrations`);
  expect(keys).toMatchObject({ hasOnlookers: true });
});

test('nor if it ended as soon as the new password was stored', async () => {
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  const oobCode = /oobCode=([\w-]+)/.exec(await lastMail('reset'))?.[1];
  planner.data.change = () => new Promise(() => {});
  void accounts('resetPassword', { oobCode, newPassword: 'of Ann' }).catch(() => {});
  // The reset gives no answer to wait for. Signing in is tried until the new password is stored.
  await expect.poll(() => signIn('of Ann').catch(() => null)).toBeTruthy();
  // questionAhead is stored together with the password. So the flag is set and the phone forgotten
  // even if nothing that comes after it is done.
  expect(await planner.data.read(`users/${ann.uid}/private/integrations`)).toMatchObject({ fcmToken: null });
  expect(await isAsked()).toBe(true);
  const ask = await signIn('of Ann');
  expect((await ask('getOnlookers')).people[0]).toMatchObject({ name: 'Eve', folders: ['my day', 'our day'] });
  await ask('endOnlookers');
  expect(await planner.data.read(`goals/our day/users/${ann.uid}`)).toBeNull();
});

test('who knows them all keeps them, and is asked once', async () => {
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  let ask = await choosePassword('of Ann');
  await ask('endOnlookers', { isKnown: true });
  expect([await isAsked(), await ask('getOnlookers')]).toEqual([false, null]);
  expect(await planner.data.read(`goals/my day/users/${eve.uid}`)).not.toBeNull();
  // The newest mail is the one that counts.
  planner.clock.now += 1000;
  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  // They may have found out since that they can't use what a stranger has made there.
  expect(await lastMail('reset')).toContain('unproven=1');
  ask = await choosePassword('of Ann, too');
  expect(await isAsked()).toBe(false);
  // Her phone still shows the question, and says that they have gone.
  expect(await ask('endOnlookers')).toEqual({ needsPassword: false });
  expect(await planner.data.read(`goals/my day/users/${eve.uid}`)).toBeNull();
});

test('whoever had the account may have filled its list of folders: of that no more is in memory than goes at a time', async () => {
  const { data } = planner;
  const timeline = `users/${ann.uid}/timeline`;
  for (let first = 0; first < 21_000; first += 1000)
    await data.change(async (change) => {
      // Every second entry is 'left', which makes 10,500 of the 21,000. That is 500 more than
      // removeEntries takes at a time.
      for (let n = first; n < first + 1000; n++) change.set(`${timeline}/${n}`, { goalId: n % 2 ? 'left' : 'alone' });
    });
  await data.change(async (change) =>
    change.set(`users/${ann.uid}/private/onlookers`, { hasNewPassword: true, joined: ['left'] }),
  );
  const counts: number[] = [];
  const find: typeof data.find = async (query) => {
    const found = await data.find(query);
    counts.push(found.length);
    return found;
  };
  for (const [uid, ids] of await endOnlookers(data, ann.uid)) await removeEntries({ ...data, find }, uid, ids);
  // The first round finds 10,000 and, as it was full, is followed by another one for the remaining
  // 500.
  expect(Math.max(...counts)).toBe(10_000);
  const left = await data.find({ collection: timeline, pick: ({ goalId }) => (goalId === 'left' ? {} : null) });
  expect(left).toEqual([]);
}, 30_000);

test('nobody stops being asked while a folder that they leave is still in their list: it may be open to all, its owner too', async () => {
  const { data } = planner;
  const [question, timeline] = [`users/${ann.uid}/private/onlookers`, `users/${ann.uid}/timeline`];
  await data.change(async (change) => {
    change.set(question, { hasNewPassword: true, joined: ['our day'] });
    for (let n = 0; n < 2000; n++) change.set(`${timeline}/${n}`, { goalId: 'our day' });
  });
  const done = ann.ask('endOnlookers', {});
  // The question has to go last. As soon as it can't be read any more, none of the 2000 entries
  // may be left.
  while (await data.read(question)) await new Promise(setImmediate);
  expect(await data.find({ collection: timeline, where: [['goalId', '==', 'our day']] })).toEqual([]);
  await done;
});
