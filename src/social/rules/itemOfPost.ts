import { changedFields } from '@/data/rules/mergeRecord';
import { folderIdIn } from '@/data/rules/toldChanges';
import type { PostRecord } from '../records';

/** Where in its folder lies what a post was made from. */
export const itemOfPost = ({ attachmentCollectionName, attachmentId }: Partial<PostRecord>): string =>
  `${attachmentCollectionName === 'diary' ? 'diary' : 'images'}/${attachmentId}`;

/** `path`: of a note or picture. Anybody may give theirs the id of a post, whose author then changes or removes it. */
export const isPostOf = (post: Partial<PostRecord>, path: string): boolean =>
  path === `goals/${post.goalId ?? folderIdIn(path)}/${itemOfPost(post)}`;

/** What a post takes over when its item changes. Its author may have given it other words, or a picture of its own. */
export function newsOfPost(before: object, after: object): { body?: string; imageUrl?: string | null } {
  const { text, imageUrl } = changedFields<{ text?: string; imageUrl?: string | null }>(before, after);
  return { ...(text !== undefined && { body: text || ' ' }), ...(imageUrl !== undefined && { imageUrl }) };
}
