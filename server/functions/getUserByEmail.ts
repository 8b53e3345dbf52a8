import type { Plain } from '../access/caller';
import { demandPerson, type FunctionCall, forEverybody, forSignedIn } from './BackendFunction';

export const getUserByEmail = forSignedIn(findPerson);

/** Also tells somebody who is about to sign up whether they have an account already. An invitation alone makes none. */
export const WEB_getUserByEmail = forEverybody(async (request, call) => {
  if (!request.isPreflightCheck) return findPerson(request, { ...call, caller: demandPerson(call.caller) });
  call.limits.demand('emailLookup', call.who);
  return !!call.accounts.find(request.email)?.lastLoginAt;
});

async function findPerson({ email }: Plain, { accounts, data, limits, who }: FunctionCall) {
  limits.demand('emailLookup', who);
  const account = accounts.find(email);
  if (!account) return null;
  const user = await data.read(`users/${account.uid}`);
  return { id: account.uid, name: user?.name || account.name || nameFrom(account.email) };
}

export const nameFrom = (address: string): string => address.split('@')[0] ?? '';
