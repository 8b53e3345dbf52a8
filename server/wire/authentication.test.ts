import { request } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import firebase from 'firebase/compat/app';
import 'firebase/compat/auth';
import 'firebase/compat/firestore';
import { getApp } from 'firebase/app';
import { connectAuthEmulator, getAuth } from 'firebase/auth';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { KINDS } from '@/data/records';
import { threadIdOf } from '@/social/rules/threadId';
import { LAST_CODE_COUNTS } from '@/users/rules/accountProblem';
import { withAddress, withTicket } from '@/users/rules/signUpTicket';
import { type RunningBackend, startBackend } from '../app';
import { Refusal } from '../Refusal';
import { readSettings } from '../settings';
import type { Account } from '../store/accounts';
import { HeldResult } from '../store/HeldResult';
import { hashPassword } from '../store/passwords';
import { setOf } from '../store/writes';
import { pausesIn } from '../testing/pausesIn';
import { passwords } from '../testing/quickPasswords.mjs';
import { temporaryFolder } from '../testing/temporaryFolder';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
let folder: string;
let server: RunningBackend;
let time: number;
let auth: firebase.auth.Auth;
let count = 0;

const start = (port = 0) => startBackend(readSettings({ NORIM_DATA: folder, NORIM_PORT: String(port) }), () => time);

beforeEach(async () => {
  time = Date.now();
  folder = temporaryFolder();
  server = await start();
  auth = openClient();
});
afterEach(async () => {
  passwords.areQuick = true;
  await Promise.all(firebase.apps.map((app) => app.delete()));
  await server.close();
});

function openClient() {
  const app = firebase.initializeApp({ apiKey: 'local', projectId: 'norim-local' }, `client ${count++}`);
  connectAuthEmulator(getAuth(getApp(app.name)), server.url, { disableWarnings: true });
  return app.auth();
}

