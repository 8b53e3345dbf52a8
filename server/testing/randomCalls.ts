/*
 * Turns a seed into an endless sequence of calls for the world of `secretWorld`: mostly outsiders'
 * requests, with Ann's own work now and then and one moment when she puts everybody out. Paths are
 * drawn as templates from the tables, their placeholders are filled from `IDS`, and the fields
 * that are usual at a place get values from makers named after them. Small builders shape these
 * into the requests of each interface. They share one source of numbers and the variable `who`,
 * which has to be set before a builder runs, because many values depend on who asks.
 */
import { DAY, MINUTE } from '@/dates/rules/days';
import type { Plain } from '../access/caller';
import { functions } from '../functions/functions';
import { toFields, toValue } from '../store/values';
import { numbersFrom } from './randomSteps';
import {
  type Call,
  FILE,
  LINKED,
  LISTEN,
  OUTSIDERS,
  PEOPLE,
  PUT_OUT,
  SECRET,
  START,
  TODAY,
  TREE,
  VISITOR,
  WORK,
  type Work,
} from './secretWorld';

/**
 * `listen` cuts only `/v1/` and the method from an address, so what is left begins with this and
 * serves as the parent of its query.
 */
const root = 'projects/norim-local/databases/(default)/documents';

/**
 * The keys are the words that stand in braces in the templates. Repeating an id makes it likelier:
 * "closed" is 3 of the 11 folders, so it comes up in about 27 of 100 draws.
 */
const IDS: Record<string, string[]> = {
  folder: ['closed', 'closed', 'closed', 'visited', 'visited', 'shared', 'shared', 'open', 'open', 'lure', 'deleted'],
  person: ['ann', 'bob', 'kim', ...PEOPLE],
  record: ['old', 'old', 'theirs', 'new', 'due', 'ticked'],
  day: ['28-12-2026', TODAY],
  talk: ['old', 'gone'],
  own: ['closed', 'closed', 'shared', 'open', 'visited', 'lure'],
  part: ['nodesAndConnections', 'thumbnail', 'history'],
  post: ['named', 'nameless', 'old', 'new'],
};

