/*
 * Has six kinds of work go on at once against a backend process, through the Firebase client and
 * plain requests, and kills that process again and again in the middle of it. A number is noted in
 * `done` only once its work was answered, and until then the same number is tried again. In the
 * end the backend is started on the same folder inside the test, whose stores must hold what was
 * noted, and the queued mails and notices exactly once each.
 */
import { setTimeout as pause } from 'node:timers/promises';
import firebase from 'firebase/compat/app';
import { withTicket } from '@/users/rules/signUpTicket';
import 'firebase/compat/auth';
import 'firebase/compat/database';
import 'firebase/compat/firestore';
import { expect, test, vi } from 'vitest';
import { startBackend } from './app';
import { readSettings } from './settings';
import { startBackendProcess } from './testing/backendProcess';
import { passwords } from './testing/quickPasswords.mjs';
import { temporaryFolder } from './testing/temporaryFolder';

test('accounts, files, tree and queues stay whole through sudden deaths', async () => {
  const folder = temporaryFolder();
  let server = await startBackendProcess(folder);
  const { url } = server;
  // Each later process gets this port again, as the clients keep the address they were given here.
  const port = Number(new URL(url).port);
  const app = firebase.initializeApp({
    projectId: 'norim-local',
    apiKey: 'local',
    databaseURL: 'wss://norim-local.example.test',
  });
  app.auth().useEmulator(url);
  app.firestore().useEmulator('127.0.0.1', port);
  app.database().useEmulator('127.0.0.1', port);
  const ask = (name: string, request: object) =>
    fetch(`${url}/norim-local/us-central1/${name}`, { method: 'POST', body: JSON.stringify(request) });
  // Calendar files go to proven addresses alone.
  const email = 'ann@norim.test';
  await ask('sendVerificationCode', { email, purpose: 'SIGN_UP' });
  // The code is read from the mail itself, as the six digits that stand alone between two tags.
  const [{ html }] = await (await fetch(`${url}/outbox.json`)).json();
  const checked = await ask('checkVerificationCode', { email, code: />\s*(\d{6})\s*</.exec(html)?.[1] });
  const password = withTicket('secret-word', (await checked.json()).ticket);
  const { user } = await app.auth().createUserWithEmailAndPassword(email, password);
  const me = user?.uid ?? '';
  const token = await user?.getIdToken();

  const send = async (path: string, body: string, type = 'application/json') => {
    const headers = { authorization: `Bearer ${token}`, 'content-type': type };
    const reply = await fetch(url + path, { method: 'POST', headers, body });
    if (!reply.ok) throw new Error(await reply.text());
    return reply.json() as Promise<any>;
  };
  const work: Record<string, (n: number) => Promise<unknown>> = {
    invitations: (n) =>
      send('/norim-local/us-central1/onCreateNewUser', JSON.stringify({ email: `friend${n}@a.test` })),
    accounts: (n) =>
      send(
        '/identitytoolkit.googleapis.com/v1/accounts:signUp',
        JSON.stringify({ email: `new${n}@a.test`, password: `word ${n}` }),
      ),
    files: (n) => {
      const content = `--x\r\n\r\n{}\r\n--x\r\n\r\n${String(n).repeat(5000)}\r\n--x--`;
      return send(`/v0/b/norim-local/o?name=file${n}`, content, 'multipart/related; boundary=x');
    },
    // Writing the same value to the same key again changes nothing, so a repeated attempt does no
    // harm to the count at the end.
    tree: (n) => app.database().ref(`task_rankings/${me}/n${n}`).set(n),
    mails: (n) =>
      app
        .firestore()
        .collection('ics_email_notifications')
        .add({ msg: { subject: `mail ${n}` } }),
    notices: (n) => {
      const notice = { userId: me, toUserId: me, goalId: 'NONE', text: `notice ${n}`, type: 'GENERIC' };
      return app.firestore().collection('generic_notifications').add(notice);
    },
  };
  // Has the same order of kinds as `work`, and the loop below relies on a stable order when it
  // compares lengths by index.
  const done: Record<string, number[]> = Object.fromEntries(Object.keys(work).map((kind) => [kind, []]));
  let isOver = false;
  const workers = Object.entries(work).map(async ([kind, perform]) => {
    for (let n = 0; !isOver; n++) {
      // What got no answer is simply asked again, as people do.
      while (
        !(await perform(n).then(
          () => true,
          () => false,
        ))
      )
        await pause(20);
      // Reached only after an answer, so whatever is in the list was promised to somebody.
      done[kind]?.push(n);
    }
  });
  for (let i = 0; i < 4; i++) {
    const before = Object.values(done).map((each) => each.length);
    // Waits until each kind has finished two more: one that stood at 3 must reach 5. So each
    // sudden death comes while all kinds are at work again after the last one.
    while (Object.values(done).some((each, kind) => each.length < (before[kind] ?? 0) + 2)) await pause(5);
    await server.stop('SIGKILL');
    server = await startBackendProcess(folder, port);
    // Turning the connections off and on makes the clients connect anew now, instead of waiting
    // out their growing delays between attempts.
    await app.firestore().disableNetwork();
    await app.firestore().enableNetwork();
    app.database().goOffline();
    app.database().goOnline();
  }
  isOver = true;
  // Each worker still finishes the number it is at. Without this wait something could be stored
  // that is missing in `done`, and the exact comparisons below would fail.
  await Promise.all(workers);
  await app.delete();
  // The last end is a sudden one, too, so what is opened next was never closed in order.
  await server.stop('SIGKILL');

  // As the process has stored them.
  passwords.areQuick = false;
  const { backend, close } = await startBackend(
    readSettings({ NORIM_DATA: folder, NORIM_PORT: '0', NORIM_SEED: 'none' }),
  );
  const { accounts, data, objects, tree } = backend;
  for (const n of done.invitations ?? []) {
    const uid = accounts.find(`friend${n}@a.test`)?.uid;
    expect(await data.read(`users/${uid}`)).toMatchObject({ name: `friend${n}` });
  }
  for (const n of done.accounts ?? []) {
    const uid = accounts.find(`new${n}@a.test`)?.uid ?? '';
    expect(await accounts.isPassword(uid, `word ${n}`)).toBe(true);
  }
  for (const n of done.files ?? []) {
    const bytes = await objects.read(`file${n}`)?.toArray();
    expect(Buffer.concat(bytes ?? []).toString()).toBe(String(n).repeat(5000));
  }
  // The first value is 0 and counts as well, since only null would remove a key from the tree.
  expect(Object.keys(tree.get(`task_rankings/${me}`) ?? {})).toHaveLength(done.tree?.length ?? 0);
  // What was still queued at the last death is worked off after this start, which takes a while;
  // both queues have to run empty before the results are compared.
  await vi.waitFor(
    async () => {
      expect(await data.find({ collection: 'ics_email_notifications' })).toEqual([]);
      expect(await data.find({ collection: 'generic_notifications' })).toEqual([]);
    },
    { timeout: 20_000 },
  );
  // Leaves out the mail with the code from the sign-up. Both sides are sorted as text, where "mail
  // 10" comes before "mail 2", so they fit each other.
  const texts = async (collection: string, field: string) =>
    (await data.find({ collection })).flatMap(({ data }) => (data.kind === 'code' ? [] : data[field])).sort();
  const expected = (kind: string, word: string) => done[kind]?.map((n) => `${word} ${n}`).sort();
  // Equal lists rule out both a lost mail and one that was delivered twice because the process
  // died in between.
  expect(await texts('backend_mails', 'subject')).toEqual(expected('mails', 'mail'));
  expect(await texts(`users/${me}/notifications`, 'text')).toEqual(expected('notices', 'notice'));
  await close();
});
