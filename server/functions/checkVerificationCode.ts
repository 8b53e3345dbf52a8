import { ticketCookie } from '../cookies';
import { neighbourhoodOf } from '../networks';
import { askAboutOnlookers } from '../onlookers';
import { mailboxOf, plainAddress } from '../store/address';
import { checkCode, hasCode, VISITOR } from '../store/codes';
import { noteProven } from '../takeOverInvitations';
import { forEverybody } from './BackendFunction';
import { codesKey } from './sendVerificationCode';

export const checkVerificationCode = forEverybody(async ({ email, code, purpose }, call) => {
  const { caller, data, limits, network, now } = call;
  const address = plainAddress(email);
  // Who signs up may do so where somebody else is signed in, too: they had begun a throw-away account there.
  const asker = purpose === 'BOOK_TIME' ? VISITOR : purpose === 'SIGN_UP' ? null : (caller?.uid ?? null);
  // Nothing is remembered of guesses where there is nothing to guess: anybody may send millions.
  if (!address || !(await hasCode(data, { address, network, asker }, now()))) return { isValid: false };
  const customer = neighbourhoodOf(network);
  const mailbox = mailboxOf(address);
  if (!limits.take('triedCode', `${customer} ${address}`)) return { isValid: false };
  const isUsualEnough = limits.take('wrongCode', customer) && limits.take('triedCodeOfAll', mailbox);
  const request = { address, network, code, asker, isForAsker: !!purpose, isUsualEnough, now: now() };
  const { mails = 0, ...checked } = await checkCode(data, request);
  if (checked.isValid && isUsualEnough) {
    limits.takeBack('triedCodeOfAll', mailbox);
    limits.takeBack('wrongCode', customer);
  }
  // Who reads the mails there wants them: a whole class may sign up with "teacher+ann@", "teacher+ben@" and so on. Only theirs: with some
  // providers "a.nn@" is somebody else than "ann@", and would have as many sent there as they like.
  for (let mail = 0; mail < mails; mail++) {
    for (const limit of ['codeForAddress', 'untypedCodeForAddress'] as const)
      limits.takeBack(limit, `${customer} ${mailbox}`);
    limits.takeBack('codeForAddressOfAll', mailbox);
    limits.takeBack('untypedCode', codesKey(call, checked.ticket ? undefined : caller?.uid));
  }
  // Who types it here has shown that the account and the mailbox are in one hand.
  const isOwn = checked.isValid && !checked.ticket && caller?.email === address;
  if (isOwn && !caller.isVerified) {
    await askAboutOnlookers(data, caller.uid, { hasNewPassword: false });
    await noteProven(call, caller.uid, address);
  }
  // A browser would keep it for whoever uses it next.
  if (checked.ticket && asker !== VISITOR && !call.isPage) call.setCookie(ticketCookie(checked.ticket));
  return checked;
});
