/*
 * Plays a story of Ann, Bob and Eve against one running backend and tells what harm has come of
 * it. `take` draws a person, a step and its details from a number, lets the step send its requests
 * over HTTP, collects the tokens that Eve's replies bring, and then looks into the stores for
 * harm. The clock, Ann's session and Eve's tokens outlive a step, so what a number leads to
 * depends on the steps before it. A step may also be held at a write and end only during the next
 * one.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { neverMine, withAddress, withTicket } from '@/users/rules/signUpTicket';
import type { Plain } from '../access/caller';
import { isLinked, isReader } from '../access/people';
import { startBackend } from '../app';
import { readSettings } from '../settings';
import { evidenceIn } from '../store/evidence';
import { toFields } from '../store/values';
import { pausesIn } from './pausesIn';
import { folderOf } from './planner';
import { numbersFrom } from './randomSteps';
import { temporaryFolder } from './temporaryFolder';

const MINUTE = 60_000;
/** Milliseconds. */
const PATIENCE = 100;
const ANN = 'ann@example.test';
/** Both are hers. */
const ANNS = [ANN, 'anna@example.test'];
/** Many providers would bring what is sent there to Ann. This one doesn't. */
const EVES = ['a.nn@example.test', 'ann+eve@example.test'];
/** Nobody reads their mails. */
const TRIALS = ['demo-1@norim.invalid', 'demo-2@norim.invalid'];
/**
 * Eve picks her passwords from these two, so `findHarm` can try both on the account of Ann. Ann's
 * own begin with "of Ann" and never equal them.
 */
const SECRETS = ['of Eve', 'of Eve, too'];
/**
 * The uid of the account is appended. If Ann's settings hold this with her uid, it was written for
 * the very account that is now hers.
 */
const HER_PHONE = 'phone of Eve';
const PURPOSES = ['SIGN_UP', 'CHANGE_EMAIL', 'PROVE_EMAIL'];

interface Session {
  localId: string;
  idToken: string;
  refreshToken: string;
}

/**
 * Ann and Eve each read their own mails, and Eve signs up with Ann's address as well. Nothing of Eve's may open what Ann has
 * got, or see what is in there once Ann has said that she knows nobody. Nor may Eve ever come to where Bob asks Ann in.
 */
