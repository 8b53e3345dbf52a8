/*
 * Checks what becomes of an account, and of the invitations, tasks, teams and talks that name it,
 * when an address turns out to belong to somebody else or moves to another account. Some tests run
 * the backend over a temporary folder and start it twice, to see that work cut short is taken up
 * again. Others use a planner with its own clock and read codes from the outbox, or call the
 * functions for leaving and taking over directly. Nearly all first write documents under the
 * former id and then look for the id that stands there afterwards.
 */
import { expect, test } from 'vitest';
import { threadIdOf } from '@/social/rules/threadId';
import { neverMine, withAddress, withTicket } from '@/users/rules/signUpTicket';
import { leftAddress } from './access/people';
import { startBackend } from './app';
import { endForeignAccount } from './endAccount';
import { readSettings } from './settings';
import type { Find } from './store/Data';
import { takeOverInvitations } from './takeOverInvitations';
import { pausesIn } from './testing/pausesIn';
import { folderOf, startPlanner } from './testing/planner';
import { temporaryFolder } from './testing/temporaryFolder';

test('who deletes what a stranger had made with their address begins anew at once, and keeps it, however much that is', async () => {
  // Both starts get the same settings, so the second backend finds the data of the first. The
  // system picks a free port each time, which is why `url` is assigned anew.
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  let { backend, url, close } = await startBackend(settings);
  const ask = async (method: string, request: object) => {
    const address = `${url}/identitytoolkit.googleapis.com/v1/accounts:${method}`;
    return (await fetch(address, { method: 'POST', body: JSON.stringify(request) })).json();
  };
  const signUp = () => ask('signUp', { email: 'ann@example.test', password: 'secret1' });
  const { localId: former, idToken } = await signUp();
  await backend.data.change(async (change) => {
    for (const [path, fields] of Object.entries(folderOf('of Eve', [former]))) change.set(path, fields);
  });
  // It takes longer than this process lives.
  backend.data.membershipsOf = () => new Promise(() => {});
  // Not awaited, as it gets no answer while `membershipsOf` hangs, and its failure when the
  // backend closes doesn't matter.
  void ask('delete', { idToken }).catch(() => {});
  // The address is free only once the old account has gone, which the pending request does at some
  // moment of its own. Until then signing up gives no `localId`.
  await expect.poll(async () => (await signUp()).localId).toBeTruthy();
  // The poll keeps no answer, so signing in tells the id of the new account.
  const { localId } = await ask('signInWithPassword', { email: 'ann@example.test', password: 'secret1' });
  await backend.data.change(async (change) => change.set(`users/${localId}`, { name: 'Ann' }));
  await close();

  ({ backend, url, close } = await startBackend(settings));
  // Here stands whose documents are still to be cleared away. It becomes empty only if the new
  // process finishes what the old one left, and this must be awaited before the folder is looked
  // for.
  await expect.poll(() => backend.data.find({ collection: 'backend_gone_people' })).toEqual([]);
  expect(await backend.data.read('goals/of Eve')).toBeNull();
  expect(await backend.data.read(`users/${localId}`)).toEqual({ name: 'Ann' });
  expect(backend.accounts.get(localId)).toMatchObject({ email: 'ann@example.test' });
  await close();
});

/**
 * Gives the documents of one talk: the thread and its messages below it. The second person has it
 * unread, and each id is also a field of the thread that is true. Called with `[bob.uid,
 * former.uid]`, it marks the talk as unread for the former account.
 */
const talkOf = (people: [string, string], messages: Record<string, object>) => {
  const path = `message_threads/${threadIdOf(people)}`;
  const [, other] = people;
  const talk = { users_array: people, usersWithUnreadMessages: [other], totalUsers: 2, hasComments: true };
  return {
    [path]: { ...talk, ...Object.fromEntries(people.map((uid) => [uid, true])) },
    ...Object.fromEntries(Object.entries(messages).map(([id, message]) => [`${path}/messages/${id}`, message])),
  };
};

