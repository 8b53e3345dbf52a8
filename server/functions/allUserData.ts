import type { Plain } from '../access/caller';
import { googleEvents } from '../outside/google';
import { type FunctionCall, forSignedIn } from './BackendFunction';
import { clockOf } from './clock';
import { writtenBy } from './folderItems';
import { limitIn } from './getGCalendarEventsV3';
import { remindersOf } from './offline/reminders';
import { dayItemsOf, progressByDay } from './personalDay';
import { isWaking, momentIn } from './requests';

/** Milliseconds. The app waits for all of it, and asks Google alone afterwards. */
const PATIENCE = 1500;

/** Everything the app begins with, in one reply. Served at /all-user-data/. */
export const allUserData = forSignedIn(
  async (request, call) => {
    const { data, now } = call;
    const { uid } = call.caller;
    if (isWaking(request)) return null;
    const integrations = await data.read(`users/${uid}/private/integrations`);
    // First: few in a network hold long lists at a time, and all others would wait for Google, too.
    const gCalendarEvents = await ownGoogleEvents(request, call, integrations);
    // What others have changed until then would pass for this phone's own.
    if (!call.isPage) call.known.noteLoad(uid);
    const user = await data.read(`users/${uid}`);
    const items = await dayItemsOf(data, uid);
    const reminders = (await data.ifItFits(() => remindersOf(data, uid))) ?? [];
    const clock = clockOf(request, user, now());
    const { routines: _, ...progress } = await progressByDay(data, uid, items, clock)(clock.today);
    // Last, as it may take all the room that is left.
    const written = await writtenBy(uid, data, items.folders);
    return {
      todaysProgress: { ...progress, allMyGoals: items.folders, allMyRoutines: items.habits },
      tasks: items.tasks,
      ...written,
      reminders,
      // Somebody who is just signing up: the app asks again.
      currentUser: user && { ...user, ...integrations, email: call.caller.email, id: uid },
      gCalendarEvents,
    };
  },
  { isGet: true, isRead: true },
);

/** Undefined without a grant, or while Google doesn't answer soon: the app begins without these. */
async function ownGoogleEvents(request: Plain, call: FunctionCall, integrations: Plain | null) {
  const [start, end] = [momentIn(request.minTime), momentIn(request.maxTime)];
  if (!integrations?.gObject || Number.isNaN(start + end)) return undefined;
  const range = { from: new Date(start).toISOString(), to: new Date(end).toISOString(), limit: limitIn(request) };
  // Nobody needs them afterwards, and those of many such requests would come together.
  return googleEvents(call, integrations.gObject, range, AbortSignal.timeout(PATIENCE)).catch(() => undefined);
}
