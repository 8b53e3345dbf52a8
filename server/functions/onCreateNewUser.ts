import { nearbyKey } from '../limits';
import { Refusal } from '../Refusal';
import { nameFrom, plainAddress } from '../store/address';
import { beginRecord } from '../takeOverInvitations';
import { forSignedIn } from './BackendFunction';

/**
 * Opens an account for somebody whom the caller invites. It gets no password, not even the one that the
 * caller sends: whoever reads the address chooses one by a reset mail.
 */
export const onCreateNewUser = forSignedIn(async ({ email }, call) => {
  const { accounts, asker, caller, data, limits, network, who } = call;
  const address = plainAddress(email);
  if (!address) throw new Refusal(400, 'This is no e-mail address');
  const known = accounts.find(address);
  // Without a record and never used, it is left from a call that didn't come to its end.
  if (known && (known.lastLoginAt || (await data.read(`users/${known.uid}`)))) {
    limits.demand('emailLookup', who);
    limits.demand('emailLookupOfAll', nearbyKey(call, network, caller.uid));
    return {};
  }
  limits.demand('accountForOthers', who);
  const account = known ?? (await accounts.create({ email: address, name: nameFrom(address), asker }));
  if (!account) return {};
  await beginRecord(call, account);
  return { receiptId: account.uid };
});