// Goes the whole way of the address's owner: a reset mail to disown the stranger's account, then a
// code, a ticket and a new account. Everything that others had addressed to the former id must
// then name the new one.
test('nor does the stranger sign up again before they do, or what others have asked them into go', async () => {
  const planner = await startPlanner(Date.parse('2026-03-10T12:00Z'));
  const { send, write, data } = planner;
  const [former, bob, max] = [await planner.signUp('ann'), await planner.signUp('bob'), await planner.signUp('max')];
  await write(folderOf('of Bob', [bob.uid]));
  await write({
    [`goals/of Bob/users/${former.uid}`]: { status: 'PENDING', invitedBy: bob.uid },
    // He has deleted this one since.
    [`goals/over/users/${former.uid}`]: { status: 'PENDING', invitedBy: bob.uid },
    'goals/of Bob/task/dig': { text: 'Dig', usersArray: [former.uid] },
    [`teams/${bob.uid}_${former.uid}`]: { ownerId: bob.uid, userId: former.uid },
    [`teams/${max.uid}_${former.uid}`]: { ownerId: max.uid, userId: former.uid },
    ...talkOf([bob.uid, former.uid], {
      first: { userId: bob.uid, text: 'Seven?' },
      // The stranger has thought better of it.
      mark: { userId: former.uid, text: 'typing...', isSystem: true },
    }),
    ...talkOf([max.uid, former.uid], { second: { userId: max.uid }, third: { userId: former.uid, isSystem: false } }),
    // By the stranger, in Ann's name.
    'backend_mails/invitation': { kind: 'folder', about: former.uid, to: 'max@example.test' },
  });
  const email = 'ann@example.test';
  const accounts = (method: string, request: object) =>
    send(`/identitytoolkit.googleapis.com/v1/accounts:${method}`, request);
  // Takes the first mail that the outbox gives for the address and returns what the pattern's
  // group catches, or an empty string, with which the next request would fail.
  const mailed = async (secret: RegExp) => secret.exec((await send(`/outbox.json?to=${email}`))[0].html)?.[1] ?? '';

  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email });
  const oobCode = await mailed(/oobCode=([\w-]+)/);
  // The field for the new password carries the statement that the account was never theirs, made
  // from the code in the mail.
  await accounts('resetPassword', { oobCode, newPassword: neverMine(oobCode) });
  // Without a ticket the address is now refused, and the stranger's session has ended as well.
  await expect(planner.signUp('ann')).rejects.toThrow('400');
  await expect(former.ask('getOnlookers', {})).rejects.toThrow('401');

  planner.clock.now += 1000;
  await send('/norim-local/us-central1/sendVerificationCode', { email, purpose: 'SIGN_UP' });
  const typed = { email, code: await mailed(/>\s*(\d{6})\s*</), purpose: 'SIGN_UP' };
  const { ticket } = await send('/norim-local/us-central1/checkVerificationCode', typed);
  // The ticket travels inside the password, and the account gets a new id instead of the former
  // one.
  const { localId } = await accounts('signUp', { email, password: withTicket('of Ann', ticket) });
  expect(localId).not.toBe(former.uid);
  // The entry in the folder is kept under the new id, still with Bob as the one who invited.
  expect(await data.find({ collection: 'goals/of Bob/users', where: [['status', '==', 'PENDING']] })).toMatchObject([
    { id: localId, data: { invitedBy: bob.uid } },
  ]);
  expect(await data.read('goals/of Bob/task/dig')).toMatchObject({ usersArray: [localId] });
  // No notice was written above, so this one was made on the way. There are two invitations but
  // just one notice: the folder "over" doesn't exist any more.
  const told = { collection: `users/${localId}/notifications`, where: [['type', '==', 'GOAL_INVITE']] } satisfies Find;
  expect(await data.find(told)).toMatchObject([{ data: { userId: bob.uid, goalId: 'of Bob', type: 'GOAL_INVITE' } }]);
  // A team's id contains both people's ids, so it has to be put under a new name. Comparing the
  // whole set also shows that nothing is left under the former id.
  const teams = await data.find({ collection: 'teams' });
  expect(new Set(teams.map(({ id }) => id))).toEqual(new Set([bob, max].map(({ uid }) => `${uid}_${localId}`)));
  const people = { [bob.uid]: [localId], [max.uid]: [localId], [localId]: expect.arrayContaining([bob.uid, max.uid]) };
  for (const [person, teamIds] of Object.entries(people))
    expect(await data.read(`users/${person}`)).toMatchObject({ teamIds });
  // What somebody has answered to, it was said to them.
  const talks = await data.find({ collection: 'message_threads', where: [['users_array', 'array-contains', localId]] });
  // Only Bob's talk comes along. There the stranger had left nothing but the system message
  // "typing...", which is dropped, while in the talk with Max they had written a message of their
  // own, with `isSystem` false.
  expect(talks).toMatchObject([{ data: { [localId]: true, [bob.uid]: true, usersWithUnreadMessages: [localId] } }]);
  expect(await data.find({ collection: `${talks[0]?.path}/messages` })).toMatchObject([{ data: { text: 'Seven?' } }]);
  // Phones add nothing to a record that is there, and others would see nobody's name.
  expect(await data.read(`users/${localId}`)).toMatchObject({ name: 'ann', dateJoined: expect.any(Number) });
  expect(await data.read('backend_mails/invitation')).toBeNull();
  await planner.close();
});

