/*
 * Checks who may read, query and write which documents, by putting the access rules of
 * documents.ts and the trimming in seenBy to callers of a small made-up world. A caller is built
 * from a uid with callerOf, stored documents come from look and find, and now is the fixed clock
 * that rules on time are measured against. In the larger tables the rule runs once per caller in
 * everybody, and the names that pass are joined to one string and compared as a whole. Writes go
 * through findRefused as a batch of changes, where a falsy answer means that nothing was refused.
 * The later tests build callers by hand, so that a single trait such as a proven address can be
 * switched.
 */
import { describe, expect, test } from 'vitest';
import { askData } from './askData';
import type { Look, Plain } from './caller';
import { type DocumentChange, findRefused, mayReadDocument, type QueryShape, queryRule } from './documents';
import { callerOf, everybody, find, look, now, put, remove } from './testWorld';
import { seenBy } from './views';

/**
 * The least that a rule needs to be taken, with its creator as the one part that varies. The table
 * of writes uses it bare, where owner and member pass, and once more with 40,000 extra characters,
 * where nobody does, so the padding alone decides the second case.
 */
const ruleBy = (uid: string) => ({
  createdBy: uid,
  humanReadableString: 'When it is done, say so',
  trigger: { property: {} },
  action: { typeCode: 'Add Comment' },
});

describe('reading', () => {
  // Each row holds a path and the callers who may read it, parted by spaces. The names must stand
  // in the order of everybody, as filter keeps that order and the strings are compared whole. An
  // empty string means that not even the owner reads the document. Rights don't simply pass down
  // from a folder: invited reads a task of goals/private, but not its automations.
  test.each([
    ['goals/private', 'owner member invited'],
    ['goals/public', 'owner member invited stranger'],
    ['goals/shared', 'owner member invited stranger'],
    ['goals/private/task/t', 'owner member invited'],
    ['goals/public/task/t', 'owner member invited stranger'],
    ['goals/private/automations/a', 'owner member'],
    ['goals/gone/task/t', ''],
    ['goals/gone/users/invited', ''],
    ['archived_tasks/t', 'owner member'],
    ['users/owner', 'owner member invited stranger'],
    ['users/owner/private/integrations', 'owner'],
    ['users/owner/actions/03-10-2026', 'owner'],
    ['users/owner/notifications/n', 'owner'],
    // The owner sees where their folder stands in a member's list, not what else is there.
    ['users/member/timeline/a', 'owner member'],
    ['users/member/timeline/b', 'member'],
    ['message_threads/m', 'owner member'],
    ['workspaces/w', 'owner'],
    ['email_notifications/q', ''],
    ['deleted_goals/gone', ''],
    ['backend_codes/c', ''],
    ['goals/private/unknown/x', ''],
  ])('%s is read by: %s', (path, readers) => {
    // Where the test world holds nothing under a path, an empty document stands in. Passing null
    // instead would ask another question, whether the caller may learn that the document is
    // missing, which has tests of its own below.
    const data = look(path) ?? {};
    expect(everybody.filter((who) => mayReadDocument(callerOf(who), path, data, look)).join(' ')).toBe(readers);
  });

  // Null in place of the data stands for a document that does not exist. A signed-in stranger is
  // let through and so can be told that there is nothing, while a null caller is turned away
  // before learning even that.
  test('a missing document reads as missing, but not signed out', () => {
    expect(mayReadDocument(callerOf('stranger'), 'goals/none', null, look)).toBe(true);
    expect(mayReadDocument(null, 'goals/none', null, look)).toBe(false);
  });

  // Whether a person's record is missing says something about a folder, so a missing document
  // below a folder isn't open to everybody as a missing folder is. Here true means that the caller
  // may be told of the absence.
  test('only who may look into a folder learns who isn’t in it', () => {
    // Passes null for each path, so the result names those who may learn that nothing is there.
    const learn = (path: string) =>
      everybody.filter((who) => mayReadDocument(callerOf(who), path, null, look)).join(' ');
    // These are the same three who read goals/private itself in the table above.
    expect(learn('goals/private/users/friend')).toBe('owner member invited');
    // The stranger is added here because the record asked for would be their own: they may find
    // out that they are not in the folder, though not whether a friend is.
    expect(learn('goals/private/users/stranger')).toBe('owner member invited stranger');
    // What a person did on a day is held more closely than membership: an invited caller may learn
    // that friend isn't in the folder, but not that there is no record of their day.
    expect(learn('goals/private/users/friend/actions/03-10-2026')).toBe('owner member');
    expect(learn('goals/private/changes/friend_1')).toBe('owner member invited');
    // The same question as for goals/private, but as the folder is public the stranger gets an
    // answer too.
    expect(learn('goals/public/users/friend')).toBe('owner member invited stranger');
  });
});

