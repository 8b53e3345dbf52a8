import moment from 'moment';
import { FieldValue, firestore } from '@/data/backend';
import { report } from '@/report';
import { settings } from '@/store/settings';
import { store } from '@/store/store';
import { Ntrans } from '@/translations/Ntrans';
import { BOARD_TYPE, type GoalMemberRecord, type GoalRecord, type UserTimelineRecord } from '../records';

type NewGoal = Omit<GoalRecord, 'id'>;

/** Writes a new folder of any kind for the signed-in person. Null when it could not be stored. */
export async function createNewGoal(goal: NewGoal): Promise<GoalRecord | null> {
  const uid = store.userId;
  // Offline the write would end only when the connection is back, and people wait for their folder.
  if (!uid || store.isOffline) return null;
  const now = Date.now();
  const folder = firestore().collection('goals').doc();
  const timeline = firestore().collection(`users/${uid}/timeline`).doc();
  const member: Omit<GoalMemberRecord, 'id'> = {
    dateCreated: now,
    status: 'OWNER',
    isCompleted: false,
    lastUpdated: now,
    currentProgress: 0,
  };
  const entry: Omit<UserTimelineRecord, 'id'> = {
    goalId: folder.id,
    userId: uid,
    dateCreated: now,
    type: goal.access_level ?? 'PRIVATE',
    isCompleted: false,
    isPrivate: goal.access_level === 'PRIVATE',
  };
  // All or none: a folder that is missing from its owner's list could never be found again.
  const writes = firestore().batch();
  writes.set(folder, goal).set(folder.collection('users').doc(uid), member).set(timeline, entry);
  try {
    await writes.commit();
  } catch (error) {
    report(error, 'creating a folder');
    return null;
  }
  const created = { ...goal, id: folder.id, myGoalData: { ...member, id: uid }, timelineId: timeline.id };
  store.changed({ kind: 'goal', item: created, how: 'made' });
  return created;
}

/** What every new folder begins with. */
function newFolderFields(uid: string, now = Date.now()): NewGoal {
  return {
    userId: uid,
    dateCreated: now,
    lastUpdated: now,
    isCompleted: false,
    isMarkedCompletedByOwner: false,
    createdByGoalMate: false,
    totalUsers: 1,
    totalImages: 0,
    totalNotes: 0,
    totalReadings: 0,
    totalTasks: 0,
    rank: -1,
  };
}

/** A blank folder. Null when it could not be stored. */
export async function createInitialGoalOnSignup({
  title = Ntrans.getT(Ntrans.getAll().new_folder),
  description = Ntrans.getT(Ntrans.getAll().initial_board_desc),
  background = null as string | null,
} = {}): Promise<GoalRecord | null> {
  const uid = store.userId;
  if (!uid) return null;
  const folder = await createNewGoal({
    ...newFolderFields(uid),
    title,
    description,
    access_level: 'PRIVATE',
    typeCode: BOARD_TYPE.FOLDER,
    type: BOARD_TYPE.FOLDER,
    isFolder: true,
    isChildGoal: false,
    hasDeadLine: true,
    deadLineDate: moment().add(40, 'months').valueOf(),
    bgColors: settings.get().colors,
    fixedGoalBackground: background,
    categoryId: null,
    categoryCode: null,
    categoryNameForSearch: '',
    isQuantifiable: false,
    endGoal: 0,
    unit: null,
    currentProgress: 0,
    lastProgress: 0,
  });
  if (!folder) return null;
  const count = { totalGoals: FieldValue.increment(1) };
  // The folder is there, counted or not.
  await firestore()
    .doc(`users/${uid}`)
    .update(count)
    .catch((error) => report(error, 'counting folders'));
  return folder;
}
