/*
 * Plays one shared folder through from invitation to leaving, by the raw commit and query requests
 * that older phones send. The helpers at the top build single writes, `steps` lists who sends
 * which of them in one commit, and a loop sends each commit and reads the documents back. The
 * steps share one planner and build on each other, so their order matters. A last part asks for
 * message threads by a query whose filters are all equalities.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { Plain } from './access/caller';
import { toFields } from './store/values';
import { folderOf, startPlanner } from './testing/planner';

const ROOT = 'projects/norim-local/databases/(default)/documents';
/**
 * Without an `updateMask` this puts down the whole document, whether there was one or not.
 */
const set = (path: string, fields: Plain) => ({ update: { name: `${ROOT}/${path}`, fields: toFields(fields) } });
const remove = (path: string) => ({ delete: `${ROOT}/${path}` });
/**
 * The mask names only the plain fields, and what is raised goes beside it as increments. With no
 * fields the mask is empty and the numbers alone change: the folder's `totalTasks` outlives the
 * step "accepts", so that archiving can bring it from 1 to 0.
 */
const change = (path: string, fields: Plain, raised: Record<string, number> = {}) => ({
  ...set(path, fields),
  updateMask: { fieldPaths: Object.keys(fields) },
  updateTransforms: Object.entries(raised).map(([fieldPath, by]) => ({ fieldPath, increment: toFields({ by }).by })),
});

/** Today's apps write and ask otherwise, so that no other test would tell if one of these were refused. */
test('what phones of earlier versions write and ask by plain calls is still taken', async () => {
  const now = Date.parse('2026-04-14T10:00:00Z');
  const planner = await startPlanner(now);
  onTestFinished(planner.close);
  const [ann, ben] = [await planner.signUp('ann'), await planner.signUp('ben')];
  planner.prove(ben.uid);
  const [folder, member, listed] = ['goals/home', `goals/home/users/${ben.uid}`, `users/${ben.uid}/timeline/home`];
  const user = `users/${ben.uid}`;
  const [notice, points] = [`${user}/notifications/n`, `${user}/actions/04-14-2026`];
  const [task, archived] = ['goals/home/task/boat', 'archived_tasks/boat'];
  const boat = { text: 'Boat', details: 'Oars', goalId: 'home', userId: ann.uid, isCompleted: false };
  const accepted = { status: 'ACCEPTED', isCompleted: false, lastUpdated: now, dateCreated: now };
  const entry = {
    goalId: 'home',
    userId: ann.uid,
    type: 'JOINED',
    isPrivate: true,
    dateJoined: now,
    categoryId: 'NONE',
  };
  const invitation = { goalId: 'home', userId: ann.uid, type: 'GOAL_INVITE', text: 'Come in', attachmentId: 'NONE' };
  await planner.write({
    ...folderOf('home', [ann.uid], { totalTasks: 1 }),
    [task]: boat,
    [`users/${ann.uid}`]: { name: 'Ann' },
    [user]: { name: 'Ben', totalPoints: 3 },
  });

  // Each step has a name, its sender, the writes of one commit and what must be there afterwards,
  // with null for a document that must be gone. Ben's points go from 3 by 2 to 5, while the record
  // of his day doesn't exist yet and begins at 2.
  const steps: [string, typeof ann, object[], Record<string, Plain | null>][] = [
    [
      'invites somebody',
      ann,
      [
        set(member, { status: 'PENDING', lastUpdated: now, invitedBy: ann.uid, dateCreated: now }),
        set(notice, { ...invitation, isRead: false, dateCreated: now, inviter_name: 'Ann' }),
      ],
      { [member]: { status: 'PENDING' }, [notice]: { type: 'GOAL_INVITE', inviter_name: 'Ann' } },
    ],
    [
      'accepts',
      ben,
      [
        change(notice, { isRead: true, text: 'You accepted', type: 'GOAL_INVITE_ACCEPTED' }),
        set(member, { ...accepted, invitedBy: ann.uid }),
        set(listed, entry),
        change(folder, {}, { totalUsers: 1 }),
      ],
      { [member]: accepted, [listed]: entry, [folder]: { totalUsers: 2 }, [notice]: { isRead: true } },
    ],
    [
      'gets points',
      ben,
      [user, points].map((path) => change(path, { lastUpdatedPoints: now }, { totalPoints: 2, todaysTotalPoints: 2 })),
      { [user]: { totalPoints: 5 }, [points]: { totalPoints: 2 } },
    ],
    [
      'archives a task',
      ben,
      [
        set(archived, { ...boat, dateArchived: now, archivedByUserId: ben.uid }),
        remove(task),
        change(folder, {}, { totalTasks: -1 }),
      ],
      { [archived]: boat, [task]: null, [folder]: { totalTasks: 0 } },
    ],
    [
      'brings it back',
      ben,
      [set(task, { ...boat, dateArchived: null, archivedByUserId: null }), remove(archived)],
      { [archived]: null, [task]: boat },
    ],
    [
      'leaves',
      ben,
      [remove(member), remove(listed), change(folder, { totalUsers: 1 })],
      { [member]: null, [listed]: null, [folder]: { totalUsers: 1 }, [task]: boat },
    ],
  ];
  // One after the other: Ben can only archive the task after he has joined, and only bring back
  // what he has archived.
  for (const [what, who, writes, there] of steps) {
    // A refusal would otherwise not tell which of the steps it was.
    await who.ask(`/v1/${ROOT}:commit`, { writes }).catch(({ message }) => expect.fail(`${what}: ${message}`));
    const found = await Promise.all(Object.keys(there).map((path) => planner.data.read(path)));
    // Keys and values of `there` come in the same order, so each document meets its own
    // expectation. Fields that aren't listed may differ.
    expect(found, what).toMatchObject(Object.values(there));
  }

  // The same pairs become fields of the thread and filters of the query, so the thread fits all of
  // them. People's ids are names of fields here.
  const filters = Object.entries({ [ann.uid]: true, [ben.uid]: true, totalUsers: 2 });
  const thread = { ...Object.fromEntries(filters), users_array: [ann.uid, ben.uid], userId: ben.uid };
  await planner.write({ 'message_threads/m': thread });
  // Backticks, because an id may begin with a digit, which a bare field path doesn't allow.
  const where = filters.map(([fieldPath, value]) => ({
    fieldFilter: { field: { fieldPath: `\`${fieldPath}\`` }, op: 'EQUAL', value: toFields({ value }).value },
  }));
  const structuredQuery = {
    from: [{ collectionId: 'message_threads' }],
    where: { compositeFilter: { op: 'AND', filters: where } },
  };
  const threads = await ben.ask(`/v1/${ROOT}:runQuery`, { structuredQuery });
  expect(threads).toMatchObject([{ document: { name: `${ROOT}/message_threads/m` } }]);
});