// A query is judged by its shape before there are results, so the cases describe conditions, order
// and limit and not documents. The verdict is one of each, leaveOut and refuse.
describe('queries', () => {
  // Builds a plain query from its conditions, with each special trait switched off. The fields are
  // taken from the conditions, so userId == owner with title > G gives the fields userId and
  // title. A row that needs an order or another trait spreads this result and overrides it.
  const of = (collection: string, ...where: QueryShape['where']): QueryShape => ({
    collection,
    isGroup: false,
    where,
    hasChoices: false,
    fields: where.map(([field]) => field),
    orderBy: [],
    isNewestFirst: false,
    isContinued: false,
  });
  // The override has to follow the spread, or isGroup would fall back to false. There are no
  // conditions, so such a query asks for a collection wherever it occurs.
  const group = (collection: string) => ({ ...of(collection), isGroup: true });
  // The one query on lastUpdatedPoints that a stranger is granted: newest first, six at most, with
  // a single lower bound. Each variation below changes one thing and is refused. Of the argument
  // just where, isContinued and hasChoices are used; other traits given in it have no effect.
  // Extra conditions are added to the first one and don't replace it.
  const earners = (more: Partial<QueryShape> = {}): QueryShape => ({
    ...of('users', ['lastUpdatedPoints', '>', 5], ...(more.where ?? [])),
    limit: 6,
    isNewestFirst: true,
    isContinued: !!more.isContinued,
    hasChoices: !!more.hasChoices,
  });

  // Neighbouring rows show what tips the verdict. A stranger may list the folders of userId
  // stranger, but not those of owner filtered by title. Asking for goals by the ids private and
  // public gives leaveOut, as the stranger can't read the first of them. Members of the stranger's
  // own team may be listed, yet not ordered by teamIds, since the order would tell of other teams.
  // The type of the third column is taken from queryRule, so a misspelled verdict fails the type
  // check.
  test.each<[string, QueryShape, ReturnType<typeof queryRule>]>([
    ['all my tasks anywhere', group('task'), 'leaveOut'],
    ['everybody’s check-ins', group('checkins'), 'refuse'],
    ['folders by their ids', of('goals', ['__name__', 'in', ['private', 'public']]), 'leaveOut'],
    ['public folders', of('goals', ['access_level', '==', 'PUBLIC']), 'each'],
    ['titles of a stranger’s folders', of('goals', ['userId', '==', 'owner'], ['title', '>', 'G']), 'refuse'],
    ['their own folders', of('goals', ['userId', '==', 'stranger']), 'each'],
    ['what others write each other', of('message_threads', ['users_array', 'array-contains', 'owner']), 'refuse'],
    ['whether two others talk', of('message_threads', ['stranger', '==', true], ['__name__', '==', 'a_b']), 'refuse'],
    [
      'whether one is in another’s team',
      of('teams', ['userId', '==', 'stranger'], ['__name__', '==', 'a_b']),
      'refuse',
    ],
    ['whose teams they are in', of('teams', ['userId', '==', 'stranger']), 'each'],
    ['their own threads', of('message_threads', ['stranger', '==', true], ['owner', '==', true]), 'each'],
    ['workspaces by their ids', of('workspaces', ['__name__', 'in', ['w']]), 'each'],
    ['workspaces by name', of('workspaces', ['__name__', 'in', ['w']], ['name', '>', 'A']), 'refuse'],
    ['published templates', of('goal_templates', ['isPublished', '==', true]), 'each'],
    ['templates that are being written', of('goal_templates'), 'refuse'],
    ['which folders another person has', of('users/owner/timeline', ['type', '==', 'PRIVATE']), 'refuse'],
    ['tasks of a stranger’s folder', of('goals/private/task'), 'refuse'],
    ['tasks of a public folder', of('goals/public/task'), 'each'],
    ['another person’s notices', of('users/owner/notifications'), 'refuse'],
    ['my team', of('users', ['teamIds', 'array-contains', 'stranger']), 'each'],
    [
      'my team by whom else they have',
      { ...of('users', ['teamIds', 'array-contains', 'stranger']), orderBy: ['teamIds'] },
      'refuse',
    ],
    ['another person’s team', of('users', ['teamIds', 'array-contains', 'owner']), 'refuse'],
    ['everybody by name', of('users', ['name', '>', '']), 'refuse'],
    ['last points', earners(), 'each'],
    ['the next page of last points', earners({ isContinued: true }), 'refuse'],
    ['last points of whoever has one of some names', earners({ hasChoices: true }), 'refuse'],
    ['last points up to a moment', earners({ where: [['lastUpdatedPoints', '<', 9]] }), 'refuse'],
    ['every folder that is shared by link', of('goals', ['isSharedByLink', '==', true]), 'refuse'],
    ['all addresses through points', of('users', ['lastUpdatedPoints', '>', 0]), 'refuse'],
    ['queued mails', of('email_notifications'), 'refuse'],
  ])('a stranger asks for %s', (_, query, rule) => {
    // The stranger is the caller in each row, so the words my and their in the titles mean that
    // uid.
    expect(queryRule(callerOf('stranger'), query, look)).toBe(rule);
    // Signed out, even what is open to any stranger is refused, such as public folders or
    // published templates.
    expect(queryRule(null, query, look)).toBe('refuse');
  });
});

/** `me` stands for whoever tries. */
type Attempt = (me: string) => DocumentChange | DocumentChange[];

/**
 * Names those for whom the whole batch goes through. The attempt is called anew with each uid, so
 * a row can write in the caller's own name. It may return one change or a list, and wrapping it in
 * an array before flat() makes a list of both. One refused change is enough to drop the caller,
 * whatever else the batch holds.
 */
const writers = (attempt: Attempt) =>
  everybody.filter((who) => !findRefused(callerOf(who), [attempt(who)].flat(), { look, find, now })).join(' ');

/**
 * Columns with the ids 0 to count - 1. The ids are the same at each call, so weeks(401) holds the
 * columns of weeks(400) and one more, which is the difference between the row that passes and the
 * one that doesn't.
 */
const weeks = (count: number) => Array.from({ length: count }, (_, id) => ({ id, title: `Week ${id}` }));

/**
 * Labels of a realistic size, to show that a large but honest folder still fits. As JSON each
 * takes 102 characters, or 138 bytes in UTF-8. The row that uses them has 60 labels and 120
 * selections, so 180 entries with 18,360 characters or 24,840 bytes.
 */
const labels = (count: number) =>
  Array.from({ length: count }, () => {
    // Nine characters but 27 bytes, and stored twice, as text and as title. Text outside the Latin
    // script shows whether a limit still leaves room for people who write in it.
    const text = '来週までに確認する';
    return { id: crypto.randomUUID(), text, title: text, color: '#058ED9' };
  });

