import { afterEach, expect, test, vi } from 'vitest';
import { CALENDAR_EVENT_FREQUENCY, type FrequencyItem, WEEK_DAYS } from '@/agenda/records';
import { readDate, readMoment } from '@/dates/rules/readMoment';
import type { TaskRecord } from '../../records';
import { changeDraft, type Draft, draftOf, FOR_NEXT_TASK, hasNews, itemFrom, newDraft, wordsAs } from './draft';

const now = new Date('2026-03-12T10:20').getTime();
const at = (time: string) => readDate(time).getTime();
const empty = newDraft({ now, userId: 'maya', duration: { hours: 0, minutes: 30 } });
const task = (fields: Partial<TaskRecord>): TaskRecord => ({ id: 't', goalId: 'boat', text: 'Paint', ...fields });
const saved = (draft: Partial<Draft>, stored?: TaskRecord) =>
  itemFrom(
    { ...(stored ? draftOf(stored, { now, userId: 'maya' }) : empty), ...draft },
    { kind: 'task', now, folder: null, stored },
  );

const [daily, weekly] = CALENDAR_EVENT_FREQUENCY as [FrequencyItem, FrequencyItem];
const photo = { name: 'a', type: 'jpg', uri: 'photo', isImage: true };
const paper = { name: 'b', type: 'pdf', uri: 'paper' };
const repeating = task({ isRecurrent: true, dueDate: '01-05-2030', time: '09:00 am' });

test.each<[string, Partial<TaskRecord>, Partial<TaskRecord>]>([
  ['without a date', saved({}), { hasDueDate: false, dueDate: '03-12-2026', dueDateTimestamp: null, time: null }],
  [
    'with one',
    saved({ hasDueDate: true, dueDate: at('2026-03-13T21:05') }),
    { dueDate: '03-13-2026', dueDateTimestamp: at('2026-03-13T21:05'), time: '09:05 pm' },
  ],
  [
    'repeating, stored five years ahead',
    saved({ isRecurrent: true, dueDate: at('2026-03-12T09:00') }),
    { dueDate: '03-12-2031', dueDateTimestamp: at('2031-03-12T09:00'), time: '09:00 am', frequency: 'daily' },
  ],
  [
    'repeating, edited: not five years more each time',
    saved({}, repeating),
    { dueDate: '01-05-2030', time: '09:00 am' },
  ],
  [
    'repeating no longer',
    saved({ isRecurrent: false, hasDueDate: true }, repeating),
    { dueDate: '03-12-2026', time: '09:00 am' },
  ],
  ['undated, edited on another day', saved({}, task({ dueDate: '01-02-2026' })), { dueDate: '01-02-2026' }],
  ['a photo after a document', saved({ filesArray: [paper, photo] }), { imageUrl: 'photo', thumbnail: null }],
  ['the picture taken away', saved({ filesArray: [] }, task({ imageUrl: 'photo' })), { imageUrl: null }],
  ['an hour and a quarter', saved({ duration: { hours: 1, minutes: 15 } }), { durationInMinutes: 75 }],
])('a task is saved: %s', (_, item, expected) => {
  expect(item).toMatchObject(expected);
});

const made = { dueDate: '12-26-2026', time: '07:08 am', dueDateTimestamp: readMoment('2026-12-25T22:08Z') };
const nightly = { dueDate: '03-08-2031', time: '02:30 am', dueDateTimestamp: readMoment('2031-03-07T17:30Z') };

afterEach(() => vi.unstubAllEnvs());

// On this day the clocks of New York are put forward, from 2 am on.
test.each([
  ['for one day', { hasDueDate: true, ...made }, made, '2026-12-26T07:08'],
  ['each night', { isRecurrent: true, ...nightly }, nightly, '2026-03-09T02:30'],
])(
  'a task made in Tokyo %s stands at its own time in New York, and a new word leaves it there',
  (_, fields, due, wall) => {
    vi.stubEnv('TZ', 'America/New_York');
    const circumstances = { now: new Date('2026-03-08T12:00').getTime(), userId: 'maya' };
    const stored = task({ dateCreated: 5, ...fields });
    const draft = draftOf(stored, circumstances);
    expect(draft.dueDate).toBe(readDate(wall).getTime());
    const saved = itemFrom({ ...draft, text: 'Paint it' }, { ...circumstances, kind: 'task', folder: null, stored });
    expect(saved).toMatchObject({ ...due, dateCreated: 5 });
  },
);

