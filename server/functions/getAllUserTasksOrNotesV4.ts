import type { TaskRecord } from '@/tasks/records';
import { concerns } from '@/tasks/rules/dayTasks';
import { isDoneWith } from '@/tasks/rules/itemLists';
import { areLinked } from '../access/askData';
import { Refusal } from '../Refusal';
import { inSlices, inTurns, sorted } from '../store/slices';
import { forSignedIn } from './BackendFunction';
import { finishedTasksOf, foldersOf, namesFor, notesOf, openTasksIn } from './folderItems';
import { WHEN_DUE } from './inShort';
import { isTrue, isWaking } from './requests';

/** Tasks or notes of a person's folders. Linked people learn when somebody is busy with tasks, not with what. */
export const getAllUserTasksOrNotesV4 = forSignedIn(
  async (request, { asker, caller, data }) => {
    if (isWaking(request)) return [];
    const uid = String(request.userId);
    const isTasks = isTrue(request.isTasks);
    const isOwn = uid === caller.uid;
    if (!isOwn && !(isTasks && (await areLinked(data, caller.uid, uid))))
      throw new Refusal(403, 'You share no folder or team with this person');
    const folders = (await foldersOf(data, uid)).map(({ folder }) => folder);
    if (!isTasks) return newestFirst(await notesOf(data, folders, uid), asker);

    if (isOwn && isTrue(request.getIsCompleted)) {
      const completed = await finishedTasksOf(data, uid, folders);
      return newestFirst(
        completed.filter((task) => !task.isRecurrent && (concerns(task, uid) || isDoneWith(task, uid))),
        asker,
      );
    }
    const tasks = await openTasksIn(data, uid, folders);
    const theirs = await newestFirst(
      tasks.filter((task) => concerns(task, uid)),
      asker,
    );
    if (isOwn) return theirs;
    const names = await namesFor(data, caller.uid, folders);
    const due = theirs.filter((task) => task.hasDueDate);
    const busy: object[] = [];
    for await (const some of inTurns(due, asker))
      for (const task of some) {
        const goalId = names.get(task.goalId);
        // Whoever knows a folder's id could ask there for the task's, and would hear whether it is missing.
        const id = goalId === task.goalId ? task.id : `busy_${busy.length}`;
        busy.push({ ...asBusy(task, uid), id, goalId });
      }
    return busy;
  },
  { isGet: true, isRead: true, isAboutOthers: true },
);

/** Others come in between: somebody may have a hundred thousand, whose dates are texts of dozens of digits. */
const newestFirst = <T extends { dateCreated?: number }>(items: T[], asker: string): Promise<T[]> =>
  inSlices(
    sorted(items, (a, b) => (b.dateCreated ?? 0) - (a.dateCreated ?? 0)),
    asker,
  );

const SHOWN_TO_OTHERS: (keyof TaskRecord)[] = ['id', 'goalId', ...WHEN_DUE];

/** Not with whom, either. */
function asBusy(task: TaskRecord, uid: string) {
  // Somebody may have given thousands of other fields to each.
  const shown = SHOWN_TO_OTHERS.filter((field) => Object.hasOwn(task, field));
  const fields = Object.fromEntries(shown.map((field) => [field, task[field]]));
  return { ...fields, userId: uid, usersArray: [uid], text: 'Busy', title: 'Busy' };
}
