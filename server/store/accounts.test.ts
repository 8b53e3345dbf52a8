/*
 * Runs accounts and their sessions against a real database, a new one in a temporary folder for
 * each test. The tests are about what happens when requests overlap, when a change is undone, and
 * when input or sessions come in masses. Where time matters, the clock is passed in.
 */
import { expect, test } from 'vitest';
import { readSettings } from '../settings';
import { temporaryFolder } from '../testing/temporaryFolder';
import { type Account, openAccounts } from './accounts';
import { openDatabase } from './database';

test('what somebody proves of an address holds for no other one that the account has by then', async () => {
  const database = openDatabase(temporaryFolder());
  const accounts = openAccounts(database, readSettings(), Date.now);
  const [own, foreign] = ['eve@norim.test', 'ann@norim.test'];
  const account = await accounts.create({ email: 'demo-1@norim.test' });
  const { uid = '' } = account ?? {};
  // Three requests at once: a throw-away account takes any free address, and proves only its own.
  const asked = [
    accounts.change(uid, { email: own, isVerified: true }, account ?? {}),
    accounts.change(uid, { email: foreign, isVerified: false }, account ?? {}),
    accounts.change(uid, { isVerified: true }, { email: own }),
  ];
  // The third argument is what the account must still be like when the change is made. The first
  // request finds it as created. By the second it has another address, so nothing changes, and the
  // third finds just the address that it names.
  expect((await Promise.all(asked)).map((changed) => changed?.email)).toEqual([own, undefined, own]);
  expect(await accounts.change(uid, { email: foreign, isVerified: false })).toMatchObject({ email: foreign });
  // Without a third argument the change above went through in any case. Now the proof names an
  // address that the account no longer has, so it is turned down and `isVerified` stays false.
  expect(await accounts.change(uid, { isVerified: true }, { email: own })).toBeNull();
  expect(accounts.get(uid)?.isVerified).toBe(false);

  // A mail that was asked for at the old address opens nothing at the new one.
  const ticket = await accounts.sessions.createTicket('reset', { uid, email: own });
  expect(accounts.sessions.readTicket('reset', ticket)).toBeNull();
  database.close();
});

test('an address has one account, also when two are made at once, each with another writing of it', async () => {
  const database = openDatabase(temporaryFolder());
  const accounts = openAccounts(database, readSettings(), Date.now);
  const writings = ['ann@münchen.test', 'ann@xn--mnchen-3ya.test', 'ann@münchen.test'];
  // None is awaited before the next one starts, so a mere look beforehand whether the address is
  // free could let several through. The second writes the same domain in Punycode.
  const made = await Promise.all(writings.map((email) => accounts.create({ email, password: 'secret1' })));
  // Those turned down drop out here, so a second account would show up in `others`.
  const [account, ...others] = made.filter(Boolean);
  expect(others).toEqual([]);
  expect(writings.map((email) => accounts.find(email)?.uid)).toEqual(writings.map(() => account?.uid));
  database.close();
});

test('a token tells at once what became of its account', async () => {
  const database = openDatabase(temporaryFolder());
  const accounts = openAccounts(database, readSettings(), Date.now);
  const { sessions } = accounts;
  const uid = (await accounts.create({ email: 'ann@norim.test' }))?.uid ?? '';
  const begin = async (tokenRound: number) => (await sessions.begin({ uid, tokenRound }))?.idToken;
  const idToken = await begin(0);
  // Null is an account without a name, undefined a token that isn't accepted. The expectations
  // below rely on that difference.
  const nameNow = () => sessions.check(idToken)?.account.name;
  // What was read is kept: nobody makes thousands of long ones of theirs.
  for (const more of ['!', ' '.repeat(1000)]) expect(sessions.check(idToken + more)).toBeNull();

  expect(nameNow()).toBeNull();
  await accounts.change(uid, { name: 'Ann' });
  expect(nameNow()).toBe('Ann');
  const undone = () =>
    database.write(() => {
      sessions.endAll(uid);
      // Inside the write the token must already be refused. If it weren't, this expectation would
      // throw its own error instead of 'undone', and the test would fail below.
      expect(nameNow()).toBeUndefined();
      throw new Error('undone');
    });
  expect(undone).toThrow('undone');
  // The end of the sessions was undone with the write, so whatever `check` remembers has to follow
  // that as well.
  expect(nameNow()).toBe('Ann');

  await accounts.change(uid, { password: 'secret1' });
  expect(sessions.check(idToken)).toBeNull();
  // Who was just signing in with the password before gets none, either.
  expect(await begin(0)).toBeUndefined();
  // The new password has moved the account from round 0 to round 1: a session begins only with the
  // round that holds now.
  const later = await begin(1);
  expect(sessions.check(later)?.account.uid).toBe(uid);
  await accounts.remove(uid);
  expect(sessions.check(later)).toBeNull();
  database.close();
});

test('nobody waits while millions of dots are looked at that shall be a token', () => {
  const database = openDatabase(temporaryFolder());
  const { sessions } = openAccounts(database, readSettings(), Date.now);
  const dots = Buffer.alloc(5_000_000, '.').toString();
  const timeOf = (work: () => unknown) => {
    // Processor time rather than time on the clock, so that other work on the machine counts less.
    // Splitting the same text is the measure, as a fixed number of milliseconds would depend on
    // the machine.
    const start = process.cpuUsage();
    work();
    return process.cpuUsage(start).user;
  };
  expect(timeOf(() => sessions.check(dots))).toBeLessThan(timeOf(() => dots.split('.')) / 2);
  database.close();
});

test('somebody who signs in without end keeps their latest sessions, and those of pages go first', async () => {
  const clock = { now: 1000 };
  const database = openDatabase(temporaryFolder());
  // Each look at the clock moves it on by one, so no two moments are the same.
  const accounts = openAccounts(database, readSettings(), () => clock.now++);
  const account = (await accounts.create({ email: 'ann@norim.test', password: 'secret1' })) as Account;
  const { begin, refresh } = accounts.sessions;
  const phone = await begin(account);
  const page = await begin(account, account.createdAt);
  const isOpen = (session: typeof phone) => refresh(session?.refreshToken ?? '') !== null;
  // Adds rows 3 to 5000, which makes 5000 sessions together with the two above. Their times, 5003
  // to 10000, lie between those two and what begins at 20,000.
  const more = `WITH more (n) AS (SELECT 3 UNION ALL SELECT n + 1 FROM more WHERE n < 5000)
    INSERT INTO refresh_tokens SELECT 'digest ' || n, ?, 5000 + n FROM more`;
  database.sql.prepare(more).run(account.uid);
  clock.now = 20_000;
  const latest = await begin(account);
  // One more session costs the page its own, though the phone's is older.
  expect([phone, page, latest].map(isOpen)).toEqual([true, false, true]);
  await begin(account);
  // With the page gone, the next one to go is the oldest, the phone's.
  expect([phone, latest].map(isOpen)).toEqual([false, true]);
  database.close();
});