test('a task of a project goes to the chosen column, else to the first', () => {
  const folder = {
    columns: [
      { id: 4, title: 'To do', tasks: [] },
      { id: 7, title: 'Done' },
    ],
  };
  const columnOf = (columnId: number | null) =>
    itemFrom({ ...empty, columnId }, { kind: 'task', now, folder }).columnId;
  expect([columnOf(7), columnOf(null), columnOf(99)]).toEqual([7, 4, 4]);
});

test('a note has no dates, and nothing of the task that it began as', () => {
  const begun = { ...empty, text: 'Ideas', hasDueDate: true, isRecurrent: true, subTasks: [{ id: '1', text: 'One' }] };
  const note = itemFrom(begun, { kind: 'note', now, folder: null });
  expect(note).toMatchObject({ text: 'Ideas', hasDueDate: false, dueDate: null, isRecurrent: false, subTasks: [] });
});

test('a note opens with its picture as the only attachment', () => {
  const { filesArray } = draftOf(task({ imageUrl: 'photo', filesArray: [] }), { now, userId: 'maya' });
  expect(filesArray).toMatchObject([{ uri: 'photo', isImage: true }]);
});

test('daily takes back the days and weeks of another rhythm, and nobody is assigned twice', () => {
  const monday = WEEK_DAYS.slice(1, 2);
  const chosen = changeDraft(empty, { selectedFrequency: weekly, interval: 3, chosenDays: monday });
  expect(changeDraft(chosen, { selectedFrequency: daily })).toMatchObject({ interval: 1, chosenDays: WEEK_DAYS });
  expect(changeDraft(empty, { usersArray: ['maya', 'theo', 'maya'] }).usersArray).toEqual(['maya', 'theo']);
  const related = ['a', 'b', 'a'].map((taskId) => ({ taskId, goalId: 'boat' }));
  expect(changeDraft(empty, { dependenciesArray: related }).dependenciesArray).toEqual(related.slice(0, 2));
});

test('the next task keeps colour, people and rhythm, but no words', () => {
  const written = { ...empty, text: 'Paint', details: 'Blue', cover: '#f6b63a', isRecurrent: true };
  expect(changeDraft(written, FOR_NEXT_TASK)).toMatchObject({
    text: '',
    details: '',
    cover: '#f6b63a',
    isRecurrent: true,
  });
});

test.each<[string, Partial<Draft>, boolean]>([
  ['nothing but blanks', { text: ' ' }, false],
  ['a date that was chosen and taken back', { dueDate: now + 1 }, false],
  ['a date', { hasDueDate: true, dueDate: now + 1 }, true],
  ['a colour', { cover: '#058ED9' }, true],
  ['a person', { usersArray: ['maya', 'theo'] }, true],
  ['details without a title', { details: 'Two coats' }, true],
  ['a subtask', { subTasks: [{ id: '1', text: 'Buy paint' }] }, true],
])('closing over %s loses something: %s', (_, change, isLost) => {
  expect(hasNews({ ...empty, ...change }, { first: empty, kind: 'task', now, folder: null })).toBe(isLost);
});

test.each([
  ['Paint', 'Two coats\nof blue', 'Paint\nTwo coats\nof blue'],
  ['Paint', '', 'Paint'],
])('a task %s with the details "%s" is the note "%s", and itself again afterwards', (text, details, words) => {
  const note = { ...empty, ...wordsAs('note', { ...empty, text, details }) };
  expect(note).toMatchObject({ text: words, details: '' });
  expect(wordsAs('task', note)).toEqual({ text, details });
});
