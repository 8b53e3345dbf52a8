import { isReadable } from '@/data/rules/shapes';
import { OF_READER } from '@/data/rules/storedFields';
import { folderIdIn, isFolderPath } from '@/data/rules/toldChanges';
import { AUTOMATION_ACTION, type AutomationAction } from '@/projects/records';
import { ANONYMOUS } from '@/social/records';
import { isPostOf, newsOfPost } from '@/social/rules/itemOfPost';
import { likeWords } from '@/social/rules/notices';
import type { NoteRecord, TaskRecord } from '@/tasks/records';
import { completionsIn } from '@/tasks/rules/completions';
import { completionsOf, getRecurrentTaskCompletionsFieldName } from '@/tasks/rules/dayTasks';
import { formerPlacesOf } from '@/tasks/rules/formerPlaces';
import { hasNewWords, wordedBy } from '@/tasks/rules/noteWords';
import type { Find, Look, Plain } from '../access/caller';
import { isSame } from '../access/conditions';
import { formerOf } from '../access/documents';
import { cameByInvitation, isForeignMaker, isId, nameOf, placeOfPost } from '../access/people';
import { placesNow } from '../access/tree';
import { isFormerVersion, itemPath, placesTold } from '../access/views';
import type { Backend } from '../Backend';
import { parsedOrNull } from '../json';
import { type Change, newDocumentId } from '../store/documents';
import { TOLD_TO_NOBODY, tellsStrangers } from '../store/hidePrivateFields';
import { digestOf } from '../store/tokens';
import { mergeOf, setOf, type Write } from '../store/writes';
import { correctWrites } from './correctWrites';

const noticeToNobody = new RegExp(`^users/${ANONYMOUS}/notifications/[^/]+$`);

/** Of a post whose readers know nobody to name. */
export function hiddenAuthorOf(look: Look, postId: unknown): string | null {
  const post = isId(postId) ? look(`posts/${postId}`) : null;
  return post?.isIncognito && isId(post.userId) ? post.userId : null;
}

/** Begins the names of notices that tell of likes. */
export const HIDDEN_LIKE = 'like_';

/**
 * Whoever likes a post tells its author by themselves. Here the backend knows who that is, and nobody else: not even by
 * trying in whose list there is a notice of that name. They say nothing else in this way, as nobody could tell strangers from friends.
 */
export function tellHiddenAuthors({ documents, now }: Pick<Backend, 'documents' | 'now'>): void {
  const { look } = documents;
  documents.onCommit((changes) => {
    const writes = changes.flatMap(({ path, after }): Write[] => {
      if (!noticeToNobody.test(path) || !after) return [];
      const { postId, userId } = after.plain;
      const author = hiddenAuthorOf(look, postId);
      if (!author) return [{ kind: 'delete', path }];
      const text = likeWords(nameOf(look, String(userId)), look(`posts/${postId}`) ?? {});
      const notice = { text, type: 'POST_LIKE', postId, userId, isRead: false, dateCreated: now() };
      const id = `${HIDDEN_LIKE}${digestOf(`${postId} ${userId}`)}`;
      return [{ kind: 'delete', path }, setOf(`users/${author}/notifications/${id}`, notice)];
    });
    if (writes.length) documents.commit(writes);
  });
}

/** What tells of a task or note who has done something. */
const DOERS = ['userId', 'updateByUserId', 'archivedByUserId'] as const;

type Item = Partial<TaskRecord & NoteRecord>;

/** What an item was before a commit, or what it came from by it. */
function formerItem({ path, before, after }: Change, lookBefore: Look, look: Look): Item | null {
  const versions = { path, before: before?.plain ?? null, after: after?.plain ?? null };
  return formerOf(versions, lookBefore, look) as Item | null;
}

interface Evidence {
  look: Look;
  find: Find;
}

