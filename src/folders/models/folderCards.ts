import { channel } from '@/data/channel';
import { countQuietly } from '@/data/countQuietly';
import { reported } from '@/report';
import { store } from '@/store/store';
import type { GoalRecord } from '../records';
import { type FolderMemberItem, getGoalUsers } from './goalReads';

const MOST_ON_CARD = 3;
let known = new Map<string, Promise<FolderMemberItem[]>>();
const news = channel();

/**
 * The first few who are in the folder. Cards come and go while a long list is scrolled, so they are asked for once, until
 * somebody looks at the list anew. Folders of one person show nobody.
 */
export const cardMembers = {
  of({ id, totalUsers = 1, userId }: GoalRecord): Promise<FolderMemberItem[]> {
    if (totalUsers <= 1 && userId === store.userId) return NOBODY;
    const key = `${id} ${totalUsers}`;
    const members = known.get(key) ?? getGoalUsers(id, MOST_ON_CARD).catch(reported("reading a folder's members", []));
    known.set(key, members);
    return members;
  },
  /** Cards that are shown ask again. */
  forget(): void {
    known = new Map();
    news.tell();
  },
  subscribe: news.on,
};

const NOBODY = Promise.resolve([]);

/** Somebody else has seen the card of a public folder. */
export function countImpression({ id, access_level, userId }: GoalRecord): void {
  if (access_level !== 'PUBLIC' || !userId || userId === store.userId) return;
  countQuietly(`goals/${id}`, 'totalImpressions');
}
