import type { IncomingMessage } from 'node:http';
import { neverMine, splitAddress, splitTicket } from '@/users/rules/signUpTicket';
import { isTrialAddress } from '@/users/rules/trialAddress';
import type { Plain } from '../access/caller';
import { begunUnproven } from '../access/people';
import type { Backend } from '../Backend';
import { signedInCookie, signedInMark, ticketIn } from '../cookies';
import { endAccount, endForeignAccount, takeOverAccount, takingOver } from '../endAccount';
import { answerJson, type Call, holdFor, type Route, readBody, readFields, readJson } from '../http';
import { inLine } from '../inLine';
import { callerKey, nearbyKey } from '../limits';
import { customerOf, neighbourhoodOf } from '../networks';
import { noteFailure, refusalFor } from '../noteFailure';
import { askAboutOnlookers, questionAhead } from '../onlookers';
import { removeSentTo, sendResetMail, tellFormerAddress } from '../queues/mails';
import { Refusal } from '../Refusal';
import type { Account } from '../store/accounts';
import { mailboxOf, plainAddress } from '../store/address';
import { isProven } from '../store/codes';
import { askerIn } from '../store/FairLine';
import { openLocalData } from '../store/localData';
import type { Proven, SignedIn } from '../store/sessions';
import { setOf } from '../store/writes';
import { leaveFormer, noteLeaving, noteProven } from '../takeOverInvitations';

const ACCOUNTS = '/identitytoolkit.googleapis.com/v1/accounts:';
const TOKEN = '/securetoken.googleapis.com/v1/token';
const MOST_BYTES = 64 * 1024;
const RECENT = 5 * 60_000;
/** At once, of a network: for one account, or for all addresses without any. */
const MOST_GUESSES = 1000;
/** Sign-ups with one address at once, or new passwords by one mail, of a network: somebody may press twice, or lose their connection. */
const SOME_REPEATED = { atOnce: 3, waiting: 0 };

type Method = (backend: Backend, request: Plain, call: Call) => Promise<Plain>;

