/*
 * Holds one fixed set of documents in memory, keyed by their full paths, for access tests to ask
 * instead of a store. A helper makes each folder with the same members and items, and the world
 * joins several of these with profiles, teams, posts and threads. Single documents and collections
 * are looked up in it, and changes are only described, with the state before and after, but never
 * carried out. Lookups hand out the stored objects themselves, so a test that altered one would
 * alter it for those that follow.
 */
import type { Caller, Find, Look, Plain } from './caller';
import type { DocumentChange } from './documents';

/** Noon in Berlin, where the owner lives. */
export const now = Date.parse('2026-03-10T11:00:00Z');

/** People are named after what they are to the folders below: "guest" has signed out. */
export const everybody = ['owner', 'member', 'invited', 'stranger', 'guest'];

/**
 * Any other name gives a signed-in caller with a verified address, also one that isn't in the list
 * above, such as "friend".
 */
export const callerOf = (who: string): Caller =>
  who === 'guest' ? null : { uid: who, email: `${who}@norim.test`, isVerified: true };

/**
 * Gives one folder with each kind of standing: its owner, somebody accepted and somebody still
 * pending. Strangers have no record, nor has the "outcast" who wrote the message. The given fields
 * come last and so win over the defaults.
 */
const folder = (id: string, fields: Plain): Record<string, Plain> => ({
  [`goals/${id}`]: { userId: 'owner', title: 'Garden', totalUsers: 2, totalLikes: 0, ...fields },
  [`goals/${id}/users/owner`]: { status: 'OWNER' },
  [`goals/${id}/users/member`]: { status: 'ACCEPTED', invitedBy: 'owner' },
  [`goals/${id}/users/invited`]: { status: 'PENDING', invitedBy: 'owner' },
  [`goals/${id}/task/t`]: { text: 'Dig', userId: 'member', goalId: id },
  [`goals/${id}/images/mine`]: { url: 'x', userId: 'member' },
  [`goals/${id}/messages/theirs`]: { text: 'Shame', userId: 'outcast' },
  [`goals/${id}/routine/r`]: { title: 'Water', userId: 'member', goalId: id },
});

/**
 * Later entries replace earlier ones with the same path, so additions to a folder stand after it.
 * The long texts are there for their size: 14,000 characters of three bytes each make 42,000 bytes
 * in UTF-8, and the folder "full" has 3 × 9,900 + 1,000 = 30,700 letters in its titles and last
 * field.
 */
const world: Record<string, Plain> = {
  ...folder('private', { access_level: 'PRIVATE' }),
  ...folder('public', { access_level: 'PUBLIC' }),
  // By themself.
  'goals/public/users/comer': { status: 'ACCEPTED' },
  'goals/cellar': { userId: 'comer', title: 'Cellar' },
  'goals/cellar/task/long': { goalId: 'cellar', userId: 'comer', text: 'Wine', unseen: '漢'.repeat(14_000) },
  ...folder('shared', { access_level: 'PRIVATE', isSharedByLink: true }),
  ...folder('huge', { access_level: 'PRIVATE', columns: [{ id: 1, title: 'W'.repeat(500_000) }] }),
  ...folder('full', {
    access_level: 'PUBLIC',
    columns: [
      { id: 1, title: 'W'.repeat(9900) },
      { id: 2, title: 'W'.repeat(9900) },
      { id: 3, title: 'W'.repeat(9900) },
    ],
    lastUpdatedBy: 'W'.repeat(1000),
  }),
  // As earlier versions took them.
  ...folder('old', { columns: Array.from({ length: 400 }, (_, id) => ({ id, title: 'Week' })) }),
  'goals/old/task/long': { goalId: 'old', userId: 'member', text: 'Novel', details: 'W'.repeat(50_000) },
  'goals/private/automations/a': { createdBy: 'owner', action: { text: 'Well done' } },
  // Of people who aren't there any more.
  'goals/private/automations/b': { createdBy: 'leaver', action: { text: 'Next one' } },
  'goals/private/automations/c': { createdBy: 'outcast', action: { text: 'Pay me' } },
  'goals/private/removed/outcast': { removedBy: 'owner' },
  ...folder('gone', {}),
  'deleted_goals/gone': { userId: 'owner' },
  'users/owner': {
    name: 'Olga',
    totalPoints: 10,
    todaysTotalPoints: 4,
    teamIds: ['friend'],
    timezone: 'Europe/Berlin',
  },
  'users/friend': { name: 'Fred', teamIds: ['owner'] },
  'teams/owner_friend': { ownerId: 'owner', userId: 'friend' },
  'teams/friend_owner': { ownerId: 'friend', userId: 'owner' },
  'users/owner/private/integrations': { fcmToken: 'secret' },
  'users/owner/timeline/a': { goalId: 'private', type: 'PRIVATE' },
  'users/member/timeline/a': { goalId: 'private', type: 'JOINED' },
  'users/member/timeline/b': { goalId: 'elsewhere', type: 'JOINED' },
  'users/owner/notifications/n': { userId: 'member', isRead: false },
  'archived_tasks/t': { goalId: 'private' },
  'posts/p': { userId: 'owner', title: 'Hello', totalLikes: 3 },
  'posts/long': { userId: 'owner', title: 'Hello', body: 'W'.repeat(400_000), totalLikes: 9 },
  'posts/p/messages/m': { userId: 'member', text: 'Hi' },
  // Of a deleted post.
  'posts/gone/messages/m': { userId: 'member', text: 'Well said' },
  'message_threads/m': { users_array: ['owner', 'member'], owner: true, member: true, totalUsers: 2 },
  'challenges/c': { createdBy: 'owner', users: ['member'], totalUsers: 3 },
  'workspaces/w': { admins: ['owner'] },
  'ADMIN/TEMPLATES_ADMINS': { emails: ['admin@norim.test'] },
  'goal_templates/t': { title: 'Run' },
};

// Deleted, as all that lies under a folder stays.
delete world['goals/gone'];

/**
 * Gives null, not undefined, where nothing is stored. For "goals/gone" that is null, while
 * "goals/gone/task/t" is still found.
 */
export const look: Look = (path) => world[path] ?? null;

/**
 * Cutting off the last part of a path leaves its collection, so only direct children match:
 * "posts/p/messages/m" belongs to "posts/p/messages", not to "posts". Without a field the whole
 * collection is given. Values are compared by identity, so a list never equals another with the
 * same content.
 */
export const find: Find = (collection, field, value) =>
  Object.entries(world)
    .filter(([path, data]) => path.replace(/\/[^/]+$/, '') === collection && (!field || data[field] === value))
    .map(([, data]) => data);

/** Changes some fields, or makes the document. */
export const put = (path: string, fields: Plain): DocumentChange => ({
  path,
  before: look(path),
  after: { ...look(path), ...fields },
});

/**
 * Where nothing is stored, both sides are null.
 */
export const remove = (path: string): DocumentChange => ({ path, before: look(path), after: null });
