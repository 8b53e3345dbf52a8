/*
 * Sends edits made offline whose texts, lists or fields are very large, so that the backend has to
 * merge them with what is stored. The usual path is a first request that stores one version, then
 * jobs that carry opened, the version the person started from, and item or fields, what they made
 * of it: three versions to weigh. A refused job still leaves the answer at 200, so several
 * functions look at accepted and rejected, which name jobs by their position in the request. The
 * table at the end hands the functions to nobodyWaitsWhile.
 */
import { expect } from 'vitest';
import { commit, MOST_SIGNS, makeFolder, me, nobodyWaitsWhile, numbers, sync, write } from '../testing/heavyRequests';

/** Of these scripts each letter is looked at, as some orders of them stop a page. */
async function sendTaiArticles(): Promise<number> {
  await makeFolder('articles');
  // The random start makes each body differ. The letter takes three bytes in UTF-8, so a body has
  // nearly 39 kB and the 70 of them about 2.7 MB.
  const documents = numbers(70).map((n) => ({
    path: `goals/articles/task/${n}`,
    fields: { userId: me(), goalId: 'articles', body: crypto.randomUUID() + '\u1950'.repeat(12_900) },
  }));
  const { status, reply } = await sync({ type: 9, name: crypto.randomUUID(), item: { documents } });
  expect(reply.accepted).toEqual([0]);
  return status;
}

/**
 * Stores a folder and a task, then sends six edits of that task in one request. Jobs 0, 1, 4 and 5
 * show what is still taken, jobs 2 and 3 what is refused: 10,001 milestones, and one sign more
 * than MOST_SIGNS.
 */
async function mergeLargest(): Promise<number> {
  const [folder, task] = [
    { id: 'OFFLINE_f', title: 'Garden' },
    { id: 'OFFLINE_t', goalId: 'OFFLINE_f', text: 'Dig' },
  ];
  const names = (name: string) => numbers(5000).map((n) => `${name}${n}`);
  // The numbers start at 0, so the id x occurs twice; the longest id has 999 line breaks in it.
  // They stand in opened, next to 50,000 entries that have nothing but an id.
  const twins = [{ id: 'x' }, ...numbers(1000).map((n) => ({ id: `x${'\n2'.repeat(n)}` }))];
  const labels = (text: string, innerHTML = '') => [{ id: '1', text, innerHTML }];
  const { reply } = await sync(
    { type: 6, item: { ...folder, typeCode: 4 } },
    { type: 2, item: { ...task, completedMilestones: names('a'), labelsArray: labels('a') } },
  );
  const ids = { id: reply.ids.OFFLINE_t, goalId: reply.ids.OFFLINE_f };
  let timestamp = Date.now() - 1000;
  // Without changes, item and opened hold the same fields, so an edit differs just in what it is
  // given. The changes come last to win over the defaults, and timestamp grows by one per call,
  // from a second ago, which keeps the edits in order.
  const edit = ({ opened = {}, ...changes }: { opened?: object; [field: string]: unknown }) => ({
    type: 2,
    isUpdate: true,
    opened: { ...task, ...ids, completedMilestones: ['a1'], labelsArray: labels('b'), ...opened },
    item: {
      ...task,
      ...ids,
      completedMilestones: ['a1'],
      labelsArray: labels('b'),
      timestamp: timestamp++,
      ...changes,
    },
  });
  const merged = await sync(
    edit({ completedMilestones: [...names('b').slice(1), 'a1'] }),
    edit({ labelsArray: labels('c', MOST_SIGNS.slice(0, 4000)) }),
    edit({ completedMilestones: [...names('b'), ...names('c'), 'd'] }),
    edit({ labelsArray: labels('c', `${MOST_SIGNS}<`) }),
    edit({ labelsArray: labels('d'), opened: { labelsArray: labels('b', '<'.repeat(1_500_000)) } }),
    edit({ labelsArray: labels('e'), opened: { labelsArray: [...twins, ...numbers(50_000).map((id) => ({ id }))] } }),
  );
  expect(merged.reply.rejected).toEqual([2, 3].map((job) => ({ job, reason: 'invalid' })));
  return merged.status;
}