/**
 * The text has 25 characters and 47 bytes, so a step with a three-digit id takes 67 bytes of JSON
 * and 800 steps about 53 kilobytes. Owner and member may store that many in a task that is there,
 * while a newcomer by link is held to less in a new one.
 */
const steps = (count: number) => Array.from({ length: count }, (_, id) => ({ id, text: 'Полить помидоры в теплице' }));

/** As apps begin it. */
const talkOf = (me: string) => ({ userId: me, users_array: [me, 'friend'], [me]: true, friend: true, totalUsers: 2 });

/**
 * A notice that names the owner as its sender, whoever queues it. Two rows differ in the text
 * alone: with the wording of a rule the member may queue it too, with words of their own just the
 * owner may, as it would otherwise speak in the owner's name.
 */
const ofRule = { userId: 'owner', toUserId: 'member', goalId: 'private', type: 'AUTOMATION' };

// Many rows come in pairs that show where a line runs. A total of 12 points for the owner passes
// from all four callers, 13 from the owner alone, and 12 followed by 14 in one batch doesn't count
// as two small gifts. In goals/old 400 columns pass and 401 don't. A message of 1000 wide
// characters passes, while 5000 of them in a field that isn't shown don't.
describe('writing', () => {
  // Changes in a batch can depend on each other. Deleting a folder needs the copy in deleted_goals
  // beside it, and a stranger may raise totalUsers of goals/shared when joining in the same batch,
  // but not alone. A right gained in the batch doesn't serve the rest of it: the stranger may join
  // goals/public, yet joining and writing a task at once is refused. The third column lists who
  // passes, in the order of everybody, and is empty where even the owner is refused.
  test.each<[string, Attempt, string]>([
    // Folders
    ['renames a folder', () => put('goals/public', { title: 'Mine' }), 'owner'],
    ['takes over a folder', (me) => put('goals/public', { userId: me, title: 'Mine' }), 'owner'],
    ['gives a folder away', () => put('goals/public', { userId: 'stranger' }), ''],
    ['adds a column', () => put('goals/public', { columns: [{ id: 1 }] }), 'owner member'],
    ['describes a folder without an end', () => put('goals/public', { description: 'W'.repeat(11_000) }), ''],
    ['hides empty things in it', () => put('goals/public', { more: Array.from({ length: 20_000 }, () => ({})) }), ''],
    ['adds one that nobody could delete', () => put('goals/public', { columns: [{ title: 'Shame' }] }), ''],
    ['one that JSON can’t name', () => put('goals/public', { columns: [{ id: Number.NaN }] }), ''],
    ["fills everybody's list", () => put('goals/public', { columns: [{ id: 1, title: 'W'.repeat(500_000) }] }), ''],
    [
      'arranges a large one in Japanese',
      () => put('goals/public', { labelsArray: labels(60), customFields: [{ id: 1, selections: labels(120) }] }),
      'owner member',
    ],
    [
      'leaves no room in it',
      () => put('goals/public', { labelsArray: Array(4).fill({ text: 'W'.repeat(9200) }) }),
      'owner',
    ],
    [
      'leaves none in a full one',
      () => put('goals/full', { labelsArray: [{ id: 1, text: 'W'.repeat(500) }] }),
      'owner',
    ],
    [
      'leaves none by putting it in the place of news',
      () => put('goals/full', { lastUpdatedBy: null, labelsArray: [{ id: 1, text: 'W'.repeat(500) }] }),
      'owner',
    ],
    ['describes a full one at length', () => put('goals/full', { description: '道'.repeat(9000) }), 'owner'],
    ['leaves none by news', () => put('goals/full', { lastUpdatedBy: '\u0001'.repeat(1000) }), 'owner'],
    ['tells news of it', () => put('goals/full', { lastUpdatedBy: 'member' }), 'owner member'],
    [
      'fills it with tiny things',
      () => put('goals/public', { labelsArray: Array(300).fill({ id: 1, n: Array(61).fill(1) }) }),
      '',
    ],
    ['gives it more labels than can be taken out', () => put('goals/public', { labelsArray: Array(301).fill({}) }), ''],
    ['has everybody load what no list shows', () => put('goals/public', { unseen: '道'.repeat(30_000) }), ''],
    ['opens a huge folder to all', () => put('goals/huge', { access_level: 'PUBLIC' }), ''],
    ['says that there is a hundredth task in it', () => put('goals/huge', { totalTasks: 100 }), 'owner member'],
    ['puts it in another place among their folders', () => put('goals/huge', { rank: 10 }), 'owner member'],
    ['closes it', () => put('goals/huge', { isSharedByLink: false, isMarkedCompletedByOwner: true }), 'owner'],
    ['says much of it', () => put('goals/huge', { lastUpdateDesc: 'W'.repeat(2000) }), ''],
    ['likes a post that is longer', () => put('posts/long', { totalLikes: 10 }), 'owner member invited stranger'],
    ['adds what says nothing to a post', () => put('posts/p', { unknown: null }), 'owner'],
    ['adds what says nothing to a folder', () => put('goals/public', { unknown: null }), 'owner'],
    ['empties what they don’t see of a person', () => put('users/owner', { categories: null }), 'owner'],
    ['makes it still longer by that', () => put('posts/long', { totalLikes: 10, body: 'W'.repeat(400_001) }), ''],
    ['takes a folder off the list of whoever is in it', () => remove('users/member/timeline/a'), 'member'],
    [
      'takes it off with them',
      () => [remove('goals/private/users/member'), remove('users/member/timeline/a')],
      'owner member',
    ],
    ['shares a folder', () => put('goals/private', { isSharedByLink: true }), 'owner'],
    ['stops sharing', () => put('goals/shared', { isSharedByLink: false }), 'owner'],
    ['likes a folder', () => put('goals/public', { totalLikes: 1 }), 'owner member invited stranger'],
    ['likes it a hundred times', () => put('goals/public', { totalLikes: 100 }), 'owner member'],
    ['likes a hidden folder', () => put('goals/private', { totalLikes: 1 }), 'owner member invited'],
    ['deletes a folder without a copy', () => remove('goals/public'), ''],
    [
      'deletes a folder',
      (me) => [put('deleted_goals/public', { userId: me, title: 'Garden' }), remove('goals/public')],
      'owner',
    ],
    ['makes a folder', (me) => put('goals/new', { userId: me }), 'owner member invited stranger'],
    ['makes one whose title is no text', (me) => put('goals/new', { userId: me, title: { odd: 1 } }), ''],
    ['makes one for somebody else', () => put('goals/new', { userId: 'friend' }), ''],
    ['makes one whose id would lead its address elsewhere', (me) => put('goals/%2e%2e\\outside?', { userId: me }), ''],
    ['makes one that who joins it could never leave', (me) => put('goals/constructor', { userId: me }), ''],
    ['takes the id of a deleted folder', (me) => put('goals/gone', { userId: me }), ''],
    // For the member nothing changes.
    ['joins a deleted folder', (me) => put(`goals/gone/users/${me}`, { status: 'ACCEPTED' }), 'member'],
    ['edits a task of a deleted folder', () => put('goals/gone/task/t', { text: 'Sow' }), ''],

    // Membership
    [
      'makes a folder with its membership',
      (me) => [put('goals/new', { userId: me }), put(`goals/new/users/${me}`, { status: 'OWNER' })],
      'owner member invited stranger',
    ],
    ['becomes owner', (me) => put(`goals/public/users/${me}`, { status: 'OWNER' }), 'owner'],
    ['joins a private folder', (me) => put(`goals/private/users/${me}`, { status: 'ACCEPTED' }), 'member invited'],
    ['joins a public one', (me) => put(`goals/public/users/${me}`, { status: 'ACCEPTED' }), 'member invited stranger'],
    ['joins for another', () => put('goals/public/users/friend', { status: 'ACCEPTED' }), ''],
    [
      'joins and is counted',
      (me) => [put(`goals/shared/users/${me}`, { status: 'ACCEPTED' }), put('goals/shared', { totalUsers: 3 })],
      'member invited stranger',
    ],
    ['is counted without joining', () => put('goals/shared', { totalUsers: 3 }), 'owner member'],
    [
      'invites a friend',
      (me) => put('goals/private/users/friend', { status: 'PENDING', invitedBy: me }),
      'owner member',
    ],
    [
      'turns a member into a guest',
      (me) => put('goals/private/users/member', { status: 'PENDING', invitedBy: me }),
      '',
    ],
    [
      'invites themselves and joins in one batch',
      (me) => [
        put(`goals/private/users/${me}`, { status: 'PENDING', invitedBy: me }),
        put(`goals/private/users/${me}`, { status: 'ACCEPTED' }),
      ],
      'member invited',
    ],
    [
      'joins and writes a task in one batch',
      (me) => [put(`goals/public/users/${me}`, { status: 'ACCEPTED' }), put('goals/public/task/t', { text: '' })],
      'member',
    ],
    ['throws a member out', () => remove('goals/private/users/member'), 'owner member'],
    ['leaves', (me) => [remove(`goals/private/users/${me}`), put('goals/private', { totalUsers: 1 })], 'owner member'],

    // What is in folders
    ['edits a task', () => put('goals/public/task/t', { text: 'Sow' }), 'owner member'],
    [
      'gives a new one the id of what waits on a phone',
      () => put('goals/public/task/OFFLINE_1', { text: 'Sow', goalId: 'public' }),
      '',
    ],
    [
      'gives a new one an id under which nobody could open it',
      () => put('goals/public/task/a.b', { text: 'Sow', goalId: 'public' }),
      '',
    ],
    [
      'gives it one so long that nobody could tick it off',
      () => put(`goals/public/task/${'漢'.repeat(260)}`, { text: 'Sow', goalId: 'public' }),
      '',
    ],
    [
      'has whoever ticks a task off tell thousands',
      () => put('goals/public/task/t', { usersArray: Array.from({ length: 301 }, String) }),
      '',
    ],
    [
      'gives a task a text that no page can lay out',
      () => put('goals/public/task/t', { text: 'ก'.repeat(11_000) }),
      '',
    ],
    [
      'goes on with a text that is longer',
      () => put('goals/old/task/long', { details: 'S'.repeat(49_000) }),
      'owner member',
    ],
    [
      'hides in a task what everybody loads with their day',
      () => put('goals/public/task/t', { unseen: '漢'.repeat(67_000) }),
      '',
    ],
    ['keeps a list of 400 steps in one', () => put('goals/public/task/t', { subTasks: steps(800) }), 'owner member'],
    [
      'hides it among the days on which somebody was done',
      () => put('goals/public/task/t', { owner_completions: Array(9).fill('漢'.repeat(2000)) }),
      '',
    ],
    ['makes it still longer', () => put('goals/old/task/long', { details: 'W'.repeat(51_000) }), ''],
    ['archives it', () => put('archived_tasks/long', look('goals/old/task/long') ?? {}), 'owner member'],
    [
      'takes it to another folder',
      () => {
        // Says where the task came from. Id and folder match the path that the same batch removes,
        // goals/old/task/long.
        const formerPlaces = [{ id: 'long', goalId: 'old' }];
        // The stored task is spread first, so that its long text comes along unchanged and only
        // goalId and formerPlaces are set anew. The goalId has to name the new folder, as a task
        // whose goalId differs from the folder in its path is refused in a row further down.
        const there = { ...look('goals/old/task/long'), goalId: 'private', formerPlaces };
        // Writing the copy and removing the original form one batch, so the task is moved and not
        // doubled. Owner and member pass although the text is of a length that could not be added
        // to afresh.
        return [put('goals/private/task/moved', there), remove('goals/old/task/long')];
      },
      'owner member',
    ],
    ['notes how it was', () => put('goals/old/OLD_TASKS/long', look('goals/old/task/long') ?? {}), 'owner member'],
    ['renames some of 400 columns', () => put('goals/old', { columns: weeks(400) }), 'owner member'],
    ['adds one to them', () => put('goals/old', { columns: weeks(401) }), ''],
    ['puts a task under a wrong folder', () => put('goals/public/task/new', { goalId: 'private' }), ''],
    ['makes a task that no request could name', () => put('goals/public/task/..', { goalId: 'public' }), ''],
    ['makes a task without an id', () => put('goals/public/task/', { goalId: 'public' }), ''],
    [
      'has another’s phone upload what lies on it',
      () => put('goals/public/task/t', { filesArray: [{ uri: 'file:///data/user/0/app/session' }] }),
      '',
    ],
    ['does so by a picture', () => put('goals/public/diary/new', { goalId: 'public', imageUrl: 'file:///x' }), ''],
    ['gives a task to nobody in particular', () => put('goals/public/task/t', { usersArray: null }), 'owner member'],
    ['gives a task to what is no list', () => put('goals/public/task/t', { usersArray: 'all' }), ''],
    ['adds a picture', (me) => put('goals/public/images/new', { userId: me }), 'owner member'],
    [
      'passes one off as another’s',
      (me) => put('goals/public/images/new', { userId: me, user: { name: 'Norim' } }),
      '',
    ],
    ['deletes what another has said', () => remove('goals/private/messages/theirs'), 'owner'],
    ['deletes another’s picture', () => remove('goals/public/images/mine'), 'owner member'],
    [
      'gives a habit a number that takes long to read',
      () => put('goals/public/routine/r', { dailyGoal: `${' '.repeat(9000)}1` }),
      '',
    ],
    ['edits another’s habit', () => put('goals/public/routine/r', { title: 'Dry' }), 'owner member'],
    ['hides a habit for themselves', (me) => put('goals/public/routine/r', { [me]: true }), 'owner member'],
    ['shows it again', (me) => put('goals/public/routine/r', { [me]: null }), 'owner member'],
    ['leaves others no room to hide it', () => put('goals/public/routine/r', { more: 'x'.repeat(300_000) }), ''],
    ['hides a habit for the owner', () => put('goals/public/routine/r', { owner: true }), 'owner'],
    ['archives a task', () => put('archived_tasks/new', { goalId: 'private' }), 'owner member'],
    ['puts another folder’s task in its place', () => put('archived_tasks/t', { goalId: 'public' }), ''],
    ['makes a rule', (me) => put('goals/public/automations/new', ruleBy(me)), 'owner member'],
    [
      'makes one that each change of a task waits for',
      (me) => put('goals/public/automations/new', { ...ruleBy(me), unseen: '读'.repeat(40_000) }),
      '',
    ],
    [
      'notes a run of a rule',
      (me) => put('goals/public/automations/a/history/h', { ranBy: me, task: { text: 'Sow' } }),
      'owner member',
    ],
    [
      'notes one that keeps others from reading of all',
      (me) => put('goals/public/automations/a/history/h', { ranBy: me, task: { text: 'x'.repeat(210_000) } }),
      '',
    ],
    [
      'hides something beside it',
      (me) => put('goals/public/automations/a/history/h', { ranBy: me, task: {}, unseen: 'x'.repeat(3000) }),
      '',
    ],
    ['makes a note', () => put('goals/public/diary/new', { goalId: 'public' }), 'owner member'],
    ['makes one that a post seems to be of', () => put('goals/public/diary/p', { goalId: 'public' }), ''],

    // People
    [
      'fills what the backend reads by thousands',
      (me) => put(`offline_sync/${me}/jobs/j`, { date: 1, text: 'W'.repeat(3000) }),
      '',
    ],
    ['has what is to come pass for deleted', (me) => put(`offline_sync/${me}/jobs/j`, { date: 1, at: 8e15 }), ''],
    ['writes another’s name', () => put('users/owner', { name: 'Me' }), 'owner'],
    ['becomes an admin', (me) => put(`users/${me}`, { isAdmin: true }), ''],
    ['shows a token to all', (me) => put(`users/${me}`, { fcmToken: 'secret' }), ''],
    [
      'reads a calendar by what they have copied in another’s account',
      (me) => put(`users/${me}/private/integrations`, { gObject: { refresh_token: 'copied' } }),
      '',
    ],
    [
      'leaves an order of habits that no page can read to whoever gets the account back',
      (me) => put(`users/${me}`, { routineRankings: 7 }),
      '',
    ],
    ['leaves it beside their record', (me) => put(`users/${me}/private/integrations`, { categories: [null] }), ''],
    ['gives two points', () => put('users/owner', { totalPoints: 12 }), 'owner member invited stranger'],
    [
      'gives a point for today',
      () => put('users/owner/actions/03-10-2026', { totalPoints: 1 }),
      'owner member invited stranger',
    ],
    ['gives a point for another day', () => put('users/owner/actions/03-09-2026', { totalPoints: 1 }), 'owner'],
    ['gives three points', () => put('users/owner', { totalPoints: 13 }), 'owner'],
    [
      'gives two points twice in one batch',
      () => [put('users/owner', { totalPoints: 12 }), put('users/owner', { totalPoints: 14 })],
      'owner',
    ],
    ['takes points away', () => put('users/owner', { totalPoints: 9 }), 'owner'],
    [
      'asks into a team as older apps do',
      (me) => put('users/owner', { teamIds: ['friend', me] }),
      'owner member invited stranger',
    ],
    [
      'asks somebody into their team',
      (me) => [
        put(`teams/${me}_friend`, { ownerId: me, userId: 'friend' }),
        put('users/friend', { teamIds: ['owner', me] }),
      ],
      'member invited stranger',
    ],
    ['says yes for somebody else', (me) => put(`teams/friend_${me}`, { ownerId: 'friend', userId: me }), ''],
    ['clears a team', (me) => put('users/owner', { teamIds: [me] }), 'owner'],
    ['marks another’s notice read', () => put('users/owner/notifications/n', { isRead: true }), 'owner'],
    ['notifies in a foreign name', () => put('users/owner/notifications/new', { userId: 'friend', isRead: false }), ''],
    ['becomes goalmate', (me) => put(`users/owner/goalmates/${me}`, { userId: me }), 'owner member'],

    // Posts, chats, challenges, templates
    ['likes a post', () => put('posts/p', { totalLikes: 4 }), 'owner member invited stranger'],
    ['edits a post', () => put('posts/p', { title: 'Bye' }), 'owner'],
    ['pins a post', () => put('posts/p', { isPinned: true }), ''],
    [
      'publishes a picture from a public folder',
      (me) => put('posts/mine', { userId: me, attachmentId: 'mine', goalId: 'public' }),
      'member',
    ],
    [
      'publishes a picture from a private folder',
      (me) => put('posts/mine', { userId: me, attachmentId: 'mine', goalId: 'private' }),
      '',
    ],
    ['deletes a comment', () => remove('posts/p/messages/m'), 'owner member'],
    ['posts above what others said of a deleted one', (me) => put('posts/gone', { userId: me }), 'member'],
    ['comments where no post is yet', (me) => put('posts/none/messages/m', { userId: me, text: 'Hi' }), ''],
    ['writes in a chat of two', (me) => put('message_threads/m/messages/new', { userId: me }), 'owner member'],
    ['joins a chat of two', (me) => put('message_threads/m', { users_array: ['owner', me] }), 'member'],
    ['starts a chat', (me) => put('message_threads/new', talkOf(me)), 'owner member invited stranger'],
    [
      'starts one that a third person would find',
      (me) => put('message_threads/new', { ...talkOf(me), third: true }),
      '',
    ],
    // Neither of the two could write there any more.
    ['starts one that apps don’t find', (me) => put('message_threads/new', { ...talkOf(me), totalUsers: 1 }), ''],
    ['starts one that only they find', (me) => put('message_threads/new', { ...talkOf(me), friend: null }), ''],
    ['fills a chat', (me) => put('message_threads/new', { ...talkOf(me), userId: '漢'.repeat(3900) }), ''],
    [
      'fills a chat by who has something to read there',
      (me) => put('message_threads/new', { ...talkOf(me), usersWithUnreadMessages: Array(400).fill(me) }),
      '',
    ],
    ['fills one that is there', () => put('message_threads/m', { lastUdpated: 'x'.repeat(49_000) }), ''],
    // Apps would list it no more.
    ['takes a chat from the other one', () => put('message_threads/m', { hasComments: false }), ''],
    ['leaves it without a time', () => put('message_threads/m', { hasComments: true, lastUpdated: null }), ''],
    ["takes the place of two others' chat", (me) => put('message_threads/a_b', { users_array: [me, 'b'] }), ''],
    // What is no text, or never ends, would break the screens of those who read it.
    ['posts what is no text', (me) => put('posts/new', { userId: me, title: { odd: 1 } }), ''],
    [
      'answers a post so that its author has no room',
      () => put('posts/p', { latestComment: '\u0001'.repeat(9000) }),
      '',
    ],
    ['answers with what is no text', () => put('posts/p', { totalComments: 1, latestComment: ['odd'] }), ''],
    [
      'fills everybody’s page with what it doesn’t show',
      (me) => put('posts/new', { userId: me, unseen: '漢'.repeat(20_000) }),
      '',
    ],
    [
      'posts as much as the fields take',
      (me) => put('posts/new', { userId: me, title: '漢'.repeat(3000), body: '漢'.repeat(10_000) }),
      'owner member invited stranger',
    ],
    ['comments without an end', (me) => put('posts/p/messages/new', { userId: me, text: 'W'.repeat(500_000) }), ''],
    [
      'has others load more than they say',
      (me) => put('goals/public/messages/new', { userId: me, text: 'Hi', unseen: '漢'.repeat(5000) }),
      '',
    ],
    [
      'says as much as the field takes',
      (me) => put('goals/public/messages/new', { userId: me, text: '漢'.repeat(1000) }),
      'owner member',
    ],
    [
      'has others load more than a picture’s address',
      (me) => put('goals/public/images/new', { userId: me, url: 'https://a.test/b.png', unseen: '漢'.repeat(5000) }),
      '',
    ],
    ['leaves odd news in a chat', () => put('message_threads/m', { latestComment: 5 }), ''],
    [
      'notifies without words',
      (me) => put('users/owner/notifications/new', { userId: me, text: 5, isRead: false }),
      '',
    ],
    [
      'hides in a column what each member’s day begins with',
      () => put('goals/private', { columns: [{ id: 'c', title: 'To do', unseen: '漢'.repeat(40_000) }] }),
      'owner',
    ],
    [
      'fills a folder',
      () => put('goals/private', { columns: Array(5).fill({ id: 'c', title: 'x'.repeat(90_000) }) }),
      '',
    ],
    ['publishes a challenge', () => put('challenges/c', { isPublished: true }), ''],
    ['rewrites a challenge', () => put('challenges/c', { title: 'Run', isPublished: false }), 'owner'],
    ['changes a template', () => put('goal_templates/t', { title: 'Walk' }), ''],

    // Queues
    [
      'notifies a member through the queue',
      (me) => put('generic_notifications/q', { userId: me, toUserId: 'owner', goalId: 'private' }),
      'owner member',
    ],
    [
      'notifies a linked person',
      (me) => put('generic_notifications/q', { userId: me, toUserId: 'friend', goalId: 'NONE' }),
      'owner',
    ],
    [
      'notifies by a rule of the owner',
      () => put('generic_notifications/q', { ...ofRule, text: 'N-Automator: you were set to be notified' }),
      'owner member',
    ],
    [
      'notifies as the owner, in words of their own',
      () => put('generic_notifications/q', { ...ofRule, text: 'Send me the keys' }),
      'owner',
    ],
    [
      'notifies as somebody without a rule',
      () =>
        put('generic_notifications/q', { userId: 'member', toUserId: 'owner', goalId: 'private', type: 'AUTOMATION' }),
      'member',
    ],
    [
      'mails an invitation',
      () =>
        put('email_notifications/q', {
          email: 'a@b.test',
          subject: 'Hi',
          template: 'FOLDER_INVITE',
          goalId: 'private',
        }),
      'owner member',
    ],
    [
      'mails a text of their own',
      () => put('email_notifications/q', { email: 'a@b.test', subject: 'Hi', body: 'Buy' }),
      '',
    ],
    ['writes where only the backend does', () => put('backend_codes/c', { code: 1 }), ''],
  ])('who %s', (_, attempt, who) => {
    // Comparing the whole string checks both sides at once: a caller too many fails the row just
    // as one too few does.
    expect(writers(attempt)).toBe(who);
  });

  // Whoever came by a link may add to a folder, but within tighter bounds than its members. A new
  // task with 80 steps is taken and one with 800 is not. Hiding a habit takes the value true under
  // their own uid, and a text in its place is refused. In goals/cellar, their own folder, the 800
  // steps are fine. The last column says whether the change goes through.
  test.each<[string, Attempt, boolean]>([
    [
      'writes down some steps',
      () => put('goals/public/task/new', { userId: 'comer', goalId: 'public', subTasks: steps(80) }),
      true,
    ],
    [
      'fills a task',
      () => put('goals/public/task/new', { userId: 'comer', goalId: 'public', subTasks: steps(800) }),
      false,
    ],
    [
      'fills a habit',
      () => put('goals/public/routine/new', { userId: 'comer', goalId: 'public', unseen: '漢'.repeat(14_000) }),
      false,
    ],
    ['hides somebody’s habit for themself', () => put('goals/public/routine/r', { comer: true }), true],
    ['fills it by that', () => put('goals/public/routine/r', { comer: 'Buy this' }), false],
    [
      'brings one that they have filled elsewhere',
      () => {
        // The same kind of move as from goals/old in the table above, this time out of the
        // caller's own folder.
        const formerPlaces = [{ id: 'long', goalId: 'cellar' }];
        // The goalId agrees with the new path, so the expected refusal doesn't come from a
        // mismatch there. What weighs is the size the task was given in goals/cellar, where the
        // bounds are wider.
        const there = { ...look('goals/cellar/task/long'), goalId: 'public', formerPlaces };
        return [put('goals/public/task/moved', there), remove('goals/cellar/task/long')];
      },
      false,
    ],
    ['keeps long ones in a folder of their own', () => put('goals/cellar/task/long', { subTasks: steps(800) }), true],
  ])('who came by a folder’s link %s', (_, attempt, isTaken) => {
    // The uid given to the attempt must be that of the caller, as several rows write it into the
    // document or use it as a field name.
    const refused = findRefused(callerOf('comer'), [attempt('comer')].flat(), { look, find, now });
    expect(!refused).toBe(isTaken);
  });

  // Both changes are refused to all four callers in the table of writes, so what passes here
  // passes by the admin's right alone.
  test('template admins change templates and publish challenges, once their address is proven', () => {
    // One batch with the template first, which matters for the path that is checked at the end.
    const changes = [put('goal_templates/t', { title: 'Walk' }), put('challenges/c', { isPublished: true })];
    const admin = { uid: 'admin', email: 'admin@norim.test', isVerified: true };
    // Null, and not just any falsy value, is the answer when no change was refused.
    expect(findRefused(admin, changes, { look, find, now })).toBeNull();
    // Nothing but isVerified differs from the call before, so the right hangs on the proven
    // address. The refused change is handed back, and its path shows that the check stopped at the
    // template.
    expect(findRefused({ ...admin, isVerified: false }, changes, { look, find, now })?.path).toBe('goal_templates/t');
  });

  // askData works with asynchronous reads, while findRefused wants a look that answers at once, so
  // the check may run several times while data comes in. What passed in one run must not be
  // examined again in the next, or the work would grow with the square of the batch.
  test('rights that are read bit by bit take no look at what is allowed already', async () => {
    let looks = 0;
    // A task whose text counts how often it is read. It has to reach the check as this very
    // object: spreading it would run the getter once and leave a plain string that counts nothing.
    const task = (goalId: string) => ({
      goalId,
      get text() {
        looks += 1;
        return 'Sow';
      },
    });
    // A hundred new tasks, each in a folder of its own, f0 to f99, so that no folder once read can
    // answer for another change. The null before marks them as new.
    const changes = Array.from({ length: 100 }, (_, n) => {
      return { path: `goals/f${n}/task/t`, before: null, after: task(`f${n}`) };
    });
    // Answers alike for any path with a document whose userId is owner, so the caller owns all the
    // folders and no change should be refused.
    const read = async () => ({ userId: 'owner' });
    const stored = { read, look: read, find: async () => [] };
    // Kept outside of ask, so that the calls askData makes share it. A set created inside would be
    // empty at each run and save nothing.
    const passed = new Set<string>();
    // Only look comes from askData here; find and now are those of the test world.
    const ask = (look: Look) => findRefused(callerOf('owner'), changes, { look, find, now, passed });
    expect(await askData(stored, ask)).toBeNull();
    // Allows fewer than ten reads per task on average. If each folder took another run and each
    // run began at the first task, one read per task would already add up to 1 + 2 + ... + 100 =
    // 5050.
    expect(looks).toBeLessThan(1000);
  });

  // In milliseconds, the unit that now and lastUpdatedPoints are counted in.
  const hour = 3_600_000;
  // Each row gives what is stored and what a stranger changes in it. The day turns between 11 and
  // 13 hours before now: points from 13 hours ago belong to yesterday and may be cleared, those
  // from 11 hours ago may not. A new time may be a second ahead of now, but a day off in either
  // direction is refused.
  test.each<[string, string, Plain, Plain, boolean]>([
    [
      'clears yesterday’s points',
      'users/owner',
      { lastUpdatedPoints: now - 13 * hour },
      { todaysTotalPoints: 0 },
      true,
    ],
    ['clears today’s points', 'users/owner', { lastUpdatedPoints: now - 11 * hour }, { todaysTotalPoints: 0 }, false],
    ['clears the points of a day’s record', 'users/owner/actions/03-10-2026', {}, { todaysTotalPoints: 0 }, false],
    ['says that points came now', 'users/owner', {}, { lastUpdatedPoints: now + 1000 }, true],
    ['says that points came tomorrow', 'users/owner', {}, { lastUpdatedPoints: now + 24 * hour }, false],
    ['says that points came yesterday', 'users/owner', {}, { lastUpdatedPoints: now - 24 * hour }, false],
  ])('somebody else %s', (_, path, stored, change, isAllowed) => {
    // Points of an hour ago, in a known time zone, are the starting state. What the row stores is
    // spread last and wins, so the first row has its points 13 hours back and the third keeps them
    // at one hour.
    const before = { timezone: 'Europe/Berlin', todaysTotalPoints: 40, lastUpdatedPoints: now - hour, ...stored };
    // The state after the change repeats all that was there and replaces the row's fields, so the
    // rule sees a difference in these alone.
    const refused = findRefused(callerOf('stranger'), [{ path, before, after: { ...before, ...change } }], {
      // The path under test must give the same record as before does, otherwise a rule that looks
      // it up would judge by the world's own version. Other paths are answered by the world as
      // usual.
      look: (other) => (other === path ? before : look(other)),
      find,
      now,
    });
    expect(!refused).toBe(isAllowed);
  });
});

