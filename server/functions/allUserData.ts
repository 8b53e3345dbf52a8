import { forSignedIn } from './BackendFunction';
import { clockOf } from './clock';
import { notesOf } from './folderItems';
import { dayItemsOf, progressByDay } from './personalDay';
import { isWaking } from './requests';

/** Everything the app begins with, in one reply. Served at /all-user-data/. */
export const allUserData = forSignedIn(
  async (request, { caller: { uid }, data, now }) => {
    if (isWaking(request)) return null;
    const [user, integrations, items] = await Promise.all([
      data.read(`users/${uid}`),
      data.read(`users/${uid}/private/integrations`),
      dayItemsOf(data, uid),
    ]);
    const clock = clockOf(request, user, now());
    const [{ routines: _, ...progress }, notes] = await Promise.all([
      progressByDay(data, uid, items, clock)(clock.today),
      notesOf(data, items.folders, uid),
    ]);
    return {
      todaysProgress: { ...progress, allMyGoals: items.folders, allMyRoutines: items.habits },
      tasks: items.tasks,
      notes,
      currentUser: { ...user, ...integrations, id: uid },
    };
  },
  { isGet: true },
);
