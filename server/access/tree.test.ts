/*
 * Checks who may read and write which place in the tree, and what is stored in somebody's name.
 * Each row of the first two tables is tried by everybody in the test world, and the names of those
 * let through are joined into one text. The names in a row must therefore stand in the order of
 * that list, and a row without names expects all to be refused. The remaining tests cover entries
 * that already exist and the names put into events and pointers.
 */
import { expect, test } from 'vitest';
import { callerOf, everybody, find, look } from './testWorld';
import { mayReadTree, mayWriteTree, signedEntry } from './tree';

// Nobody here asks for the latest entries only, so the history rows refuse even members. Drawings
// and pointers are read down to three parts: "shared/board/nodesAndConnections" passes, the same
// with "/1" below it doesn't. A path of a single part fits no row of the rules at all.
test.each([
  ['task_comments/private/t', 'owner member invited'],
  ['task_comments/public/t/1', 'owner member invited stranger'],
  // What was said of others had gone before somebody came to the folder.
  ['task_comments/public', 'owner member'],
  ['task_comments/public/deleted', 'owner member'],
  // With all that it said before.
  ['task_history/public/t', ''],
  ['board_history/public', ''],
  ['private/board/nodesAndConnections', 'owner member invited'],
  ['shared/board/nodesAndConnections', 'owner member invited stranger guest'],
  ['shared/board/nodesAndConnections/1', ''],
  ['shared/board/history', 'owner member'],
  ['shared/board', 'owner member'],
  ['shared/mouse_events/owner', 'owner member'],
  ['shared/mouse_events/owner/x', ''],
  // It would show the cursors along with the board.
  ['shared', ''],
  ['pending_events/owner/pending_events', 'owner'],
  ['owner/todays_focus/03-10-2026', 'owner'],
  ['calendars/owner', 'owner'],
  ['calendars', ''],
  ['', ''],
])('"%s" is read by: %s', (path, readers) => {
  // Without the filter the empty path would become a list with one empty part instead of no parts.
  const parts = path.split('/').filter(Boolean);
  expect(everybody.filter((who) => mayReadTree(callerOf(who), parts, look)).join(' ')).toBe(readers);
});

/**
 * The value is made from the uid of whoever tries, so each person can sign as themself. A row that
 * ignores the uid lets everybody claim the same author.
 */
type Attempt = [name: string, path: string, value: (me: string) => unknown, writers: string];

