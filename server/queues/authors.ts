import { ANONYMOUS } from '@/social/records';
import type { NoteRecord } from '@/tasks/records';
import type { Look } from '../access/caller';
import { isId } from '../access/people';
import type { Backend } from '../Backend';
import { newDocumentId } from '../store/documents';
import { toFields } from '../store/values';
import { mergeOf, type Write } from '../store/writes';
import { correctWrites } from './correctWrites';
import { shortened } from './shortNotices';

const noticeToNobody = new RegExp(`^users/${ANONYMOUS}/notifications/[^/]+$`);

/** Of a post whose readers know nobody to name. */
export function hiddenAuthorOf(look: Look, postId: unknown): string | null {
  const post = isId(postId) ? look(`posts/${postId}`) : null;
  return post?.isIncognito && isId(post.userId) ? post.userId : null;
}

/**
 * Whoever likes a post tells its author by themselves. Here the backend knows who that is, and nobody else: not even by
 * trying in whose list there is a notice of that name.
 */
export function tellHiddenAuthors({ documents, now }: Pick<Backend, 'documents' | 'now'>): void {
  documents.onCommit((changes) => {
    const writes = changes.flatMap(({ path, after }): Write[] => {
      if (!noticeToNobody.test(path) || !after) return [];
      const author = hiddenAuthorOf(documents.look, after.plain.postId);
      const fields = toFields({ ...shortened(after.plain), dateCreated: now() });
      return [
        { kind: 'delete', path },
        ...(author ? [{ kind: 'set', path: `users/${author}/notifications/${newDocumentId()}`, fields } as const] : []),
      ];
    });
    if (writes.length) documents.commit(writes);
  });
}

const note = /^goals\/[^/]+\/diary\/[^/]+$/;

/**
 * Members may change each other's notes, but a new one shows everybody who has written it: anybody may join an open folder.
 * What comes from another folder keeps its author.
 */
export function nameWhoWrites(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, before, after }, { writer, changes }) => {
    const { userId, formerPlaces } = (after?.plain ?? {}) as Partial<NoteRecord>;
    if (!note.test(path) || !userId || userId === writer || userId === before?.plain.userId) return null;
    const [left] = formerPlaces ?? [];
    const old = left && changes.find((change) => change.path === `goals/${left.goalId}/diary/${left.id}`);
    const isMoved = old && !old.after && old.before?.plain.userId === userId;
    return isMoved ? null : mergeOf(path, { userId: writer });
  });
}
