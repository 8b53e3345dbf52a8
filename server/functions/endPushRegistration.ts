import { isId } from '../access/people';
import { forEverybody } from './BackendFunction';

/**
 * From a phone whose person signed out while it was offline: nobody is signed in there who could say so. That it
 * knows the token proves that it is this phone.
 */
export const endPushRegistration = forEverybody(async ({ uid, token }, { data }) => {
  if (!isId(uid) || !token) return {};
  await data.change(async (change) => {
    const place = `users/${uid}/private/integrations`;
    // Another phone may have registered since.
    if ((await change.read(place))?.fcmToken !== token) return;
    change.merge(place, { fcmToken: null, expoToken: null });
    change.setTree(`pushTokens/${uid}/token`, null);
  });
  return {};
});
