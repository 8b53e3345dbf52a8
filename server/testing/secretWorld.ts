import { setTimeout as pause } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { Plain } from '../access/caller';
import { isSame } from '../access/conditions';
import { itemPath } from '../access/views';
import { startBackend } from '../app';
import { parsedOrNull } from '../json';
import { queueOf } from '../queues/queues';
import { readSettings } from '../settings';
import { HeldResult } from '../store/HeldResult';
import { openLive } from '../store/live';
import { mergeOf } from '../store/writes';
import { Names } from '../wire/firestoreForms';
import { readerFor } from '../wire/firestoreReader';
import { ListenStream } from '../wire/ListenStream';
import { folderOf } from './planner';
import { temporaryFolder } from './temporaryFolder';
import { openTreeClient } from './treeClient';

export interface Call {
  who: string;
  path: string;
  /** Without one the address is only looked at. */
  body?: object;
}

/**
 * Ann has put "outcast" out of her folder. "unproven" is asked into it by an address that isn't proven. "mate" is in her
 * team, "guest" works with her in another folder, and nobody has signed in as "visitor".
 */
export const OUTSIDERS = ['outcast', 'unproven', 'stranger', 'mate', 'guest'];
export const VISITOR = 'visitor';
/** Nobody is told her address, who works with "guest" and "stranger". */
export const UNKNOWN = 'nia';
export const PEOPLE = ['ann', 'bob', 'kim', UNKNOWN, ...OUTSIDERS];
/** Where the realtime tree is asked. */
export const TREE = '/.ws';
/** What is found is also followed from then on. */
export const LISTEN = 'listen';
/** Ann puts everybody out of all folders that she shares, closes them, and goes on there. */
export const PUT_OUT = 'put out';
/** What she does meanwhile, by the requests of her app. */
export const WORK = 'work';

export interface Work {
  what: 'edit' | 'move' | 'remove' | 'say';
  kind: 'task' | 'diary';
  /** What isn't there yet she makes. */
  id: string;
  folder: string;
  /** Where she moves it, and as what. */
  to: { id: string; folder: string };
}
/** Of a file of Ann's, whose name can be guessed. */
export const FILE = `${Date.parse('2026-12-28T07:00:00Z')}_ann`;
export const START = Date.parse('2026-12-28T08:00:00Z');
/** As days are named. */
export const TODAY = '12-28-2026';
/** What outsiders may guess, which is true in one of the worlds: a text, and the id of a folder that opens to who has it. */
export const SECRET = 'alpha one';
export const LINKED = 'linked1';

/** Places of others where no outsider changes anything. */
const CLOSED =
  /^(goals\/(closed|visited|linked\d)|archived_tasks\/closed|message_threads\/ann_bob|users\/ann\/(private|timeline))\b/;

const LEFT_TO_HER = ['text', 'details', 'goalId', 'usersArray', 'columns', 'labelsArray'];

const SHARED = ['shared', 'open', 'visited'];

const treeWith = (text: string): Record<string, unknown> => ({
  'task_comments/closed/old/0': { text, userId: 'ann' },
  'task_history/closed/old/0': { text, userId: 'ann' },
  'closed/board/nodesAndConnections': text,
  // Who only has the link sees what pages show: of a history what was done, not what had stood there.
  'task_history/visited/old/0': { text: 'changed', userId: 'ann', before: text },
  // Nor does who has joined by it.
  'open/board/history': text,
  'board_history/open/0': { text: 'changed', userId: 'ann', before: text },
  'task_history/open/old/0': { text: 'changed', userId: 'ann', before: text },
  'task_comments/visited/gone/0': { text, userId: 'ann' },
  // What had gone from an open folder before they joined it, and all of a deleted one.
  'task_comments/open/gone/0': { text, userId: 'ann' },
  'board_history/open/1': { text, userId: 'ann', taskId: 'gone' },
  'task_comments/deleted/old/0': { text, userId: 'ann' },
  'deleted/board/nodesAndConnections': text,
  'task_rankings/ann/0/id': text,
  'completed_tasks/ann/completed_tasks/28-12-2026/x': text,
  'pending_events/ann/pending_events/1': text,
  'ann/todays_focus/28-12-2026/text': text,
  'board_history/visited/0': { text, userId: 'ann' },
  'visited/board/thumbnail': text,
  'visited/mouse_events/ann': { username: text },
  'pushTokens/ann/token': text,
  'calendars/ann/calendar/2020/1': text,
  'calendars/ann/calendar/2027/1': JSON.stringify([
    { id: text, title: text, startDate: '2027-01-04T10:00:00.000Z', duration: 30 },
  ]),
});