// Here the account has moved to another address before it is ended, and what was meant for the old
// address must not follow it.
test('nor does anybody else take along by it what was meant for the owner of an address that they have just given up', async () => {
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  const { backend, close } = await startBackend(settings);
  const { accounts, data } = backend;
  const { uid = '' } = (await accounts.create({ email: 'ann@example.test', password: 'of Eve' })) ?? {};
  await data.change(async (change) => {
    const invitation = { status: 'PENDING', invitedBy: 'bob' };
    const documents = { ...folderOf('of Bob', ['bob']), [`goals/of Bob/users/${uid}`]: invitation };
    for (const [path, fields] of Object.entries(documents)) change.set(path, fields);
    // Notes which address the account has left. It is written by hand, since `accounts.change` is
    // called directly below.
    change.set(leftAddress(uid), { email: 'ann@example.test' });
  });
  await accounts.change(uid, { email: 'eve@example.test' });
  await endForeignAccount(backend, uid, () => {});
  // The pending entry is gone altogether: it stays neither with the old id nor with any other.
  expect((await data.find({ collection: 'goals/of Bob/users' })).map(({ id }) => id)).toEqual(['bob']);
  await close();
});

test('who takes over an address gets what waits there whatever a talk says, and no talk with themself', async () => {
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  const { backend, close } = await startBackend(settings);
  const { data } = backend;
  // Ann is among those who had asked the former account. Once "former" is replaced by "ann", her
  // talk would have her on both sides, while Eve's becomes one between two people.
  for (const asker of ['eve', 'ann']) {
    // Without messages `talkOf` gives a single entry, the thread itself, whose unread list is then
    // spoilt with null.
    const [place = '', talk] = Object.entries(talkOf([asker, 'former'], {}))[0] ?? [];
    const documents = {
      ...folderOf(asker, [asker]),
      [`goals/${asker}/users/former`]: { status: 'PENDING', invitedBy: asker },
      [`goals/${asker}/task/dig`]: { usersArray: ['former'] },
      [`users/former/notifications/${asker}`]: { type: 'GOAL_INVITE', goalId: asker },
      [place]: { ...talk, usersWithUnreadMessages: null },
    };
    await data.change(async (change) => {
      for (const [path, fields] of Object.entries(documents)) change.set(path, fields);
    });
  }
  // The first await gives a function, and the second waits for what that function does. Both are
  // needed before the results can be expected.
  await (await takeOverInvitations(backend, 'former', 'ann'))();
  for (const asker of ['eve', 'ann'])
    await expect.poll(() => data.read(`goals/${asker}/task/dig`)).toEqual({ usersArray: ['ann'] });
  const talks = await data.find({ collection: 'message_threads', where: [['users_array', 'array-contains', 'ann']] });
  expect(talks.map(({ id }) => id)).toContain(threadIdOf(['ann', 'eve']));
  expect(talks.map(({ id }) => id)).not.toContain(threadIdOf(['ann', 'ann']));
  await close();
});