async function ask(name: string, request: object, token?: string) {
  const reply = await fetch(`${server.url}/norim-local/us-central1/${name}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) },
    body: JSON.stringify(request),
  });
  return { status: reply.status, ...(await reply.json()) };
}

/** As a proxy on this machine tells it. */
const from = (network: string) => async (path: string, request: object) => {
  const headers = { 'x-forwarded-for': network };
  const reply = await fetch(server.url + path, { method: 'POST', headers, body: JSON.stringify(request) });
  return { status: reply.status, ...(await reply.json()) };
};

async function lastMail(to: string) {
  const [mail] = await (await fetch(`${server.url}/outbox.json?to=${to}`)).json();
  return mail as { kind: string; html: string; subject: string };
}

const codeIn = ({ html }: { html: string }) => />(\d{6,})</.exec(html)?.[1];
const failing = (code: string) => expect.objectContaining({ code: `auth/${code}` });

test('an account lives on over reloads and restarts', async () => {
  const { user } = await auth.createUserWithEmailAndPassword(' Ann@Example.test ', 'secret1');
  await user?.updateProfile({ displayName: 'Ann' });
  const token = (await user?.getIdToken()) ?? '';

  const port = Number(new URL(server.url).port);
  await server.close();
  server = await start(port);

  expect(server.backend.callerOf(token)).toEqual({ uid: user?.uid, email: 'ann@example.test', isVerified: false });
  // The client may first have to notice that its old connection is gone.
  await vi.waitFor(() => user?.reload());
  expect(user?.displayName).toBe('Ann');
  time += 61 * MINUTE;
  expect(server.backend.callerOf(token)).toBeNull();
  expect(server.backend.callerOf(await user?.getIdToken(true))).not.toBeNull();
});

test.each([
  ['ann@xn--mnchen-3ya.de', 'ann@münchen.de'],
  ['ann@münchen.de', 'ann@xn--mnchen-3ya.de'],
])('%s is the account of %s, as some browsers write it in another way than phones', async (first, second) => {
  const { user } = await auth.createUserWithEmailAndPassword(first, 'secret1');
  expect((await openClient().signInWithEmailAndPassword(second, 'secret1')).user?.uid).toBe(user?.uid);
  const signUp = openClient().createUserWithEmailAndPassword(second, 'secret2');
  await expect(signUp).rejects.toEqual(failing('email-already-in-use'));
});

test('sign-in tells what is wrong, and ends after ten wrong passwords', async () => {
  await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const other = openClient();
  const signIn = (email: string, password: string) => other.signInWithEmailAndPassword(email, password);
  await expect(signIn('bob@example.test', 'secret1')).rejects.toEqual(failing('user-not-found'));
  await expect(other.createUserWithEmailAndPassword('ANN@example.test', 'secret2')).rejects.toEqual(
    failing('email-already-in-use'),
  );
  await expect(other.createUserWithEmailAndPassword('bob@example.test', 'short')).rejects.toEqual(
    failing('weak-password'),
  );
  const guesses = await Promise.allSettled(
    Array.from({ length: 11 }, (_, i) => signIn('ann@example.test', `guess${i}`)),
  );
  const reasons = guesses.map((guess) => (guess as PromiseRejectedResult).reason.code).sort();
  expect(reasons).toEqual(['auth/too-many-requests', ...Array(10).fill('auth/wrong-password')]);
  await expect(signIn('ann@example.test', 'secret1')).rejects.toEqual(failing('too-many-requests'));
  // The guesser locks out nobody but themselves.
  const elsewhere = await fetch(`${server.url}/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword`, {
    method: 'POST',
    headers: { 'x-forwarded-for': '192.0.2.7' },
    body: JSON.stringify({ email: 'ann@example.test', password: 'secret1' }),
  });
  expect(elsewhere.status).toBe(200);
  time += 16 * MINUTE;
  expect((await signIn('ann@example.test', 'secret1')).user?.email).toBe('ann@example.test');
});

test('whoever goes on signing in while a slow machine has no time to look at their password is not taken for somebody who guesses', async () => {
  await auth.createUserWithEmailAndPassword('ann@example.test', 'secret');
  const signIn = () => auth.signInWithEmailAndPassword('ann@example.test', 'secret');
  const look = vi.spyOn(server.backend.accounts, 'isPassword').mockRejectedValue(new Refusal(429, 'Too many'));
  for (let tries = 0; tries < 11; tries++) await expect(signIn()).rejects.toEqual(failing('too-many-requests'));
  look.mockRestore();
  expect((await signIn()).user?.email).toBe('ann@example.test');
});

test.each([
  ['there is no room for that', new Refusal(503, 'There is too much to remember at the moment')],
  ['too many in their network wait', new Refusal(429, 'Too many requests wait already')],
  ['Norim fails', new Error('A fault of ours')],
])('whoever opens a page while %s stays signed in', async (_, failure) => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret');
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  for (const step of ['check', 'refresh'] as const)
    vi.spyOn(server.backend.accounts.sessions, step).mockImplementationOnce(() => {
      throw failure;
    });
  // After any other failure the client forgets who was signed in there.
  await expect(user?.reload()).rejects.toEqual(failing('network-request-failed'));
  await expect(user?.getIdToken(true)).rejects.toEqual(failing('network-request-failed'));
  log.mockRestore();
});

test('whoever opens a page that Norim doesn’t know as its own any more stays signed in', async () => {
  const ask = (path: string) =>
    fetch(server.url + path, { method: 'POST', headers: { origin: 'https://norim.example.org' }, body: '{}' });
  for (const path of ['/securetoken.googleapis.com/v1/token', '/identitytoolkit.googleapis.com/v1/accounts:lookup']) {
    const answer = await ask(path);
    expect([answer.status, await answer.text()]).toEqual([403, '']);
  }
});

test('nobody in the same network locks a person out of a device on which they have signed in before', async () => {
  await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  await auth.createUserWithEmailAndPassword('eve@example.test', 'secret2');
  const signIn = async (email: string, password: string, cookie = '') => {
    const address = `${server.url}/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword`;
    const reply = await fetch(address, {
      method: 'POST',
      headers: { cookie },
      body: JSON.stringify({ email, password }),
    });
    return { status: reply.status, cookie: reply.headers.get('set-cookie')?.split(';')[0] };
  };
  const [ann, eve] = [await signIn('ann@example.test', 'secret1'), await signIn('eve@example.test', 'secret2')];
  // Eve's own device is known, too, but as hers.
  for (let i = 0; i < 10; i++) await signIn('ann@example.test', `guess${i}`, eve.cookie);
  expect(await signIn('ann@example.test', 'secret1', eve.cookie)).toMatchObject({ status: 429 });
  expect(await signIn('ann@example.test', 'secret1', ann.cookie)).toMatchObject({ status: 200 });
  const another = await signIn('ann@example.test', 'secret1', ann.cookie);
  // Whoever sits down there guesses no more often than others.
  for (let i = 0; i < 10; i++) await signIn('ann@example.test', `guess${i}`, ann.cookie);
  expect(await signIn('ann@example.test', 'secret1', ann.cookie)).toMatchObject({ status: 429 });
  expect(await signIn('ann@example.test', 'guess', another.cookie)).toMatchObject({ status: 400 });
  // Nor goes on for days.
  for (let i = 0; i < 50; i++) {
    if (i % 10 === 0) time += 16 * MINUTE;
    await signIn('ann@example.test', `guess${i}`, another.cookie);
  }
  time += 16 * MINUTE;
  expect(await signIn('ann@example.test', 'secret1', another.cookie)).toMatchObject({ status: 429 });
  // Nor does somebody who had many devices there before its owner got the account back.
  await server.backend.accounts.change(server.backend.accounts.find('ann@example.test')?.uid ?? '', {
    password: 'secret3',
  });
  for (let i = 0; i < 10; i++) await signIn('ann@example.test', `guess${i}`, eve.cookie);
  expect(await signIn('ann@example.test', 'guess', another.cookie)).toMatchObject({ status: 429 });
});

test('whoever has copied a session guesses the password no more often than others', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const idToken = await user?.getIdToken();
  const signIn = (how: string, request: object, cookie = '') =>
    fetch(`${server.url}/identitytoolkit.googleapis.com/v1/accounts:${how}`, {
      method: 'POST',
      headers: { cookie },
      body: JSON.stringify(request),
    });
  const guess = async (cookie?: string) =>
    (await signIn('signInWithPassword', { email: 'ann@example.test', password: 'guess' }, cookie)).status;
  for (let i = 0; i < 10; i++) expect(await guess()).toBe(400);
  const { customToken: token } = await ask('onNewWebSession', {}, idToken);
  for (const opened of [
    await signIn('signInWithCustomToken', { token }),
    await signIn('update', { idToken, email: 'ann@example.test' }),
  ]) {
    expect(opened.status).toBe(200);
    expect(await guess(opened.headers.get('set-cookie') ?? '')).toBe(429);
  }
});

test('nobody learns of whole lists of addresses who has an account', async () => {
  await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const answer = async (method: string, request: object) => {
    const address = `${server.url}/identitytoolkit.googleapis.com/v1/accounts:${method}`;
    return (await (await fetch(address, { method: 'POST', body: JSON.stringify(request) })).json()).error?.message;
  };
  const signIn = (email: string) => answer('signInWithPassword', { email, password: 'a guess' });
  const signInBoth = async () => [await signIn('ann@example.test'), await signIn('bob@example.test')];
  expect(await signInBoth()).toEqual(['INVALID_PASSWORD', 'EMAIL_NOT_FOUND']);
  const { limits } = server.backend;
  while (limits.take('accountTold', '127.0.0.1'));
  expect(await signInBoth()).toEqual(['INVALID_PASSWORD', 'INVALID_PASSWORD']);
  const isTaken = async (email: string) =>
    (await ask('WEB_getUserByEmail', { data: { email, isPreflightCheck: true } })).result;
  expect(await isTaken('ann@example.test')).toBe(true);
  while (limits.take('emailLookup', '127.0.0.1'));

  // Nobody else there is kept from anything: who signs up is asked for a code, whose owner then learns it,
  expect(await isTaken('ann@example.test')).toBe(false);
  expect(await answer('signUp', { email: 'ann@example.test', password: 'secret2' })).toBe('INVITED_PROVE_ADDRESS');
  await ask('sendVerificationCode', { email: 'ann@example.test', purpose: 'SIGN_UP' });
  const code = codeIn(await lastMail('ann@example.test'));
  const { ticket } = await ask('checkVerificationCode', { email: 'ann@example.test', code });
  const proven = { email: 'ann@example.test', password: withTicket('secret2', ticket) };
  expect(await answer('signUp', proven)).toBe('EMAIL_EXISTS');
  // who knows the password gets in, and who has forgotten it gets a mail.
  await openClient().signInWithEmailAndPassword('ann@example.test', 'secret1');
  const reset = (email: string) => answer('sendOobCode', { requestType: 'PASSWORD_RESET', email });
  expect([await reset('ann@example.test'), await reset('bob@example.test')]).toEqual([undefined, undefined]);
  const mails = async () => (await fetch(`${server.url}/outbox.json?to=ann@example.test`)).json();
  await expect.poll(mails).toContainEqual(expect.objectContaining({ kind: 'reset' }));
});

test('who names thousands of addresses keeps nobody in their network from signing in', async () => {
  passwords.areQuick = false;
  await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const signIn = (email: string) =>
    from('192.0.2.1')('/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword', { email, password: 'secret1' });
  let answered = 0;
  const many = Array.from({ length: 1100 }, async (_, i) => {
    const { status } = await signIn(`nobody${i}@example.test`).catch(() => ({ status: 0 }));
    if (status === 400) answered += 1;
  });
  // By then there is no place left for more of them.
  await Promise.race(many.slice(1000));
  expect((await signIn('ann@example.test')).status).toBe(200);
  expect(answered).toBeLessThan(500);
});

test('a line of many networks learns of no more addresses than others, sends no more codes and opens no more booking pages', async () => {
  const reset = (i: number) => {
    const request = { requestType: 'PASSWORD_RESET', email: `person${i}@example.test` };
    return from(`2001:db8:1:${i}::1`)('/identitytoolkit.googleapis.com/v1/accounts:sendOobCode', request);
  };
  const sendCode = (i: number) => {
    const request = { email: `person${i}@example.test`, purpose: 'SIGN_UP' };
    return from(`2001:db8:1:${i}::1`)('/norim-local/us-central1/sendVerificationCode', request);
  };
  // For each the services are asked that its owner has linked, which answer only so often.
  const openPage = (i: number) =>
    from(`2001:db8:1:${i}::1`)('/norim-local/us-central1/c_open', { email: 'ann@example.test' });
  for (const [ask, most, beyond] of [
    [reset, 60, 200],
    [sendCode, 1000, 429],
    [openPage, 1000, 429],
  ] as const) {
    const statuses: number[] = [];
    for (let i = 1; i <= most + 1; i++) statuses.push((await ask(i)).status);
    expect([statuses.filter((status) => status === beyond).length, statuses.at(-1)]).toEqual([1, beyond]);
  }
});

test('who has signed in on a device before, or long has an account, gets a reset mail, however many newcomers there ask for', async () => {
  await server.backend.accounts.create({ email: 'ann@example.test', password: 'secret1', isVerified: true });
  const network = '192.0.2.1';
  const account = (method: string, request: object, cookie = '') =>
    fetch(`${server.url}/identitytoolkit.googleapis.com/v1/accounts:${method}`, {
      method: 'POST',
      headers: { 'x-forwarded-for': network, cookie },
      body: JSON.stringify(request),
    });
  const [email, requestType] = ['ann@example.test', 'PASSWORD_RESET'];
  const signedIn = await account('signInWithPassword', { email, password: 'secret1' });
  while (server.backend.limits.take('resetForCaller', network));
  expect((await account('sendOobCode', { email, requestType })).status).toBe(429);
  const cookie = signedIn.headers.get('set-cookie') ?? '';
  expect((await account('sendOobCode', { email, requestType }, cookie)).status).toBe(200);
  // On a phone nobody types a code for their address.
  await server.backend.accounts.create({ email: 'bo@example.test', password: 'secret1' });
  time += 2 * DAY;
  while (server.backend.limits.take('resetForCaller', network));
  for (const known of [email, 'bo@example.test'])
    expect((await account('sendOobCode', { email: known, requestType })).status).toBe(200);
});

test('a program that asks for thousands of codes keeps nobody from signing up who has passed the bot check', async () => {
  Object.assign(server.backend.settings, { botSecret: 'secret' });
  const ask = globalThis.fetch;
  const check = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async (address, how) =>
      String(address).startsWith(server.url) ? ask(address, how) : Response.json({ success: true }),
    );
  const sendCode = (headers: Record<string, string>) =>
    fetch(`${server.url}/norim-local/us-central1/sendVerificationCode`, {
      method: 'POST',
      headers: { 'x-forwarded-for': '192.0.2.1', ...headers },
      body: JSON.stringify({ email: 'ann@example.test', purpose: 'SIGN_UP', botToken: 'token' }),
    });
  while (server.backend.limits.take('codeForCaller', '192.0.2.1'));
  expect((await sendCode({})).status).toBe(429);
  expect((await sendCode({ 'user-agent': 'Mozilla/5.0' })).status).toBe(200);
  check.mockRestore();
});

test('codes that nobody types are mailed to few in a day from one network, and those who type theirs count for nothing', async () => {
  const network = '192.0.2.7';
  const post = from(network);
  const functions = '/norim-local/us-central1';
  const send = async (name: string) =>
    (await post(`${functions}/sendVerificationCode`, { email: `${name}@example.test`, purpose: 'SIGN_UP' })).status;
  for (let hour = 0; hour < 3; hour++, time += 61 * MINUTE)
    while (server.backend.limits.take('codeForCaller', network)) server.backend.limits.take('untypedCode', network);
  server.backend.limits.takeBack('untypedCode', network);
  expect(await send('ann')).toBe(200);
  expect(await send('bo')).toBe(429);
  const code = codeIn(await lastMail('ann@example.test'));
  const typed = { email: 'ann@example.test', code, purpose: 'SIGN_UP' };
  for (let time = 0; time < 3; time++)
    expect(await post(`${functions}/checkVerificationCode`, typed)).toMatchObject({ isValid: true });
  expect(await send('bo')).toBe(200);
  expect(await send('cy')).toBe(429);
  time += DAY;
  expect(await send('cy')).toBe(200);
});

test('a class signs up with one mailbox of their teacher’s', async () => {
  for (let n = 0; n < 35; n++) {
    const email = `teacher+pupil${n}@example.test`;
    expect(await ask('sendVerificationCode', { email, purpose: 'SIGN_UP' })).toMatchObject({ status: 200 });
    const code = codeIn(await lastMail(encodeURIComponent(email)));
    expect(await ask('checkVerificationCode', { email, code })).toMatchObject({ isValid: true });
  }
});

test('who has a mailbox that is called almost like a stranger’s keeps that one from no code', async () => {
  const functions = '/norim-local/us-central1';
  const [ann, eve] = [from('192.0.2.1'), from('192.0.2.7')];
  const own = { email: 'a.nn@example.test', purpose: 'SIGN_UP' };
  const request = { email: 'ann@example.test', purpose: 'SIGN_UP' };
  let sent = 0;
  for (let round = 0; round < 10; round++) {
    const isMailed = (await eve(`${functions}/sendVerificationCode`, own)).status === 200;
    const code = isMailed && codeIn(await lastMail(own.email));
    for (let time = 0; time < 5; time++) await eve(`${functions}/checkVerificationCode`, { ...own, code });
    while ((await eve(`${functions}/sendVerificationCode`, request)).status === 200) sent += 1;
  }
  expect(sent).toBe(5);
  expect(await ann(`${functions}/sendVerificationCode`, request)).toMatchObject({ status: 200 });
});

test('nobody has codes mailed to a stranger all day, and who types theirs goes on', async () => {
  const functions = '/norim-local/us-central1';
  const [ann, eve] = [from('192.0.2.1'), from('192.0.2.7')];
  const request = { email: 'ann@example.test', purpose: 'SIGN_UP' };
  const sentInDay = async () => {
    let sent = 0;
    for (let hour = 0; hour < 12; hour++, time += 61 * MINUTE)
      while ((await eve(`${functions}/sendVerificationCode`, request)).status === 200) sent += 1;
    return sent;
  };
  expect(await sentInDay()).toBe(20);
  expect(await ann(`${functions}/sendVerificationCode`, request)).toMatchObject({ status: 200 });
  time += DAY;
  expect(await eve(`${functions}/sendVerificationCode`, request)).toMatchObject({ status: 200 });
  const code = codeIn(await lastMail(request.email));
  expect(await eve(`${functions}/checkVerificationCode`, { ...request, code })).toMatchObject({ isValid: true });
  expect(await sentInDay()).toBe(20);
});

test('nobody has reset mails sent to somebody all day, and who has signed in on a device before gets theirs there', async () => {
  await server.backend.accounts.create({ email: 'ann@example.test', password: 'secret1', isVerified: true });
  const account = (method: string, request: object, cookie = '') =>
    fetch(`${server.url}/identitytoolkit.googleapis.com/v1/accounts:${method}`, {
      method: 'POST',
      headers: { 'x-forwarded-for': '192.0.2.7', cookie },
      body: JSON.stringify({ email: 'ann@example.test', ...request }),
    });
  const signedIn = await account('signInWithPassword', { password: 'secret1' });
  const askForReset = async (cookie?: string) =>
    (await account('sendOobCode', { requestType: 'PASSWORD_RESET' }, cookie)).status;
  let sent = 0;
  for (let hour = 0; hour < 12; hour++, time += 61 * MINUTE) while ((await askForReset()) === 200) sent += 1;
  expect(sent).toBe(20);
  expect(await askForReset(signedIn.headers.get('set-cookie') ?? '')).toBe(200);
  time += DAY;
  expect(await askForReset()).toBe(200);
});

/** By somebody who has just signed up. */
async function inviteAs(name: string, email: string) {
  const { accounts, documents } = server.backend;
  const writer = (await accounts.create({ email: `${name}@example.test` })) as Account;
  const { uid } = (await accounts.create({ email })) ?? accounts.find(email) ?? {};
  documents.commit([setOf(`teams/${writer.uid}_${uid}`, { ownerId: writer.uid, userId: uid })]);
  const headers = { authorization: `Bearer ${(await accounts.sessions.begin(writer))?.idToken}` };
  const body = JSON.stringify({ data: { template: 'TEAM_INVITE', email, subject: 'Come in' } });
  const address = `${server.url}/norim-local/us-central1/WEB_SendNotificationEmail`;
  return (await fetch(address, { method: 'POST', headers, body })).status;
}

test('nor does whoever signs up again and again have somebody invited all day', async () => {
  let sent = 0;
  for (let hour = 0; hour < 3; hour++, time += 61 * MINUTE)
    for (let count = 0; count < 21; count++)
      if ((await inviteAs(`eve${hour}x${count}`, 'ann@example.test')) === 200) sent += 1;
  expect(sent).toBe(20);
  time += DAY;
  expect(await inviteAs('bo', 'ann@example.test')).toBe(200);
});

test('nor thousands of made-up people, or newcomers would soon get no mails any more', async () => {
  const network = '127.0.0.1';
  const { accounts, limits } = server.backend;
  const askForReset = async (email: string) => {
    await accounts.create({ email });
    const request = { email, requestType: 'PASSWORD_RESET' };
    return (await from(network)('/identitytoolkit.googleapis.com/v1/accounts:sendOobCode', request)).status;
  };
  while (limits.take('mailOfNetwork', network));
  while (limits.take('resetForCaller', network));
  time += 61 * MINUTE;
  expect([await inviteAs('eve', 'nobody1@example.test'), await askForReset('nobody2@example.test')]).toEqual([
    429, 429,
  ]);
  time += DAY;
  expect([await inviteAs('bo', 'nobody3@example.test'), await askForReset('nobody4@example.test')]).toEqual([200, 200]);
});

test('new accounts use up nothing of what those in their network may do who were there the day before', async () => {
  const [email, password] = ['ann@example.test', 'secret1'];
  await server.backend.accounts.create({ email, password, isVerified: true });
  time += 2 * 24 * 60 * 60_000;
  const { user } = await auth.signInWithEmailAndPassword(email, password);
  const token = await user?.getIdToken();
  for (const what of ['codeForCaller', 'emailLookupOfAll'] as const)
    while (server.backend.limits.take(what, '127.0.0.1'));
  const request = { email: 'new@example.test', purpose: 'CHANGE_EMAIL' };
  expect((await ask('sendVerificationCode', request, token)).status).toBe(200);
  expect((await ask('getUserByEmail', { email }, token)).status).toBe(200);
});

test('who changes their password without end keeps nobody else from signing in', async () => {
  passwords.areQuick = false;
  await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const { user } = await openClient().createUserWithEmailAndPassword('eve@example.test', 'secret1');
  const body = JSON.stringify({ idToken: await user?.getIdToken(), password: 'secret2' });
  const answers: number[] = [];
  const flood = Array.from({ length: 60 }, async () => {
    const address = `${server.url}/identitytoolkit.googleapis.com/v1/accounts:update`;
    answers.push((await fetch(address, { method: 'POST', body })).status);
  });
  await vi.waitFor(() => expect(answers).toContain(200));
  await openClient().signInWithEmailAndPassword('ann@example.test', 'secret1');
  expect(answers.filter((status) => status === 200).length).toBeLessThan(10);
  await Promise.all(flood);
  expect(answers.filter((status) => status === 200).length).toBeLessThanOrEqual(20);
});

test('nobody begins sessions without end by naming their own address again, as all would wait until these are ended', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const change = async (_: unknown, n: number) => {
    const request = { idToken: await user?.getIdToken(), email: 'ann@example.test' };
    return (await from(`192.0.2.${n}`)('/identitytoolkit.googleapis.com/v1/accounts:update', request)).status;
  };
  const answers = await Promise.all(Array.from({ length: 40 }, change));
  expect(answers.filter((status) => status === 200).length).toBe(20);
});

test('a new password ends the sessions of everybody else', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const other = openClient();
  await other.signInWithEmailAndPassword('ann@example.test', 'secret1');
  const stolen = await other.currentUser?.getIdToken();

  time += 6 * MINUTE;
  await expect(user?.updatePassword('secret2')).rejects.toEqual(failing('requires-recent-login'));
  await user?.reauthenticateWithCredential(firebase.auth.EmailAuthProvider.credential('ann@example.test', 'secret1'));
  await user?.updatePassword('secret2');

  await user?.reload();
  expect(server.backend.callerOf(stolen)).toBeNull();
  await expect(other.currentUser?.getIdToken(true)).rejects.toEqual(failing('user-token-expired'));
  expect(other.currentUser).toBeNull();
});

test('after a new password, pages that are open elsewhere hear nothing more', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const other = openClient();
  await other.signInWithEmailAndPassword('ann@example.test', 'secret1');
  const { hostname, port } = new URL(server.url);
  const [own, theirs] = [auth, other].map(({ app }) => {
    const store = app.firestore();
    store.useEmulator(hostname, Number(port));
    const heard: string[] = [];
    store.collection(`users/${user?.uid}/agenda`).onSnapshot(
      ({ docs }) => heard.push(...docs.map(({ id }) => id)),
      () => {},
    );
    return { heard, write: (id: string) => store.doc(`users/${user?.uid}/agenda/${id}`).set({ title: 'Lunch' }) };
  });
  const isHeard = (id: string, ...pages: (typeof own)[]) =>
    vi.waitFor(() => expect(pages.every((page) => page?.heard.includes(id))).toBe(true));
  await own?.write('before');
  await isHeard('before', own, theirs);

  await user?.updatePassword('secret2');
  await server.backend.data.change(async (change) =>
    change.set(`users/${user?.uid}/agenda/after`, { title: 'Doctor' }),
  );
  await isHeard('after', own);
  await pause(300);
  expect(theirs?.heard).not.toContain('after');
  expect(auth.currentUser).not.toBeNull();
});

test.each([
  ['nor does what had to wait for its turn tell them what was written since', 401],
  ['who waits for their turn is answered also if their token runs out meanwhile', 200],
])('%s', async (_, status) => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const { uid = '' } = user ?? {};
  const headers = { authorization: `Bearer ${await user?.getIdToken()}` };
  const { accounts, data } = server.backend;
  await data.change(async (change) => {
    change.set('goals/g1', { userId: uid, access_level: 'PRIVATE', description: 'x'.repeat(300_000) });
    change.set(`users/${uid}`, { name: 'Ann' });
    change.set(`users/${uid}/timeline/g1`, { goalId: 'g1', type: 'PRIVATE', isCompleted: false });
    change.set('goals/g1/task/long', { text: 'x'.repeat(300_000), isCompleted: false });
  });
  // As many as hold something large at a time.
  const others = Array.from({ length: 22 }, (_, n) => new HeldResult(`network ${n}`));
  await Promise.all(others.map((other) => other.add(300_000)));
  const query = JSON.stringify({ structuredQuery: { from: [{ collectionId: 'task' }] } });
  const asked = [
    ['/v1/projects/norim-local/databases/(default)/documents/goals/g1:runQuery', query],
    ['/all-user-data/', JSON.stringify({ userId: uid })],
    ['/norim-local/us-central1/getUserGoals', JSON.stringify({ userId: uid })],
  ].map(([path, body]) => fetch(server.url + path, { method: 'POST', headers, body }));
  await pause(300);
  if (status === 401) await accounts.change(uid, { password: 'secret2' });
  else time += 61 * MINUTE;
  for (const other of others) other.letGo();
  expect((await Promise.all(asked)).map((reply) => reply.status)).toEqual(asked.map(() => status));
});

test('the reset mail chooses a new password, once and within an hour', async () => {
  await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const askForCode = async () => {
    await auth.sendPasswordResetEmail('ann@example.test');
    const { html } = await lastMail('ann@example.test');
    return /\/forgotPassword\?oobCode=([\w-]+)/.exec(html)?.[1] ?? '';
  };
  const late = await askForCode();
  time += 61 * MINUTE;
  await expect(auth.verifyPasswordResetCode(late)).rejects.toEqual(failing('expired-action-code'));

  const code = await askForCode();
  expect(await auth.verifyPasswordResetCode(code)).toBe('ann@example.test');
  // Whoever has signed up with her address hears nothing more of what she is told.
  const keys = `users/${auth.currentUser?.uid}/private/integrations`;
  const { data } = server.backend;
  await data.change(async (change) => change.set(keys, { fcmToken: 'another phone', calendlyCode: 'x' }));
  // She has tried all that she could think of.
  const tries = Array.from({ length: 11 }, () => auth.signInWithEmailAndPassword('ann@example.test', 'secret'));
  expect((await Promise.allSettled(tries)).map(({ status }) => status)).toEqual(Array(11).fill('rejected'));
  await auth.confirmPasswordReset(code, 'secret2');
  expect(await data.read(keys)).toMatchObject({ fcmToken: null, calendlyCode: 'x' });
  await expect(auth.confirmPasswordReset(code, 'secret3')).rejects.toEqual(failing('invalid-action-code'));
  const { user } = await auth.signInWithEmailAndPassword('ann@example.test', 'secret2');
  expect(user?.emailVerified).toBe(true);
  // Nor does somebody who had come to know her password.
  await data.change(async (change) => change.merge(keys, { expoToken: 'their phone' }));
  time += MINUTE;
  await auth.confirmPasswordReset(await askForCode(), 'secret3');
  expect(await data.read(keys)).toMatchObject({ expoToken: null });
});

test('whoever is still signed in while somebody gets their account back can’t take it again', async () => {
  passwords.areQuick = false;
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'of Eve');
  const idToken = await user?.getIdToken();
  await auth.sendPasswordResetEmail('ann@example.test');
  const oobCode = /oobCode=([\w-]+)/.exec((await lastMail('ann@example.test')).html)?.[1];
  const accounts = (method: string, request: object) =>
    from('192.0.2.1')(`/identitytoolkit.googleapis.com/v1/accounts:${method}`, request);
  const signIn = async (password: string) =>
    (await accounts('signInWithPassword', { email: 'ann@example.test', password })).status;
  // One password after the other is worked on, so that Eve's request waits behind Ann's.
  const busy = Array.from({ length: 5 }, () => signIn('of Eve'));
  await pause(10);
  const back = accounts('resetPassword', { oobCode, newPassword: 'of Ann' });
  await pause(10);
  const taken = accounts('update', { idToken, password: 'of Eve' });
  expect([(await back).status, (await taken).status]).toEqual([200, 400]);
  await Promise.all(busy);
  expect([await signIn('of Ann'), await signIn('of Eve')]).toEqual([200, 400]);
});

test.each([
  ['resetPassword', 'resetPassword', false],
  ['resetPassword', 'signUp', true],
  ['signUp', 'signUp', true],
  ['signUp', 'resetPassword', true],
] as const)(
  'nor can who has read one mail, by a password that waits for its turn by %s, while its owner chooses one by %s',
  async (theirs, own, isInvited) => {
    passwords.areQuick = false;
    const email = 'ann@example.test';
    const known = !isInvited && { password: 'before', isVerified: true };
    const account = await server.backend.accounts.create({ email, ...known });
    const accounts = (network: string, method: string, request: object) =>
      from(network)(`/identitytoolkit.googleapis.com/v1/accounts:${method}`, request);
    const readMail = {
      async resetPassword() {
        await accounts('192.0.2.2', 'sendOobCode', { requestType: 'PASSWORD_RESET', email });
        const oobCode = /oobCode=([\w-]+)/.exec((await lastMail(email)).html)?.[1];
        return (newPassword: string) => ({ oobCode, newPassword });
      },
      async signUp() {
        const ticket = await prove(email);
        return (password: string) => ({ email, password: withTicket(password, ticket) });
      },
    };
    const chosenBy = await readMail[theirs]();
    time += 1000;
    const asker = { whose: account?.uid ?? '', network: '192.0.2.1' };
    const before = Array.from({ length: 15 }, () => hashPassword('guess', asker));
    const late = accounts('192.0.2.1', theirs, chosenBy('of Eve'));
    await pause(50);
    expect((await accounts('192.0.2.2', own, (await readMail[own]())('of Ann'))).status).toBe(200);
    expect((await late).status).toBe(400);
    await Promise.all(before);
    const signedIn = await accounts('192.0.2.2', 'signInWithPassword', { email, password: 'of Ann' });
    expect(signedIn.status).toBe(200);
  },
);

test.each<[string, (user: firebase.User, email: string) => Promise<unknown>]>([
  ['has proven it', async (user, email) => prove(email, await user.getIdToken(), 'PROVE_EMAIL')],
  [
    'has signed up anew',
    async (user, email) => {
      await user.delete();
      await auth.createUserWithEmailAndPassword(email, withTicket('of Ann', await prove(email)));
    },
  ],
  [
    'has moved there',
    async (user, email) => {
      await user.delete();
      const own = 'anna@example.test';
      const { user: ann } = await auth.createUserWithEmailAndPassword(own, withTicket('of Ann', await prove(own)));
      await prove(email, await ann?.getIdToken(), 'CHANGE_EMAIL');
      await ann?.updateEmail(email);
    },
  ],
])('nor by a mail of before the owner of the address %s', async (_, proveIt) => {
  const email = 'ann@example.test';
  const { user } = await openClient().createUserWithEmailAndPassword(email, 'secret1');
  await auth.sendPasswordResetEmail(email);
  const code = /oobCode=([\w-]+)/.exec((await lastMail(email)).html)?.[1] ?? '';
  time += 1000;
  await proveIt(user as firebase.User, email);
  expect(server.backend.accounts.find(email)?.isVerified).toBe(true);
  await expect(auth.confirmPasswordReset(code, 'of Eve')).rejects.toEqual(failing('invalid-action-code'));
});

test('nor do they keep its owner from it by choosing passwords, signing up or signing in without end', async () => {
  const accounts = (method: string, request: object) =>
    from('192.0.2.1')(`/identitytoolkit.googleapis.com/v1/accounts:${method}`, request);
  const signUp = (password: string) => accounts('signUp', { email: 'ann@example.test', password });
  const { idToken } = await signUp('of Eve');
  const codes: (string | undefined)[] = [];
  for (let n = 0; n < 2; n++) {
    time += 1000;
    await auth.sendPasswordResetEmail('ann@example.test');
    codes.push(/oobCode=([\w-]+)/.exec((await lastMail('ann@example.test')).html)?.[1]);
  }
  const changed = await accounts('update', { idToken, password: 'of Eve, too' });
  expect((await accounts('delete', { idToken: changed.idToken })).status).toBe(200);
  const { localId } = await signUp('of Eve');
  while (server.backend.limits.take('signIn', localId));

  const choose = async (oobCode?: string) =>
    (await accounts('resetPassword', { oobCode, newPassword: 'of Ann' })).status;
  expect([await choose(codes[0]), await choose(codes[1])]).toEqual([200, 400]);
  const { user } = await auth.signInWithEmailAndPassword('ann@example.test', 'of Ann');
  expect(user?.emailVerified).toBe(true);
});

test('nor does anything that they have sent before come into it afterwards', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'of Eve');
  const uid = user?.uid ?? '';
  const { accounts, database, documents } = server.backend;
  const root = 'projects/norim-local/databases/(default)/documents';
  const path = `users/${uid}/private/integrations`;
  const update = { name: `${root}/${path}`, fields: { expoToken: { stringValue: "Eve's phone" } } };
  const item = { documents: [{ path, fields: { expoToken: "Eve's phone" } }] };
  const bodies = {
    [`/v1/${root}:commit`]: { writes: [{ update }] },
    '/offline-sync/': { storedJobs: [{ name: 'job', type: KINDS.bundle.jobType, item }] },
    // They know who reads along.
    '/norim-local/us-central1/endOnlookers': { isKnown: true },
    '/identitytoolkit.googleapis.com/v1/accounts:delete': {},
    // It would open another session.
    '/norim-local/us-central1/onNewWebSession': {},
  };
  for (const [address, body] of Object.entries(bodies)) {
    const session = await accounts.sessions.begin(accounts.get(uid) as Account);
    const headers = { authorization: `Bearer ${session?.idToken}` };
    const { writeSoon } = database;
    // Eve's other accounts have so much to store that this waits.
    const waiting = vi.spyOn(database, 'writeSoon').mockImplementation((work, network) => {
      if (accounts.sessions.check(session?.idToken)) accounts.sessions.endAll(uid);
      return writeSoon(work, network);
    });
    const sent = JSON.stringify({ ...body, idToken: session?.idToken });
    const { ok } = await fetch(server.url + address, { method: 'POST', headers, body: sent });
    waiting.mockRestore();
    expect([address, ok, documents.get(path), accounts.get(uid)?.uid]).toEqual([address, false, null, uid]);
  }
});

test('nor by requests of theirs that never end', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'of Eve');
  const { accounts } = server.backend;
  const services = [
    '/norim-local/us-central1/getOnlookers',
    '/v1/projects/norim-local/databases/(default)/documents:batchGet',
    '/v0/b/norim-local/o?name=picture',
  ];
  const headersOf = (token?: string) => ({ authorization: `Bearer ${token}` });
  const isAnswered = (token?: string) => (path: string) => {
    const reply = fetch(server.url + path, { method: 'POST', headers: headersOf(token), body: '{}' });
    return Promise.race([reply.then(() => true), pause(1000, false)]);
  };
  const old = await user?.getIdToken();
  const endless = services.flatMap((path) =>
    Array.from({ length: 6 }, () => {
      const sent = request(server.url + path, { method: 'POST', headers: headersOf(old) }).on('error', () => {});
      sent.write('{');
      return sent;
    }),
  );
  await pause(100);
  expect(await Promise.all(services.map(isAnswered(old)))).toEqual([false, false, false]);
  const account = await accounts.change(user?.uid ?? '', { password: 'of Ann' });
  const session = await accounts.sessions.begin(account as Account);
  expect(await Promise.all(services.map(isAnswered(session?.idToken)))).toEqual([true, true, true]);
  for (const sent of endless) sent.destroy();
});

test('whoever opens many accounts keeps nobody from signing in, be it in another network or in the same', async () => {
  passwords.areQuick = false;
  await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const accounts = (network: string, method: string, email: string) =>
    from(network)(`/identitytoolkit.googleapis.com/v1/accounts:${method}`, { email, password: 'secret1' });
  let served = 0;
  const many = Array.from({ length: 40 }, async (_, i) => {
    await accounts('192.0.2.1', 'signUp', `eve${i}@example.test`);
    served += 1;
  });
  // By then all of them wait.
  await pause(500);
  for (const network of ['192.0.2.2', '192.0.2.1']) {
    const before = served;
    expect((await accounts(network, 'signInWithPassword', 'ann@example.test')).status).toBe(200);
    expect(served - before).toBeLessThan(10);
  }
  await Promise.all(many);
});

test('nobody fills the memory with sign-ups that wait, by the many networks of one line or by one address', async () => {
  passwords.areQuick = false;
  const signUp = (network: string, email: string) =>
    from(network)('/identitytoolkit.googleapis.com/v1/accounts:signUp', { email, password: 'secret1' });
  const answers = await Promise.all(Array.from({ length: 20 }, () => signUp('192.0.2.1', 'eve@example.test')));
  const statuses = answers.map(({ status }) => status);
  expect(statuses.filter((status) => status === 200)).toHaveLength(1);
  expect(statuses).toContain(429);
  while (server.backend.limits.take('signUp', '8193:3512:1'));
  expect((await signUp('2001:db8:1:2::1', 'eve2@example.test')).status).toBe(400);
  expect((await signUp('2001:db8:2:1::1', 'eve2@example.test')).status).toBe(200);
});

test('a custom token opens one session, for its own person only', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const idToken = await user?.getIdToken();
  expect(await ask('onNewWebSession', { uid: 'somebody' }, idToken)).toMatchObject({ status: 403 });
  expect(await ask('onNewWebSession', { uid: user?.uid })).toMatchObject({ status: 401 });

  const { customToken } = await ask('onNewWebSession', { uid: user?.uid }, idToken);
  expect(server.backend.callerOf(customToken)).toBeNull();
  const other = openClient();
  time += 4 * MINUTE;
  expect((await other.signInWithCustomToken(customToken)).user?.uid).toBe(user?.uid);
  // It shows no password: whoever holds a session can't make a fresh one of it and take the account.
  time += 2 * MINUTE;
  await expect(other.currentUser?.updatePassword('secret2')).rejects.toEqual(failing('requires-recent-login'));
  for (const token of [customToken, idToken])
    await expect(other.signInWithCustomToken(token)).rejects.toEqual(failing('invalid-custom-token'));
});

test('a checked code verifies an address, within ten minutes and five tries', async () => {
  const email = 'ann@example.test';
  const check = async (code: unknown) => (await ask('checkVerificationCode', { email, code })).isValid;
  const askForCode = async () => {
    // Of mails with the same moment an earlier one may be read.
    time++;
    await ask('sendVerificationCode', { email, purpose: 'SIGN_UP' });
    return Number(codeIn(await lastMail(email)));
  };
  const tried = await askForCode();
  for (let i = 0; i < 5; i++) expect(await check(tried - 1)).toBe(false);
  expect(await check(tried)).toBe(false);
  const late = await askForCode();
  expect(late).not.toBe(tried);
  time += 11 * MINUTE;
  expect(await check(late)).toBe(false);

  const { ticket } = await ask('checkVerificationCode', { email, code: String(await askForCode()) });
  const { user } = await auth.createUserWithEmailAndPassword(email, withTicket('secret1', ticket));
  expect(user?.emailVerified).toBe(true);
  await openClient().signInWithEmailAndPassword(email, 'secret1');
});

test('whose mails come late types the code of any, also where a stranger has asked for another one meanwhile', async () => {
  const email = 'ann@example.test';
  const request = { email, purpose: 'SIGN_UP' };
  const codes: (string | undefined)[] = [];
  for (let i = 0; i < 3; i++) {
    await ask('sendVerificationCode', request);
    codes.push(codeIn(await lastMail(email)));
    await from('192.0.2.2')('/norim-local/us-central1/sendVerificationCode', request);
    time += 4 * MINUTE;
  }
  for (const code of codes)
    expect(await ask('checkVerificationCode', { email, code })).toMatchObject({ isValid: true });
});

test('whose computer and phone have both asked for a code types the first one on either', async () => {
  const request = { email: 'ann@example.test', purpose: 'SIGN_UP' };
  const onPhone = from('192.0.2.2');
  await ask('sendVerificationCode', request);
  const code = codeIn(await lastMail(request.email));
  await onPhone('/norim-local/us-central1/sendVerificationCode', request);
  const check = { email: request.email, code };
  expect(await onPhone('/norim-local/us-central1/checkVerificationCode', check)).toMatchObject({ isValid: true });
  expect(await ask('checkVerificationCode', check)).toMatchObject({ isValid: true });
});

test('who is mailed no more codes types the last one, also when it comes late, but none of hours ago', async () => {
  const email = 'ann@example.test';
  const askForCode = () => ask('sendVerificationCode', { email, purpose: 'SIGN_UP' });
  const check = () => ask('checkVerificationCode', { email, code });
  for (let i = 0; i < 5; i++) await askForCode();
  const code = codeIn(await lastMail(email));
  time += 12 * MINUTE;
  expect(await check()).toMatchObject({ isValid: false });
  expect(await askForCode()).toMatchObject({ status: 429 });
  expect(await check()).toMatchObject({ isValid: true });
  while (server.backend.limits.take('untypedCodeForAddress', '127.0.0.1 ann@example.test'));
  time += 70 * MINUTE;
  expect(await askForCode()).toMatchObject({ status: 429 });
  expect(await check()).toMatchObject({ isValid: false });
});

test('nobody keeps the owner of an address from proving it, however much they ask and guess', async () => {
  const email = 'ann@example.test';
  const [ann, eve] = ['192.0.2.1', '192.0.2.2'].map((network) => (name: string, request: object) => {
    return from(network)(`/norim-local/us-central1/${name}`, { email, ...request });
  }) as [ReturnType<typeof from>, ReturnType<typeof from>];
  await ann('sendVerificationCode', { purpose: 'SIGN_UP' });
  const code = codeIn(await lastMail(email));
  const asked: number[] = [];
  for (let i = 0; i < 6; i++) {
    asked.push((await eve('sendVerificationCode', { purpose: 'SIGN_UP' })).status);
    for (let guess = 0; guess < 6; guess++) await eve('checkVerificationCode', { code: guess });
  }
  expect(asked).toEqual([200, 200, 200, 200, 200, 429]);
  expect(await eve('checkVerificationCode', { code })).toMatchObject({ isValid: false });
  expect(await ann('checkVerificationCode', { code })).toMatchObject({ isValid: true });
  expect(await ann('sendVerificationCode', { purpose: 'SIGN_UP' })).toMatchObject({ status: 200 });
});

test('nobody fills a mailbox with codes, or reset mails, by names that all lead there', async () => {
  const addresses = Array.from(
    { length: 20 },
    (_, i) => `${i % 2 ? 'a.nn' : 'ann'}${i ? `+${i}` : ''}@${i % 3 ? 'ｅ' : 'e'}xample.test`,
  );
  const answers = await Promise.all(
    addresses.map((email) => ask('sendVerificationCode', { email, purpose: 'SIGN_UP' })),
  );
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(5);
  for (const email of addresses) await server.backend.accounts.create({ email });
  const resets = await Promise.allSettled(addresses.map((email) => auth.sendPasswordResetEmail(email)));
  expect(resets.filter(({ status }) => status === 'fulfilled')).toHaveLength(5);
});

test('nor who has thousands of networks, or guesses before there is a code', async () => {
  const email = 'ann@example.test';
  const codes = (network: string, name: string, request: object) =>
    from(network)(`/norim-local/us-central1/${name}`, { email, ...request });
  const guessFrom = async (network: string) => {
    for (let code = 0; code < 5; code++) await codes(network, 'checkVerificationCode', { code });
  };
  for (let n = 1; n <= 30; n++) await guessFrom(`198.51.100.${n}`);
  await codes('192.0.2.1', 'sendVerificationCode', { purpose: 'SIGN_UP' });
  const code = codeIn(await lastMail(email));
  for (let n = 1; n <= 30; n++) {
    await codes(`2001:db8:1:${n}::`, 'sendVerificationCode', { purpose: 'SIGN_UP' });
    await guessFrom(`2001:db8:1:${n}::`);
  }
  expect(await codes('192.0.2.1', 'checkVerificationCode', { code })).toMatchObject({ isValid: true });
  expect(await codes('192.0.2.1', 'sendVerificationCode', { purpose: 'SIGN_UP' })).toMatchObject({ status: 200 });
});

test('nor who tries some of each of a thousand codes, or one mailbox by many writings of its address', async () => {
  const [eve, ann] = ['192.0.2.1', '192.0.2.2'].map((network) => (name: string, request: object) => {
    return from(network)(`/norim-local/us-central1/${name}`, request);
  }) as [ReturnType<typeof from>, ReturnType<typeof from>];
  const codeFor = async (email: string, asked = eve) => {
    // Of mails with the same moment an earlier one may be read.
    time++;
    await asked('sendVerificationCode', { email, purpose: 'SIGN_UP' });
    return { email, code: codeIn(await lastMail(email)) };
  };
  const guess = async (email: string) => {
    await codeFor(email);
    for (let code = 0; code < 5; code++) await eve('checkVerificationCode', { email, code });
  };
  for (let n = 0; n < 75; n++) await guess(`person${n}@example.test`);
  const found = await codeFor('ann@example.test', ann);
  expect(await eve('checkVerificationCode', found)).toMatchObject({ isValid: false });
  expect(await ann('checkVerificationCode', found)).toMatchObject({ isValid: true });
  // A colleague types more digits.
  expect(await eve('checkVerificationCode', await codeFor('ann@example.test'))).toMatchObject({ isValid: true });
  time += DAY;
  expect((await codeFor('colleague@example.test')).code).toHaveLength(6);

  const email = 'bob@ｅxample.test';
  const wide = await codeFor(email, ann);
  while (server.backend.limits.take('triedCodeOfAll', 'bob@example.test'));
  expect(await ann('checkVerificationCode', wide)).toMatchObject({ isValid: false });
  expect(await ann('checkVerificationCode', await codeFor(email, ann))).toMatchObject({ isValid: true });
});

test.each(['SIGN_UP', 'BOOK_TIME', 'CHANGE_EMAIL'])(
  'whatever strangers in many networks ask and guess, as by %s, the owner of a mailbox types a code that counts',
  async (wish) => {
    const email = 'ann@example.test';
    const { user } = await openClient().createUserWithEmailAndPassword('eve@example.test', 'secret1');
    const authorization = `Bearer ${await user?.getIdToken()}`;
    const codes = async (network: string, name: string, request: object, headers = {}) => {
      // Of mails with the same moment an earlier one may be read.
      time++;
      const address = `${server.url}/norim-local/us-central1/${name}`;
      const body = JSON.stringify({ email, ...request });
      const reply = await fetch(address, { method: 'POST', headers: { 'x-forwarded-for': network, ...headers }, body });
      return { status: reply.status, ...(await reply.json()) };
    };
    const attack = async () => {
      let sent = 0;
      for (let n = 1; n <= 12; n++)
        for (let round = 0; round < 6; round++) {
          const answer = await codes(`198.51.100.${n}`, 'sendVerificationCode', { purpose: wish }, { authorization });
          if (answer.status === 200) sent++;
          for (let code = 0; code < 5; code++)
            await codes(`198.51.100.${n}`, 'checkVerificationCode', { code, purpose: wish }, { authorization });
        }
      return sent;
    };
    // Nor do they fill it.
    expect(await attack()).toBeLessThanOrEqual(31);
    // As the app does, which opens its form also for who has been mailed a code already.
    const signUp = async (network: string) => {
      const { error } = await codes(network, 'sendVerificationCode', { purpose: 'SIGN_UP' });
      expect([undefined, LAST_CODE_COUNTS]).toContain(error);
      return codes(network, 'checkVerificationCode', { purpose: 'SIGN_UP', code: codeIn(await lastMail(email)) });
    };
    expect(await signUp('192.0.2.1')).toMatchObject({ isValid: true });
    time += 50 * MINUTE;
    expect(await attack()).toBe(0);
    expect(await signUp('192.0.2.2')).toMatchObject({ isValid: true });
  },
);

test('who has a whole network guesses no more passwords than others', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const guess = async (address: string, password: string, email = 'ann@example.test') => {
    const request = { email, password };
    return (await from(address)('/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword', request)).status;
  };
  for (let i = 0; i < 10; i++) expect(await guess(`2001:db8:0:1::${i}`, 'wrong')).toBe(400);
  expect(await guess('2001:db8:0:1:ffff::', 'secret1')).toBe(429);
  expect(await guess('2001:db8::', 'secret1')).toBe(200);
  // Nor does who has many of them.
  while (server.backend.limits.take('failedSignInNearby', `${user?.uid} 0 ${[0x2001, 0xdb8, 0].join(':')}`));
  // Nor does who is patient.
  time += DAY / 2;
  expect(await guess('2001:db8:0:2::', 'secret1')).toBe(429);
  expect(await guess('2001:db8:1::', 'secret1')).toBe(200);
  // Its owner may read the reset mail elsewhere, as on a phone, and goes on there with the new one.
  await auth.sendPasswordResetEmail('ann@example.test');
  const oobCode = /oobCode=([\w-]+)/.exec((await lastMail('ann@example.test')).html)?.[1];
  const chosen = { oobCode, newPassword: 'secret2' };
  await from('192.0.2.3')('/identitytoolkit.googleapis.com/v1/accounts:resetPassword', chosen);
  expect(await guess('2001:db8:0:2::', 'secret2')).toBe(200);
  // Nor is anything kept that long of addresses without an account: anybody may name millions.
  const unknown = 'nobody@example.test';
  const countOf = (network: string) => {
    let count = 0;
    while (server.backend.limits.take('failedSignInNearby', `${unknown} ${network}`)) count++;
    return count;
  };
  await guess('192.0.2.1', 'wrong', unknown);
  expect(countOf('192.0.2.1')).toBe(countOf('192.0.2.2'));
});

test('a code for booking a time opens no account', async () => {
  const email = 'ann@example.test';
  await ask('sendVerificationCode', { email, purpose: 'BOOK_TIME' });
  const mail = await lastMail(email);
  expect(mail.html).toContain('book a time');
  const answer = { email, code: codeIn(mail) };
  expect(await ask('checkVerificationCode', answer)).toMatchObject({ isValid: false });
  expect(await ask('checkVerificationCode', { ...answer, purpose: 'BOOK_TIME' })).toMatchObject({ isValid: true });
  const { user } = await auth.createUserWithEmailAndPassword(email, 'secret1');
  expect(user?.emailVerified).toBe(false);
});

test('an address changes only to one that this person has proven', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const { user: bob } = await openClient().createUserWithEmailAndPassword('bob@example.test', 'secret1');
  const request = { email: 'new@example.test', purpose: 'CHANGE_EMAIL' };
  expect(await ask('sendVerificationCode', request)).toMatchObject({ status: 401 });
  await ask('sendVerificationCode', request, await user?.getIdToken());
  const code = codeIn(await lastMail(request.email));
  await expect(user?.updateEmail(request.email)).rejects.toEqual(failing('operation-not-allowed'));
  // Typed by somebody who signs up there and takes this mail for theirs.
  expect(await ask('checkVerificationCode', { email: request.email, code })).toMatchObject({ isValid: false });
  await expect(user?.updateEmail(request.email)).rejects.toEqual(failing('operation-not-allowed'));
  await ask('checkVerificationCode', { email: request.email, code }, await user?.getIdToken());
  await expect(bob?.updateEmail(request.email)).rejects.toEqual(failing('operation-not-allowed'));
  // An account that bob's invitation has opened there meanwhile is in nobody's way, and nobody else's.
  await ask('onCreateNewUser', { email: request.email }, await bob?.getIdToken());
  await expect(openClient().createUserWithEmailAndPassword(request.email, 'secret2')).rejects.toEqual(
    failing('invited-prove-address'),
  );
  await user?.updateEmail(request.email);
  expect(server.backend.accounts.find('NEW@example.test')).toMatchObject({ uid: user?.uid, isVerified: true });
});

test('of mails to an address that somebody has left only one stays, which says so, until their account goes', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  await prove('ann@example.test', await user?.getIdToken(), 'PROVE_EMAIL');
  await prove('new@example.test', await user?.getIdToken(), 'CHANGE_EMAIL');
  expect(await lastMail('ann@example.test')).toMatchObject({ kind: 'code' });
  await user?.updateEmail('new@example.test');
  const left = await (await fetch(`${server.url}/outbox.json?to=ann@example.test`)).json();
  expect(left).toEqual([
    expect.objectContaining({ kind: 'address', html: expect.stringContaining('support@norim.test') }),
  ]);
  expect(left[0].html).not.toContain('new@example.test');
  expect(await lastMail('new@example.test')).toMatchObject({ kind: 'code' });
  await user?.delete();
  expect(await lastMail('ann@example.test')).toBeUndefined();
  expect(await lastMail('new@example.test')).toBeUndefined();
});

test('who deletes an account with an address that was never theirs leaves the mails that its owner waits for', async () => {
  const { user: eve } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  // Without a mail server it is read here.
  await ask('sendVerificationCode', { email: 'ann@example.test', purpose: 'SIGN_UP' });
  const { data } = server.backend;
  await data.change(async (change) => change.set('backend_mails/sent', { to: 'ann@example.test', sentAt: 1 }));
  await eve?.delete();
  expect(await lastMail('ann@example.test')).toMatchObject({ kind: 'code' });
  // Phones ask for no code, so it may well have been theirs.
  expect(await data.read('backend_mails/sent')).toBeNull();
});

test('who gives up an address that was never theirs leaves what others have sent there', async () => {
  const { user: eve } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const { user: bob } = await openClient().createUserWithEmailAndPassword('bob@example.test', 'secret1');
  const { accounts, data, documents } = server.backend;
  const invite = (folder: string, uid: string) =>
    data.change(async (change) => {
      change.set(`goals/${folder}`, { userId: bob?.uid, title: folder });
      change.set(`goals/${folder}/users/${uid}`, { status: 'PENDING', invitedBy: bob?.uid });
      change.set(`users/${uid}/notifications/${folder}`, { goalId: folder });
    });
  await invite('for Ann', eve?.uid ?? '');
  const team = { ownerId: bob?.uid, userId: eve?.uid };
  // She has joined another one by its link.
  const asked = `users/${eve?.uid}/unproven_invitations/open`;
  await data.change(async (change) => {
    change.set(`teams/${bob?.uid}_${eve?.uid}`, team);
    change.set(asked, { invitedBy: bob?.uid });
  });
  const own = 'eve@example.test';
  const { receiptId } = await ask('onCreateNewUser', { email: own }, await bob?.getIdToken());
  await invite('for Eve', receiptId);

  await prove(own, await eve?.getIdToken(), 'CHANGE_EMAIL');
  // Whoever has looked up whose Ann's address was asks a moment later, and nobody may say yes for her.
  const place = `goals/for Ann/users/${eve?.uid}`;
  const late = [setOf(place, { status: 'PENDING', invitedBy: bob?.uid }), setOf(`teams/${bob?.uid}_${eve?.uid}`, team)];
  const mayJoin: (boolean | undefined)[] = [];
  documents.onStored((changes) => {
    if (!changes.some(({ path, after }) => path === place && !after)) return;
    mayJoin.push(accounts.get(eve?.uid ?? '')?.isVerified);
    expect(() => documents.commit(late, { writer: bob?.uid })).toThrow('has just changed');
  });
  // As soon as she has the new address, she types its code once more.
  const again = { email: own, code: codeIn(await lastMail(own)), purpose: 'CHANGE_EMAIL' };
  const token = await eve?.getIdToken();
  const { change } = accounts;
  vi.spyOn(accounts, 'change').mockImplementationOnce(async (...asked) => {
    const changed = await change(...asked);
    expect(await ask('checkVerificationCode', again, token)).toMatchObject({ isValid: true });
    return changed;
  });
  await eve?.updateEmail(own);
  expect(mayJoin).toEqual([false]);
  expect(accounts.get(eve?.uid ?? '')?.isVerified).toBe(true);
  expect(documents.look(place)).toBeNull();
  expect(documents.look(`teams/${bob?.uid}_${eve?.uid}`)).toBeNull();
  expect(documents.look(asked)).toBeNull();
  expect(documents.look(`goals/for Eve/users/${eve?.uid}`)).toMatchObject({ status: 'PENDING' });

  const notice = setOf(`users/${eve?.uid}/notifications/late`, { goalId: 'for Ann', type: 'GOAL_INVITE' });
  for (const write of [...late, notice])
    expect(() => documents.commit([write], { writer: bob?.uid })).toThrow('has just changed');
  time += MINUTE;
  documents.commit(late, { writer: bob?.uid });
});

test('who corrects their address can be invited there, though they typed its code again or it stopped half way', async () => {
  const { user: bob } = await auth.createUserWithEmailAndPassword('bob@example.test', 'secret1');
  const { user: ann } = await openClient().createUserWithEmailAndPassword('an@example.test', 'secret1');
  const { accounts, data, documents, tree } = server.backend;
  const invite = (uid = '') =>
    documents.commit([setOf(`goals/plans/users/${uid}`, { status: 'PENDING' })], { writer: bob?.uid });
  documents.commit([setOf('goals/plans', { userId: bob?.uid })]);
  const email = 'ann@example.test';
  const { receiptId } = await ask('onCreateNewUser', { email }, await bob?.getIdToken());
  invite(receiptId);
  const token = await ann?.getIdToken();
  await prove(email, token, 'CHANGE_EMAIL');
  const again = { email, code: codeIn(await lastMail(email)), purpose: 'CHANGE_EMAIL' };
  const { clear } = tree;
  vi.spyOn(tree, 'clear').mockImplementationOnce(async (...asked) => {
    await ask('checkVerificationCode', again, token);
    return clear(...asked);
  });
  await ann?.updateEmail(email);
  expect(documents.look(`goals/plans/users/${ann?.uid}`)).toMatchObject({ status: 'PENDING' });

  const { user: eve } = await openClient().createUserWithEmailAndPassword('ev@example.test', 'secret1');
  await prove('eve@example.test', await eve?.getIdToken(), 'CHANGE_EMAIL');
  const { membershipsOf } = data;
  vi.spyOn(data, 'membershipsOf').mockImplementation(async (...asked) => {
    if (accounts.find('eve@example.test')) throw new Refusal(503, 'The memory is full');
    return membershipsOf(...asked);
  });
  await expect(eve?.updateEmail('eve@example.test')).rejects.toThrow();
  time += MINUTE;
  invite(eve?.uid);
});

/** Gives the ticket of somebody without an account. */
const prove = async (email: string, token?: string, purpose?: string): Promise<string> => {
  await ask('sendVerificationCode', { email, purpose: 'SIGN_UP' });
  const code = codeIn(await lastMail(email));
  return (await ask('checkVerificationCode', { email, code, purpose }, token)).ticket;
};

test('an invited address is taken over by whoever reads its mails, once', async () => {
  const ann = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const { receiptId } = await ask('onCreateNewUser', { email: 'bob@example.test' }, await ann.user?.getIdToken());
  const bob = openClient();
  const signUp = (ticket?: string) =>
    bob.createUserWithEmailAndPassword('bob@example.test', withTicket('secret2', ticket));
  await expect(signUp()).rejects.toEqual(failing('invited-prove-address'));
  await expect(bob.signInWithEmailAndPassword('bob@example.test', 'secret2')).rejects.toEqual(
    failing('invited-prove-address'),
  );
  const ticket = await prove('bob@example.test');
  // Who only knows the address, and has waited for this moment, gets nothing by it.
  const eve = openClient().createUserWithEmailAndPassword('bob@example.test', 'secret3');
  await expect(eve).rejects.toEqual(failing('invited-prove-address'));
  const { user, additionalUserInfo } = await signUp(ticket);
  expect([user?.uid, user?.emailVerified, additionalUserInfo?.isNewUser]).toEqual([receiptId, true, false]);
  await expect(signUp(ticket)).rejects.toEqual(failing('email-already-in-use'));
});

test('nor is one taken for it whose password somebody else has just chosen, while their session waits for its turn', async () => {
  const email = 'ann@example.test';
  const ticket = await prove(email);
  const signUp = (password: string) => openClient().createUserWithEmailAndPassword(email, password);
  const { sessions } = server.backend.accounts;
  const begin = sessions.begin.bind(sessions);
  let ann: unknown;
  vi.spyOn(sessions, 'begin').mockImplementationOnce(async (...account) => {
    // She would never hear that somebody was in there before her.
    ann = await signUp(withTicket('of Ann', ticket)).catch((error) => error);
    return begin(...account);
  });
  await signUp('of Eve');
  expect(ann).toEqual(failing('email-already-in-use'));
});

test('an invitation that waits for its turn takes nothing from who signs up meanwhile', async () => {
  const { accounts, data, database } = server.backend;
  const { user: bob } = await auth.createUserWithEmailAndPassword('bob@example.test', 'secret1');
  const token = await bob?.getIdToken();
  // Left from one that didn't come to its end.
  const { uid = '' } = (await accounts.create({ email: 'ann@example.test' })) ?? {};
  const invite = async () => void (await ask('onCreateNewUser', { email: 'ann@example.test' }, token));
  const goOn = await pausesIn(database)(0, invite);
  await data.change(async (change) => change.set(`users/${uid}`, { name: 'Ann' }));
  await goOn();
  expect(await data.read(`users/${uid}`)).toEqual({ name: 'Ann' });
});

test('a phone of an earlier version needs one code for an invited address, as it keeps cookies', async () => {
  const ann = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  await ask('onCreateNewUser', { email: 'bob@example.test' }, await ann.user?.getIdToken());
  const post = (path: string, request: object, headers = {}) =>
    fetch(server.url + path, { method: 'POST', headers, body: JSON.stringify(request) });
  await ask('sendVerificationCode', { email: 'bob@example.test', purpose: 'SIGN_UP' });
  const typed = { email: 'bob@example.test', code: codeIn(await lastMail('bob@example.test')) };
  const cookieFor = async (headers = {}) =>
    (await post('/norim-local/us-central1/checkVerificationCode', typed, headers)).headers.get('set-cookie');
  // Others may use the same browser, whose pages know the ticket.
  expect(await cookieFor({ origin: server.url })).toBeNull();
  const [cookie] = (await cookieFor())?.split(';') ?? [];
  const signUp = async (kept = '') => {
    const account = { email: 'bob@example.test', password: 'secret2' };
    return (await post('/identitytoolkit.googleapis.com/v1/accounts:signUp', account, { cookie: kept })).status;
  };
  expect([await signUp(), await signUp('norim-ticket=guessed'), await signUp(cookie)]).toEqual([400, 400, 200]);
  expect(server.backend.accounts.find('bob@example.test')?.isVerified).toBe(true);
});

test('a throw-away account becomes a real one at any time, with what was sent to that address', async () => {
  const ann = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const { receiptId } = await ask('onCreateNewUser', { email: 'bob@example.test' }, await ann.user?.getIdToken());
  const { data, accounts } = server.backend;
  const talkWith = (uid = '') => `message_threads/${threadIdOf([String(ann.user?.uid), uid])}`;
  await data.change(async (change) => {
    change.set(`goals/garden/users/${receiptId}`, { status: 'PENDING', invitedBy: ann.user?.uid });
    change.set('goals/garden/task/dig', { text: 'Dig', usersArray: [ann.user?.uid, receiptId] });
    change.set(`users/${receiptId}/notifications/n`, { type: 'GOAL_INVITE', goalId: 'garden' });
    change.set(talkWith(receiptId), { users_array: [ann.user?.uid, receiptId], hasComments: true });
    change.set(`${talkWith(receiptId)}/messages/m`, { userId: ann.user?.uid, text: 'Seven?' });
  });
  // Anybody may write to somebody who was invited, and as much as they like.
  const large = { type: 'GENERIC', filler: 'x'.repeat(1_900_000) };
  for (const id of ['a', 'b', 'c'])
    await data.change(async (change) => change.set(`users/${receiptId}/notifications/${id}`, large));
  const bob = openClient();
  const { user } = await bob.createUserWithEmailAndPassword('demo-17@norim.invalid', 'thrown away');
  const begun = await user?.getIdToken();
  // Somebody else has begun it in this browser, and would like to go on reading.
  await data.change(async (change) => change.set(`users/${user?.uid}/private/integrations`, { fcmToken: 'a phone' }));
  const answers = `${talkWith(user?.uid)}/messages`;
  await data.change(async (change) => change.set(`${answers}/m`, { userId: user?.uid, text: 'No, eight' }));
  time += 30 * MINUTE;
  const keep = (email: string, ticket?: string) =>
    user?.updatePassword(withAddress(withTicket('secret2', ticket), email));
  await expect(keep('ann@example.test')).rejects.toEqual(failing('email-already-in-use'));
  await expect(keep('bob@example.test')).rejects.toEqual(failing('invited-prove-address'));
  const ticket = await prove('bob@example.test', await user?.getIdToken());
  // They have waited for this moment, and would take it for their own.
  const taking = from('192.0.2.6')('/identitytoolkit.googleapis.com/v1/accounts:update', {
    idToken: begun,
    email: 'bob@example.test',
  });
  expect(await taking).toMatchObject({ error: { message: 'INVITED_PROVE_ADDRESS' } });
  await keep('bob@example.test', ticket);
  expect([user?.email, server.backend.callerOf(begun)]).toEqual(['bob@example.test', null]);
  expect(await data.read(`users/${user?.uid}/private/integrations`)).toMatchObject({ fcmToken: null });
  // They may not have heard that.
  await keep('bob@example.test');
  expect((await bob.signInWithEmailAndPassword('bob@example.test', 'secret2')).user?.uid).toBe(user?.uid);
  expect(await data.read(`goals/garden/users/${user?.uid}`)).toMatchObject({ status: 'PENDING' });
  expect(await data.read(`goals/garden/users/${receiptId}`)).toBeNull();
  expect(accounts.get(receiptId)).toBeNull();
  const doing = async () => (await data.read('goals/garden/task/dig'))?.usersArray;
  await expect.poll(doing).toEqual([ann.user?.uid, user?.uid]);
  const texts = (await data.find({ collection: answers })).map((message) => message.data.text);
  expect(texts.sort()).toEqual(['No, eight', 'Seven?']);
  // From here on it is like any other.
  time += 30 * MINUTE;
  await expect(user?.updatePassword('secret3')).rejects.toEqual(failing('requires-recent-login'));
});

test('whoever has begun a throw-away account, too, hears nothing of what waits for who keeps it', async () => {
  const { data } = server.backend;
  const bob = await auth.createUserWithEmailAndPassword('bob@example.test', 'secret1');
  const { receiptId } = await ask('onCreateNewUser', { email: 'ann@example.test' }, await bob.user?.getIdToken());
  await data.change(async (change) => {
    change.set(`goals/garden/users/${receiptId}`, { status: 'PENDING', invitedBy: bob.user?.uid });
    change.set(`users/${receiptId}/notifications/n`, { type: 'GOAL_INVITE', goalId: 'garden' });
  });
  const { user } = await openClient().createUserWithEmailAndPassword('demo-17@norim.invalid', 'thrown away');
  const eve = openClient();
  await eve.signInWithEmailAndPassword('demo-17@norim.invalid', 'thrown away');
  const { hostname, port } = new URL(server.url);
  const store = eve.app.firestore();
  store.useEmulator(hostname, Number(port));
  const heard: string[] = [];
  const isListening = new Promise<void>((begin) => {
    store.collection(`users/${user?.uid}/notifications`).onSnapshot(
      ({ docs }) => {
        heard.push(...docs.map((notice) => notice.get('goalId')));
        begin();
      },
      () => {},
    );
  });
  await isListening;
  const ticket = await prove('ann@example.test', await user?.getIdToken(), 'SIGN_UP');
  await user?.updatePassword(withAddress(withTicket('secret2', ticket), 'ann@example.test'));
  await pause(300);
  expect(heard).toEqual([]);
  expect(await data.read(`goals/garden/users/${user?.uid}`)).toMatchObject({ status: 'PENDING' });
});

test('nobody gets an address that is typed in a throw-away account which they have just made their own', async () => {
  const eve = openClient();
  const { user } = await eve.createUserWithEmailAndPassword('demo-17@norim.invalid', 'secret1');
  const idToken = await user?.getIdToken();
  await user?.updateEmail('eve@example.test');
  // Ann has the page open in which it was begun, and registers there. Earlier apps don't say what for she types it.
  for (const purpose of ['SIGN_UP', undefined]) {
    expect(await prove('ann@example.test', idToken, purpose)).toEqual(expect.any(String));
    await expect(user?.updateEmail('ann@example.test')).rejects.toEqual(failing('operation-not-allowed'));
    time += MINUTE;
  }
});

test('a throw-away address that somebody has proven proves none that is put in its place', async () => {
  const { accounts } = server.backend;
  const { user } = await auth.createUserWithEmailAndPassword('demo-17@norim.invalid', 'secret1');
  await accounts.change(String(user?.uid), { isVerified: true });
  await user?.updateEmail('ann@example.test');
  expect(accounts.find('ann@example.test')).toMatchObject({ uid: user?.uid, isVerified: false });
});

test('a deleted account leaves no sessions and no keys to other services', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const token = await user?.getIdToken();
  const keys = `users/${user?.uid}/private/integrations`;
  const odd = 'a.b#[c]';
  await server.backend.data.change(async (change) => {
    change.set(keys, { calendlyCode: 'x' });
    // Whoever signs up with somebody's address may name a folder so that no tree could have it.
    change.set(`goals/${odd}`, { userId: user?.uid });
  });
  const { accounts, data } = server.backend;
  const remove = accounts.remove.bind(accounts);
  // Another of their devices writes until the account has gone.
  const removing = vi.spyOn(accounts, 'remove').mockImplementationOnce(async (uid) => {
    await data.change(async (change) => change.set(`users/${uid}/agenda/late`, { title: 'Doctor' }));
    return remove(uid);
  });
  await user?.delete();
  removing.mockRestore();
  expect(await data.read(`users/${user?.uid}/agenda/late`)).toBeNull();
  expect(await server.backend.data.read(`goals/${odd}`)).toBeNull();
  expect(server.backend.callerOf(token)).toBeNull();
  expect(await server.backend.data.read(keys)).toBeNull();
  await auth.createUserWithEmailAndPassword('ann@example.test', 'secret1');
});

test('a long name fills no memory, nor the header of each request of whoever gets the account back', async () => {
  const { user } = await auth.createUserWithEmailAndPassword('eve@example.test', 'secret1');
  await user?.updateProfile({ displayName: '\u0001'.repeat(9000), photoURL: 'y'.repeat(10_000) });
  await user?.reload();
  expect([user?.displayName?.length, user?.photoURL?.length]).toEqual([1000, 1000]);
  expect((await user?.getIdToken(true))?.length).toBeLessThan(1000);
});

test('nor by endless spaces around an address, with which limits would remember it', async () => {
  const request = { email: `${' '.repeat(60_000)}ann@norim.test`, password: 'secret1' };
  const { error } = await from('203.0.113.1')(
    '/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword',
    request,
  );
  expect(error.message).toBe('INVALID_EMAIL');
});

test('a request that is too large does not spoil its connection for the next', async () => {
  for (let i = 0; i < 20; i++) {
    const body = JSON.stringify({ email: 'x'.repeat(300_000) });
    const address = `${server.url}/identitytoolkit.googleapis.com/v1/accounts:signUp`;
    const reply = await fetch(address, { method: 'POST', body });
    expect([reply.status, (await reply.json()).error.message]).toEqual([413, 'The request is too large']);
  }
});