/** A folder's rules act in the name of who made them, whoever sets them off. */
function isDoneByRule({ look, find }: Evidence, path: string, item: Item, field: (typeof DOERS)[number]): boolean {
  const [folderId, maker] = [folderIdIn(path), item[field]];
  if (!isId(maker) || isForeignMaker(look, folderId, maker)) return false;
  const rules = find(`goals/${folderId}/automations`, 'createdBy', maker);
  return rules.some((rule) => {
    const { typeCode, newTaskDetails } = (rule.action ?? {}) as Partial<AutomationAction>;
    // Most rules make none.
    if (field === 'userId') return !!newTaskDetails?.text && !hasNewWords(newTaskDetails, item);
    return field === 'updateByUserId' && typeCode === AUTOMATION_ACTION.SET_AS_COMPLETED;
  });
}

/**
 * Early apps call theirs what somebody has only changed. Of who came by a folder's link that isn't believed: what its members have
 * written would go from their days.
 */
function authorTakenAway({ path, before, after }: Change, writer: string, look: Look): string | null {
  const [author, told] = [before, after].map((state) => state?.plain.userId);
  if (!isId(author) || author === writer || told === author) return null;
  return cameByInvitation(look, folderIdIn(path) || String(before?.plain.goalId), writer) ? null : author;
}

const isNotePath = (path: string): boolean => /\/diary\/[^/]+$/.test(path);

/**
 * By whom and when a note was worded, or a task finished, changes only with its words or its tick: anybody joins an open folder, and would
 * else take it from thousands. Gives what it was where somebody says otherwise, as early apps do, which write back what they knew.
 */
function stampTakenAway({ path, before, after }: Change, writer: string): Plain {
  if (!before || !after) return {};
  const [was, is] = [before.plain as Item, after.plain as Item];
  const [daysBefore, daysAfter] = [was, is].map((item) => (item.isRecurrent ? completionsOf(item, writer).length : 0));
  const isTicked = !was.isCompleted !== !is.isCompleted || daysBefore !== daysAfter;
  if (isNotePath(path) ? hasNewWords(was, is) : isTicked) return {};
  const stamp = (['lastUpdate', 'updateByUserId'] as const).filter((field) => !isSame(was, is, field));
  return Object.fromEntries(stamp.map((field) => [field, was[field]]));
}

/**
 * Members may change each other's tasks and notes, but speak for nobody else: anybody may join an open folder. What was
 * there, or comes from another place, keeps its author, and a note says who has changed its words last.
 */
export function nameWhoWrites(backend: Pick<Backend, 'documents'>): void {
  const { look } = backend.documents;
  correctWrites(backend, (change, { writer, lookBefore, find }) => {
    const { path, after } = change;
    const told = after && itemPath.test(path) ? (after.plain as Item) : null;
    const author = told && authorTakenAway(change, writer, look);
    if (!told) return null;
    const kept = { ...(author && { userId: author }), ...stampTakenAway(change, writer) };
    const item: Item = { ...told, ...kept };
    const isNote = isNotePath(path);
    const others = DOERS.filter((field) => item[field] != null && item[field] !== writer);

    const former = isNote || others.length ? formerItem(change, lookBefore, look) : null;
    const isTicked = !!former && !former.isCompleted && !!item.isCompleted;
    const isTold = (field: (typeof DOERS)[number]) =>
      item[field] !== former?.[field] || (isTicked && field === 'updateByUserId');
    const forged = others.filter(
      (field) => isTold(field) && (isNote || !isDoneByRule({ look, find }, path, item, field)),
    );
    const isReworded = isNote && former && (hasNewWords(former, item) || wordedBy(former) !== wordedBy(item));
    if (isReworded && wordedBy(item) !== writer) forged.push('updateByUserId');
    const rightly = { ...kept, ...Object.fromEntries(forged.map((field) => [field, writer])) };
    return Object.keys(rightly).length ? mergeOf(path, rightly) : null;
  });
}

/** Early versions took anything. */
const sourcesOf = (item: Item) => (isReadable('formerPlaces', item.formerPlaces) ? formerPlacesOf(item) : []);

/**
 * What was said of an item in other places is shown with it. Only what really comes from there may name them, or somebody's
 * yes would stand below what they have never seen. Nor does a place go that whoever writes doesn't see.
 */
