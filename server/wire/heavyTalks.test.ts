/*
 * Puts five heavy loads on the backend and names for each the number that shows it went through.
 * The table at the end hands `nobodyWaitsWhile` a title, that number and the function that does
 * the work. Each function first stores what it needs, then sends the load through `commit`,
 * `askTree`, `fetch` or many open tree clients, and folds the outcome into one number. The order
 * within a function matters: listeners must be there before the change that is meant to reach
 * them.
 */
import { expect } from 'vitest';
import { toFields } from '../store/values';
import {
  askTree,
  backend,
  commit,
  headers,
  home,
  MOST_OF_ITEM,
  MOST_SIGNS,
  makeFolder,
  me,
  nobodyWaitsWhile,
  numbers,
  root,
  signUp,
  tokenNow,
  write,
} from '../testing/heavyRequests';
import { openTreeClient } from '../testing/treeClient';

/**
 * Returns the highest status of the second eighty requests, so a single 500 among them would hide
 * the 200s and fail the comparison. What the first eighty answer isn't looked at.
 */
async function openPost(): Promise<number> {
  const [, uid] = home.split('/users/');
  const post = { userId: uid, title: 'Hi', body: MOST_SIGNS.slice(0, 24_000), isHTML: true, dateCreated: Date.now() };
  expect(await commit([{ update: { name: `${root}/posts/signs`, fields: toFields(post) } }])).toBe(200);
  const open = async () => {
    const answer = await fetch(`${backend.url}/getCommunityPostOgShare?curr=signs`);
    await answer.text();
    return answer.status;
  };
  // Together, by connections that are there already.
  await Promise.all(numbers(80).map(open));
  return Math.max(...(await Promise.all(numbers(80).map(open))));
}

/** Whoever sets off a folder's rules comments in the name of who made them. */
async function commentByRule(): Promise<number> {
  await makeFolder('rules');
  const rule = {
    trigger: { property: {} },
    action: { typeCode: '1' },
    humanReadableString: 'Say so',
    unknown: MOST_OF_ITEM,
  };
  // One commit after another, so that no request carries more than one rule with its
  // `MOST_OF_ITEM`.
  for (const n of numbers(16)) await commit([write(`goals/rules/automations/${n}`, { createdBy: me(), ...rule })]);
  await commit([write('goals/rules', { userId: me(), title: 'Rules', access_level: 'PUBLIC', isSharedByLink: true })]);
  const bob = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const own = { authorization: `Bearer ${bob.idToken}` };
  const joined = await commit([write(`goals/rules/users/${bob.localId}`, { status: 'ACCEPTED' })], own);
  const [place, comment] = [`/task_comments/rules/${bob.localId}`, { text: 'Done', userId: me(), dateCreated: 1 }];
  // Bob's commit gives 200, and what `askTree` counts of his two requests is added. The 201 in the
  // table therefore stands for a commit that went through and a count of one.
  return joined + (await askTree(own, ['p', `${place}/1`, comment], ['q', place]));
}

/** Each page that shows the latest of a talk may ask for another number of entries. */
async function addToTalk(): Promise<number> {
  await makeFolder('busy');
  const place = '/task_history/busy/t';
  const pages = await Promise.all(numbers(10).map(() => openTreeClient(backend.url, tokenNow())));
  const listen = (l: number) =>
    pages.map(({ ask }) => ask('q', { p: place, q: { l, vf: 'r', i: '.key' }, t: l, h: '' }));
  // A hundred limits on ten pages make a thousand listeners. The limits start at 1, as
  // `isLatestQuery` takes no smaller one. All have their answer before the entries are added.
  await Promise.all(numbers(100, 1).flatMap(listen));
  const entries = numbers(300).map((n) => [Date.now() + n, { text: 'Hi', userId: me() }]);
  const added = await askTree(headers, ['m', place, Object.fromEntries(entries)]);
  for (const { close } of pages) close();
  return added;
}

/** Whether each of them may still listen there is asked anew. */
async function changeFoldersThatPagesFollow(): Promise<number> {
  const folders = numbers(100).map((n) => `followed${n}`);
  const item = (goalId: string) => write(`goals/${goalId}/diary/n`, { userId: me(), goalId, text: 'Hi' });
  const change = (title: string) =>
    commit(folders.map((id) => write(`goals/${id}`, { userId: me(), title, access_level: 'PUBLIC' })));
  expect([await change('Old'), await commit(folders.map(item))]).toEqual([200, 200]);
  const { idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const pages = await Promise.all(numbers(250).map(() => openTreeClient(backend.url, idToken)));
  const latest = { q: { l: 1, vf: 'r', i: '.key' }, t: 1, h: '' };
  const listen = (id: string) => pages.map(({ ask }) => ask('q', { p: `/task_comments/${id}/n`, ...latest }));
  // 250 pages times 100 folders are 25,000 listeners. The set shrinks their answers to the
  // different ones, so one refusal among them would add a second member.
  expect(new Set(await Promise.all(folders.flatMap(listen)))).toEqual(new Set(['ok']));
  const status = await change('New');
  for (const { close } of pages) close();
  return status;
}

/** Each of them has as many values as one write may hold. */
async function readFilledComments(): Promise<number> {
  await makeFolder('talk');
  const more = Object.fromEntries(numbers(19_000).map((n) => [`n${n}`, n]));
  const comment = { userId: me(), text: 'Hi', more };
  const place = '/task_comments/talk/t';
  // Six comments with 19,000 numbers each, then one get and one listen at the place that holds
  // them: eight requests, and the table expects all eight to count.
  return askTree(
    headers,
    ...numbers(6).map((n): [string, string, object] => ['p', `${place}/${Date.now()}${n}`, comment]),
    ['g', place],
    ['q', place],
  );
}

nobodyWaitsWhile([
  ['opens a post of nothing but signs', 200, openPost],
  ['comments by the longest rules of a folder', 201, commentByRule],
  ['adds much to a talk to which many listen, each in their way', 1, addToTalk],
  ['changes a hundred folders that many pages follow', 200, changeFoldersThatPagesFollow],
  ['reads comments of far too many values', 8, readFilledComments],
]);
