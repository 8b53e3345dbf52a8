import { ANONYMOUS } from '@/social/records';
import type { Look } from '../access/caller';
import { isId } from '../access/people';
import type { Backend } from '../Backend';
import { toFields } from '../store/values';
import type { Write } from '../store/writes';
import { shortened } from './shortNotices';

const notice = new RegExp(`^users/${ANONYMOUS}/notifications/([^/]+)$`);

/** Of a post whose readers know nobody to name. */
export function hiddenAuthorOf(look: Look, postId: unknown): string | null {
  const post = isId(postId) ? look(`posts/${postId}`) : null;
  return post?.isIncognito && isId(post.userId) ? post.userId : null;
}

/** Whoever likes a post tells its author by themselves. Here the backend knows who that is, and nobody else. */
export function tellHiddenAuthors({ documents, now }: Pick<Backend, 'documents' | 'now'>): void {
  documents.onCommit((changes) => {
    const writes = changes.flatMap(({ path, after }): Write[] => {
      const [, id] = notice.exec(path) ?? [];
      if (!id || !after) return [];
      const author = hiddenAuthorOf(documents.look, after.plain.postId);
      const fields = toFields({ ...shortened(after.plain), dateCreated: now() });
      return [
        { kind: 'delete', path },
        ...(author ? [{ kind: 'set', path: `users/${author}/notifications/${id}`, fields } as const] : []),
      ];
    });
    if (writes.length) documents.commit(writes);
  });
}
