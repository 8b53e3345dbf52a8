/*
 * Checks who stays in a folder once it is no longer open to all, and what becomes of the others'
 * records, lists and invitations. Every test fills the same folder through openGarden, closes it
 * or changes its access as Ann, then asks both the membership rule and the stored records. The two
 * can differ for a while: membership ends with the closing commit, but records and list entries
 * may go later, which is why some expectations poll.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { KINDS } from '@/data/records';
import { askData } from '../access/askData';
import type { Plain } from '../access/caller';
import { isMember, teamPath, unprovenInvitations } from '../access/people';
import { toFields } from '../store/values';
import { folderOf, type Person, type Planner, startPlanner } from '../testing/planner';

let planner: Planner;
let ann: Person;
let bob: Person;
let cleo: Person;
let strangers: Person[];

const PRIVATE = { access_level: 'PRIVATE', isSharedByLink: false };
const TASK = 'goals/garden/task/dig';

beforeEach(async () => {
  planner = await startPlanner(Date.UTC(2026, 2, 10, 12));
  [ann, bob, cleo] = await Promise.all([signUp('ann'), signUp('bob'), signUp('cleo')]);
  strangers = await Promise.all([signUp('eve'), signUp('mallory')]);
  // Linked in both directions, Ann and Cleo are in each other's team. That is what keeps Cleo in
  // the closed folder although nobody asked her in.
  const teams = [teamPath(ann.uid, cleo.uid), teamPath(cleo.uid, ann.uid)];
  await planner.write(Object.fromEntries(teams.map((path) => [path, {}])));
});
afterEach(() => planner.close());

const signUp = (name: string) => planner.signUp(name);
const DOCUMENTS = 'projects/norim-local/databases/(default)/documents';

/** Null removes a document. Gives whether it was taken. */
function write({ ask }: Person, path: string, fields: Plain | null): Promise<boolean> {
  // The mask names just the given fields, so a write of access_level alone leaves isSharedByLink
  // as it was.
  const name = `${DOCUMENTS}/${path}`;
  const update = fields && {
    update: { name, fields: toFields(fields) },
    updateMask: { fieldPaths: Object.keys(fields) },
  };
  return ask(`/v1/${DOCUMENTS}:commit`, { writes: [update ?? { delete: name }] }).then(
    () => true,
    () => false,
  );
}

/** Bob was asked in. All others come by themselves, Cleo from Ann's team. */
async function openGarden(how: Plain): Promise<void> {
  await planner.write({
    ...folderOf('garden', [ann.uid, bob.uid], how),
    [TASK]: { text: 'Dig', userId: ann.uid, goalId: 'garden', isCompleted: false },
  });
  // Joining goes through the access rules, so `how` has to leave the folder open, or the
  // expectation in join fails.
  for (const person of [cleo, ...strangers]) await join(person);
}

async function join(person: Person): Promise<void> {
  expect(await write(person, `goals/garden/users/${person.uid}`, { status: 'ACCEPTED' })).toBe(true);
  // The list entry that must vanish for strangers later on. It is found by its goalId, whatever
  // its own id is.
  await write(person, `users/${person.uid}/timeline/joined`, { goalId: 'garden', userId: ann.uid, type: 'JOINED' });
}

/**
 * Asks the rule that access goes by, not whether a record exists: in a large folder a record can
 * outlast the membership.
 */
const isIn = ({ uid }: Person) => askData(planner.data, (look) => isMember(look, 'garden', uid));
const everybody = () => Promise.all([ann, bob, cleo, ...strangers].map(isIn));
const members = async () => (await planner.data.find({ collection: 'goals/garden/users' })).map(({ id }) => id).sort();

/** As a phone's queue says it. */
const fromQueue = (change: Plain) => async () => {
  // The state in which the phone opened the folder. The item repeats it with the change on top, so
  // the two differ just in what was changed.
  const opened = { id: 'garden', access_level: 'PUBLIC', isSharedByLink: true };
  const job = { type: KINDS.goal.jobType, isUpdate: true, opened, item: { ...opened, ...change } };
  return (await ann.ask('/offline-sync/', { storedJobs: [job] })).accepted.length === 1;
};

