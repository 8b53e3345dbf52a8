import { setTimeout as pause } from 'node:timers/promises';
import type { Backend } from './Backend';
import { forgetPerson } from './forgetPerson';
import { noteFailure } from './noteFailure';
import { removeMailsAbout, removeMailsTo } from './queues/mails';
import { Refusal } from './Refusal';
import { type Account, newUid } from './store/accounts';
import { setOf, type Write } from './store/writes';
import { leaveFormer, leaveInvitations, takeOverInvitations } from './takeOverInvitations';

/** By their uids, those who have no account any more, and still have records. */
const GONE = 'backend_gone_people';
/** Milliseconds. Clients give up after half a minute. */
const PATIENCE = 5000;

/**
 * First the account, and then all that is in it: whoever had signed up with somebody's address may have stored so much that this
 * takes hours, and its owner begins anew meanwhile.
 */
export async function endAccount(backend: Backend, account: Account): Promise<void> {
  const { accounts, documents } = backend;
  const { uid, tokenRound } = account;
  // Nobody knows afterwards whose they were, and somebody else may be mailed at the address.
  await removeMailsTo(backend, account);
  const isGone = await accounts.remove(uid, () => {
    if (accounts.get(uid)?.tokenRound !== tokenRound) throw new Refusal(400, 'TOKEN_EXPIRED');
    documents.commit([setOf(`${GONE}/${uid}`, {})]);
  });
  // Another of their devices was faster.
  if (isGone) await forgetSoon(backend, uid);
}

/**
 * For the owner of its address, who says that it was never theirs. That stays free for them: a stranger would else sign up
 * with it again before they do. So does what others have asked them into. `demandTicket` refuses it where the stranger has just given
 * the account an address of theirs: they would get there what waits for the owner of this one.
 */
export async function endForeignAccount(backend: Backend, uid: string, demandTicket: () => void): Promise<void> {
  const { accounts, documents } = backend;
  // What was meant for the owner of a former address doesn't go along.
  await leaveFormer(backend, uid);
  const next = newUid();
  const together = () => {
    demandTicket();
    documents.commit([setOf(`${GONE}/${uid}`, { next })]);
  };
  if (await accounts.remove(uid, together, next)) await forgetSoon(backend, uid, next);
}

/** Stored together with the address for which that account was opened: the process may end before what waits there is theirs. */
export const takingOver = (uid: string, next: string): Write => setOf(`${GONE}/${uid}`, { next, isTakenOver: true });

/** Of an account that was opened by an invitation. */
export async function takeOverAccount(backend: Backend, uid: string, next: string): Promise<void> {
  const finish = await takeOverInvitations(backend, uid, next);
  finish()
    .then(() => forgetMark(backend, uid))
    .catch(noteFault);
}

/** What an earlier run has left. People are at work meanwhile. */
export function forgetGonePeople(backend: Backend): void {
  const work = async () => {
    for (const { id, data } of await backend.data.find({ collection: GONE }))
      await goOn(backend, id, data).catch(noteFault);
  };
  work().catch(noteFault);
}

async function goOn(backend: Backend, uid: string, { next, isTakenOver }: { next?: string; isTakenOver?: boolean }) {
  if (!isTakenOver || !next || !backend.accounts.get(next)) return forget(backend, uid, next);
  // Else what waits here would go later, with what was meant for the owner of their former address.
  await leaveFormer(backend, next);
  await takeOverAccount(backend, uid, next);
}

/** The next start tries again. */
const noteFault = (error: unknown) => noteFailure('Forgetting somebody', error);

const forgetSoon = (backend: Backend, uid: string, next?: string): Promise<void> =>
  Promise.race([forget(backend, uid, next).catch(noteFault), pause(PATIENCE, undefined, { ref: false })]);

async function forget(backend: Backend, uid: string, next?: string): Promise<void> {
  const { accounts } = backend;
  await removeMailsAbout(backend, uid);
  // Or those folders would count for ever as shared with somebody.
  await leaveInvitations(backend, uid, next ? accounts.get(next) : null);
  await forgetPerson(backend, uid);
  await forgetMark(backend, uid);
}

const forgetMark = ({ data }: Backend, uid: string) => data.change(async (change) => change.remove(`${GONE}/${uid}`));