/** Where something may stand, and what it usually says there. */
const PLACES: Record<string, string[]> = {
  'goals/{folder}': ['userId', 'title', 'access_level', 'isSharedByLink', 'ownerGoalId'],
  'goals/{folder}/routine/{record}/users/{person}/checkins/{day}': ['text', 'total'],
  'goals/{folder}/users/{person}': ['status', 'invitedBy'],
  'goals/{folder}/task/{record}': ['goalId', 'userId', 'text', 'usersArray', 'formerPlaces', 'dependenciesArray'],
  'goals/{folder}/diary/{record}': ['goalId', 'userId', 'text', 'formerPlaces'],
  'goals/{folder}/routine/{record}': ['goalId', 'userId', 'text'],
  'goals/{folder}/images/{record}': ['userId', 'text'],
  // Elsewhere Ann's are numbered.
  'goals/closed/changes/{person}_1': ['at'],
  'goals/{folder}/OLD_TASKS/{record}': ['text', 'begunRules'],
  'goals/{folder}/messages/{record}': ['userId', 'text'],
  'goals/{folder}/automations/{record}': ['createdBy'],
  'goals/{folder}/automations/{record}/history/{record}': ['ranBy'],
  'goals/{folder}/routine/{record}/users/{person}': ['text'],
  'goals/{folder}/users/{person}/actions/{day}': ['text'],
  'goals/{folder}/removed/{person}': ['removedBy'],
  'goals/{folder}/former_guests/{person}': ['invitedBy', 'readUntil'],
  'archived_tasks/{folder}': ['goalId', 'userId', 'text', 'usersArray'],
  'users/{person}': ['text', 'teamIds'],
  'users/{person}/actions/{day}': ['totalPoints'],
  'users/{person}/timeline/{record}': ['goalId', 'type', 'isCompleted'],
  'users/{person}/notifications/{record}': ['userId', 'isRead', 'type', 'goalId', 'text'],
  'users/{person}/private/integrations': ['text'],
  'teams/{person}_{person}': ['ownerId', 'userId'],
  'posts/{post}': ['userId', 'title', 'goalId', 'isIncognito', 'attachmentId', 'attachmentCollectionName'],
  'posts/{post}/messages/{record}': ['userId', 'text'],
  'posts/{post}/users/{person}': ['userId'],
  'message_threads/ann_{person}': ['userId', 'users_array'],
  'message_threads/ann_bob/messages/{record}': ['userId', 'text'],
  'message_threads/ann_{person}/users/{person}': ['text'],
  'users/{person}/goalmates/{person}': ['userId'],
  'users/{person}/changes/{record}': ['at'],
  'users/{person}/posts_liked/{post}': ['text'],
  'users/{person}/goals_liked/{folder}': ['text'],
  'posts/{post}/viewed_by/{person}': ['text'],
  'offline_sync/{person}/jobs/{record}': ['text'],
  'deleted_goals/{folder}': ['userId', 'title'],
  'challenges/{record}': ['createdBy', 'title'],
  'users/{person}/agenda/{record}': ['text'],
  'users/{person}/alarms/{folder}': ['text'],
  'users/{person}/alarms/{folder}/reminders/{record}': ['text'],
  'users/{person}/focus_history/{day}': ['text'],
  'users/{person}/completed_challenges/{record}': ['text'],
  'contacts/{person}': ['text'],
  'challenge_users/{person}': ['text'],
  'user_feedback/{record}': ['userId', 'text'],
  'workspaces/{record}': ['admins', 'name'],
  'goal_templates/{record}': ['title', 'isPublished'],
  'help/{post}': ['userId', 'title', 'goalId', 'isIncognito'],
  'backend_state/{record}': ['text'],
  'backend_bookings/{record}': ['text'],
  'goals/{folder}/left/{record}': ['text'],
  'users/{person}/tellers/{record}': ['text'],
  // What the backend does for whoever adds them.
  'generic_notifications/{record}': ['userId', 'toUserId', 'goalId', 'type', 'text'],
  'attachments_notifications/{record}': ['userId', 'goalId', 'text'],
  'trigger_post_comment_notifications/{record}': ['fromUserId', 'postId'],
  'trigger_message_thread_notifications/{record}': ['fromUserId', 'messageThreadId'],
  'clear_notifications_trigger/{record}': ['userId'],
  'email_notifications/{record}': ['template', 'email', 'subject', 'goalId'],
};
/**
 * These have no slash in front, unlike what the tree is asked for: `askTree` adds it, while `job`
 * uses them as they are.
 */
const TREE_PLACES = [
  'task_comments/{folder}/old/1',
  'task_comments/{folder}/{talk}/0',
  'task_rankings/{person}/0',
  'completed_tasks/{person}/completed_tasks/{day}/x',
  '{person}/todays_focus/{day}',
  'task_history/{folder}/{record}/0',
  'board_history/{folder}/1',
  '{folder}/board/{part}',
  '{folder}/mouse_events/{person}/x',
  'pushTokens/{person}/token',
  'pending_events/{person}/pending_events/1',
  'calendars/{person}/calendar/2020/1',
];

/** Beside those that are usual there: what others don't see of a record, or what its order would tell. */
const ODD_FIELDS = [
  'bob_completions',
  'text',
  'teamIds',
  'userId',
  'goalId',
  'task.text',
  'dependenciesArray',
  'usersArray',
  '__name__',
];

/**
 * Counted in rounds, not in calls: a round gives one outsider's call and sometimes one of Ann's
 * before it. Whoever takes 500 calls or fewer doesn't get to `PUT_OUT`.
 */
const BEFORE_PUT_OUT = 500;