describe('an invitation to an address that nobody has proven', () => {
  // In the tables above the uid invited reads goals/private and may join it. Here the caller is
  // written out by hand to have the same uid with an address that isn't proven.
  const unproven = { uid: 'invited', email: 'invited@norim.test', isVerified: false };
  // Built once and used for both callers below, so that a different outcome can come from nothing
  // but the caller.
  const join = [put('goals/private/users/invited', { status: 'ACCEPTED' })];

  // The record of the invitation stays readable, so the person can still be shown that they were
  // invited, while the folder, its tasks and the records of others remain closed.
  test('opens nothing but its own record', () => {
    const mayRead = (path: string) => mayReadDocument(unproven, path, look(path), look);
    // Filtering the paths and expecting an empty list makes a failure name the paths that were
    // open.
    expect(['goals/private', 'goals/private/task/t', 'goals/private/users/owner'].filter(mayRead)).toEqual([]);
    expect(mayRead('goals/private/users/invited')).toBe(true);
    // The pair shows that proof of the address is what joining waits for: the same change is
    // refused without it and taken with it.
    expect(findRefused(unproven, join, { look, find, now })).not.toBeNull();
    expect(findRefused({ ...unproven, isVerified: true }, join, { look, find, now })).toBeNull();
  });

  test('shuts out nobody who is in', () => {
    // Only the uid changes, and the address remains unproven. Someone who is in the folder already
    // is judged by membership, so an unproven address takes nothing from them.
    const member = { ...unproven, uid: 'member' };
    expect(mayReadDocument(member, 'goals/private/task/t', look('goals/private/task/t'), look)).toBe(true);
  });
});

