import { shownName } from '@/users/rules/shownName';
import type { Plain } from '../access/caller';
import { neighbourhoodOf } from '../networks';
import { demandPerson, type FunctionCall, forEverybody, forSignedIn } from './BackendFunction';

export const getUserByEmail = forSignedIn(findPerson);

export const WEB_getUserByEmail = forEverybody(async (request, call) => {
  if (!request.isPreflightCheck) demandPerson(call.caller);
  return findPerson(request, call);
});

/** Also tells somebody who wants an address whether there is an account with it. An invitation alone makes none. */
async function findPerson({ email, isPreflightCheck }: Plain, { accounts, data, limits, network, who }: FunctionCall) {
  limits.demand('emailLookup', who);
  limits.demand('emailLookupOfAll', neighbourhoodOf(network));
  const account = accounts.find(email);
  if (isPreflightCheck) return !!account?.lastLoginAt;
  if (!account) return null;
  const user = await data.read(`users/${account.uid}`);
  return { id: account.uid, name: shownName(user?.name, user ?? {}) || account.name || nameFrom(account.email) };
}

export const nameFrom = (address: string): string => address.split('@')[0] ?? '';
