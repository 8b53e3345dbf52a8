import type { DocumentWrite } from '@/data/records';
import { archivePathOf } from '@/data/rules/storedFields';
import { askData } from '../../access/askData';
import type { Person, Plain } from '../../access/caller';
import { type DocumentChange, mayAskFor, mayWriteAt } from '../../access/documents';
import { seesWhole, setsUnread } from '../../access/views';
import type { Reads } from '../../store/Data';
import { hasText, listIn } from '../requests';
import { isLegible, isName, mayRead, type Work } from './Job';
import { withWrite } from './merges';

/** Far more than the app writes together. */
const MOST_TOGETHER = 100;
/** Letters of all documents that it names. They are in memory together, and nothing interrupts a look at their rights. */
const MOST_LETTERS = 4_000_000;
/** To look at a field, or at an entry of a list, takes as long as at so many. */
const LETTERS_OF_PART = 50;
const weightOf = (record: unknown): number => JSON.stringify(record).length + countEntries(record) * LETTERS_OF_PART;
const countEntries = (value: unknown): number =>
  value && typeof value === 'object'
    ? Object.values(value).reduce<number>((sum, each) => sum + 1 + countEntries(each), 0)
    : 0;

/** A message or a comment: all that the client writes in a browser, under the same rights. */
export const syncBundle: Work = async ({ item }, { stored, caller }) => {
  const [documents = [], news = [], entries = []] = [item.documents, item.news, item.entries].map(listIn);
  if (documents.length + entries.length > MOST_TOGETHER || !documents.every(({ path }) => isName(path)))
    return 'invalid';
  // Rights are asked of what a document was and will be. Of two changes from the same beginning, one would go unseen.
  if (new Set(documents.map(({ path }) => path)).size < documents.length) return 'invalid';
  let letters = 0;
  const changes: DocumentChange[] = [];
  for (const write of documents) {
    const isBlind = !(await askData(stored, (look) => mayAskFor(caller, write.path as string, look)));
    // That it has gone, or how long it is, would tell that it was there.
    if (write.opened && isBlind) return 'not-allowed';
    const change = letters > MOST_LETTERS ? null : await changeOf(write, { stored, caller });
    if (!change) return 'invalid';
    if (typeof change === 'string') return change;
    const { path, before, after } = change;
    const isSeen = before ? await mayRead(path, before, { stored, caller }) : !isBlind;
    letters += weightOf(isSeen ? (after ?? before) : write.fields);
    changes.push(change);
  }
  if (!entries.every(({ path }) => typeof path === 'string')) return 'invalid';
  if (item.taskId && !(await isThere(item, stored))) return 'gone';
  return { changes, news, entries: entries as { path: string; value: unknown }[] };
};

/** A comment on what somebody has deleted meanwhile would lie where nobody looks. */
async function isThere({ goalId, taskId }: Plain, stored: Reads): Promise<boolean> {
  const places = [`goals/${goalId}/task/${taskId}`, `goals/${goalId}/diary/${taskId}`, archivePathOf(taskId)];
  return (await Promise.all(places.map((path) => stored.read(path)))).some(Boolean);
}

/** Null: it makes no sense. */
export async function changeOf(
  write: Plain,
  { stored, caller }: { stored: Reads; caller: Person },
): Promise<DocumentChange | 'gone' | 'not-allowed' | null> {
  const { path, fields, raise, opened } = write;
  if (!isName(path) || path.split('/').length % 2 || (fields !== null && typeof fields !== 'object')) return null;
  if (hasText(raise, opened)) return null;
  // How long it takes to read would tell whether it is there.
  if (!(await askData(stored, (look) => mayWriteAt(caller, path, () => null, look)))) return 'not-allowed';
  const before = await stored.read(path);
  if (!fields) return { path, before, after: null };
  const set = Object.keys({ ...(opened as Plain | null), ...fields });
  if (setsUnread(caller, path, set)) return 'not-allowed';
  const named = [...set, ...Object.keys((raise as Plain | null) ?? {})];
  if (!(await askData(stored, (look) => seesWhole(caller, path, before ?? {}, named, look)))) return 'not-allowed';
  if (opened && typeof opened === 'object') {
    if (!before) return 'gone';
    if (!(await mayRead(path, before, { stored, caller }))) return 'not-allowed';
    if (!isLegible({ ...opened, ...fields }, before)) return null;
    return { path, before, after: withWrite(write as unknown as DocumentWrite, before) };
  }
  const counts = Object.entries((raise ?? {}) as Plain).map(([name, by]) => [
    name,
    (Number(before?.[name]) || 0) + Number(by),
  ]);
  return { path, before, after: { ...before, ...fields, ...Object.fromEntries(counts) } };
}