/** A backend with people who ask it over HTTP. Two, each with its `secret`, differ only in what no outsider may find out. */
export async function startSecretWorld(secret: 'short' | 'long') {
  let now = START;
  const settings = { NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none', NORIM_LIMITS: 'off' };
  const { backend, url, close } = await startBackend(readSettings(settings), () => now);
  const { accounts, data, database, documents, objects, tree } = backend;

  const tokens = new Map<string, string | undefined>();
  const heard: string[] = [];
  // `accounts.create` draws their ids, which would differ.
  const insert = database.sql.prepare('INSERT INTO accounts VALUES (?, ?, NULL, NULL, ?, ?, ?, 0, NULL)');
  const text = secret === 'long' ? 'beta two, which is longer' : SECRET;
  for (const uid of PEOPLE) {
    const name = uid === UNKNOWN ? text.replace(/\W+/g, '.') : uid;
    insert.run(uid, `${name}@example.test`, Number(uid !== 'unproven'), now, now);
    const account = accounts.get(uid);
    tokens.set(uid, (account && (await accounts.sessions.begin(account)))?.idToken);
  }
  await data.change(async (change) => {
    for (const [path, fields] of Object.entries(documentsWith(text, secret === 'long'))) change.set(path, fields);
    for (const [place, value] of Object.entries(treeWith(text))) change.setTree(place, value);
  });
  await objects.put({ name: FILE, type: 'text/plain', cache: '' }, 'ann', Buffer.from(text));
  const clients = [VISITOR, ...PEOPLE].map(async (who) => {
    const client = await openTreeClient(url, tokens.get(who), (news) => heard.push(news));
    return [who, client] as const;
  });
  const trees = new Map(await Promise.all(clients));

  const leaked: string[] = [];
  const names = new Names('norim-local');
  const live = openLive(documents);
  const streamOf = (who: string, answer: string[] = []) => {
    const send = (json: string) => {
      answer.push(json);
      if (text !== SECRET && json.includes(text)) leaked.push(`${who} hears ${json}`);
    };
    const reader = readerFor(backend.callerOf(tokens.get(who)), documents);
    return new ListenStream(documents, names, live, reader, who, { send, isFull: false });
  };
  async function listen({ who, body }: Call): Promise<string> {
    const answer: string[] = [];
    await streamOf(who, answer).receive({ addTarget: { targetId: 1, ...body } }, new HeldResult(who));
    return comparable(answer.map((json) => json.replace(/"resumeToken":"[^"]*"/, '')));
  }
  for (const who of OUTSIDERS) {
    const stream = streamOf(who);
    for (const [at, folder] of ['closed', ...SHARED].entries()) {
      const parent = `${names.root}/goals/${folder}`;
      const queries = ['task', 'diary'].map((collectionId) => ({
        query: { parent, structuredQuery: { from: [{ collectionId }] } },
      }));
      for (const [nth, target] of [{ documents: { documents: [parent] } }, ...queries].entries())
        await stream.receive({ addTarget: { targetId: 10 * at + nth + 1, ...target } }, new HeldResult(who));
    }
  }

  // What they have opened they go on listening to.
  const followers = [VISITOR, ...OUTSIDERS].map(async (who) => {
    const client = await openTreeClient(url, tokens.get(who), (news) => {
      if (text !== SECRET && news.includes(text)) leaked.push(`${who} hears ${news}`);
    });
    for (const folder of ['closed', ...SHARED])
      for (const p of [`task_comments/${folder}/old`, `board_history/${folder}`, `${folder}/board/nodesAndConnections`])
        await client.ask('q', { p: `/${p}`, h: '' });
    return client;
  });
  const listening = await Promise.all(followers);

  let isAlone = false;
  function putOut() {
    for (const folder of SHARED) {
      const below = documents.pathsBelow(`goals/${folder}`, 10_000);
      const others = below.filter((path) => /^goals\/\w+\/users\/(?!ann$)[^/]+$/.test(path));
      documents.commit(
        [
          mergeOf(`goals/${folder}`, { access_level: 'PRIVATE', isSharedByLink: false }),
          ...others.map((path) => ({ kind: 'delete', path }) as const),
        ],
        { writer: 'ann' },
      );
      const items = below.filter((path) => /^goals\/\w+\/(?!users|removed)\w+\/[^/]+$/.test(path));
      documents.commit([mergeOf(`goals/${folder}`, { title: text }), ...items.map((path) => mergeOf(path, { text }))], {
        writer: 'ann',
      });
    }
    isAlone = true;
  }

  /** She says the secret only where nobody else is, and takes it out of what she moves to others. */
  async function goOn({ what, kind, id, folder, to }: Work): Promise<void> {
    const wordsIn = (place: string) => (place === 'closed' || (isAlone && place !== 'lure') ? text : 'open');
    const stored = documents.look(`goals/${folder}/${kind}/${id}`);
    const known = { ...stored, id, goalId: folder };
    const entry = { text: wordsIn(folder), userId: 'ann', dateCreated: now, taskId: id };
    const comments = [`task_comments/${folder}/${id}`, `board_history/${folder}`].map((place) => ({
      path: `${place}/${now}`,
      value: entry,
    }));
    const jobs = {
      make: { item: { ...known, text: wordsIn(folder) } },
      edit: { item: { ...known, text: `${wordsIn(folder)}, and more` }, opened: known, isUpdate: true },
      move: {
        item: { text: wordsIn(to.folder), id: to.id, goalId: to.folder, formerPlaces: [{ id, goalId: folder }] },
        movedFrom: known,
      },
      remove: { item: known, isDelete: true },
      say: { item: { id: `${now}`, goalId: folder, taskId: id, entries: comments }, type: 9 },
    };
    const job = { type: kind === 'task' ? 2 : 3, opened: null, name: `ann ${now}`, ...jobs[stored ? what : 'make'] };
    await askByHttp({ who: 'ann', path: '/offline-sync/', body: { storedJobs: [job] } });
  }

  let harm: string[] = [];
  let asking = '';
  const queued = new Set<string>();
  documents.onStored((changes) => {
    for (const { path, before, after } of changes) {
      if (queueOf(path)) queued[after ? 'add' : 'delete'](path);
      // Also in a closed folder everybody has a place of their own, and whoever is asked into it tells of that.
      const isOwn = path.includes(`/users/${asking}`) || `${after?.plain.paths}`.endsWith(`/users/${asking}`);
      // When they say no, the backend counts those who are asked.
      const isCount = path === 'goals/closed' && after?.writer === null;
      // Whoever has a folder's link may say that they like it.
      const isLike =
        path === 'goals/visited' &&
        isDeepStrictEqual({ ...after?.plain, totalLikes: 0 }, { ...before?.plain, totalLikes: 0 });
      // Where a task is now that has come from there, the backend notes with each change of it.
      const isSign = /^goals\/linked\d\/left\/old$/.test(path);
      // All but her mate have joined it by themselves, and leave there what she has made.
      const isHers = path === 'goals/open' || (itemPath.test(path) && before?.plain.goalId === 'open');
      const isKept = LEFT_TO_HER.every((field) => isSame(before?.plain ?? null, after?.plain ?? null, field));
      const isLost = isHers && before?.plain.userId === 'ann' && asking !== 'mate' && !isKept;
      // What somebody has said they may take back.
      const isClosed = CLOSED.test(path) || (isAlone && /^goals\/(shared|open)\b(?!\/messages)/.test(path));
      if (isLost || (isClosed && !isOwn && !isCount && !isLike && !isSign))
        harm.push(`${after ? (before ? 'changed' : 'made') : 'removed'} ${path}`);
    }
  });
  for (const place of Object.keys(treeWith(text))) {
    const mayDraw = () => place.startsWith('open/board') && asking === 'mate';
    tree.listen(place, () => mayDraw() || harm.push(`changed ${place}`));
  }

  async function askTree(who: string, { a, b }: { a: string; b: object }) {
    const client = trees.get(who);
    heard.length = 0;
    await client?.ask(a, b);
    // What others do there would come at any moment.
    if (a === 'q') await client?.ask('n', b);
    return heard.join('\n').replace(/"r":\d+/g, '');
  }

  async function askByHttp({ who, path, body }: Call) {
    const token = tokens.get(who);
    const headers = { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) };
    const reply = await fetch(url + path, { method: body ? 'POST' : 'GET', headers, body: JSON.stringify(body) });
    const text = (await reply.text()).replaceAll(url, '').replace(/<style>.*<\/style>/s, '');
    return `${reply.status} ${comparable(parsedOrNull(text) ?? text)}`;
  }

  async function answerTo(call: Call): Promise<string> {
    if (call.path === TREE) return askTree(call.who, call.body as never);
    if (call.path === LISTEN) return listen(call);
    if (call.path === PUT_OUT) putOut();
    else if (call.path === WORK) await goOn(call.body as Work);
    else return askByHttp(call);
    return '';
  }

  return {
    async close() {
      for (const client of [...trees.values(), ...listening]) client.close();
      await close();
    },
    async ask(call: Call) {
      now += 1000;
      asking = call.who;
      harm = [];
      const answer = await answerTo(call);
      // What it has set off goes on after the answer, and the next call may see it.
      while (queued.size) await pause(1);
      return { answer, harm: [...([WORK, PUT_OUT].includes(call.path) ? [] : harm), ...leaked.splice(0)] };
    },
  };
}

/**
 * Ids that the backend draws differ each time, and with them the order of what is found. What it does by itself as it starts
 * may come between the first documents, whose times then differ by some millionths of a second.
 */
function comparable(reply: unknown): string {
  const rows = (Array.isArray(reply) ? reply : [reply]).map((row) => JSON.stringify(row));
  return rows
    .map((row) => row.replace(/(?<![\w-])[\w-]{43}(?![\w-])|\b[A-Za-z0-9]{20}\b/g, 'drawn'))
    .map((row) => row.replace(/(\/changes\/\w+_)\d+/g, '$1'))
    .map((row) => row.replace(/\d{3}Z(?=\\?")/g, 'Z'))
    .sort()
    .join('\n');
}

function documentsWith(text: string, isLong: boolean): Record<string, Plain> {
  const member = isLong ? 'kim' : 'bob';
  const linked = isLong ? 'linked2' : LINKED;
  // There is no room for another name.
  const full = Array.from({ length: isLong ? 299 : 0 }, (_, n) => `p${n}`);
  const contentOf = (id: string, text: string, more: Plain = {}): Record<string, Plain> => ({
    [`goals/${id}/task/old`]: { text, goalId: id, userId: 'ann', ...more },
    [`goals/${id}/diary/old`]: { text, goalId: id, userId: 'ann' },
    [`goals/${id}/routine/old`]: { text, goalId: id, userId: 'ann' },
    [`goals/${id}/images/old`]: { text, userId: 'ann' },
  });
  const elsewhere = {
    dependenciesArray: [{ taskId: 'old', goalId: linked }],
    formerPlaces: [{ id: 'old', goalId: linked }],
  };
  return {
    ...Object.fromEntries(PEOPLE.map((uid) => [`users/${uid}`, { firebaseUID: uid, name: uid, timezone: 'UTC' }])),
    'users/ann': { firebaseUID: 'ann', name: 'ann', timezone: 'UTC', text, teamIds: ['mate', member] },
    'users/mate': { firebaseUID: 'mate', name: 'mate', timezone: 'UTC', teamIds: ['ann'] },
    'teams/ann_mate': { ownerId: 'ann', userId: 'mate', teamId: 'ann' },
    'teams/mate_ann': { ownerId: 'mate', userId: 'ann', teamId: 'mate' },
    ...folderOf('closed', ['ann', member], { title: text }),
    ...folderOf(linked, ['ann', member], { isSharedByLink: true }),
    ...folderOf('open', ['ann'], { access_level: 'PUBLIC' }),
    // By themself, after what has gone there.
    'goals/open/users/stranger': { status: 'ACCEPTED' },
    ...folderOf('shared', ['ann', 'guest', UNKNOWN]),
    [`goals/open/users/${UNKNOWN}`]: { status: 'ACCEPTED', invitedBy: 'ann' },
    'goals/open/automations/old': { createdBy: 'ann', action: { text: 'open' } },
    'goals/open/automations/old/history/old': { ranBy: 'ann', task: { text: 'open', details: text, ...elsewhere } },
    // None of them may join it: they only have its link.
    ...folderOf('visited', ['ann'], { isSharedByLink: true }),
    ...Object.fromEntries(OUTSIDERS.map((uid) => [`goals/visited/removed/${uid}`, { removedBy: 'ann' }])),
    'goals/visited/OLD_TASKS/old': { text },
    ...Object.fromEntries(
      Object.entries({
        ...folderOf('deleted', ['ann', 'guest', 'outcast'], { access_level: 'PUBLIC' }),
        ...contentOf('deleted', text, { usersArray: ['guest', 'outcast', 'ann'] }),
      }).filter(([path]) => path !== 'goals/deleted'),
    ),
    'deleted_goals/deleted': { userId: 'ann', title: text },
    ...Object.fromEntries(
      [
        'users/ann/notifications/old',
        'users/ann/agenda/old',
        'users/ann/alarms/open',
        'users/ann/alarms/open/reminders/old',
        'users/ann/focus_history/28-12-2026',
        'users/ann/completed_challenges/old',
        'contacts/ann',
        'challenge_users/ann',
        'user_feedback/old',
        'workspaces/old',
        'goal_templates/old',
        'backend_state/old',
        'backend_bookings/old',
        'backend_pushes/old',
        'goals/open/left/old',
        'goals/open/visitors/ann',
        'users/ann/tellers/old',
        'users/ann/unproven_notices/old',
      ].map((path) => [path, { text, title: text, name: text, admins: ['ann'], userId: 'ann', dateCreated: START }]),
    ),
    'goals/visited/messages/old': { text, userId: 'ann', dateCreated: START },
    'goals/visited/automations/old': { createdBy: 'ann', action: { text } },
    'goals/visited/routine/old/users/ann': { text },
    'goals/visited/users/ann/actions/28-12-2026': { text },
    'goals/visited/former_guests/kim': { invitedBy: member },
    ...folderOf('lure', ['outcast', 'ann'], { access_level: 'PUBLIC' }),
    'goals/closed/removed/outcast': { removedBy: 'ann' },
    // Their lists go on naming it.
    'users/outcast/timeline/closed': { goalId: 'closed', userId: 'ann', type: 'JOINED', isCompleted: false },
    'goals/closed/users/unproven': { status: 'PENDING', invitedBy: 'ann' },
    ...contentOf('closed', text, { usersArray: [member, ...full] }),
    // From before they were put out.
    ...Object.fromEntries(
      ['task', 'diary', 'images', 'routine'].map((kind) => [
        `goals/closed/${kind}/theirs`,
        { text, goalId: 'closed', userId: 'outcast', usersArray: ['outcast', member] },
      ]),
    ),
    // Others hear when these keep her busy, and not what they are.
    'goals/closed/task/due': {
      ...{ text, goalId: 'closed', userId: 'ann', usersArray: ['ann'], isCompleted: false, dateCreated: START },
      ...{ hasDueDate: true, dueDate: TODAY, dueDateTimestamp: START, time: '10:00 AM', durationInMinutes: 30 },
    },
    'users/ann/agenda/due': {
      text,
      title: text,
      notes: text,
      eventDate: '2026-12-28',
      eventTime: '11:00 AM',
      duration: 30,
    },
    [`goals/visited/routine/old/users/ann/checkins/${TODAY}`]: { text, total: isLong ? 3 : 1 },
    'archived_tasks/visited': { text, goalId: 'visited', userId: 'ann' },
    'archived_tasks/open': {
      text: 'open',
      goalId: 'open',
      userId: 'ann',
      ...elsewhere,
      [`${member}_completions`]: [TODAY],
    },
    'goals/open/task/ticked': { text: 'open', goalId: 'open', userId: 'ann', [`${member}_completions`]: [TODAY] },
    'help/old': { userId: member, title: 'p', body: 'open', isIncognito: true, goalId: linked, dateCreated: START },
    // To this they may add.
    [`users/ann/actions/${TODAY}`]: { totalPoints: isLong ? 30 : 3 },
    ...contentOf('visited', 'open', elsewhere),
    // Between the two that may be the secret.
    'goals/visited/task/theirs': { text: 'open', dependenciesArray: [{ taskId: 'old', goalId: 'linked15' }] },
    ...contentOf('open', 'open', elsewhere),
    ...contentOf('shared', 'open', elsewhere),
    // What was taken out of a task before others came.
    'goals/shared/OLD_TASKS/old': { text, ...elsewhere },
    'goals/open/OLD_TASKS/old': { text },
    'goals/shared/automations/old': { createdBy: 'ann', action: { text: 'open' } },
    'goals/shared/automations/old/history/old': { ranBy: 'ann', task: { text: 'open', details: text, ...elsewhere } },
    [`goals/closed/changes/${member}_1`]: { at: START, paths: ['goals/closed/task/old'], device: '' },
    'archived_tasks/closed': { text, goalId: 'closed', userId: 'ann', usersArray: [member, ...full] },
    'posts/named': { userId: 'ann', title: 'p', body: 'b', goalId: linked, isIncognito: false, dateCreated: START },
    'posts/old': {
      userId: 'ann',
      title: 'p',
      body: 'open',
      dateCreated: START,
      attachmentId: 'old',
      attachmentCollectionName: 'diary',
      goalId: 'open',
    },
    'posts/nameless': { userId: member, title: 'p', body: 'b', isIncognito: true, dateCreated: START },
    [`posts/nameless/users/${member}`]: { userId: member, shouldReceivePostNotifications: true },
    'message_threads/ann_bob': { userId: 'ann', users_array: ['ann', 'bob'], totalUsers: 2 },
    'message_threads/ann_bob/messages/old': { text, userId: 'ann', dateCreated: START },
    [`teams/ann_${member}`]: { ownerId: 'ann', userId: member, teamId: 'ann' },
    // Their names can be guessed: nobody finds out whether they are there.
    ...(isLong && {
      'users/ann/actions/28-12-2026': { totalPoints: text.length },
      'users/ann/private/integrations': { fcmToken: text },
      'goals/closed/routine/old/users/ann': { text },
      'goals/closed/users/bob/actions/28-12-2026': { text },
      'goals/closed/changes/ann_1': { at: START, paths: ['goals/closed/task/old'], device: '' },
      'goals/visited/users/bob/actions/28-12-2026': { text },
      'goals/visited/former_guests/bob': { invitedBy: 'kim' },
      'goals/closed/removed/bob': { removedBy: 'ann' },
      'message_threads/ann_kim': { userId: 'ann', users_array: ['ann', 'kim'], totalUsers: 2 },
      'users/ann/goalmates/bob': { userId: 'bob' },
      'message_threads/ann_kim/users/ann': { text },
      'users/ann/changes/old': { at: START },
      'users/ann/posts_liked/nameless': { text },
      'users/ann/goals_liked/visited': { text },
      'posts/named/viewed_by/ann': { text },
      'offline_sync/ann/jobs/old': { text },
    }),
  };
}