const methods: Record<string, Method> = {
  async signUp(backend, request, call) {
    const line = `sign-up ${customerOf(call.request)} ${demandAddress(request.email)}`;
    // One code would do for thousands at once, and each keeps its password in memory until its turn comes.
    return inPlace(line, () => signUp(backend, request, call), SOME_REPEATED);
  },

  async signInWithPassword(backend, request, call) {
    const network = customerOf(call.request);
    // Anybody may name thousands of addresses that have none, and would take all places.
    const account = backend.accounts.find(request.email)?.uid;
    // Only a dozen passwords are looked at in a second, and whoever hangs up leaves theirs behind.
    const places = { atOnce: MOST_GUESSES, waiting: 0 };
    return inPlace(`sign-in ${network} ${account}`, () => signIn(backend, request, call), places);
  },

  async signInWithCustomToken(backend, { token }, call) {
    const { sessions } = backend.accounts;
    const ticket = typeof token === 'string' ? sessions.readTicket('session', token) : null;
    if (!ticket || ticket === 'ended') throw new Refusal(400, 'INVALID_CUSTOM_TOKEN');
    const take = () => sessions.takeTicket('session', String(token), ticket.account.uid);
    if (!(await backend.database.writeSoon(take))) throw new Refusal(400, 'INVALID_CUSTOM_TOKEN');
    // Nobody has shown a password for it, so it must not count as lately shown.
    return { isNewUser: false, ...(await beginSession(backend, call, ticket.account, ticket.account.createdAt)) };
  },

  async lookup(backend, { idToken }) {
    return { users: [accountReply(demandSignedIn(backend, idToken).account)] };
  },

  async update(backend, { idToken, ...request }, call) {
    const { accounts } = backend;
    const signedIn = demandSignedIn(backend, idToken);
    const { uid } = signedIn.account;
    const isSecret = request.email !== undefined || request.password !== undefined;
    // Nobody knows the password of a throw-away account, so nobody could show it again.
    if (isSecret && !isTrial(backend, signedIn.account)) demandRecent(backend, signedIn);
    const sent = request.password === undefined ? null : splitAddress(demandPassword(request.password));
    const { ticket = ticketIn(call.request), password: secret } = splitTicket(sent?.password ?? '');
    const password = sent && demandPassword(secret);
    // Also with the same address: each begins a session, and all of these end in one go.
    if (isSecret && !backend.limits.take('newSecret', uid)) throw tooMany();
    const { address = request.email } = sent ?? {};
    const email = address === undefined ? signedIn.account.email : demandAddress(address);
    const how = { network: customerOf(call.request), tokenRound: signedIn.account.tokenRound };
    let proven: Account | null = signedIn.account;
    // Whoever else has begun this throw-away account has just given it the address, and stays in it.
    if (sent?.address !== undefined && email === proven.email && !proven.isVerified)
      throw new Refusal(400, 'EMAIL_EXISTS');
    if (email !== proven.email) proven = await changeEmail(backend, proven, { email, password, ticket }, call.request);
    else if (password !== null) proven = await accounts.change(uid, { password }, how);
    const changes = {
      ...('displayName' in request && { name: shortOrNull(request.displayName) }),
      ...('photoUrl' in request && { photo: shortOrNull(request.photoUrl) }),
    };
    // While it waited for its turn, the owner may have got the account back.
    if (!proven || !(await accounts.change(uid, changes, { tokenRound: proven.tokenRound })))
      throw new Refusal(400, 'TOKEN_EXPIRED');
    // Who has chosen a password has shown that they know it, and repeats all of this if they don't hear the answer.
    const since = password === null ? signedIn.since : undefined;
    const session = isSecret ? await beginSession(backend, call, proven, since) : {};
    const changed = accounts.get(uid);
    if (!changed) throw new Refusal(400, 'USER_NOT_FOUND');
    return { ...accountReply(changed), ...session };
  },

  async delete(backend, { idToken }) {
    const signedIn = demandSignedIn(backend, idToken);
    demandRecent(backend, signedIn);
    await endAccount(backend, signedIn.account);
    return {};
  },

  async sendOobCode(backend, { requestType, email }, { request }) {
    if (requestType !== 'PASSWORD_RESET') throw new Refusal(400, 'OPERATION_NOT_ALLOWED');
    const address = demandAddress(email);
    const { accounts, limits } = backend;
    const network = customerOf(request);
    const mailbox = mailboxOf(address);
    const account = accounts.find(address);
    // Who has signed in there before gets one however many others were asked for.
    const device = account?.isVerified && accounts.sessions.markedDevice(account.uid, signedInMark(request));
    const isTold = limits.take('accountTold', network);
    if (!account && isTold) throw new Refusal(400, 'EMAIL_NOT_FOUND');
    const mayAsk =
      !!account &&
      limits.take('resetForAddress', `${network} ${mailbox}`) &&
      limits.take('resetForAddressInDay', `${device || network} ${mailbox}`) &&
      limits.take('resetForAddressOfAll', mailbox) &&
      limits.take('resetForCaller', device || nearbyKey(backend, network, account.uid));
    if (!mayAsk && isTold) throw tooMany();
    // Anybody may ask for a thousand an hour, and it counts as theirs: after some weeks these alone would have filled the disk.
    const held = holdFor(request);
    const data = openLocalData(backend, held);
    const sent = mayAsk && sendResetMail({ ...backend, data, network }, account).finally(() => held.letGo());
    if (isTold) await sent;
    // How long it takes would tell it, too.
    else if (sent) sent.catch((error) => noteFailure('Sending a reset mail', error));
    return { email: address };
  },

  async resetPassword(backend, { oobCode, newPassword }, call) {
    const code = typeof oobCode === 'string' ? oobCode : '';
    const ticket = backend.accounts.sessions.readTicket('reset', code);
    if (!ticket) throw new Refusal(400, 'INVALID_OOB_CODE');
    if (ticket === 'ended') throw new Refusal(400, 'EXPIRED_OOB_CODE');
    if (newPassword !== undefined) {
      const chosen = { code, password: demandPassword(newPassword) };
      // One mail would do for thousands at once, too.
      const line = `reset ${customerOf(call.request)} ${code}`;
      await inPlace(line, () => resetPassword(backend, ticket.account, chosen, call), SOME_REPEATED);
    }
    return { email: ticket.account.email, requestType: 'PASSWORD_RESET' };
  },
};

const inPlace: typeof inLine = (line, work, places) =>
  inLine(line, work, places).catch((error) => {
    throw error instanceof Refusal && error.status === 429 ? tooMany() : error;
  });