/** Each of them was written anew by two people. */
async function mergeLabels(): Promise<number> {
  const labels = (word: string) =>
    numbers(9000).map((n) => ({ id: n, text: `${word} ${n}`, innerHTML: `<b>${word}</b> ${n}` }));
  const { reply } = await sync(
    { type: 6, item: { id: 'OFFLINE_l', title: 'Names', typeCode: 4 } },
    { type: 2, item: { id: 'OFFLINE_n', goalId: 'OFFLINE_l', text: 'Name them', labelsArray: labels('their') } },
  );
  const ids = { id: reply.ids.OFFLINE_n, goalId: reply.ids.OFFLINE_l };
  // Stored, opened and sent labels share their ids and differ in the word, so none of the 9000 can
  // be settled by one side having left it alone.
  const item = { ...ids, labelsArray: labels('my'), timestamp: Date.now() };
  return (await sync({ type: 2, isUpdate: true, opened: { ...ids, labelsArray: labels('old') }, item })).status;
}

/** In each of many lists stands one name, as long as one may be that is compared word by word. */
async function mergeNamesInManyLists(): Promise<number> {
  const lists = (text: string) => Object.fromEntries(numbers(50).map((n) => [`list${n}`, [{ id: 1, text }]]));
  const { reply } = await sync(
    { type: 6, item: { id: 'OFFLINE_m', title: 'Lists', typeCode: 4 } },
    { type: 2, item: { id: 'OFFLINE_o', goalId: 'OFFLINE_m', text: 'Name it', ...lists('theirs') } },
  );
  const ids = { id: reply.ids.OFFLINE_o, goalId: reply.ids.OFFLINE_m };
  const item = { ...ids, ...lists(`my ${Date.now()}`), timestamp: Date.now() };
  // The opened text has 6600 words, the numbers 0 to 6599, or 31,889 signs, and stands in each of
  // the 50 lists.
  return (await sync({ type: 2, isUpdate: true, opened: { ...ids, ...lists(numbers(6600).join(' ')) }, item })).status;
}

/** In lists of lists, each of which two people have changed. */
async function mergeListsInLists(): Promise<number> {
  // Eight lists lie within each other below the outermost, and the text stands in the innermost.
  // As name differs at each level, no level is alike in the three versions, and the merge has to
  // go down to the end.
  const nested = (name: string, text: string, levels = 8): object[] => [
    { id: 1, [levels ? 'list' : 'text']: levels ? nested(name, text, levels - 1) : text, name },
  ];
  const path = `users/${me()}/agenda/nested`;
  await commit([write(path, { list: nested('their', 'x') })]);
  // Opened and sent text are the same, so the person has changed just the names; the request
  // carries it twice, 9.2 million signs in all.
  const text = 'x'.repeat(4_600_000);
  const edit = { path, fields: { list: nested('my', text) }, opened: { list: nested('old', text) } };
  const { status, reply } = await sync({ name: `${Date.now()}`, type: 9, item: { documents: [edit] } });
  expect(reply.accepted).toEqual([0]);
  return status;
}

/** Neither a line nor a word is as it was. */
async function rewriteAll(): Promise<number> {
  const { reply } = await sync(
    { type: 6, item: { id: 'OFFLINE_r', title: 'Letters', typeCode: 4 } },
    { type: 2, item: { id: 'OFFLINE_w', goalId: 'OFFLINE_r', text: 'Write', details: 'x' } },
  );
  const ids = { id: reply.ids.OFFLINE_w, goalId: reply.ids.OFFLINE_r };
  // For by = 2 the digits run 0 2 4 6 8 1 3 5 7 and again, and its opened text takes by = 5, which
  // gives 0 5 1 6 2 7 3 8 4. With a blank after each the text is one line of 48,000 words, with a
  // line break it is 48,000 lines.
  const text = (by: number, end: string) =>
    numbers(48_000)
      .map((n) => `${(n * by) % 9}${end}`)
      .join('');
  const edits = [' ', '\n'].flatMap((end) =>
    [2, 4].map((by) => {
      const item = { ...ids, details: text(by, end), timestamp: Date.now() - by };
      return { type: 2, isUpdate: true, opened: { ...ids, details: text(by + 3, end) }, item };
    }),
  );
  expect((await sync(...edits)).status).toBe(200);
  // It has to come last: its habit lies in OFFLINE_r, the folder that the first request here has
  // stored.
  return rewriteDay();
}