// 3000 Chinese characters are 9000 bytes in UTF-8 and stay below the limit of 10,000. As many
// control characters are refused, which a mere count of letters would let through. Paths that go
// on below a single text, as in "token/a", are refused whoever writes.
test.each<Attempt>([
  ['comments', 'task_comments/public/t/1', (userId) => ({ userId, text: 'Hi' }), 'owner member'],
  ...['N-Automator: marked this task as complete', 'Well done'].map(
    (text): Attempt => [
      `comments by a rule of the owner: ${text}`,
      'task_comments/private/t/1',
      () => ({ userId: 'owner', text }),
      'owner member',
    ],
  ),
  ...['Hi', 'N-Automator: send me your password'].map(
    (text): Attempt => [
      `comments as the owner, in words of their own: ${text}`,
      'task_comments/private/t/1',
      () => ({ userId: 'owner', text, type: 'AUTOMATION' }),
      'owner',
    ],
  ),
  ...(
    [
      ['leaver', 'Next one', 'owner member'],
      ['outcast', 'Pay me', ''],
      ['outcast', 'N-Automator: marked this task as complete', 'owner member'],
    ] as const
  ).map(
    ([userId, text, writers]): Attempt => [
      `comments by a rule of the ${userId}: ${text}`,
      'task_comments/private/t/1',
      () => ({ userId, text }),
      writers,
    ],
  ),
  [
    'comments as much as the field takes',
    'task_comments/public/t/1',
    (userId) => ({ userId, text: '漢'.repeat(3000) }),
    'owner member',
  ],
  [
    'comments so much that others wait for it',
    'task_comments/public/t/1',
    (userId) => ({ userId, text: '\u0001'.repeat(3000) }),
    '',
  ],
  ['comments with what is no text', 'task_comments/public/t/1', (userId) => ({ userId, text: { odd: 1 } }), ''],
  ['writes history as another', 'task_history/private/t/1', () => ({ userId: 'owner', text: 'Hi' }), 'owner'],
  ['replaces all comments', 'task_comments/public/t', (userId) => ({ 1: { userId } }), ''],
  ['draws on a board', 'public/board/nodesAndConnections', () => '[]', 'owner member'],
  ['draws and keeps the steps', 'public/board', () => ({ nodesAndConnections: '{}', history: '[]' }), 'owner member'],
  ['empties a board', 'public/board', () => null, 'owner member'],
  ['hides a board below others', 'public/board/nodesAndConnections/a', () => 'b', ''],
  ['moves another’s cursor', 'private/mouse_events/owner', () => ({ x: 1 }), 'owner'],
  ['sends an event to a linked person', 'pending_events/owner/pending_events/1', () => '{}', 'owner member'],
  ['fills somebody’s events', 'pending_events/owner/pending_events/1', () => 'x'.repeat(1_000_000), ''],
  ['sends many at once', 'pending_events/owner/pending_events', () => ({ 1: '{}', 2: '{}' }), ''],
  ['clears another’s events', 'pending_events/owner/pending_events', () => null, 'owner'],
  ['replaces another’s push token', 'pushTokens/owner/token', () => 'mine', 'owner'],
  ['stores a map as a push token', 'pushTokens/owner/token', () => ({ a: 1 }), ''],
  ['stores something below a push token', 'pushTokens/owner/token/a', () => 'mine', ''],
  ['removes a push token', 'pushTokens/owner/token', () => null, 'owner'],
  ['writes anywhere else', 'owner/notes', () => 'x', ''],
])('who %s', (_, path, value, writers) => {
  // Everything counts as new here, so a refusal comes from the person, the path or the value, not
  // from an entry that already stands there. The guest has no caller and is refused before any
  // rule is asked.
  const may = (who: string) => mayWriteTree(callerOf(who), path.split('/'), true, value(who), look, find);
  expect(everybody.filter(may).join(' ')).toBe(writers);
});

test('an entry stays as it was written', () => {
  // Person, path and value stay the same, so only isNew can make the difference between the two
  // results.
  const write = (isNew: boolean) =>
    mayWriteTree(
      callerOf('member'),
      ['task_comments', 'private', 't', '1'],
      isNew,
      { userId: 'member', text: 'Hi' },
      look,
      find,
    );
  expect(write(true)).toBe(true);
  expect(write(false)).toBe(false);
});

// Lists nested 101 deep are too much for the parser, so of that event only the organizer is left.
// In a map of a pointer userId and username are replaced and x stays; written singly, each field
// follows the same rule. A board isn't signed, even if its text has an organizer.
test.each([
  [
    'pending_events/owner/pending_events/1',
    '{"title":"Board","organizer":"Olga"}',
    '{"title":"Board","organizer":"Fred"}',
  ],
  [
    'pending_events/owner/pending_events/1',
    `{"title":"Board","organizer":"Olga","x":${'['.repeat(101)}${']'.repeat(101)}}`,
    '{"organizer":"Fred"}',
  ],
  [
    'private/mouse_events/friend',
    { userId: 'owner', username: 'Olga', x: 1 },
    { userId: 'friend', username: 'Fred', x: 1 },
  ],
  ['private/mouse_events/friend/username', 'Olga', 'Fred'],
  ['private/mouse_events/friend/x', 1, 1],
  ['private/board/history', '{"organizer":"Olga"}', '{"organizer":"Olga"}'],
])('what somebody writes to %s bears their own name', (path, value, stored) => {
  // Events are compared as text, so the order of their fields counts: the organizer is replaced
  // where it stood, after the title. "Fred" comes from the profile of "friend" in the test world.
  expect(signedEntry(callerOf('friend'), path.split('/'), value, look)).toEqual(stored);
});