export function keepTalkInPlace(backend: Pick<Backend, 'documents' | 'now'>): void {
  const keyOf = ({ goalId, id }: Partial<TaskRecord>) => `${goalId}/${id}`;
  correctWrites(backend, (change, { writer, changes, lookBefore }) => {
    const { path, before, after } = change;
    const id = path.slice(path.lastIndexOf('/') + 1);
    // Nothing is shown from there any more.
    if (!after && isFolderPath(path)) return setOf(`backend_deleted_folders/${id}`, { id });
    if (!after && before?.plain.status === 'ACCEPTED' && /^goals\/[^/]+\/users\/[^/]+$/.test(path))
      return setOf(`backend_left_folders/${newDocumentId()}`, { id: folderIdIn(path), uid: id, at: backend.now() });
    if (!after || !itemPath.test(path) || !(after.plain.formerPlaces || before?.plain.formerPlaces)) return null;

    const left = changes.filter((each) => each.before && !each.after && itemPath.test(each.path));
    const sources = left.map((each) => ({
      goalId: folderIdIn(each.path) || String(each.before?.plain.goalId),
      id: each.path.slice(each.path.lastIndexOf('/') + 1),
    }));
    const told = new Set(sourcesOf(after.plain as Item).map(keyOf));
    const known = sourcesOf(formerItem(change, lookBefore, backend.documents.look) ?? {});
    const formerPlaces = formerPlacesOf({
      formerPlaces: [...sources.filter((place) => told.has(keyOf(place))), ...known],
    });
    const places = new Set(formerPlaces.map(keyOf));
    const here = { goalId: folderIdIn(path) || String(after.plain.goalId), id };
    const mover = `${writer} ${path.includes('/diary/') ? 'note' : 'task'}`;
    // They say in each of these folders where it is now, for when that is deleted. Somebody else may have put another item in
    // its place there, or a note beside a task, and moved that.
    const signs = formerPlaces.flatMap((place) => {
      const sign = `goals/${place.goalId}/left/${place.id}`;
      const known = placesNow(backend.documents.look(sign) ?? {});
      // What was said in a deleted folder may have gone along already, and would do so again.
      const isNew = !known.has(mover) && !!backend.documents.look(`goals/${place.goalId}`);
      const [name = isNew ? mover : null] =
        [...known].find(([, now]) => keyOf(now) === keyOf(here) || places.has(keyOf(now))) ?? [];
      return name && keyOf(known.get(name) ?? {}) !== keyOf(here) ? mergeOf(sign, { [name]: here }) : [];
    });
    return isSame(after.plain, { formerPlaces }, 'formerPlaces') ? signs : [mergeOf(path, { formerPlaces }), ...signs];
  });
}

const relatedTo = ({ dependenciesArray }: Item) => (Array.isArray(dependenciesArray) ? dependenciesArray : []);

/**
 * Related tasks in other folders are seen by who is in those, and apps write the list back as their person knows it: what
 * they don't see of it stays.
 */
export function keepUnseenRelations(backend: Pick<Backend, 'documents'>): void {
  const { look } = backend.documents;
  correctWrites(backend, (change, { writer, lookBefore, isMember }) => {
    const { path, after } = change;
    if (!after || !itemPath.test(path)) return null;
    const former = formerItem(change, lookBefore, look) ?? {};
    const isIn = (folderId: string) => isMember(folderId, writer);
    const { dependenciesArray: seen } = placesTold(former, folderIdIn(path) || after.plain.goalId, isIn) as Item;
    if (!seen) return null;
    const told = relatedTo(after.plain as Item);
    const known = new Set([...seen, ...told].map((each) => each?.taskId));
    const unseen = relatedTo(former).filter((each) => !known.has(each?.taskId));
    return unseen.length ? mergeOf(path, { dependenciesArray: [...told, ...unseen] }) : null;
  });
}

/** With its folder and id. */
const publishable = /^(goals\/[^/]+)\/(?:diary|images)\/([^/]+)$/;