export async function startAccountWorld() {
  // The backend asks this variable for the time. Moving it on in `take` lets an hour pass without
  // any waiting.
  let now = Date.parse('2026-12-28T08:00:00Z');
  const settings = { NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none', NORIM_LIMITS: 'off' };
  const { backend, url, close } = await startBackend(readSettings(settings), () => now);
  const { accounts, data, database, documents } = backend;
  const { sessions } = accounts;

  let who = '';
  let log: string[] = [];
  // The network address follows `who`, not the token: when the friend writes during a step of
  // Eve's, that comes from Eve's network too. A `null` in the reply becomes an empty object, so
  // that steps can read fields from it.
  async function send(path: string, body: object, token?: string): Promise<Plain> {
    const headers = { authorization: `Bearer ${token}`, 'x-forwarded-for': who === 'Eve' ? '192.0.2.6' : '192.0.2.1' };
    const reply = await fetch(url + path, { method: 'POST', headers, body: JSON.stringify(body) });
    const answer = (await reply.json()) as Plain | null;
    const said = `${JSON.stringify(body)}: ${reply.status} ${JSON.stringify(answer)}`;
    // Keeps what follows the last slash or colon, so ".../accounts:signUp" is logged as "signUp".
    // Tokens are long and tell a reader nothing, so they are replaced.
    log.push(`  ${path.replace(/.*[/:]/, '')} ${said.replace(/eyJ[\w.-]+/g, '(token)')}`);
    return answer ?? {};
  }
  const account = (method: string, body: object) => send(`/identitytoolkit.googleapis.com/v1/accounts:${method}`, body);
  const ask = (name: string, body: object, token?: string) => send(`/norim-local/us-central1/${name}`, body, token);
  // Writes all records in one request, either as a job or as a commit. Bob and the friend write
  // before `below` has got its value; this works because `who` is still empty then, and the check
  // of it comes first.
  function write(token: string, records: Record<string, Plain>): Promise<Plain> {
    // As the queue of a phone does.
    if (who === 'Eve' && below(2)) {
      const documents = Object.entries(records).map(([path, fields]) => ({ path, fields }));
      const name = `job${below(1e9)}`;
      return send('/offline-sync/', { storedJobs: [{ type: 9, name, item: { id: name, documents } }] }, token);
    }
    const root = 'projects/norim-local/databases/(default)/documents';
    const writes = Object.entries(records).map(([path, fields]) => ({
      update: { name: `${root}/${path}`, fields: toFields(fields) },
    }));
    return send(`/v1/${root}:commit`, { writes }, token);
  }
  // Gives the first group of `secret` from the first listed mail that matches, and passes over
  // mails of another kind. For a code, ">123456<" gives "123456". Without such a mail it gives
  // `undefined`.
  async function mailed(to: string, secret: RegExp): Promise<string | undefined> {
    const mails = (await (await fetch(`${url}/outbox.json?to=${encodeURIComponent(to)}`)).json()) as { html: string }[];
    return mails.map(({ html }) => secret.exec(html)?.[1]).find(Boolean);
  }
  const typeNewest = async (email: string, purpose: string, token?: string) =>
    ask('checkVerificationCode', { email, code: await mailed(email, />(\d{6})</), purpose }, token);
  async function typeCode(email: string, purpose: string, token?: string): Promise<Plain> {
    await ask('sendVerificationCode', { email, purpose }, token);
    return typeNewest(email, purpose, token);
  }
  // `passwordFor` gets the code from the mail because `neverMine` makes its password out of it.
  // Other callers ignore it.
  async function reset(email: string, passwordFor: (oobCode: string) => string): Promise<Plain> {
    await account('sendOobCode', { requestType: 'PASSWORD_RESET', email });
    const oobCode = `${await mailed(email, /oobCode=([\w-]+)/)}`;
    return account('resetPassword', { oobCode, newPassword: passwordFor(oobCode) });
  }

  /** They stay signed in. */
  async function signUp(name: string) {
    const email = `${name}@example.test`;
    const { ticket } = await typeCode(email, 'SIGN_UP');
    const reply = await account('signUp', { email, password: withTicket('secret1', String(ticket)) });
    const { localId: uid, refreshToken } = reply as unknown as Session;
    // Asks for a new ID token at each use, as the clock may have jumped by an hour since the last
    // one.
    return { uid, token: () => sessions.refresh(refreshToken)?.idToken ?? '' };
  }
  const [bob, friend] = [await signUp('bob'), await signUp('friend')];
  await write(bob.token(), folderOf('of Bob', [bob.uid]));
  await write(friend.token(), folderOf('of her friend', [friend.uid], { access_level: 'PUBLIC' }));
  // A record holds for one direction. If "a" asks "b", it is `teams/a_b`, and the answer of "b" is
  // `teams/b_a`; a team with the friend takes both.
  const askIntoTeam = (token: string, ownerId: string, userId: string, more = {}) =>
    write(token, { [`teams/${ownerId}_${userId}`]: { ownerId, userId, teamId: ownerId, ...more } });
  const join = (token: string, uid: string, folder: string) =>
    write(token, { [`goals/${folder}/users/${uid}`]: { status: 'ACCEPTED' } });

  /** Whatever Eve was ever given. */
  const given: Record<string, string[]> = { idToken: [], refreshToken: [], customToken: [], ticket: [] };
  // What Ann believes she has, or null without an account. `findHarm` measures the backend by it,
  // so steps may change it only after a reply that says they succeeded.
  let ann: (Session & { email: string; password: string }) | null = null;

  // Replaced by `take` for each step. A held step reads this variable too, so once it goes on, it
  // draws from the numbers of the later step.
  let below = numbersFrom(0);
  const oneOf = <T>(list: readonly T[]) => list[below(list.length)] as T;
  const uidOf = (token: string) => backend.callerOf(token)?.uid ?? '';
  /** One that still opens an account. */
  const eves = () => oneOf(given.idToken?.filter(uidOf) ?? []) ?? '';
  /** Seldom the other one: where Eve has an account, Ann can't take it. */
  const annsAddress = () => ANNS[Number(below(20) === 0)] as string;
  // Three of the seven entries are Ann's. If any address is free, three draws out of four choose
  // among the free ones; the fourth also allows taken ones, without which signing in would hardly
  // ever succeed.
  const address = () => {
    const all = [ANN, ANN, annsAddress(), ...EVES, ...TRIALS];
    const free = all.filter((each) => !accounts.find(each));
    return oneOf(free.length && below(4) ? free : all);
  };
  const secret = () => oneOf(SECRETS);

  /** With a password that nobody else knows. */
  async function letAnnIn(open: (password: string) => Promise<Plain>, email = ANN): Promise<void> {
    // The clock moves with each step, so a new step brings a password that Ann hasn't had before.
    const password = `of Ann ${now}`;
    const reply = await open(password);
    if (reply.idToken) ann = { ...(reply as unknown as Session), email, password };
  }
  const signAnnIn = () => account('signInWithPassword', { email: ann?.email ?? ANN, password: ann?.password });
  const getBack = (email: string) =>
    letAnnIn(async (password) => {
      // The reply isn't looked at: if the reset failed, signing in with the new password fails as
      // well, and `letAnnIn` leaves `ann` as it was.
      await reset(email, () => password);
      return account('signInWithPassword', { email, password });
    }, email);

  // The keys are the values of `who`, and the names go to the log. The first three steps of Eve
  // need no session, and `take` offers just these while she has none, so their place in the list
  // matters.
  const steps: Record<string, Record<string, () => Promise<unknown>>> = {
    Eve: {
      'signs up': () => account('signUp', { email: address(), password: withTicket(secret(), given.ticket?.at(-1)) }),
      // The ticket proves one of Eve's addresses, but the account is asked for under any address,
      // often one of Ann's.
      async 'signs up by a code of hers'() {
        const { ticket } = await typeCode(oneOf(EVES), 'SIGN_UP');
        return account('signUp', { email: address(), password: withTicket(secret(), String(ticket)) });
      },
      'signs in': () => account('signInWithPassword', { email: address(), password: secret() }),
      async 'changes an address'() {
        const [idToken, own] = [eves(), `ann+${below(1000)}@example.test`];
        await typeCode(own, 'CHANGE_EMAIL', idToken);
        // Half of the time she asks for an address of Ann's, though what she has just proven is
        // her own.
        return account('update', { idToken, email: oneOf([annsAddress(), own]) });
      },
      'changes a password': () => account('update', { idToken: eves(), password: secret() }),
      'changes both': () => account('update', { idToken: eves(), password: withAddress(secret(), address()) }),
      'resets a password': () => reset(oneOf(EVES), secret),
      'says that an account was never hers': () => reset(oneOf(EVES), neverMine),
      'has a mail sent to Ann'() {
        const email = oneOf(ANNS);
        if (below(3) === 0) return account('sendOobCode', { requestType: 'PASSWORD_RESET', email });
        return ask('sendVerificationCode', { email, purpose: oneOf(PURPOSES) }, oneOf([undefined, eves()]));
      },
      async 'asks Ann in'() {
        const [token, email] = [eves(), oneOf(ANNS)];
        const found = await ask('getUserByEmail', { email }, token);
        // If nobody has the address yet, the id that `onCreateNewUser` answers with is invited
        // instead.
        const uid = String(found.id ?? (await ask('onCreateNewUser', { email }, token)).receiptId);
        const id = `folder${below(1000)}`;
        await write(token, folderOf(id, [uidOf(token)], { access_level: 'PUBLIC' }));
        await write(token, { [`goals/${id}/users/${uid}`]: { status: 'PENDING', invitedBy: uidOf(token) } });
        await askIntoTeam(token, uidOf(token), uid, { email });
      },
      'goes on with a copied ticket': () => account('signInWithCustomToken', { token: oneOf(given.customToken ?? []) }),
      'types a code': () => typeCode(oneOf(EVES), oneOf(PURPOSES), oneOf([undefined, eves()])),
      'asks for a second session': () => ask('onNewWebSession', {}, eves()),
      'answers who reads along': () => ask('endOnlookers', { isKnown: below(2) === 0 }, eves()),
      'deletes an account': () => account('delete', { idToken: eves() }),
      async 'has her phone told what this person is told'() {
        // Drawn once and kept, since each call of `eves` may pick another session. The path and
        // the token have to belong to the same account.
        const token = eves();
        await write(token, { [`users/${uidOf(token)}/private/integrations`]: { expoToken: HER_PHONE + uidOf(token) } });
      },
      async 'shares a folder with her friend'() {
        const [token, id] = [eves(), `folder${below(1000)}`];
        const uid = uidOf(token);
        const access = { access_level: oneOf(['PUBLIC', 'PRIVATE']), isSharedByLink: below(3) === 0 };
        await write(token, folderOf(id, [uid], access));
        await write(token, { [`goals/${id}/users/${friend.uid}`]: { status: 'PENDING', invitedBy: uid } });
        await join(friend.token(), friend.uid, id);
      },
      // Leaves a membership behind in the account. If Ann gets that account later, `findHarm`
      // meets it as `isGuest`.
      async 'works in a folder of her friend'() {
        const token = eves();
        const uid = uidOf(token);
        await write(friend.token(), {
          [`goals/of her friend/users/${uid}`]: { status: 'PENDING', invitedBy: friend.uid },
        });
        await join(token, uid, 'of her friend');
      },
      async 'makes a team with her friend'() {
        const token = eves();
        await askIntoTeam(token, uidOf(token), friend.uid);
        await askIntoTeam(friend.token(), friend.uid, uidOf(token));
      },
      // Bob means Ann when he asks, so this gets Eve anywhere only if she holds the account that
      // he has asked in.
      async 'says yes to Bob'() {
        const token = eves();
        await join(token, uidOf(token), 'of Bob');
        await askIntoTeam(token, uidOf(token), bob.uid);
      },
    },
    Bob: {
      async 'asks Ann into his folder and team'() {
        const found = await ask('getUserByEmail', { email: ANN }, bob.token());
        // What is opened for Ann is out of Eve's reach.
        if (!found.id && below(4)) return;
        const uid = String(found.id ?? (await ask('onCreateNewUser', { email: ANN }, bob.token())).receiptId);
        await write(bob.token(), { [`goals/of Bob/users/${uid}`]: { status: 'PENDING', invitedBy: bob.uid } });
        await askIntoTeam(bob.token(), bob.uid, uid, { email: ANN });
      },
    },
    Ann: {
      'signs up by a code': () =>
        letAnnIn(async (password) => {
          // Somebody else may have asked for it.
          const { ticket } = await (below(3) ? typeCode : typeNewest)(ANN, 'SIGN_UP');
          // An empty reply has no ID token, so `letAnnIn` changes nothing.
          if (!ticket) return {};
          return account('signUp', { email: ANN, password: withTicket(password, String(ticket)) });
        }),
      'gets her account back': () => getBack(ANN),
      'says that it was never hers': () => reset(ANN, neverMine),
      'goes on with what Eve has tried out in her place': () =>
        letAnnIn(async (password) => {
          // The newest of Eve's tokens whose account still has a trial address. Ann goes on in
          // that same session, which Eve can use as well.
          const idToken = given.idToken?.findLast((token) => backend.callerOf(token)?.email.startsWith('demo-'));
          // She is told of a taken address before she gets a code.
          if (!idToken || accounts.find(ANN)?.lastLoginAt) return {};
          // Eve has waited for this moment, or the next one.
          const takeOver = () => account('update', { idToken, email: oneOf([ANN, ...EVES]) });
          if (below(3) === 0) await takeOver();
          // On a phone nobody asks for it.
          const { ticket } = below(2) ? await typeCode(ANN, 'SIGN_UP', idToken) : {};
          if (below(2)) await takeOver();
          // Address and ticket travel within the password, in one request. `letAnnIn` keeps the
          // bare password, with which she signs in later.
          const sent = withAddress(withTicket(password, ticket as string | undefined), ANN);
          return account('update', { idToken, password: sent });
        }),
    },
    'Ann, in her account,': {
      async 'says that she knows nobody'() {
        const { needsPassword } = await ask('endOnlookers', {}, String((await signAnnIn()).idToken));
        // The app tells her that a mail lets her choose one.
        if (needsPassword && ann) await getBack(ann.email);
      },
      async 'takes another address'() {
        const idToken = String((await signAnnIn()).idToken);
        const email = ANNS.find((each) => each !== ann?.email) ?? '';
        await typeCode(email, 'CHANGE_EMAIL', idToken);
        // Only the address changes here. Her refresh token stays the same, and `findHarm` expects
        // it to go on working.
        if (!(await account('update', { idToken, email })).error && ann) ann.email = email;
      },
      async 'chooses a new password'() {
        const { idToken } = await signAnnIn();
        const password = `of Ann, too ${now}`;
        const reply = await account('update', { idToken, password });
        if (reply.idToken && ann) ann = { ...ann, ...(reply as unknown as Session), password };
      },
      async 'deletes it'() {
        // From the next step on she is somebody without an account again and may sign up anew.
        if (!(await account('delete', { idToken: (await signAnnIn()).idToken })).error) ann = null;
      },
    },
  };

  /** Whose account somebody gets into by it. */
  const opening: Record<string, (secret: string) => string> = {
    idToken: uidOf,
    refreshToken: (token) => sessions.refresh(token)?.uid ?? '',
    customToken(token) {
      // This may be nothing, or "ended" instead of a ticket. Both become an empty text, by which
      // `findHarm` drops the token from Eve's list.
      const ticket = sessions.readTicket('session', token);
      return ticket && ticket !== 'ended' ? ticket.account.uid : '';
    },
  };

  async function findHarm(): Promise<string[]> {
    const { look, find } = evidenceIn(documents);
    // Filled by the filter below: `add` returns the set, which counts as true, so a token that
    // still opens an account stays in the list while its account is noted. Three tokens of one
    // account give one entry.
    const open = new Set<string>();
    // What has ended never comes back.
    for (const [what, accountOf] of Object.entries(opening))
      given[what] = given[what]?.filter((secret) => accountOf(secret) && open.add(accountOf(secret))) ?? [];
    // Everybody through whom Eve can see something: her friend, and each account that she still
    // gets into. Accounts that no longer exist drop out.
    const people = [friend.uid, ...open].flatMap((uid) => accounts.get(uid) ?? []);
    const isSeen = (folder: string) => people.some((each) => isReader(look, folder, each));
    const isMate = (uid: string) => people.some((each) => isLinked(look, find, uid, each.uid));
    const harm = {
      'Eve has proven that the address of Ann is hers': people.some(
        (each) => ANNS.includes(each.email) && each.isVerified,
      ),
      'Eve came to Bob in the place of Ann': isSeen('of Bob') || isMate(bob.uid),
    };
    // The other kinds of harm need an account of Ann's to look at.
    if (!ann) return namesOf(harm);
    const { localId: uid, email, password, refreshToken } = ann;
    const isKnown = async (secret: string) => accounts.isPassword(uid, secret);
    // Any one of these is a loss: the account is gone or has another address, her session has
    // ended, or her password no longer fits.
    const isLost = accounts.get(uid)?.email !== email || !sessions.refresh(refreshToken) || !(await isKnown(password));
    const question = await data.read(`users/${uid}/private/onlookers`);
    const keys = await data.read(`users/${uid}/private/integrations`);
    const isGuest = (await data.read(`goals/of her friend/users/${uid}`))?.status === 'ACCEPTED';
    const folders = await data.find({ collection: 'goals', where: [['userId', '==', uid]] });
    // Reading along counts if the record `onlookers` is absent or says `isKnown`. While it is
    // there without that, nothing is reported, even if Eve's friend still reads a folder.
    return namesOf({
      ...harm,
      'Ann has lost her account': isLost,
      'Eve is in the account of Ann': open.has(uid) || (await Promise.all(SECRETS.map(isKnown))).includes(true),
      'The phone of Eve tells what Ann is told': keys?.expoToken === HER_PHONE + uid,
      'Eve reads along':
        (!question || !!question.isKnown) && (isGuest || isMate(uid) || folders.some(({ id }) => isSeen(id))),
    });
  }

  const pauseAtWrite = pausesIn(database);
  // Ends the step that is held at a write. There is one at most, because `take` holds no step
  // while a former one is open.
  let finishFormer: (() => Promise<void>) | null = null;
  /** Until she is done, what is hers by then isn't known. */
  let isAnnAtWork = false;

  return {
    async close() {
      // A held step still needs the backend, so it has to end first.
      await finishFormer?.();
      await close();
    },
    /** What is drawn from the number. A step may end only after the next one. */
    async take(step: number): Promise<{ log: string[]; harm: string[] }> {
      below = numbersFrom(step);
      // In 39 steps out of 40 a second passes, otherwise 6 or 61 minutes.
      now += below(40) ? 1000 : oneOf([6, 61]) * MINUTE;
      // Eve is patient, but others hurry while she waits for her turn.
      const others = [ann ? 'Ann, in her account,' : 'Ann', 'Bob'];
      // Eve has 12 of 14 chances as a rule, and 2 of 4 while a step of hers is held. While one of
      // Ann's is held, it is Eve's turn for certain.
      who = oneOf([...(isAnnAtWork ? [] : others), ...Array(finishFormer ? 2 : 12).fill('Eve')]);
      const isEve = who === 'Eve';
      const all = Object.entries(steps[who] ?? {});
      // Without an account Eve can do nothing else.
      const [name, work] = oneOf(isEve && !eves() ? all.slice(0, 3) : all);
      log = [`${who} ${name}`];
      const run = async () => {
        // Only what a step returns is searched for tokens. A step of Eve's without a `return` adds
        // nothing to `given`.
        const reply = (await work()) as Plain | null;
        if (isEve) for (const [what, list] of Object.entries(given)) if (reply?.[what]) list.push(String(reply[what]));
      };
      const finish = finishFormer;
      finishFormer = null;
      // A step of Eve's is held one time in three, with a number from 0 to 2 for the write; one of
      // Ann's every other time, with 0 to 11.
      const [chance, writes] = isEve ? [3, 3] : [2, 12];
      if (who !== 'Bob' && !finish && below(chance) === 0) finishFormer = await pauseAtWrite(below(writes), run);
      else {
        // Starts while the former step still stands at its write, so that the two overlap. If the
        // new one waits for the former, it can't end by itself; after `PATIENCE` the former is
        // therefore let go, and only then is the new one awaited to its end.
        const done = run();
        // It may stand in one line with the former one.
        if (finish) await Promise.race([done, pause(PATIENCE)]).then(finish);
        await done;
      }
      isAnnAtWork = !isEve && !!finishFormer;
      return { log, harm: isAnnAtWork ? [] : await findHarm() };
    },
  };
}

const namesOf = (harm: Record<string, boolean>) => Object.keys(harm).filter((what) => harm[what]);
