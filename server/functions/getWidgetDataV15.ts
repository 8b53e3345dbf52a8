/*
 * Reads the caller's user record for the clock and then their items, and works out the progress of
 * that clock's today; a waking request gets null before anything is read.
 */
import { forSignedIn } from './BackendFunction';
import { clockOf } from './clock';
import { dayItemsOf, progressByDay } from './personalDay';
import { isTrue, isWaking } from './requests';

/** The progress of the asked day and the habits due on it. */
export const getWidgetDataV15 = forSignedIn(
  async (request, { caller: { uid }, data, now }) => {
    if (isWaking(request)) return null;
    const clock = clockOf(request, await data.read(`users/${uid}`), now());
    const items = await dayItemsOf(data, uid);
    // Routines are split off here, so they go out only as allMyRoutines, and as an empty list
    // unless asked for.
    const { routines, ...progress } = await progressByDay(data, uid, items, clock)(clock.today);
    return { ...progress, allMyGoals: items.folders, allMyRoutines: isTrue(request.getRoutinesToo) ? routines : [] };
  },
  { isGet: true, isRead: true },
);