/**
 * What is in a public folder is a post as well. Everybody would go on reading there what its author has taken out of it, or
 * taken back on a phone that was offline.
 */
export function keepPostsAsTheirItems(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, before, after }, { writer, changes, look }) => {
    const { attachmentCollectionName: kind, attachmentId, goalId } = after?.plain ?? {};
    if (!before && kind === 'diary' && path === `posts/${attachmentId}`) {
      // Whoever lost their line before it was published may have worded the note anew since. What others have made of it
      // they say in their own name.
      const note = look(`goals/${goalId}/diary/${attachmentId}`);
      if (!note || wordedBy(note) !== writer) return null;
      return mergeOf(path, { body: note.text || ' ', imageUrl: note.imageUrl ?? null });
    }
    const [, folder = '', id] = publishable.exec(path) ?? [];
    const post = `posts/${id}`;
    const known = id && before ? look(post) : null;
    if (!before || known?.userId !== writer || !isPostOf(known, path)) return null;
    if (!after) return { kind: 'delete', path: post };
    // Where others have worded the note as well, its author's own words came along.
    if (changes.some((each) => each.path === post)) return null;
    const news = newsOfPost(before.plain, after.plain);
    return Object.keys(news).length && look(folder)?.access_level === 'PUBLIC' ? mergeOf(post, news) : null;
  });
}

/**
 * Everybody reads its id before its author's app has made a post of it. Whoever was there first could keep it from being
 * published for good, also by what they say below a post that they delete.
 */
export function keepPlacesOfPosts(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, before, after }, { look }) => {
    const [, folder = '', id = ''] = publishable.exec(path) ?? [];
    if (!id || before || !isId(after?.plain.userId) || look(folder)?.access_level !== 'PUBLIC') return null;
    const place = placeOfPost(id);
    return look(place) ? null : setOf(place, { userId: after.plain.userId });
  });
}

/** Which folders something lies in, lay in or has to do with. */
const NAMING_FOLDERS = ['goalId', 'formerPlaces', 'dependenciesArray'];

const isList = (value: unknown): value is Plain[] => Array.isArray(value);
const withoutFolders = (item: Plain): Plain =>
  Object.fromEntries(Object.entries(item ?? {}).filter(([field]) => !NAMING_FOLDERS.includes(field)));

/**
 * Everybody reads templates, and whoever knows the id of a folder that is shared by link opens it. Apps call a project's template as
 * the folder that it was saved from, and save the same one again in its place.
 */
export function keepSourcesOfTemplates(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, after }, { look }) => {
    const [, id] = /^project_templates\/([^/]+)$/.exec(path) ?? [];
    if (!id || !after || !look(`goals/${id}`)) return null;
    const saved = parsedOrNull(String(after.plain.tasks));
    const told = { ...after.plain, tasks: JSON.stringify(isList(saved) ? saved.map(withoutFolders) : []) };
    return [{ kind: 'delete', path }, setOf(`project_templates/${digestOf(id)}`, told)];
  });
}

export function keepAmongMembers(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, after }) =>
    isFolderPath(path) && after && tellsStrangers(after.plain) ? mergeOf(path, TOLD_TO_NOBODY) : null,
  );
}

/**
 * Apps join to a folder what it is to their person. Stored there by its owner, it stood for all others until they had read
 * their own: no page of it opened, and they couldn't leave.
 */
export function keepReadersApart(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, after }) => {
    const told = isFolderPath(path) && after ? OF_READER.filter((field) => field in after.plain) : [];
    return told.length ? mergeOf(path, Object.fromEntries(told.map((field) => [field, undefined]))) : null;
  });
}

const ARCHIVING = ['archivedByUserId', 'dateArchived', 'dateArchivedFormatted'];

/**
 * What lies in its folder isn't archived. Where a member says so all the same, nobody could change it, tick it off or bring
 * it back.
 */