test.each<[string, Plain, () => Promise<boolean>]>([
  ['is made private', { access_level: 'PUBLIC' }, () => write(ann, 'goals/garden', PRIVATE)],
  [
    'is made private by an early app',
    { access_level: 'PUBLIC' },
    () => write(ann, 'goals/garden', { access_level: 'PRIVATE' }),
  ],
  ['is made private by a phone’s queue', { access_level: 'PUBLIC' }, fromQueue(PRIVATE)],
  [
    'is no longer shared by link',
    { isSharedByLink: true },
    () => write(ann, 'goals/garden', { isSharedByLink: false }),
  ],
])('a folder that %s keeps whom its owner knows, and nobody else', async (_, how, close) => {
  await openGarden(how);
  expect(await everybody()).toEqual([true, true, true, true, true]);
  expect(await close()).toBe(true);
  // No polling here: the five members fit into the first pass, which runs within the closing
  // commit.
  expect(await everybody()).toEqual([true, true, true, false, false]);
  for (const stranger of strangers)
    for (const fields of [null, { text: 'Burn' }]) expect(await write(stranger, TASK, fields)).toBe(false);
  expect(await members()).toEqual([ann, bob, cleo].map(({ uid }) => uid).sort());
  // Two accepted strangers are taken off the count: 5 - 2 = 3.
  expect(await planner.data.read('goals/garden')).toMatchObject({ totalUsers: 3 });
  const lists = () =>
    Promise.all([cleo, ...strangers].map(({ uid }) => planner.data.read(`users/${uid}/timeline/joined`)));
  // The lists are cleared by a queued effect after the commit, so this has to wait. Cleo's entry
  // stays, as she is still a member.
  await expect.poll(lists).toEqual([expect.anything(), null, null]);

  // They aren't barred.
  await write(ann, 'goals/garden', { access_level: 'PUBLIC' });
  // Opening the folder again brings nobody back by itself, as the strangers' records are gone.
  // They have to join anew, which makes the count 5 again.
  expect(await everybody()).toEqual([true, true, true, false, false]);
  for (const stranger of strangers) await join(stranger);
  expect(await planner.data.read('goals/garden')).toMatchObject({ totalUsers: 5 });
});

test('a folder that stays shared by link keeps all who are there', async () => {
  await openGarden({ access_level: 'PUBLIC', isSharedByLink: true });
  // The link alone keeps the folder open to all, so nothing counts as closing and nobody is looked
  // through.
  await write(ann, 'goals/garden', { access_level: 'PRIVATE' });
  expect(await everybody()).toEqual([true, true, true, true, true]);
});

test('nobody comes back into a closed folder whom a stranger has asked in, and everybody whom others have', async () => {
  await openGarden({ access_level: 'PUBLIC' });
  const [dan, kim, lou, pat] = (await Promise.all(['dan', 'kim', 'lou', 'pat'].map(signUp))) as [
    Person,
    Person,
    Person,
    Person,
  ];
  const [eve] = strangers as [Person];
  // One host of each sort: a stranger, somebody from the owner's team, somebody who was asked in,
  // and the owner.
  for (const [host, guest] of [
    [eve, dan],
    [cleo, kim],
    [bob, lou],
    [ann, pat],
  ] as const) {
    planner.prove(guest.uid);
    const invitation = { status: 'PENDING', invitedBy: host.uid };
    expect(await write(host, `goals/garden/users/${guest.uid}`, invitation)).toBe(true);
  }
  // Pat comes before the address is proven.
  await planner.write({
    [`goals/garden/users/${pat.uid}`]: { status: 'ACCEPTED' },
    [`${unprovenInvitations(pat.uid)}/garden`]: { invitedBy: ann.uid },
  });
  // Closing deletes Dan's record, since Eve isn't known there. Pat's accepted record becomes a
  // pending one again, with Ann as the inviter, because the unproven invitation still names her.
  await write(ann, 'goals/garden', PRIVATE);
  const accept = ({ uid, ...person }: Person) =>
    write({ uid, ...person }, `goals/garden/users/${uid}`, { status: 'ACCEPTED' });
  expect(await Promise.all([dan, kim, lou, pat].map(accept))).toEqual([false, true, true, true]);
});

test('thousands are out of a closed folder at once, and nobody waits until their records have gone', async () => {
  await openGarden({ access_level: 'PUBLIC' });
  const crowd = Array.from({ length: 6000 }, (_, n) => `goals/garden/users/${n}`);
  await planner.write(Object.fromEntries(crowd.map((path) => [path, { status: 'ACCEPTED' }])));
  // Set by hand to match the seeded crowd: 5 who joined through openGarden and 6000 more.
  await planner.write({ 'goals/garden': { ...(await planner.data.read('goals/garden')), totalUsers: 6005 } });
  expect(await write(ann, 'goals/garden', PRIVATE)).toBe(true);
  // Two from far apart in the crowd: whether or not their records have been reached yet, neither
  // may count as a member. Only the uid matters to isIn; the rest of Ann just completes the type.
  const areIn = () => Promise.all(['0', '5999'].map((uid) => isIn({ ...ann, uid })));
  expect(await areIn()).toEqual([false, false]);
  expect(await everybody()).toEqual([true, true, true, false, false]);
  // At most 100 records are looked through per commit, so 6005 take at least 61 commits, spread
  // over several slices.
  await expect.poll(async () => (await members()).length, { timeout: 20_000 }).toBe(3);
  // The count is lowered in the same commits that remove the records, so it needs no waiting of
  // its own: 6005 - 6002 = 3.
  expect(await planner.data.read('goals/garden')).toMatchObject({ totalUsers: 3 });
  // The note that a folder is being closed goes once a pass finds nobody further. One left behind
  // would be taken up again at the next start.
  expect(await planner.data.find({ collection: 'backend_closed_folders' })).toEqual([]);
});