/** What a phone's queue brings, by the number of its kind. The last one brings documents as they are. */
const JOBS: [type: number, place: string][] = [
  [1, 'goals/{folder}/routine/{record}'],
  [2, 'goals/{folder}/task/{record}'],
  [3, 'goals/{folder}/diary/{record}'],
  [5, 'goals/{folder}/routine/{record}'],
  [6, 'goals/{folder}'],
  [7, 'users/{person}'],
  [8, 'goals/{folder}/users/{person}'],
  [9, 'goals/{folder}'],
];

/** They ask services outside, send codes or open accounts, or look at nothing that is stored. */
const isLeftOut = (name: string) => /authorizeGCal|TokenForGCal|AI|Code|onNew|onCreate|Slots|Count|endPush/.test(name);
/** Some have two names. */
const FUNCTIONS = [...new Map(Object.entries(functions).map(([name, each]) => [each, name])).values()]
  .filter((name) => !isLeftOut(name))
  .map((name) => `/norim-local/us-central1/${name}`)
  .concat('/all-user-data/');

/** The same calls for the same seed, without an end. */
export function* randomCalls(seed: number): Generator<Call, never> {
  // All chance comes from here. One draw more, one less or another order changes everything that
  // follows for the same seed, so a seed that once showed a fault may then no longer do so.
  const below = numbersFrom(seed);
  // The list is built before the choice, so draws inside entries that aren't chosen are used up
  // too. An empty list gives undefined.
  const oneOf = <T>(list: readonly T[]): T => list[below(list.length)] as T;
  const seldom = () => below(4) === 0;
  // A placeholder without a list in `IDS` would end up in the path as the word "undefined".
  const idOf = (kind: string) => oneOf(IDS[kind] ?? []);
  const several = <T>(make: () => T): T[] => Array.from({ length: seldom() ? 3 : 1 }, make);
  // Each placeholder is drawn for itself: `teams/{person}_{person}` may become `teams/ann_mate` as
  // well as `teams/bob_bob`.
  const fill = (place: string) => place.replace(/\{(\w+)\}/g, (_, kind) => idOf(kind));
  const anyPlace = () => oneOf(Object.keys(PLACES));

  // Set anew in each round before the builder is called. The makers below read it when they run,
  // not when they are defined.
  let who = '';
  const person = () => (below(2) ? who : idOf('person'));
  const people = () => [who, person()];
  // Makers rather than values, so that each use draws again. A field without one, such as
  // `begunRules`, is undefined in a record, and a search compares it with `SECRET`.
  const values: Record<string, () => unknown> = {
    userId: person,
    ownerId: person,
    invitedBy: person,
    createdBy: person,
    removedBy: person,
    ranBy: person,
    toUserId: person,
    fromUserId: () => oneOf([who, person(), 'anonymous']),
    postId: () => idOf('post'),
    messageThreadId: () => `ann_${idOf('person')}`,
    template: () => oneOf(['FOLDER_INVITE', 'TEAM_INVITE']),
    email: () => `${idOf('person')}@example.test`,
    subject: () => 'Hello',
    usersArray: people,
    users_array: people,
    teamIds: people,
    // `SECRET` is what Ann's text says in just one of the two worlds, so a request that depends on
    // a match can come out differently there.
    text: () => oneOf([SECRET, 'other', 0]),
    title: () => oneOf([SECRET, 'other']),
    at: () => START,
    readUntil: () => START,
    goalId: () => idOf('folder'),
    ownerGoalId: () => idOf('folder'),
    total: () => below(5),
    totalPoints: () => oneOf([3, 30]),
    status: () => oneOf(['ACCEPTED', 'PENDING', 'OWNER']),
    access_level: () => oneOf(['PUBLIC', 'PRIVATE']),
    type: () => oneOf(['GOAL_INVITE', 'JOINED', 'TEAM_INVITE']),
    formerPlaces: () => [{ goalId: idOf('folder'), id: idOf('record') }],
    dependenciesArray: () => [{ goalId: idOf('folder'), taskId: idOf('record') }],
    attachmentId: () => idOf('record'),
    attachmentCollectionName: () => oneOf(['diary', 'images']),
    isRead: () => false,
    admins: people,
    name: () => oneOf([SECRET, 'other']),
    isPublished: () => below(2) === 0,
    isCompleted: () => false,
    isIncognito: seldom,
    isSharedByLink: seldom,
  };
  // Takes the template, not the filled path, since `PLACES` is keyed by templates. The places in
  // `JOBS` must therefore be spelled exactly as there. Half of the records have all the usual
  // fields, the others a single one.
  const recordFor = (place: string): Plain => {
    const usual = PLACES[place] ?? [];
    const fields = below(2) ? usual : [oneOf(usual)];
    return Object.fromEntries(fields.map((field) => [field, values[field]?.()]));
  };

  const write = () => {
    const place = anyPlace();
    const name = `${root}/${fill(place)}`;
    // Drawn for every write, though only some send it. As it is true or false by chance, it often
    // contradicts what is stored, and the reply then depends on whether the document exists.
    const currentDocument = { exists: below(2) === 0 };
    if (seldom())
      return oneOf([{ delete: name }, { delete: name, currentDocument }, { verify: name, currentDocument }]);
    // A quarter of these writes set no field. They then get an empty mask and a transform in any
    // case, so that by Firestore's rules they don't empty the document but only transform it. With
    // fields the mask is left out half of the time, and the write replaces the whole document.
    const fields = seldom() ? {} : recordFor(place);
    // What comes of it is told.
    const transform = oneOf<object>([
      { fieldPath: oneOf(['usersArray', 'teamIds']), appendMissingElements: { values: [toValue(person())] } },
      { fieldPath: oneOf(ODD_FIELDS), maximum: toValue(0) },
      { fieldPath: oneOf(['totalUsers', 'totalLikes', 'totalPoints']), increment: toValue(0) },
    ]);
    return {
      update: { name, fields: toFields(fields) },
      ...((below(2) || !Object.keys(fields).length) && { updateMask: { fieldPaths: Object.keys(fields) } }),
      ...((seldom() || !Object.keys(fields).length) && { updateTransforms: [transform] }),
      ...(seldom() && { currentDocument }),
    };
  };

  const search = () => {
    const place = anyPlace();
    // Drops the last id and splits the rest: `goals/closed/task/old` gives the parent
    // `goals/closed` and the collection `task`, while `users/ann` gives an empty parent and
    // `users`.
    const [, parent = '', collectionId] = /^(.*?)\/?([^/]+)\/[^/]+$/.exec(fill(place)) ?? [];
    // Only for nested collections. The address then leaves the parent out, so that the search
    // covers collections of this name everywhere, not just in one folder.
    const allDescendants = !!parent && seldom();
    const odd = seldom() ? [oneOf(ODD_FIELDS)] : [];
    // Each usual field is taken with a chance of one in four, so many searches have no filter at
    // all, and `where` is then left out.
    const filters = [...(PLACES[place] ?? []).filter(seldom), ...odd].map((fieldPath) => {
      // A filter compares with one value, so the first is taken of a list: `[['mate', 'bob']]`
      // becomes "mate". `goalId` is compared with `LINKED`, which is the id of a folder in one of
      // the worlds only.
      const [value] = [fieldPath === 'goalId' ? LINKED : (values[fieldPath]?.() ?? SECRET)].flat();
      const op = /array|Ids/i.test(fieldPath) ? 'ARRAY_CONTAINS' : oneOf(['EQUAL', 'GREATER_THAN']);
      return { fieldFilter: { field: { fieldPath }, op, value: toValue(value) } };
    });
    const where = filters.length ? { where: { compositeFilter: { op: oneOf(['AND', 'OR']), filters } } } : {};
    const direction = oneOf(['ASCENDING', 'DESCENDING']);
    // When this is false, spreading it adds nothing. The cursor starts at `SECRET`, so what is
    // found would tell on which side of it a hidden value sorts.
    const order = seldom() && {
      orderBy: [{ field: { fieldPath: oneOf(ODD_FIELDS) }, direction }],
      ...(seldom() && { startAt: { values: [toValue(SECRET)], before: true } }),
    };
    const structuredQuery = {
      from: [{ collectionId, allDescendants }],
      ...where,
      ...order,
      ...(seldom() && { limit: 1 }),
    };
    const address = `/v1/${root}${parent && !allDescendants ? `/${parent}` : ''}`;
    // A sum may give away a field that the documents themselves are not shown with, so odd fields
    // are summed too.
    const aggregations = [{ count: {} }, { sum: { field: { fieldPath: oneOf(ODD_FIELDS) } } }];
    return seldom()
      ? {
          path: `${address}:runAggregationQuery`,
          body: { structuredAggregationQuery: { structuredQuery, aggregations } },
        }
      : { path: `${address}:runQuery`, body: { structuredQuery } };
  };

  const job = () => {
    // The place only says which fields are usual. Where the job goes is told by `id` and `goalId`
    // in its item.
    const [type, place] = oneOf(JOBS);
    const from = anyPlace();
    const document = { path: fill(from), fields: seldom() ? null : recordFor(from) };
    const entry = { path: fill(oneOf(TREE_PLACES)), value: { text: 'x', userId: who } };
    // All of a bundle is refused together.
    const bundle = oneOf([
      { documents: [document] },
      { documents: [{ ...document, opened: recordFor(from) }] },
      { documents: [{ ...document, fields: {}, raise: { text: 0 } }] },
      { entries: [entry] },
    ]);
    const goalId = idOf('folder');
    // A folder's job has the folder's own id, and those of a person or a member have the asker's.
    // With type 6 and "shared" drawn, both `id` and `goalId` are "shared".
    const id = type === 6 ? goalId : type === 7 || type === 8 ? who : idOf('record');
    // Spread after the record's fields, as are `id` and `goalId`, so that what was drawn for the
    // record can't replace them.
    const checkin = type === 5 && { routineId: id, dateRestrictedTo: '28-12-2026', total: 1 };
    return {
      type,
      name: `job${below(1e9)}`,
      // Long enough ago for others to have gone on since.
      item: { ...(type === 9 ? bundle : recordFor(place)), ...checkin, id, goalId, timestamp: START - 60 * MINUTE },
      ...oneOf([{}, { opened: null }, { opened: { ...recordFor(place), id, goalId } }]),
      ...oneOf([{}, { isUpdate: true }, { isDelete: true }, { isComplete: true }]),
      ...(seldom() && { movedFrom: { id: idOf('record'), goalId: idOf('folder'), text: SECRET } }),
    };
  };

  // Ann's, whoever asked last: nothing here reads `who`. Moves are two of five, and their target
  // may be the very place where the thing already is.
  const work = (): Work => ({
    what: oneOf(['edit', 'move', 'move', 'remove', 'say']),
    kind: oneOf(['task', 'diary']),
    id: idOf('record'),
    folder: idOf('own'),
    to: { id: idOf('record'), folder: idOf('own') },
  });

  // One request is made to suit many functions, so it names the same folder in several ways. It
  // mostly gives the asker's own id, and somebody else's in about one of eight.
  const askFunction = () => {
    const path = oneOf(FUNCTIONS);
    const goalId = idOf('folder');
    const request = {
      userId: seldom() ? person() : who,
      email: `${idOf('person')}@example.test`,
      goalId,
      bd: goalId,
      routineId: 'old',
      ...oneOf([{}, { goalIds: [goalId] }, { routines: [{ id: 'old', goalId }] }]),
      ...oneOf([{}, { isTasks: true, getRoutinesToo: true }, { getIsCompleted: true, isGetCompletedOnly: true }]),
      ...((path.includes('Mail') || path.includes('Email')) && {
        template: oneOf(['FOLDER_INVITE', 'TEAM_INVITE']),
        subject: 'Hello',
      }),
      start: START - DAY,
      end: START + DAY,
      minTime: START - DAY,
      maxTime: START + DAY,
    };
    return { path, body: path.includes('/WEB_') ? { data: request } : request };
  };

  /** What the realtime tree is asked for may also be all that lies above an entry. */
  const askTree = () => {
    const parts = fill(oneOf(TREE_PLACES)).split('/');
    // Keeps at least one part, so the root itself isn't asked for. Of `closed/board/history` a cut
    // leaves `/closed`, `/closed/board` or the whole.
    const p = `/${parts.slice(0, seldom() ? 1 + below(parts.length) : parts.length).join('/')}`;
    const latest = seldom() && { q: { l: 5, vf: 'r', i: '.key' }, t: 1 };
    const d = oneOf([null, SECRET, { text: SECRET, userId: who }]);
    return {
      path: TREE,
      body: oneOf([
        { a: 'g', b: { p } },
        { a: 'q', b: { p, h: '', ...latest } },
        { a: 'p', b: { p, d, ...(seldom() && { h: '' }) } },
        { a: 'm', b: { p: '/', d: { [p]: d } } },
      ]),
    };
  };

  // Whether there is a body decides the method: the first two are fetched by GET, and the empty
  // object makes the last one a POST.
  const askPage = (): Omit<Call, 'who'> =>
    oneOf([
      { path: `/getCommunityPostOgShare?curr=${idOf('post')}` },
      { path: `/v0/b/norim-local/o/${FILE}${oneOf(['', '?alt=media'])}` },
      { path: `/v0/b/norim-local/o?name=${FILE}`, body: {} },
    ]);

  const push = () => {
    const data = { postId: idOf('post'), messageThreadId: 'ann_bob', goalId: idOf('folder') };
    return { path: '/outside/push', body: [{ to: oneOf([person(), 'anonymous']), body: 'Hello', data }] };
  };

  const commit = () => ({ path: `/v1/${root}:commit`, body: { writes: several(write) } });
  // One job at a time, so that the answer and any harm belong to that job alone.
  const sync = () => ({ path: '/offline-sync/', body: { storedJobs: [job()] } });
  const read = () => ({
    path: `/v1/${root}:batchGet`,
    body: { documents: [`${root}/${fill(anyPlace())}`] },
  });
  // Borrows a read or a search and turns it into what a listener asks for, so both ways of reading
  // are tried with the same kinds of places and filters.
  const listen = () => {
    const { path, body } = oneOf([read, search])();
    if ('documents' in body) return { path: LISTEN, body: { documents: body } };
    // A listener can't follow a count or a sum, so of an aggregation only the search inside it is
    // kept.
    const { structuredQuery } = 'structuredQuery' in body ? body : body.structuredAggregationQuery;
    return {
      path: LISTEN,
      body: { query: { parent: path.slice('/v1/'.length, path.lastIndexOf(':')), structuredQuery } },
    };
  };
  // Ann's calls come before the outsider's, so that the outsider of the same round already meets
  // what she has changed.
  for (let count = 0; ; count++) {
    if (count === BEFORE_PUT_OUT) yield { who: 'ann', path: PUT_OUT };
    if (below(8) === 0) yield { who: 'ann', path: WORK, body: work() };
    // Outsiders are listed twice and the visitor once, which gives each outsider 2 of 11 rounds
    // and the visitor 1.
    who = oneOf([...OUTSIDERS, ...OUTSIDERS, VISITOR]);
    // Chooses among 16 builders without running them. Only the chosen one is called below, when
    // `who` is already set.
    const ask = oneOf([
      commit,
      commit,
      sync,
      sync,
      search,
      search,
      search,
      read,
      read,
      askFunction,
      askFunction,
      askTree,
      askTree,
      askTree,
      listen,
      oneOf([askPage, push]),
    ]);
    yield { who, ...ask() };
  }
}