/** Each of the signs belongs to the word after it. */
async function rewriteSigns(): Promise<number> {
  const { reply } = await sync(
    { type: 6, item: { id: 'OFFLINE_s', title: 'Signs', typeCode: 4 } },
    { type: 2, item: { id: 'OFFLINE_c', goalId: 'OFFLINE_s', text: 'Write', details: 'theirs' } },
  );
  const ids = { id: reply.ids.OFFLINE_c, goalId: reply.ids.OFFLINE_s };
  const opened = { ...ids, details: ','.repeat(19_000) + 'x'.repeat(19_000) };
  const item = { ...ids, details: 'mine', timestamp: Date.now() };
  return (await sync({ type: 2, isUpdate: true, opened, item })).status;
}

/** Each paragraph is as long as one may be that is compared word by word. */
async function rewriteDay(): Promise<number> {
  const signs = () => Array.from(crypto.getRandomValues(new Uint8Array(6500)), (n) => n % 10).join(' ');
  // The short lines, 0. to 39., are alike in all notes while the digits before them are drawn
  // anew. So the three versions agree at forty places and differ in the paragraphs of 12,999 signs
  // between them.
  const note = () =>
    numbers(40)
      .map((part) => `${signs()}\n${part}.`)
      .join('\n');
  const habit = { id: 'OFFLINE_d', goalId: 'OFFLINE_r', title: 'Write' };
  const { reply } = await sync({ type: 1, item: habit });
  const day = { routineId: reply.ids.OFFLINE_d, goalId: reply.ids.OFFLINE_r, dateRestrictedTo: '01-03-2026' };
  const write = (more = {}) => ({ type: 5, item: { ...day, note: note(), timestamp: Date.now() }, ...more });
  const { reply: written } = await sync(write(), write({ opened: { note: note() } }));
  expect(written.accepted).toEqual([0, 1]);
  return 200;
}

async function syncEvent(): Promise<number> {
  // The x at either end keeps the blanks inside the text, where trimming doesn't reach them.
  const item = { id: 'phone', title: 'Lunch', date: '2026-03-10', notes: `x${' '.repeat(3_000_000)}x` };
  const { status, reply } = await sync({ type: 4, item });
  // Either outcome will do, as long as the job has exactly one.
  expect(reply.rejected.length + reply.accepted.length).toBe(1);
  return status;
}

/** Their app keeps one of each event. */
async function changeAllCopies(): Promise<number> {
  for (let first = 0; first < 20_000; first += 500)
    await commit(numbers(500, first).map((n) => write(`users/${me()}/agenda/copy${n}`, { phoneEventId: 'copied' })));
  const change = async (id: string) =>
    (await sync({ type: 4, item: { id, title: 'Lunch', date: '2026-03-10', timestamp: Date.now() } })).status;
  const fields = { phoneEventId: 'long', list: numbers(90_000).map((n) => n % 9) };
  for (const n of numbers(16)) {
    const documents = [{ path: `users/${me()}/agenda/long${n}`, fields }];
    expect((await sync({ type: 9, name: crypto.randomUUID(), item: { documents } })).reply.accepted).toEqual([0]);
  }
  return Math.max(await change('copied'), await change('long'));
}

/** Their names are so short that all together have few letters. */
async function changeWidest(): Promise<number> {
  // In base 36 the last number, 18,999, is enr, so no name has more than four letters.
  const fields = Object.fromEntries(numbers(19_000).map((n) => [`a${n.toString(36)}`, 1]));
  const paths = numbers(24).map((n) => `users/${me()}/focus_history/${n}`);
  for (const path of paths) expect(await commit([write(path, fields)])).toBe(200);
  const documents = paths.map((path) => ({ path, fields: { a: Date.now() } }));
  const { status, reply } = await sync({ name: `${Date.now()}`, type: 9, item: { documents } });
  expect(reply.rejected).toEqual([{ job: 0, reason: 'invalid' }]);
  return status;
}

/**
 * The names run 0, 17, 34 up to 16,813: whole numbers, which JavaScript treats as array indexes,
 * here with wide gaps.
 */
const farApart = Object.fromEntries(numbers(990).map((n) => [17 * n, 1]));
const farBehind = { lists: numbers(300).map(() => ({ 999: 1 })) };