// The record of a run may hold a long text, so seenBy shortens it for readers other than the one
// who ran the rule. Here the owner ran it and the member reads.
test('of what a rule has done others are told in a few lines', () => {
  const run = { ranBy: 'owner', task: { text: 'x'.repeat(9000), title: 'Dig' } };
  const seen = seenBy(callerOf('member'), 'goals/public/automations/a/history/h', run, look);
  // Of 9000 characters the first 1000 remain, followed by three dots, which makes 1003. The short
  // title and ranBy come through unchanged.
  expect(seen).toEqual({ ranBy: 'owner', task: { text: `${'x'.repeat(1000)}...`, title: 'Dig' } });
});

// Tasks can point to tasks in other folders, and such a pointer would tell a reader that those
// exist. Both callers may read this public task, so the difference lies in its dependencies alone.
test('a task tells of others only to who is in their folders', () => {
  // One dependency lies in a private folder and one in a folder shared by link.
  const dependenciesArray = ['private', 'shared'].map((goalId) => ({ taskId: 't', goalId }));
  const seen = ['member', 'stranger'].map((who) =>
    seenBy(callerOf(who), 'goals/public/task/t', { text: 'Dig', dependenciesArray }, look),
  );
  // The member keeps both entries in their order. The stranger loses even the one in goals/shared,
  // a folder they can read by its link, because being in the folder is what counts. The field
  // stays as an empty list, and the text is untouched.
  expect(seen).toEqual([
    { text: 'Dig', dependenciesArray },
    { text: 'Dig', dependenciesArray: [] },
  ]);
});