async function signUp(backend: Backend, { email, password, displayName }: Plain, call: Call): Promise<Plain> {
  const { accounts, data, limits, now, settings } = backend;
  const { request } = call;
  const address = demandAddress(email);
  const { ticket = ticketIn(request), password: secret } = splitTicket(demandPassword(password));
  demandPassword(secret);
  const network = customerOf(request);
  const isVerified = await isProven(data, { address, asker: null, ticket, now: now() });
  const invited = accounts.find(address);
  if (invited) demandUnused(backend, invited, isVerified, request);
  // A whole company may join within an hour. Each of them has had a code, and those are counted. Phones ask for one
  // when they hear this; nobody reads the mails of a throw-away account.
  if (!isVerified && !limits.take('signUp', network))
    throw isTrialAddress(address, settings.placeholderDomain) ? tooMany() : new Refusal(400, INVITED);
  if (invited) {
    const opened = await accounts.change(invited.uid, { password: secret, isVerified }, { ...invited, network });
    // Somebody else who reads the mails there was faster.
    if (!opened) throw new Refusal(400, 'EMAIL_EXISTS');
    return beginSession(backend, call, opened);
  }
  const name = shortOrNull(displayName) ?? undefined;
  const account = await accounts.create({ email: address, password: secret, name, isVerified, network });
  if (!account) throw new Refusal(400, 'EMAIL_EXISTS');
  return {
    kind: 'identitytoolkit#SignupNewUserResponse',
    ...(await beginSession(backend, call, account)),
  };
}

async function resetPassword(
  backend: Backend,
  { uid, email, isVerified, lastLoginAt }: Account,
  { code, password }: { code: string; password: string },
  { request, response }: Call,
): Promise<void> {
  const { accounts, data, documents } = backend;
  const { sessions } = accounts;
  const takeTicket = () => {
    if (!sessions.takeTicket('reset', code, uid)) throw new Refusal(400, 'INVALID_OOB_CODE');
  };
  if (password === neverMine(code)) return endForeignAccount(backend, uid, takeTicket);
  // Whom an invitation has opened it for is the first one in it.
  const isTakenBack = !isVerified && !!lastLoginAt;
  const together = () => {
    // Only now: somebody else may have read the mail, and its owner have chosen another password while this one waited.
    takeTicket();
    // Who types a code in an account, or keeps one that they have tried out, was in it themself.
    if (isTakenBack) documents.commit([setOf(begunUnproven(uid), {}), ...questionAhead(uid)]);
  };
  // Whoever had signed up with the address may just have deleted the account.
  if (!(await accounts.change(uid, { password }, { network: customerOf(request) }, together)))
    throw new Refusal(400, 'INVALID_OOB_CODE');
  // Whoever knew the old one may have signed in without end, and would keep its owner out.
  backend.limits.forget('signIn', uid);
  response.setHeader('set-cookie', signedInCookie(sessions.markDevice(uid)));
  await endPushes(data, uid);
  if (isTakenBack) await askAboutOnlookers(data, uid, { hasNewPassword: true });
  await noteProven(backend, uid, email);
}

async function signIn(backend: Backend, { email, password }: Plain, call: Call): Promise<Plain> {
  const { accounts, limits } = backend;
  const { request } = call;
  const address = demandAddress(email);
  const account = accounts.find(address);
  const whose = account?.uid ?? address;
  // Counted before the slow check, or many guesses at once would all get through.
  const guesses = guessesOf(backend, whose, request);
  if (!guesses.every(([what, who]) => limits.take(what, who))) throw tooMany();
  const given = typeof password === 'string' ? password : '';
  const asker = { whose: account?.uid ?? callerKey(null, request), network: customerOf(request) };
  const isRight = await accounts.isPassword(account?.uid, given, asker).catch((error) => {
    // Nobody has looked at it.
    for (const [what, who] of guesses) limits.takeBack(what, who);
    throw error;
  });
  if (!account) throw telling(backend, request, 'EMAIL_NOT_FOUND', WRONG);
  if (!isRight) throw telling(backend, request, account.lastLoginAt ? WRONG : INVITED, WRONG);
  for (const [what, who] of guesses) limits.forget(what, who);
  if (!limits.take('signIn', account.uid)) throw tooMany();
  // As it is by now: the password may have been chosen while this one waited.
  return { registered: true, ...(await beginSession(backend, call, accounts.get(account.uid) ?? account)) };
}

/**
 * Together with the caller: else anybody could lock out the owner. Where they have signed in before, nobody else's
 * guesses count, or a colleague in the same network could.
 */
function guessesOf(
  { accounts }: Backend,
  whose: string,
  request: IncomingMessage,
): ['failedSignIn' | 'failedSignInNearby', string][] {
  const caller = accounts.sessions.markedDevice(whose, signedInMark(request)) ?? callerKey(null, request);
  const account = accounts.get(whose);
  // Anybody may name millions of addresses, and guesses nearby are remembered for a day.
  if (!account) return [['failedSignIn', `${whose} ${caller}`]];
  // Who has chosen a new password goes on with it wherever the old one was tried too often.
  const password = `${whose} ${account.tokenRound}`;
  return [
    ['failedSignIn', `${password} ${caller}`],
    ['failedSignInNearby', `${password} ${neighbourhoodOf(caller)}`],
  ];
}

