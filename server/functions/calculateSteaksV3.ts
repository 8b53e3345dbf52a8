/*
 * Answers a signed-in person's request for their streaks in one habit: it reaches the habit
 * through its folder, reads the person's own check-ins below it and hands both to
 * calculateStreaks, with the day as their own clock has it. The answer is null where there is no
 * such habit or folder.
 */
import { calculateStreaks, doesCheckinCount, type Streaks } from '@/habits/rules/streaks';
import { isId } from '../access/people';
import { forSignedIn } from './BackendFunction';
import { clockOf } from './clock';
import { readFolder } from './folderItems';
import { isTrue, isWaking, momentIn, numberIn } from './requests';

/** A person's streaks in one habit. Its spelling is how clients call it. */
export const calculateSteaksV3 = forSignedIn(
  async (request, { caller: { uid }, data, now }): Promise<Streaks | null> => {
    const { goalId, routineId } = request;
    if (isWaking({ ...request, userId: uid }) || !isId(routineId)) return null;
    const folder = await readFolder(data, goalId, uid);
    const path = `goals/${folder?.id}/routine/${routineId}`;
    // Without a folder nothing is read, so the path above is never used with "undefined" in it.
    const habit = folder && (await data.read(path));
    if (!habit) return null;

    const checkins = await data.find({ collection: `${path}/users/${uid}/checkins` });
    const { today, dayOf } = clockOf(request, await data.read(`users/${uid}`), now());
    // An interval of 0 becomes 1, and a start of 0 gives way to the habit's dateCreated.
    return calculateStreaks(
      {
        checkedDays: checkins.filter(({ id, data }) => doesCheckinCount(habit, id, data)).map(({ id }) => id),
        requiredDays: daysIn(request.requiredDaysForRoutine),
        start: momentIn(request.dateUserStartedRoutine) || Number(habit.dateCreated),
        today,
        isMonthly: isTrue(request.isMonthly),
        interval: numberIn(request.interval) || 1,
        habit,
      },
      dayOf,
    );
  },
);

/**
 * Anything but a list counts as an empty one; of ['a', 3, null] the first two stay.
 */
const daysIn = (value: unknown): (string | number)[] =>
  Array.isArray(value) ? value.filter((day) => typeof day === 'string' || typeof day === 'number') : [];