export function keepOutOfArchive(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, after }) => {
    const isInFolder = !!folderIdIn(path) && itemPath.test(path);
    const told = isInFolder ? ARCHIVING.filter((field) => after?.plain[field]) : [];
    return told.length ? mergeOf(path, Object.fromEntries(told.map((field) => [field, null]))) : null;
  });
}

/**
 * Folders list what is done, and what is to be done, by its date, and projects what stands in a column: what said one of these no more
 * nobody would find.
 */
export function keepInLists(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, before, after }) => {
    if (!before || !after || !folderIdIn(path) || !itemPath.test(path)) return null;
    const [was, is] = [before.plain, after.plain];
    const isLost = typeof was.isCompleted === 'boolean' && typeof is.isCompleted !== 'boolean';
    const lost = ['columnId', 'dateCreated'].filter((field) => was[field] != null && is[field] == null);
    const kept = Object.fromEntries(lost.map((field) => [field, was[field]]));
    return isLost || lost.length ? mergeOf(path, { ...kept, ...(isLost && { isCompleted: !!is.isCompleted }) }) : null;
  });
}

const PEOPLE = ['usersArray', 'alertedUsers'];

/** Somebody was named a thousand times in each of hundreds of tasks, which everybody loads with their day, and no page shows it. */
export function namePeopleOnce(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, after }) => {
    if (!after || !itemPath.test(path)) return null;
    const lists = PEOPLE.flatMap((field) => {
      const people = after.plain[field];
      const once = Array.isArray(people) ? [...new Set(people)] : [];
      return Array.isArray(people) && once.length < people.length ? [[field, once]] : [];
    });
    return lists.length ? mergeOf(path, Object.fromEntries(lists)) : null;
  });
}

/** Days that all members of a task have ticked off. A record has room for half as many again. */
const MOST_TICKS = 50_000;

/** Their latest days. Where hundreds tick a task off, it would be full within a year, and nobody could do so any more. */
function withinRoom(task: Plain, field: string): Plain {
  const lists = Object.values(completionsIn(task)).filter(Array.isArray);
  const all = lists.reduce((sum, { length }) => sum + length, 0);
  const most = Math.floor(MOST_TICKS / lists.length);
  const own = task[field];
  return all > MOST_TICKS && Array.isArray(own) && own.length > most ? { [field]: own.slice(-most) } : {};
}

/**
 * Each member ticks off their own days, and sees only these. Early apps write all of a task back as they knew it. It may also
 * lie in a folder for a while where the others aren't, and come back to them. And whoever could add days for made-up people
 * would leave no room for theirs.
 */
export function keepOthersTicks(backend: Pick<Backend, 'documents'>): void {
  const { look } = backend.documents;
  correctWrites(backend, (change, { writer, lookBefore }) => {
    const { path, after } = change;
    if (!after || !itemPath.test(path)) return null;
    const own = getRecurrentTaskCompletionsFieldName(writer);
    const known: Plain = completionsIn(formerItem(change, lookBefore, look) ?? {});
    const others = Object.keys({ ...known, ...completionsIn(after.plain) }).filter(
      (field) => field !== own && !isSame(known, after.plain, field),
    );
    const ticks = {
      ...Object.fromEntries(others.map((field) => [field, known[field]])),
      ...withinRoom(after.plain, own),
    };
    return Object.keys(ticks).length ? mergeOf(path, ticks) : null;
  });
}

/**
 * A task's former version is read by who has kept it. Whoever adds something to somebody else's, as which rules have begun,
 * would be taken for that one: then no more of it stays than the task still says.
 */
export function keepFormerVersions(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, before, after }, { writer, lookBefore }) => {
    if (!before || !after || before.writer === writer || !isFormerVersion(path)) return null;
    const task = lookBefore(path.replace('/OLD_TASKS/', '/task/'));
    const isOwn = (field: string) => field === 'begunRules' || isSame(task, after.plain, field);
    const own = Object.entries(after.fields).filter(([field]) => isOwn(field));
    return own.length < Object.keys(after.fields).length
      ? { kind: 'set', path, fields: Object.fromEntries(own) }
      : null;
  });
}
