import { isTrialAddress } from '@/users/rules/trialAddress';
import { ticketCookie } from '../cookies';
import { neighbourhoodOf } from '../networks';
import { askAboutOnlookers } from '../onlookers';
import { plainAddress } from '../store/address';
import { checkCode, hasCode, VISITOR } from '../store/codes';
import { noteProven } from '../takeOverInvitations';
import { forEverybody } from './BackendFunction';

export const checkVerificationCode = forEverybody(async ({ email, code, purpose }, call) => {
  const { caller, data, limits, network, now, settings } = call;
  const address = plainAddress(email);
  // Somebody else may have begun a throw-away account in this browser, be signed in to it as well, and have given it an
  // address of theirs. Earlier apps don't say what the code is for.
  const isNew = purpose === 'SIGN_UP' || isTrialAddress(caller?.email, settings.placeholderDomain);
  const person = isNew ? null : caller;
  const asker = purpose === 'BOOK_TIME' ? VISITOR : (person?.uid ?? null);
  // Nothing is remembered of guesses where there is nothing to guess: anybody may send millions.
  if (!address || !(await hasCode(data, { address, network, asker }))) return { isValid: false };
  const who = `${neighbourhoodOf(network)} ${address}`;
  if (!limits.take('triedCode', who) || !limits.take('triedCodeOfAll', address)) return { isValid: false };
  const checked = await checkCode(data, { address, network, code, asker, now: now() });
  // Who types it here has shown that the account and the mailbox are in one hand.
  const isOwn = checked.isValid && asker === caller?.uid && caller.email === address;
  if (isOwn && !caller.isVerified) {
    await askAboutOnlookers(data, caller.uid, { hasNewPassword: false });
    await noteProven(call, caller.uid, address);
  }
  if (checked.ticket && asker === null) call.setCookie(ticketCookie(checked.ticket));
  return checked;
});
