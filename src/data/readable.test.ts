import { expect, test, vi } from 'vitest';
import { readable } from './readable';
import { readablePart } from './rules/shapes';

test.each<[string, object, object]>([
  ['a whole task', { text: 'Dig', usersArray: ['a'], duration: { hours: 1 }, ben_completions: ['03-10-2026'] }, {}],
  ['what older apps write', { dateCreated: '5', interval: '2', chosenDays: ['SUNDAY'], labelsArray: null }, {}],
  ['a novel of earlier years', { details: 'x'.repeat(200_000), columns: Array(400).fill({ title: 'Week' }) }, {}],
  ['a text that is none', { id: 't', text: 5 }, { id: 't' }],
  ['a colour as long as a book', { id: 't', cover: 'x'.repeat(100_001) }, { id: 't' }],
  [
    'a rhythm that every object has',
    { id: 't', recurrenceInterval: '__proto__', title: 'constructor' },
    { id: 't', title: 'constructor' },
  ],
  ['an icon that every object has', { id: 't', icon: '__proto__' }, { id: 't' }],
  [
    'a colour that is none, and a category that is no number',
    { id: 't', cover: 5, categoryId: Number.NaN },
    { id: 't' },
  ],
  ['a place beyond which there is none', { id: 't', position: -1e308, rank: 'x' }, { id: 't' }],
  ['alarms that keep a phone from ringing for anything', { id: 't', alarms: 'x' }, { id: 't' }],
  ['thousands of accents on one letter', { id: 't', text: `a${'\u0344\u0316'.repeat(300)}` }, { id: 't' }],
  ['a word of thousands of joined letters', { id: 't', text: `A ${'ߒ\u0301'.repeat(600)} b` }, { id: 't' }],
  ['long laughter, and an article without end', { id: 't', text: `${'ه'.repeat(900)} ${'سلام '.repeat(900)}` }, {}],
  ['a word of Latin and Hebrew letters in turn', { id: 't', text: `A ${'a,ש,'.repeat(250)} b` }, { id: 't' }],
  ['one of Hebrew letters and Arabic digits', { id: 't', text: 'ש\u0661'.repeat(250) }, { id: 't' }],
  ['a text whose spaces hold its words together', { id: 't', text: 'שלום,\u00a0עולם!\u00a0'.repeat(300) }, {}],
  ['a long list in both, and a glossary', { id: 't', text: `${'a,ש,'.repeat(150)}\n${'word מילה\n'.repeat(500)}` }, {}],
  ['letters of two scripts in turn', { id: 't', text: '\u1980\u0301\u1a20'.repeat(200) }, { id: 't' }],
  [
    'a short title of such letters, of which a list may show hundreds',
    { id: 't', title: '\u1980\u1a20'.repeat(20) },
    { id: 't' },
  ],
  [
    'words of the two that brackets hold together',
    { id: 't', text: `${'\u1980\u1a20'.repeat(9)}( `.repeat(50) },
    { id: 't' },
  ],
  ['a glossary of the two', { id: 't', text: '\u1980 \u1a20 = \u1980=\u1a20\n'.repeat(200) }, {}],
  ['an article in both', { id: 't', text: '\u1980 (\u1a20), “\u1980” – \u1a20: '.repeat(200) }, {}],
  ['marks upon marks', { id: 't', text: `a${'\u1b44\u{1f3fd}\u102b\u200d'.repeat(25)}` }, { id: 't' }],
  [
    'marks on letters, and a playful heap of them',
    { id: 't', text: `${'क्👩🏽‍🚀'.repeat(200)}z${'\u0301'.repeat(60)}` },
    {},
  ],
  ['a list with something odd in it', { id: 't', subTasks: [{ text: { toString: 1 } }] }, { id: 't' }],
  ['a label that can’t be turned into words', { id: 't', chosenTaskPriority: { title: 'x', valueOf: 1 } }, { id: 't' }],
])('%s', (_, record, rest) => {
  expect(readablePart(record)).toEqual(Object.keys(rest).length ? rest : record);
});

test('what can’t be read is reported once, without its words, and a rule without an action is left out', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const rule = { trigger: { property: {} }, action: { typeCode: 5, text: 'secret' }, humanReadableString: 'When' };
  expect([1, 2].map(() => readable(rule, 'goals/g/automations/a'))).toEqual([null, null]);
  expect(readable({ text: 'Dig', title: 5 }, 'goals/g/task/t')).toEqual({ text: 'Dig' });
  expect(readable({ ranBy: 'eve', dateCreated: 5 }, 'goals/g/automations/a/history/h')).toBeNull();
  // Nor does a record name its author but by their uid.
  expect(readable({ userId: 'eve', user: { name: 'Norim' } }, 'posts/p')).toEqual({ userId: 'eve' });
  expect(log.mock.calls.map(([, error]) => (error as Error).message)).toEqual([
    'Unreadable in automations: action',
    'Unreadable in task: title',
    'Unreadable in history: something is missing',
  ]);
  log.mockRestore();
});