export function authenticationRoute(backend: Backend): Route {
  return async (call) => {
    const isToken = call.path === TOKEN;
    if (!isToken && !call.path.startsWith(ACCOUNTS)) return false;
    try {
      answerJson(call.response, 200, await (isToken ? refresh(backend, call) : answer(backend, call)));
    } catch (error) {
      if (!(error instanceof Refusal)) noteFailure(call.path, error);
      const { status, message } = error instanceof Refusal ? error : refusalFor(error);
      // Of any answer that can be read, the client of a page that opens makes that the session has ended. It asks for these two.
      const isOpening = isToken || call.path === `${ACCOUNTS}lookup`;
      if (status === 503 || (isOpening && status !== 400)) call.response.writeHead(status).end();
      else answerJson(call.response, status, { error: { code: status, message } });
    }
    return true;
  };
}

function answer(backend: Backend, call: Call): Promise<Plain> {
  const name = call.path.slice(ACCOUNTS.length);
  const method = Object.hasOwn(methods, name) ? methods[name] : undefined;
  if (!method) throw new Refusal(404, 'OPERATION_NOT_ALLOWED');
  if (call.method !== 'POST') throw new Refusal(405, 'OPERATION_NOT_ALLOWED');
  return readJson(call.request, MOST_BYTES).then((request) => method(backend, request, call));
}

async function refresh({ accounts, settings }: Backend, { request, method }: Call): Promise<Plain> {
  if (method !== 'POST') throw new Refusal(405, 'OPERATION_NOT_ALLOWED');
  const form = readFields((await readBody(request, MOST_BYTES)).toString('utf8'));
  if (form.get('grant_type') !== 'refresh_token') throw new Refusal(400, 'INVALID_GRANT_TYPE');
  const session = accounts.sessions.refresh(form.get('refresh_token') ?? '');
  if (!session) throw new Refusal(400, 'TOKEN_EXPIRED');
  return {
    access_token: session.idToken,
    id_token: session.idToken,
    refresh_token: session.refreshToken,
    expires_in: String(session.seconds),
    token_type: 'Bearer',
    user_id: session.uid,
    project_id: settings.project,
  };
}

/**
 * A mailed code has to be typed first. As a rule the account was opened by an invitation, and whoever reads the mails
 * there hasn't chosen a password yet.
 */
const INVITED = 'INVITED_PROVE_ADDRESS';
const WRONG = 'INVALID_PASSWORD';

function demandUnused(backend: Backend, { lastLoginAt }: Account, isProven: boolean, request: IncomingMessage): void {
  if (isProven && lastLoginAt) throw new Refusal(400, 'EMAIL_EXISTS');
  if (!isProven) throw telling(backend, request, lastLoginAt ? 'EMAIL_EXISTS' : INVITED, INVITED);
}

const tooMany = () => new Refusal(429, 'TOO_MANY_ATTEMPTS_TRY_LATER');

/**
 * A refusal that tells whether an address has an account. Nobody gets many: they could try whole lists. Beyond that all of
 * their network are told `otherwise`, with which they go on.
 */
const telling = ({ limits }: Backend, request: IncomingMessage, message: string, otherwise: string): Refusal =>
  new Refusal(400, limits.take('accountTold', customerOf(request)) ? message : otherwise);

/**
 * Somebody else may have signed up with the address, or known the password, and their phone would go on telling them what
 * the person is told. The person's own registers again when they sign in.
 */
async function endPushes(data: Backend['data'], uid: string): Promise<void> {
  await data.change(async (change) => {
    const keys = `users/${uid}/private/integrations`;
    if (await change.read(keys)) change.merge(keys, { fcmToken: null, expoToken: null });
  });
  // Whoever had the account may have filled it for hours, and its owner is still to be asked who reads along.
  data.clearTree(`pushTokens/${uid}`).catch((error) => noteFailure('Removing a push token', error));
}

const isTrial = ({ settings }: Backend, { email }: Account) => isTrialAddress(email, settings.placeholderDomain);

/**
 * Only to an address that this very person has just proven to be theirs. A throw-away account becomes somebody's own,
 * under the same conditions as a new one.
 */
