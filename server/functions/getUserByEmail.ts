import { shownName } from '@/users/rules/shownName';
import { areLinked } from '../access/askData';
import type { Plain } from '../access/caller';
import { nearbyKey, tooMany } from '../limits';
import { nameFrom } from '../store/address';
import { demandPerson, type FunctionCall, forEverybody, forSignedIn } from './BackendFunction';

export const getUserByEmail = forSignedIn(findPerson);

export const WEB_getUserByEmail = forEverybody(async (request, call) => {
  if (!request.isPreflightCheck) demandPerson(call.caller);
  return findPerson(request, call);
});

/** Also tells somebody who wants an address whether there is an account with it. An invitation alone makes none. */
async function findPerson({ email, isPreflightCheck }: Plain, call: FunctionCall) {
  const { accounts, caller, data, limits, network, who } = call;
  const isTold =
    limits.take('emailLookup', who) && limits.take('emailLookupOfAll', nearbyKey(call, network, caller?.uid));
  // A whole company may sign up at a time. Who has typed the code that is mailed there learns it all the same.
  if (!isTold && isPreflightCheck) return false;
  if (!isTold) throw tooMany();
  const account = accounts.find(email);
  if (isPreflightCheck) return !!account?.lastLoginAt;
  if (!account) return null;
  const user = await data.read(`users/${account.uid}`);
  const name = shownName(user?.name, user ?? {}) || shownName(account.name) || nameFrom(account.email);
  // Whom the caller works with already they know by more than the address.
  const isProven = account.isVerified || (!!caller && (await areLinked(data, caller.uid, account.uid)));
  return { id: account.uid, name, isProven };
}
