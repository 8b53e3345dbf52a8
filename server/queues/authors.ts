import { folderIdIn } from '@/data/rules/toldChanges';
import { AUTOMATION_ACTION, type AutomationAction } from '@/projects/records';
import { ANONYMOUS } from '@/social/records';
import type { NoteRecord, TaskRecord } from '@/tasks/records';
import { hasNewWords, wordedBy } from '@/tasks/rules/noteWords';
import type { Find, Look } from '../access/caller';
import { formerOf } from '../access/documents';
import { isId } from '../access/people';
import type { Backend } from '../Backend';
import { newDocumentId } from '../store/documents';
import { toFields } from '../store/values';
import { mergeOf, type Write } from '../store/writes';
import { correctWrites } from './correctWrites';
import { itemPath } from './reminding';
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

/** What tells of a task or note who has done something. */
const DOERS = ['userId', 'updateByUserId', 'archivedByUserId'] as const;

type Item = Partial<TaskRecord & NoteRecord>;

/** A folder's rules act in the name of who made them, whoever sets them off. */
function isDoneByRule(find: Find, path: string, item: Item, field: (typeof DOERS)[number]): boolean {
  const rules = find(`goals/${folderIdIn(path)}/automations`, 'createdBy', item[field]);
  return rules.some((rule) => {
    const { typeCode, newTaskDetails } = (rule.action ?? {}) as Partial<AutomationAction>;
    if (field === 'userId') return newTaskDetails?.text === item.text;
    return field === 'updateByUserId' && typeCode === AUTOMATION_ACTION.SET_AS_COMPLETED;
  });
}

/**
 * Members may change each other's tasks and notes, but speak for nobody else: anybody may join an open folder. What was
 * there, or comes from another place, keeps its author, and a note says who has changed its words last.
 */
export function nameWhoWrites(backend: Pick<Backend, 'documents'>): void {
  const { look } = backend.documents;
  correctWrites(backend, ({ path, before, after }, { writer, changes, find }) => {
    const item = after && itemPath.test(path) ? (after.plain as Item) : null;
    const isNote = /\/diary\/[^/]+$/.test(path);
    const others = DOERS.filter((field) => item?.[field] != null && item[field] !== writer);
    if (!after || !item || !(isNote || others.length)) return null;

    const lookBefore: Look = (place) => {
      const change = changes.find((each) => each.path === place);
      return change ? (change.before?.plain ?? null) : look(place);
    };
    const versions = { path, before: before?.plain ?? null, after: after.plain };
    const former = formerOf(versions, lookBefore, look) as Item | null;
    const forged = others.filter(
      (field) => item[field] !== former?.[field] && (isNote || !isDoneByRule(find, path, item, field)),
    );
    const isReworded = isNote && former && (hasNewWords(former, item) || wordedBy(former) !== wordedBy(item));
    if (isReworded && wordedBy(item) !== writer) forged.push('updateByUserId');
    return forged.length ? mergeOf(path, Object.fromEntries(forged.map((field) => [field, writer]))) : null;
  });
}
