import { isReadable } from '@/data/rules/shapes';
import { folderIdIn } from '@/data/rules/toldChanges';
import { firstDayOf, type Repeating, withLastRhythm } from '@/dates/rules/schedule';
import { calendarOf } from '@/users/rules/calendarOf';
import type { Plain } from '../access/caller';
import { isSame } from '../access/conditions';
import type { Backend } from '../Backend';
import type { Find } from '../store/Data';
import { compileFind } from '../store/localData';
import type { StoredDocument } from '../store/StoredDocument';
import { toFields } from '../store/values';
import { mergeOf, type Transform, type Write } from '../store/writes';
import { correctWrites } from './correctWrites';

const habitPath = /^(goals\/[^/]+)\/routine\/[^/]+$/;

/** Whether others have counted days of it. */
const isFollowed = ({ documents }: Pick<Backend, 'documents'>, habit: string, writer: string) =>
  documents.pathsBelow(`${habit}/users`, 1, `${habit}/users/${writer}`).length > 0;

/** Of all habits that go at the same moment. Who of more has counted them isn't asked. */
const MOST_MEMBERS = 5000;

/** Who is out of the folder by now would else keep it there, for all who come later to read. */
function followedByMembers(backend: Pick<Backend, 'documents'>, writer: string): (habit: string) => boolean {
  const { documents } = backend;
  let left = MOST_MEMBERS;
  return (habit) => {
    if (!isFollowed(backend, habit, writer)) return false;
    const collection = `goals/${folderIdIn(habit)}/users`;
    const where: Find['where'] = [['status', 'in', ['OWNER', 'ACCEPTED']]];
    const members = left ? documents.find(compileFind({ collection, where, limit: left })) : [];
    left -= members.length;
    const hasCounted = ({ id }: StoredDocument) =>
      id !== writer && documents.pathsBelow(`${habit}/users/${id}`, 1).length > 0;
    return !left || members.some(hasCounted);
  };
}

/**
 * Whoever made a habit doesn't see who else counts their days, and would take them from all by deleting it. For these it
 * stays, and only leaves the lists of who has deleted it.
 */
export function keepFollowedHabits(backend: Pick<Backend, 'documents'>): void {
  const { documents } = backend;
  documents.onCommit((changes, writer) => {
    if (!writer) return;
    const isFollowedThere = followedByMembers(backend, writer);
    /** Apps count a habit out by the same commit. */
    const countIn = (folder: string): Write[] => {
      const change = changes.find(({ path }) => path === folder);
      const [before, after] = [change?.before, change?.after].map((state) => Number(state?.plain.totalRoutines));
      if (!(Number(after) < Number(before))) return [];
      const raise: Transform = { field: ['totalRoutines'], change: 'increment', value: { integerValue: '1' } };
      return [{ ...mergeOf(folder, {}), transforms: [raise] }];
    };
    const writes = changes.flatMap(({ path, before, after }): Write[] => {
      const [habit, folder = ''] = habitPath.exec(path) ?? [];
      const isDeleted = habit && before && !after;
      if (!isDeleted || !isFollowedThere(path)) return [];
      return [{ kind: 'set', path, fields: { ...before.fields, ...toFields({ [writer]: true }) } }, ...countIn(folder)];
    });
    if (writes.length) documents.commit(writes, { writer });
  });
}

const FIRST_DAY = ['dateCreated', 'dateCreatedFormatted', 'intervalStartDate'] as const;
const RHYTHM = [
  'chosenDays',
  'requiredDaysOfMonth',
  'recurrenceInterval',
  'interval',
  'countedFrom',
  'dailyGoal',
  'isStartHabit',
  'isRecurrent',
] as const;
const DAYS = [...FIRST_DAY, ...RHYTHM, 'formerRhythms'] as const;

/** Early versions took anything. */
const daysOf = (habit: Plain): Repeating =>
  Object.fromEntries(DAYS.filter((field) => isReadable(field, habit[field])).map((field) => [field, habit[field]]));

/**
 * Others have counted their days by what a habit asked for then. Whoever edits it says what that was, and early apps don't:
 * one word could undo years of all others. So what stood there until today holds.
 */
export function keepFollowersDays(backend: Pick<Backend, 'documents' | 'now'>): void {
  correctWrites(backend, ({ path, before, after }, { writer, look }) => {
    if (!before || !after || !habitPath.test(path)) return null;
    const isChanged = (field: string) => !isSame(before.plain, after.plain, field);
    if (!DAYS.some(isChanged) || !isFollowed(backend, path, writer)) return null;
    const [was, is] = [before.plain, after.plain].map(daysOf) as [Repeating, Repeating];
    const today = calendarOf(look(`users/${writer}`))(backend.now());
    const beginsLater = (firstDayOf(is) ?? Infinity) > (firstDayOf(was) ?? Infinity);
    const past: Plain = {
      formerRhythms: (RHYTHM.some(isChanged) ? withLastRhythm(was, today) : was.formerRhythms) ?? null,
      ...(beginsLater && Object.fromEntries(FIRST_DAY.map((field) => [field, before.plain[field] ?? null]))),
    };
    return Object.keys(past).every((field) => isSame(after.plain, past, field)) ? null : mergeOf(path, past);
  });
}