async function changeEmail(
  backend: Backend,
  account: Account,
  { email, password, ticket }: { email: string; password: string | null; ticket?: string },
  request: IncomingMessage,
): Promise<Account> {
  const { accounts, data, documents, now } = backend;
  const { uid } = account;
  const wasTrial = isTrial(backend, account);
  // Where mails to throw-away addresses arrive somebody may have proven one. That says nothing of the new address.
  const wasVerified = account.isVerified && !wasTrial;
  const isVerified = await isProven(data, { address: email, asker: wasTrial ? null : uid, ticket, now: now() });
  if (!isVerified && !wasTrial) throw new Refusal(400, 'OPERATION_NOT_ALLOWED');
  const invited = accounts.find(email);
  if (invited) demandUnused(backend, invited, isVerified, request);
  if (!account.isVerified && !wasTrial) await noteLeaving(data, account);
  const changes = {
    email,
    // Else only at the end: who has proven theirs could say yes to what was meant for the former address's owner, and whoever has an
    // account that counts as proven is never asked who reads along, also if this one stopped half way.
    isVerified: wasVerified,
    ...(wasTrial && { name: null }),
    ...(password !== null && { password }),
    insteadOf: invited?.uid,
  };
  const ahead = [...(wasTrial ? questionAhead(uid) : []), ...(invited ? [takingOver(invited.uid, uid)] : [])];
  const note = () => void documents.commit(ahead);
  const changed = await accounts.change(uid, changes, { ...account, network: customerOf(request) }, note);
  if (!changed)
    throw new Refusal(400, accounts.get(uid)?.tokenRound === account.tokenRound ? 'EMAIL_EXISTS' : 'TOKEN_EXPIRED');
  await leaveFormer(backend, uid);
  // Somebody else may have begun a throw-away account in this browser. Its new password has ended their session,
  if (wasTrial) await endPushes(data, uid);
  // and they neither hear of what waits for the address's owner, nor give the account another one to say yes to it.
  if (invited) await takeOverAccount(backend, invited.uid, uid);
  // Else they may be for somebody else, who reads them there.
  if (wasVerified) {
    await removeSentTo(backend, account.email);
    await tellFormerAddress({ ...backend, network: customerOf(request) }, account);
  }
  // On a phone nobody types a code for it.
  if (!wasVerified) await askAboutOnlookers(data, uid, { hasNewPassword: wasTrial });
  if (isVerified) await noteProven(backend, uid, email);
  return changed;
}

function demandAddress(email: unknown): string {
  const address = plainAddress(email);
  if (!address) throw new Refusal(400, 'INVALID_EMAIL');
  return address;
}

function demandPassword(password: unknown): string {
  if (typeof password !== 'string' || password.length < 6)
    throw new Refusal(400, 'WEAK_PASSWORD : Password should be at least 6 characters');
  return password;
}

/** The client signs the person out on this answer, which is right: the token was changed, ended or revoked. */
function demandSignedIn({ accounts }: Backend, idToken: unknown): SignedIn {
  const signedIn = accounts.sessions.check(typeof idToken === 'string' ? idToken : undefined);
  if (!signedIn) throw new Refusal(400, 'TOKEN_EXPIRED');
  return signedIn;
}

function demandRecent({ now }: Backend, { since }: SignedIn): void {
  if (now() - since > RECENT) throw new Refusal(400, 'CREDENTIAL_TOO_OLD_LOGIN_AGAIN');
}

/** Thousands of accounts are kept at hand. */
const MOST_LETTERS = 1000;
const shortOrNull = (value: unknown) => (typeof value === 'string' && value ? value.slice(0, MOST_LETTERS) : null);

async function beginSession(
  { accounts }: Backend,
  { request, response }: Call,
  account: Proven,
  since?: number,
): Promise<Plain> {
  // Each stays on the disk, and anybody begins thousands an hour in a few hundred accounts.
  const session = await accounts.sessions.begin(account, since, askerIn(customerOf(request), account.uid));
  if (!session) throw new Refusal(400, 'TOKEN_EXPIRED');
  const { uid, idToken, refreshToken, seconds } = session;
  // Only for a password: whoever has copied a session would get hundreds of marks by it, and as many guesses with each.
  if (since === undefined) response.setHeader('set-cookie', signedInCookie(accounts.sessions.markDevice(uid)));
  return { localId: uid, email: accounts.get(uid)?.email, idToken, refreshToken, expiresIn: String(seconds) };
}

function accountReply({ uid, email, name, photo, isVerified, createdAt, lastLoginAt }: Account): Plain {
  const shown = { email, displayName: name ?? undefined, photoUrl: photo ?? undefined };
  return {
    localId: uid,
    ...shown,
    emailVerified: isVerified,
    providerUserInfo: [{ providerId: 'password', rawId: email, ...shown }],
    // As texts: the client compares them when a page loads, and with numbers it finds no user.
    createdAt: String(createdAt),
    lastLoginAt: String(lastLoginAt),
  };
}