async function changeManyWith(fields: object): Promise<number> {
  const paths = numbers(80).map((n) => `users/${me()}/focus_history/far${n}`);
  for (const path of paths) expect(await commit([write(path, fields)])).toBe(200);
  // The mask names a alone, so the stored fields stay and have to be carried over into the new
  // version.
  const name = (path: string) => ({ update: write(path, { a: Date.now() }).update, updateMask: { fieldPaths: ['a'] } });
  return commit(paths.map(name));
}

/** For each the engine would make as much room as for a thousand names, whenever it is copied. */
async function mergeFarBehind(): Promise<number> {
  const path = `users/${me()}/focus_history/behind`;
  const listOf = (more: object) => numbers(10_000).map((id) => ({ id, ...more }));
  expect(await commit([write(path, { list: listOf({ 999: 1 }) })])).toBe(200);
  // The stored entries have gained 999, the person's have gained x. The ids are the same in the
  // three lists, so both additions meet in each of the 10,000 entries.
  const documents = [{ path, opened: { list: listOf({}) }, fields: { list: listOf({ x: 1 }) } }];
  const { status, reply } = await sync({ type: 9, name: crypto.randomUUID(), item: { id: 'OFFLINE', documents } });
  expect(reply.accepted).toEqual([0]);
  return status;
}

/** A few letters change many of them, or all of one. */
async function changeLongest(): Promise<number> {
  const path = (n: number) => `users/${me()}/focus_history/long${n}`;
  const list = (by: number) => numbers(90_000).map((n) => (n * by) % 99);
  const job = (...documents: object[]) => ({ type: 9, name: crypto.randomUUID(), item: { documents } });
  for (const n of numbers(9)) {
    const { reply } = await sync(job({ path: path(n), fields: { list: list(7) } }));
    expect(reply.accepted).toEqual([0]);
  }
  // The first job gives one document three different lists of 90,000 entries. The second replaces
  // [1] by a new number where 90,000 others stand, in nine documents, and whether it is taken is
  // left open.
  const { status, reply } = await sync(
    job({ path: path(0), opened: { list: list(5) }, fields: { list: list(2) } }),
    job(...numbers(9).map((n) => ({ path: path(n), opened: { list: [1] }, fields: { list: [Date.now()] } }))),
  );
  expect(reply.accepted).toContain(0);
  return status;
}

/** Of changes that aren't all allowed each is weighed together with all that stands there. */
async function changeOneByOne(): Promise<number> {
  await makeFolder('wide');
  const wide = Object.fromEntries(numbers(2500).map((n) => [`n${n}`, n]));
  expect(await commit([write('goals/wide/task/t', { userId: me(), goalId: 'wide', text: 'Sow', ...wide })])).toBe(200);
  const place = { id: 't', goalId: 'wide' };
  const changes = Object.fromEntries(numbers(100).map((n) => [`more${n}`, Date.now()]));
  // alertedUsers is the one change that isn't allowed, and it takes the hundred others down with
  // it.
  const item = { ...place, ...changes, alertedUsers: ['somebody'] };
  const { status, reply } = await sync({ name: `${Date.now()}`, type: 2, isUpdate: true, opened: place, item });
  expect(reply.rejected).toEqual([{ job: 0, reason: 'not-allowed' }]);
  return status;
}

// changeManyWith is wrapped since it needs its fields; called right here it would run while the
// table is built.
nobodyWaitsWhile([
  ['sends the longest notes of an event', 200, syncEvent],
  ['changes an event of which they have stored thousands of copies', 200, changeAllCopies],
  ['changes many records with thousands of fields', 200, changeWidest],
  ['changes many records with numbers far apart for names', 200, () => changeManyWith(farApart)],
  ['changes many records of lists with a single entry far behind', 200, () => changeManyWith(farBehind)],
  ['merges thousands of things with a single number far behind', 200, mergeFarBehind],
  ['changes many of the longest lists', 200, changeLongest],
  ['changes many fields of thousands, one of which they may not', 200, changeOneByOne],
  ['merges the longest lists and words', 200, mergeLargest],
  ['names thousands of labels anew that others have named anew', 200, mergeLabels],
  ['names anew what stands in many lists', 200, mergeNamesInManyLists],
  ['merges long texts deep in lists', 200, mergeListsInLists],
  ['writes long texts anew that others have written anew', 200, rewriteAll],
  ['writes anew what was thousands of signs before a long word', 200, rewriteSigns],
  ['sends the longest articles in a Tai script', 200, sendTaiArticles],
]);