// Somebody with a throwaway address takes the invited one while the backend is held up between the
// change of the account and that of the documents.
test('who moves to an address that others have asked in finds there what waits for them, though Norim ended just then', async () => {
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  let { backend, url, close } = await startBackend(settings);
  const send = async (path: string, request?: object, token?: string) => {
    const headers = { authorization: `Bearer ${token}` };
    const body = request && JSON.stringify(request);
    return (await fetch(url + path, { method: body ? 'POST' : 'GET', headers, body })).json();
  };
  const ask = (name: string, request: object, token?: string) =>
    send(`/norim-local/us-central1/${name}`, request, token);
  const account = (method: string, request: object) =>
    send(`/identitytoolkit.googleapis.com/v1/accounts:${method}`, request);
  const email = 'ann@example.test';
  const bob = await account('signUp', { email: 'bob@example.test', password: 'secret1' });
  // Nobody has an account for this address yet, so Bob gets a `receiptId`, which stands in the
  // folder and the task where the id of a person would.
  const { receiptId } = await ask('onCreateNewUser', { email }, bob.idToken);
  await backend.data.change(async (change) => {
    for (const [path, fields] of Object.entries(folderOf('of Bob', [bob.localId]))) change.set(path, fields);
  });
  // The second argument makes Bob the one who writes, other than in the change before, which names
  // nobody.
  await backend.data.change(
    async (change) => {
      change.set(`goals/of Bob/users/${receiptId}`, { status: 'PENDING', invitedBy: bob.localId });
      change.set('goals/of Bob/task/dig', { text: 'Dig', usersArray: [receiptId] });
    },
    { uid: bob.localId, demandSession() {} },
  );
  const { idToken, localId } = await account('signUp', { email: 'demo-1@norim.invalid', password: 'thrown away' });
  await ask('sendVerificationCode', { email, purpose: 'SIGN_UP' });
  const code = />\s*(\d{6})\s*</.exec((await send(`/outbox.json?to=${email}`))[0].html)?.[1];
  const { ticket } = await ask('checkVerificationCode', { email, code, purpose: 'SIGN_UP' });
  // From here on no change of documents comes to an end, though accounts can still be changed.
  // This leaves the state of a process that stopped in between.
  backend.data.change = () => new Promise(() => {});
  // The password field carries the new password, the ticket and the address. The request can't
  // finish, so it isn't awaited.
  void account('update', { idToken, password: withAddress(withTicket('of Ann', ticket), email) }).catch(() => {});
  // As soon as the address leads to this account, the first half is done and the process may end.
  await expect.poll(() => backend.accounts.find(email)?.uid).toBe(localId);
  await close();

  ({ backend, url, close } = await startBackend(settings));
  const { data } = backend;
  await expect.poll(() => data.find({ collection: 'backend_gone_people' })).toEqual([]);
  // All entries that are still pending are asked for, so a leftover under `receiptId` would show
  // up too.
  const members = await data.find({ collection: 'goals/of Bob/users', where: [['status', '==', 'PENDING']] });
  expect(members.map(({ id }) => id)).toEqual([localId]);
  expect(await data.read('goals/of Bob/task/dig')).toMatchObject({ usersArray: [localId] });
  // Exactly one, although the work was begun in one process and finished in another.
  const notices = await data.find({ collection: `users/${localId}/notifications` });
  expect(notices).toMatchObject([{ data: { type: 'GOAL_INVITE', goalId: 'of Bob' } }]);
  await close();
});

// Lets two requests overlap: one disowns the account, the other gives that same account a new
// address. However they interleave here, Bob's invitation must not stay with the stranger.
test('nor does the stranger get it by giving the account an address of theirs in that very moment', async () => {
  const planner = await startPlanner(Date.parse('2026-03-10T12:00Z'));
  const { send, write, data, database } = planner;
  // The stranger's account is the one that has Ann's address, hence "ann" as its name here.
  const [eve, bob] = [await planner.signUp('ann'), await planner.signUp('bob')];
  await write(folderOf('of Bob', [bob.uid]));
  await write({ [`goals/of Bob/users/${eve.uid}`]: { status: 'PENDING', invitedBy: bob.uid } });
  const accounts = (method: string, request: object) =>
    send(`/identitytoolkit.googleapis.com/v1/accounts:${method}`, request);
  const mailed = async (to: string, secret: RegExp) =>
    secret.exec((await send(`/outbox.json?to=${to}`))[0].html)?.[1] ?? '';
  const email = 'eve@example.test';
  const { idToken } = await accounts('signInWithPassword', { email: 'ann@example.test', password: 'secret1' });
  // The new address is proven beforehand, so that only the change itself is left for the critical
  // moment.
  await eve.ask('sendVerificationCode', { email, purpose: 'CHANGE_EMAIL' });
  const code = await mailed(email, />\s*(\d{6})\s*</);
  await eve.ask('checkVerificationCode', { email, code, purpose: 'CHANGE_EMAIL' });

  await accounts('sendOobCode', { requestType: 'PASSWORD_RESET', email: 'ann@example.test' });
  const oobCode = await mailed('ann@example.test', /oobCode=([\w-]+)/);
  // Which of the two requests is refused doesn't matter, so both swallow their failures and only
  // the folder is judged.
  const sayNeverMine = () => accounts('resetPassword', { oobCode, newPassword: neverMine(oobCode) }).catch(() => {});
  // Starts the request and holds it at a point in its work with the database, until the returned
  // function is called.
  const goOn = await pausesIn(database)(0, sayNeverMine);
  const takeAddress = () => accounts('update', { idToken, email }).catch(() => {});
  const goOnLeaving = await pausesIn(database)(2, takeAddress);
  // The disowning goes on first, while the change of address is still held, and that one ends
  // after it. The other order would test another overlap.
  await goOn();
  await goOnLeaving();
  // Only Bob is left in the folder, so the invitation has gone from the stranger's id.
  expect((await data.find({ collection: 'goals/of Bob/users' })).map(({ id }) => id)).toEqual([bob.uid]);
  await planner.close();
});
