import { isDeepStrictEqual } from 'node:util';
import { archivePathOf } from '@/data/rules/storedFields';
import { isChangeOf, isOfFolder } from '@/data/rules/toldChanges';
import { dayText, MINUTE } from '@/dates/rules/days';
import type { AutomationAction } from '@/projects/records';
import { isChangeable } from '@/projects/rules/automationAction';
import { itemOfPost } from '@/social/rules/itemOfPost';
import { threadIdOf } from '@/social/rules/threadId';
import type { TaskRecord } from '@/tasks/records';
import { alertedUsersOf } from '@/tasks/rules/reminderTimes';
import { POINT_COUNTERS, PRIVATE_USER_FIELDS } from '@/users/records';
import { calendarOf } from '@/users/rules/calendarOf';
import { plainValue } from '../store/values';
import type { Write } from '../store/writes';
import type { Plain } from './caller';
import {
  addressInvited,
  all,
  any,
  anything,
  bytesOf,
  type Condition,
  changesOnly,
  changing,
  forAll,
  isSame,
  keeping,
  keepingFlags,
  legible,
  lettersOf,
  listed,
  listing,
  meInOrOut,
  member,
  mine,
  naming,
  number,
  own,
  owner,
  participant,
  type Request,
  reader,
  repeating,
  type Step,
  saying,
  signedIn,
  templateAdmin,
  upTo,
  upToBytes,
  upToLetters,
  weightOf,
} from './conditions';
import {
  cameByInvitation,
  holds,
  isId,
  isInvited,
  isMember,
  isOpenToAll,
  isOwner,
  isStrangerIn,
  leavingPath,
  mayAskIn,
  placeOfPost,
  removalPath,
  sharedFolders,
  teamPath,
} from './people';
import { mailing, memberOfNamedFolder, notifying, participantOfNamedThread } from './queueConditions';
import {
  asking,
  askingForMe,
  byIdsAlone,
  byTimeAlone,
  hidingAuthors,
  latestEarners,
  myTeamMates,
  myThreads,
  notByIds,
  ownOrOfMyFolder,
  type Search,
} from './searches';

export interface Rights {
  /**
   * Of documents whose path says whose they are: to anybody else not even a refusal tells whether there is one. Where
   * only the person themselves reads, it needn't be said.
   */
  ask?: Condition;
  /** The same for all documents of the collection, so that it can be asked once for a query. */
  read?: Condition;
  /** Depends on the document's own fields. */
  readEach?: Condition;
  /** Queries that are allowed; without it, all are where `read` holds, and none where `readEach` does. */
  searches?: Search;
  create?: Condition;
  update?: Condition;
  remove?: Condition;
  /** Others leave something there, and never learn what else there is: by what they write it must be certain that they can't. */
  unseen?: Unseen;
}

interface Unseen {
  isOpen(ids: Request['ids']): boolean;
  takes(write: Write): boolean;
}

export const MOST_LETTERS = { light: 100_000, portable: 200_000 };

/**
 * Far more than such a record holds. Whoever is put out of a folder is removed together with theirs, and one change
 * takes only so much.
 */
const light = upToLetters(MOST_LETTERS.light);
/** Of what people have a hundred of at a time, such as each other's profiles. Twice the longest text. */
const portable = upToLetters(MOST_LETTERS.portable);
/** Of what comes by itself: five times the longest text. */
const short = upToLetters(50_000);
const sendable = all(legible, short);
const MOST_BYTES_SAID = 12_000;
/**
 * Four times what people may write in a chat, in any script. Twenty are a page of it, which comes with all that others have stored
 * beside their words, and the list of talks has twenty-five.
 */
const sayable = all(legible, upToBytes(MOST_BYTES_SAID));
/** A few long addresses and a line below them. Whoever opens a folder waits for its latest fifty pictures. */
const pinnable = upToBytes(10_000);
/** Hundreds of reached milestones. Whoever opens a folder's list of people reads those of all its members. */
const small = upToLetters(20_000);
/** Two addresses and some ids. Hundreds of strangers may send somebody one, who reads them all with their team. */
const tiny = upToLetters(2000);

type Part = (field: string, value?: unknown) => boolean;

/**
 * What grows by other hands, or by itself, has room of its own. Weighed together, one would take the other's: what has made a
 * record too large could be put in the place of something else, and grow anew.
 */
const ofPart = (size: Condition, isIn: Part): Condition => {
  const partOf = (record: Request['next']) =>
    record && Object.fromEntries(Object.entries(record).filter(([field, value]) => isIn(field, value)));
  return ({ stored, next, ...request }) => size({ ...request, stored: partOf(stored), next: partOf(next) });
};

const inParts = (size: Condition, isIn: Part): Condition =>
  all(
    ofPart(size, isIn),
    ofPart(size, (...each) => !isIn(...each)),
  );

// People

/**
 * Some notices the backend names after what they tell of. Whoever could try such a name with one person after the other
 * would find out who follows a post, or who writes to whom.
 */
const underNoKnownName: Unseen['isOpen'] = ({ n }) => !n?.includes('_');

/** Nothing of what stands there has a part in it. */
const newNotice: Unseen = {
  isOpen: underNoKnownName,
  takes: (write) => write.kind === 'set' && !write.mask,
};

/** No more than rights allow, whatever the figures are: one that is raised beyond all bounds and lowered again tells what it was. */
const pointsOfDay: Unseen = {
  isOpen: () => true,
  takes: (write) =>
    write.kind === 'set' &&
    !write.mustBe &&
    !!write.mask?.every(([field]) => field === 'lastUpdatedPoints') &&
    !!write.transforms?.every(
      ({ change, value }) => change === 'increment' && [0, 1, 2].includes(Number(plainValue(value))),
    ),
};

const calendarOfReceiver = ({ ids, look }: Request) => calendarOf(look(`users/${ids.u}`));

/** Clocks of phones are seldom further off. */
const CLOCK_ERROR = 10 * MINUTE;

/** A moment on another day would make today's points those of a day gone by. */
const toNow: Step = (_, is, request) => {
  const { now } = request;
  if (typeof is !== 'number' || !(Math.abs(is - now) <= CLOCK_ERROR)) return false;
  const dayOf = calendarOfReceiver(request);
  return dayOf(is) === dayOf(now);
};

/** What one award may give to somebody else. */
const award = { ...forAll(POINT_COUNTERS, upTo(2)), lastUpdatedPoints: toNow };

/** Of a day gone by, the steps that are allowed would tell a stranger how much was earned on it. */
const onTheirToday: Condition = (request) => {
  const dayOf = calendarOfReceiver(request);
  return [-CLOCK_ERROR, CLOCK_ERROR].some((error) => dayText(dayOf(request.now + error)) === request.ids.day);
};
const awardingToday = all(onTheirToday, changing(award));

/** The first award of a day clears the points of an earlier one. */
const startingDay: Step = (_, is, request) => {
  const last = request.stored?.lastUpdatedPoints;
  if (is !== 0 || typeof last !== 'number') return false;
  const dayOf = calendarOfReceiver(request);
  return dayOf(last) !== dayOf(request.now);
};
const todaysTotalPoints: Step = (...step) => startingDay(...step) || upTo(2)(...step);

const addingNone =
  (...fields: readonly string[]): Condition =>
  ({ stored, next }) =>
    fields.every((field) => next?.[field] == null || isSame(stored, next, field));

/** Everybody signed in may read a user's document. */
const holdingNoSecrets = addingNone(...PRIVATE_USER_FIELDS);
/**
 * The backend reads somebody's calendar with what stands there, and stores it itself. Whoever has known their password may
 * have copied it, and would go on reading that calendar through an account of their own.
 */
const linkingNoCalendar = addingNone('gObject');

/** Something is noted there of each event: after some years it would leave no room for anything else. */
const portableBesideEvents = inParts(portable, (field) => field === 'userEvents');

const ownProfile = all(
  own,
  keepingFlags('isAdmin', 'isNorim', 'hasSeenInspirationWall'),
  holdingNoSecrets,
  legible,
  portableBesideEvents,
);

const aboutMyFolder: Condition = ({ me, stored, look }) => isId(stored?.goalId) && isOwner(look, stored.goalId, me);

/** What isn't in somebody's list they couldn't leave, and would stay linked with its owner. */
const ofFormerMember: Condition = ({ ids, stored, lookAhead }) =>
  !isMember(lookAhead, stored?.goalId as string, ids.u as string);

const asGoalmate: Condition = ({ me, ids, look, find }) =>
  ids.other === me && sharedFolders(look, find, me, ids.u as string).length > 0;

const myTeam: Condition = ({ me, ids }) => ids.team?.startsWith(`${me}_`) ?? false;
const theirTeam: Condition = ({ me, ids }) => ids.team?.endsWith(`_${me}`) ?? false;
const teamNamedRightly: Condition = ({ me, ids, next }) => ids.team === `${me}_${next?.userId}`;
/**
 * Who has left me isn't asked again. And who is asked goes by their address: anybody may have signed up with it, so only
 * who has proven it says yes.
 */
const mayBeMates = ({ caller, me, look }: Request, uid: unknown): boolean => {
  if (!isId(uid) || look(leavingPath(uid, me))) return false;
  return caller.isVerified || !look(teamPath(uid, me)) || look(teamPath(me, uid)) !== null;
};
const addingToTeam: Condition = all(
  tiny,
  myTeam,
  teamNamedRightly,
  naming('ownerId'),
  (request) => mayBeMates(request, request.next?.userId),
  // The other one reads whose it is before they say yes.
  ({ caller, next }) => next?.ownerEmail == null || next.ownerEmail === caller.email,
);

/** The backend tells the added person, and notes who asks. */
const inMyTeam: Step = (was, is, request) => {
  const { me, ids } = request;
  const isAdded = holds(is, me) && !holds(was, me);
  return meInOrOut(was, is, request) && (!isAdded || mayBeMates(request, ids.u));
};

// Folders

const folderCounters = [
  'totalUsers',
  'totalTasks',
  'totalNotes',
  'totalImages',
  'totalRoutines',
  'totalReadings',
  'totalItems',
  'totalLikes',
  'totalImpressions',
  'totalComments',
];
const newsOfFolder = [
  'hasComments',
  'latestComment',
  'lastUpdated',
  'lastUpdatedBy',
  'lastUpdateDesc',
  'lastUpdateType',
];
const arrangement = ['labelsArray', 'columns', 'customFields', 'rank', 'fixedGoalBackground'];
const fieldsOfMembers = [...arrangement, ...newsOfFolder, ...folderCounters];

/** From one account anybody emptied all projects that are open to all within seconds. */
const notAsStranger: Condition = ({ me, ids, look }) => !isStrangerIn(look, ids.g as string, me);
/** Each person says by its rank where it stands among their own. */
const keepingArrangement = keeping(...arrangement.filter((field) => field !== 'rank'));

const isBrief = (value: unknown): boolean =>
  value === null || (typeof value !== 'object' && String(value).length <= 1000 && bytesOf(value) <= 3100);
const brief: Step = (_, is) => isBrief(is);

/** What a deleted folder leaves behind must not fall to whoever makes a new one with its id. */
const unused: Condition = ({ ids, look, find }) =>
  look(`deleted_goals/${ids.g}`) === null && find(`goals/${ids.g}/users`).length === 0;

const isOpen = (folder: Request['next']) => folder?.access_level === 'PUBLIC';

/**
 * Everybody reads the public ones with their list, of which eight load at a time: a phone's line takes a quarter of a second for the
 * 75,000 bytes that each may hold. In Japanese sixty labels and twice as many choices of fields take a third of that. Of what has long
 * been larger, nothing must be taken away; but as long as it was closed, that held nobody up.
 */
const lightFolder = (isIn: Part, most: number, mostIfOpen: number): Condition => {
  const [closed, open] = [most, mostIfOpen].map((bytes) => ofPart(upToBytes(bytes), isIn)) as [Condition, Condition];
  return (request) => {
    if (!isOpen(request.next)) return closed(request);
    return open(isOpen(request.stored) ? request : { ...request, stored: null });
  };
};

/**
 * Whoever writes a task says so in its folder, and whoever arranges their folders in which place it is. That takes nobody's room, so
 * it never fails because somebody has filled one.
 */
const isOfMembers: Part = (field, value) =>
  fieldsOfMembers.includes(field) && !Number.isFinite(value) && !(newsOfFolder.includes(field) && isBrief(value));
const isOfOwner: Part = (field) => !fieldsOfMembers.includes(field);

/**
 * Ten times what a large project says of its columns, labels and fields. Each member's day begins with all of it, also beside its
 * habits, and what somebody has put into a column where no page shows it nobody finds again.
 */
const lightForMembers = lightFolder(isOfMembers, 100_000, 30_000);
/** More, so that its owner adds a column also where a guest has left no room. */
const lightForOwner = lightFolder(isOfMembers, 150_000, 45_000);
/** Their copy of a deleted one has to be made in the same change. */
const wordsOfOwner = lightFolder(isOfOwner, 150_000, 30_000);

/** Who accepts an invitation has any folder in all their lists. */
const fitForLists: Condition = all(lightForOwner, wordsOfOwner, (request) => {
  const { title = null, description = null } = request.next ?? {};
  return legible({ ...request, next: { title, description } });
});

/** Whatever it holds, its owner may close or finish it. */
const closing = changing({
  ...forAll(newsOfFolder, brief),
  access_level: (_, is) => is === 'PRIVATE',
  isSharedByLink: (_, is) => is === false,
  isMarkedCompletedByOwner: (_, is) => is === true,
});

const keptAsCopy: Condition = ({ ids, lookAhead }) => lookAhead(`deleted_goals/${ids.g}`) !== null;

const withMyJoining: Step = (was, is, request) =>
  request.lookAhead(`goals/${request.ids.g}/users/${request.me}`)?.status === 'ACCEPTED' && upTo(1)(was, is, request);

const inviting: Condition = (request) => {
  const { me, ids, look } = request;
  const [folderId, uid] = [ids.g as string, ids.u as string];
  const isNew = !isMember(look, folderId, uid);
  // Whom the owner has put out, nobody else brings back: it may be the same person with a second account.
  const mayCome = look(removalPath(folderId, uid)) === null || isOwner(look, folderId, me);
  return (
    isNew && mayCome && mayAskIn(look, folderId, me) && all(saying('status', 'PENDING'), naming('invitedBy'))(request)
  );
};

const joining: Condition = (request) => {
  const { caller, me, ids, stored, next, look } = request;
  const folderId = ids.g as string;
  const mayJoin =
    isInvited(look, folderId, caller) ||
    (isOpenToAll(look(`goals/${folderId}`)) && look(removalPath(folderId, me)) === null);
  // It stays in the record as the sign that they agreed, and nobody gives it to themselves. Apps also repeat it where
  // whoever has asked them was put out since.
  const tellsTruth = next?.invitedBy == null || (caller.isVerified && isSame(stored, next, 'invitedBy'));
  return mayJoin && tellsTruth && stored?.status !== 'OWNER' && all(own, saying('status', 'ACCEPTED'))(request);
};

const owning: Condition = (request) =>
  request.lookAhead(`goals/${request.ids.g}`)?.userId === request.me && all(own, saying('status', 'OWNER'))(request);

/** Twice what points and progress take. */
const MOST_OF_GUESTS_RECORD = 4000;
/**
 * Anybody joins an open folder with a thousand accounts, and to put them out its owner has to read all their records. Beside that little,
 * these say which of the folder's milestones their person has reached.
 */
const smallRecord: Condition = (request) => {
  if (upToLetters(MOST_OF_GUESTS_RECORD)(request)) return true;
  const { milestones } = request.look(`goals/${request.ids.g}`) ?? {};
  return (
    small(request) && (!isGuest(request) || upToLetters(MOST_OF_GUESTS_RECORD + lettersOf({ milestones }))(request))
  );
};

const inThisFolder = repeating('goalId', 'g');

const tellingInTurn: Condition = ({ me, ids, next }) => isChangeOf(me, ids.c as string) && Number.isFinite(next?.at);

const tellingOthers: Condition = all(
  member,
  short,
  tellingInTurn,
  // All who have the folder open follow it by themselves.
  ({ ids, next }) => isOfFolder(next ?? {}, ids.g as string),
);

/**
 * Each app of the person listens to all of them. Whoever had signed up with their address before could leave so many that
 * these would hear nothing more of each other.
 */
const tellingMyself: Condition = all(own, light, tellingInTurn);

/** Until when something counts as deleted only the backend says. */
const markingJob: Condition = all(own, tiny, addingNone('at'));

/** What a new item was until now: in or out of the archive, or in the folder that it leaves by the same batch. */
export function formerRecord({
  ids,
  next,
  look,
  lookAhead,
}: Pick<Request, 'ids' | 'next' | 'look' | 'lookAhead'>): Plain | null {
  const { goalId, formerPlaces } = (next ?? {}) as Pick<TaskRecord, 'goalId' | 'formerPlaces'>;
  const folderId = ids.g ?? goalId;
  const twin = ids.t && isId(folderId) && look(ids.g ? archivePathOf(ids.t) : `goals/${folderId}/task/${ids.t}`);
  // One of another folder may have the same id, and is nothing to whoever writes.
  if (twin && (twin.goalId ?? folderId) === folderId) return twin;
  const [left] = formerPlaces ?? [];
  const places = left ? [`goals/${left.goalId}/${ids.t ? 'task' : 'diary'}/${left.id}`] : [];
  // Of notes there are none: it would say in its author's name what others have made of a task.
  if (left && ids.t) places.push(archivePathOf(left.id));
  const former = places.filter((path) => lookAhead(path) === null).map(look);
  return former.find(Boolean) ?? null;
}

/**
 * Of who came by a folder's link: twice what people may write in a task, a note or a habit, in any script. Each member's day begins with
 * hundreds, and boards have thousands: they could hide much in all of them, which would stay when they are put out. Others keep lists
 * of hundreds of steps or pictures in one.
 */
const [MOST_OF_GUESTS_ITEM, MOST_OF_ITEM] = [40_000, 200_000];

const folderOfItem = ({ ids, next }: Pick<Request, 'ids' | 'next'>): unknown => ids.g ?? next?.goalId;
const isGuest = (request: Request): boolean => {
  const folderId = folderOfItem(request);
  return !isId(folderId) || !cameByInvitation(request.look, folderId, request.me);
};

/** Guests go on with what others have made longer, and everybody with what was so before that was asked. */
const easyToLoad: Condition = (request) => {
  const before = weightOf(request.stored);
  if (upToBytes(MOST_OF_GUESTS_ITEM)(request) || (before > MOST_OF_ITEM && !isGuest(request))) return true;
  return upToBytes(MOST_OF_ITEM)(request) && (before > MOST_OF_GUESTS_ITEM || !isGuest(request));
};
const isTick: Part = (field) => field.endsWith('_completions');
/**
 * Or nobody could tick off a full one. What the backend puts back (`keepInLists`) would else come on top each time that somebody leaves it
 * out, until there is no bound any more.
 */
const isSmall: Part = (field) =>
  ['isCompleted', 'lastUpdate', 'lastUpdated', 'updateByUserId', 'columnId', 'dateCreated'].includes(field);
/** A large team has thousands in a task, which come one by one. */
const growingByTicks: Condition = ({ stored, next, isOfAnySize }) =>
  isOfAnySize || bytesOf(next) <= Math.max(MOST_OF_GUESTS_ITEM, bytesOf(stored) + 2000);
const easyBesideTicks = all(
  ofPart(growingByTicks, isTick),
  ofPart(easyToLoad, (field) => !isTick(field) && !isSmall(field)),
);
/** Also of what goes into the archive, out of it or to another folder. But a guest could have filled it in one of their own. */
const easyItem: Condition = (request) => {
  const { stored } = request;
  const former = stored ?? formerRecord(request);
  const folderId = folderOfItem(request);
  const isBrought = !stored && !!former && (former.goalId ?? folderId) !== folderId;
  return easyBesideTicks({ ...request, stored: isBrought && isGuest(request) ? null : former });
};

/**
 * Phones ring for whom an item names, so nobody names others. What comes from the archive or another folder rings as
 * before. Early versions only say that somebody is reminded: the backend notes that it is who says so.
 */
const ringingForMe: Condition = (request) => {
  const { me, stored, next } = request;
  if (!next?.alertedUsers && !next?.isAlertMe) return true;
  const isUnnamed = !(next.alertedUsers as string[] | undefined)?.length && next.userId === stored?.userId;
  const before = stored ?? formerRecord(request) ?? {};
  const allowed = new Set([me, ...alertedUsersOf(before)]);
  return isUnnamed || alertedUsersOf(next).every((uid) => allowed.has(uid));
};

/** What a rule does it does in the name of whoever sets it off, by their app, which may be an old one. */
const actingForNobodyElse: Condition = ({ me, next }) => {
  const { property, newTaskDetails } = (next?.action ?? {}) as Partial<AutomationAction>;
  const { userId = null } = newTaskDetails ?? {};
  const isTheirs = userId === null || userId === me;
  return (
    (!property || isChangeable(property)) && isTheirs && alertedUsersOf(newTaskDetails ?? {}).every((uid) => uid === me)
  );
};

/**
 * A task to be made, and a choice of columns or labels; early apps also name all members in one. Each change of a task loads all
 * rules, also those of who was put out, and no page shows how long one is.
 */
const easyRule: Condition = (request) => {
  const { totalUsers } = request.look(`goals/${request.ids.g}`) ?? {};
  return upToBytes(100_000 + 500 * (Number(totalUsers) || 1))(request);
};

/** Whoever ticks off steps leaves there what others have said. */
const tickingSteps: Step = (was, is) => {
  const wordsOf = (step: unknown) => (step && typeof step === 'object' ? { ...step, isCompleted: null } : step);
  return Array.isArray(was) && Array.isArray(is) && isDeepStrictEqual(was.map(wordsOf), is.map(wordsOf));
};

/** Nobody named is everybody: who took on such a task would take it from all others. */
const takingOn: Step = (was, ...step) => Array.isArray(was) && meInOrOut(was, ...step);

/** The author that early apps say stays as it was, and so do the alerts and ticks of others. */
const takingNothingAway = ofPart(
  changing({
    ...forAll(['isCompleted', 'lastUpdate', 'lastUpdated', 'updateByUserId', 'isAlertMe', 'alertedUsers'], anything),
    ...forAll(['position', 'index', 'columnId'], brief),
    chosenTaskStatus: (_, is) => bytesOf(is) <= 5000,
    userId: (was, is, { me }) => isId(was) && is === me,
    subTasks: tickingSteps,
    usersArray: takingOn,
  }),
  (field) => !isTick(field),
);

/**
 * Anybody joins a folder that is open to all by a single request. Whoever has come so adds things of their own, and does to those of
 * others what takes nothing away. What they bring along from another folder isn't of this one.
 */
const leavingOthersWork: Condition = (request) => {
  const { me, ids, stored, next, look } = request;
  const folderId = ids.g ?? (stored ?? next)?.goalId;
  const former = stored ?? formerRecord(request);
  // What early apps have moved may still name the folder from which it came.
  const isHere = !!stored || (former?.goalId ?? folderId) === folderId;
  const isOfOther = !!former && former.userId !== me && isHere;
  if (!isOfOther || !isId(folderId) || !isStrangerIn(look, folderId, me)) return true;
  return !!stored && !!next && takingNothingAway(request);
};

const besideCopy = ofPart(tiny, (field) => field !== 'task');

/**
 * The post of a note or picture has its id, and follows it: whoever words the note anew or deletes it does so to a post of
 * theirs. So nobody makes one for others that has the id of what they have posted.
 */
const unpublished: Condition = ({ ids, look }) => look(`posts/${ids.n ?? ids.i}`) === null;

/** Apps put the author there when they read a picture, but for visitors and what has just come. */
const posingAsNobody = addingNone('user');

const editingHabit: Condition = ({ me, stored, next }) => next?.userId === stored?.userId || next?.userId === me;
/**
 * Or anybody who joins an open folder could leave a page of text in each habit there, which nobody else takes out. Apps say only that it
 * is so.
 */
const isFlag: Step = (_, is) => is == null || typeof is === 'boolean';
const hidingForMe: Condition = (request) => changing({ [request.me]: isFlag })(request);
const easyBesideThat: Condition = (request) =>
  ofPart(easyToLoad, (field, value) => field !== request.me || !isBrief(value))(request);
/** By a field of their name each hides a habit from themself, and with it all days that they have counted. */
const hidingForNobodyElse: Condition = ({ me, stored, next, look }) =>
  Object.keys(next ?? {}).every(
    (field) => field === me || isSame(stored, next, field) || !isId(field) || look(`users/${field}`) === null,
  );

const memberOfItsFolder: Condition = ({ me, stored, next, look }) =>
  [stored, next].every((task) => task === null || (isId(task.goalId) && isMember(look, task.goalId, me)));

// Posts, chats, challenges

const attachingMyOpenItem: Condition = ({ me, ids, next, look }) => {
  const { attachmentId, goalId } = next ?? {};
  if (!attachmentId) return true;
  if (attachmentId !== ids.p || !isId(goalId) || look(`goals/${goalId}`)?.access_level !== 'PUBLIC') return false;
  return look(`goals/${goalId}/${itemOfPost(next ?? {})}`)?.userId === me;
};

/** Of what somebody has put into an open folder. */
const inNobodysPlace: Condition = ({ me, ids, look }) => (look(placeOfPost(ids.p as string))?.userId ?? me) === me;

const reactingToPost = changing({
  ...forAll(['totalViews', 'totalImpressions', 'totalImpressionsFromOwner', 'totalLikes', 'totalComments'], upTo(1)),
  ...forAll(['hasComments', 'lastUpdated'], anything),
  latestComment: (_, is) => bytesOf(is) <= MOST_BYTES_SAID,
  totalProfileVisitsFromPost: upTo(1),
});

/**
 * All that people may write in one, in any script. Everybody who opens the community loads the latest eight, also what no page shows
 * of them, and only their author takes them away.
 */
const postable = all(
  legible,
  // What others have said last counts by itself: it would else leave the author no room.
  ({ stored, next, ...request }) =>
    upToBytes(50_000)({ ...request, stored: withoutAnswer(stored), next: withoutAnswer(next) }),
  ({ stored, next }) => isSame(stored, next, 'latestComment') || bytesOf(next?.latestComment) <= MOST_BYTES_SAID,
);
const withoutAnswer = (post: Request['next']) => post && { ...post, latestComment: null };

/** What others have said below a deleted post must not stand below a new one with its id, nor be told of it. */
const withoutOthers =
  (collection: string): Condition =>
  ({ me, ids, find }) =>
    ['messages', 'users'].every((part) => find(`${collection}/${ids.p}/${part}`).every(({ userId }) => userId === me));

/** Else somebody could be there first, and keep a post from being made. */
const belowPost =
  (collection: string): Condition =>
  ({ ids, lookAhead }) =>
    lookAhead(`${collection}/${ids.p}`) !== null;

const postIn = (collection: string): Rights => ({
  read: signedIn,
  searches: hidingAuthors,
  create: all(
    naming('userId'),
    keepingFlags('isPinned'),
    attachingMyOpenItem,
    inNobodysPlace,
    postable,
    withoutOthers(collection),
  ),
  update: any(
    // Also of one that was longer before that was asked.
    all(legible, reactingToPost),
    all(
      postable,
      mine('userId'),
      keeping('userId'),
      keepingFlags('isPinned'),
      any(keeping('attachmentId'), attachingMyOpenItem),
    ),
  ),
  remove: mine('userId'),
});

const onMyPost: Condition = ({ me, ids, look }) => look(`posts/${ids.p}`)?.userId === me;

const threadNews = [
  'lastUdpated',
  'lastUpdated',
  'usersWithUnreadMessages',
  'totalComments',
  'hasComments',
  'latestComment',
];

/** A longer list would leave no room for what is said next. */
const isSomeOf = (people: unknown[], some: unknown): boolean =>
  Array.isArray(some) && people.filter((uid) => some.includes(uid)).length === some.length;

/** Apps list what has comments, the latest first: without these fields one could take a talk from the other for good. */
const tellingInThread = changing({
  ...forAll(threadNews, anything),
  hasComments: (_, is) => is === true,
  lastUpdated: number,
  usersWithUnreadMessages: (_, is, { stored }) => isSomeOf(stored?.users_array as unknown[], is ?? []),
});

const threadFields = ['userId', 'users_array', 'totalUsers', 'dateCreated', ...threadNews];
/** All others are named by its people, who also stand in its list. */
export const isPersonOfThread = (field: string): boolean => !threadFields.includes(field);

/**
 * As apps look for it: in one that they don't find the two can't write to each other, and there is only so much room for others.
 * A field named by a third person's uid would spoil that person's search for their own threads.
 */
const betweenTwo: Condition = ({ ids, next }) => {
  const { users_array: people, totalUsers, usersWithUnreadMessages: waiting } = next ?? {};
  return (
    Array.isArray(people) &&
    people.length === 2 &&
    totalUsers === 2 &&
    people.every((uid) => isId(uid) && next?.[uid] === true) &&
    isSomeOf(people, waiting ?? []) &&
    // Nobody takes the place that two others would look for. Early threads have ids without a meaning.
    (!ids.m?.includes('_') || ids.m === threadIdOf(people)) &&
    Object.keys(next ?? {}).every((field) => !isPersonOfThread(field) || people.includes(field))
  );
};

/** The thread's id names them, but for early ones. */
const amongTwo: Condition = ({ me, ids }) => !ids.m?.includes('_') || ids.m.split('_').includes(me);

const takingPart = changing({ users: meInOrOut, totalUsers: upTo(5), totalUserWhoCompletedThis: upTo(5) });

// Shapes that several rows share

const ownAll: Rights = { read: own, create: own, update: own, remove: own };
/** All of them are looked through whenever there is something to tell. */
const ownWishIn = (collection: string): Rights => ({
  ...ownAll,
  create: all(own, short, belowPost(collection)),
  update: all(own, short),
});
const catalogue: Rights = { read: signedIn };
const countedCatalogue: Rights = { read: signedIn, update: changing({ totalGoals: upTo(1) }) };
const byTemplateAdmins = (counter?: string): Rights => ({
  read: signedIn,
  create: templateAdmin,
  update: counter ? any(templateAdmin, changing({ [counter]: upTo(1) })) : templateAdmin,
  remove: templateAdmin,
});

const published: Condition = ({ stored }) => stored?.isPublished === true;
const asTemplateAdmin: Search = (_, request) => templateAdmin(request);

/** Who may do what; whatever isn't named is refused. An id without braces stands for itself. */
export const documentTable: Record<string, Rights> = {
  'users/{u}': {
    read: signedIn,
    create: ownProfile,
    searches: any(myTeamMates, latestEarners),
    update: any(ownProfile, changing({ ...award, todaysTotalPoints, totalProfileVisits: upTo(1), teamIds: inMyTeam })),
  },
  // The backend reads it whenever somebody is told of something.
  'users/{u}/private/integrations': {
    read: own,
    create: all(own, light, linkingNoCalendar),
    update: all(own, light, linkingNoCalendar),
  },
  'users/{u}/timeline/{entry}': {
    readEach: any(own, aboutMyFolder),
    searches: ownOrOfMyFolder,
    create: all(own, light),
    update: all(own, light),
    remove: any(own, all(aboutMyFolder, ofFormerMember)),
  },
  'users/{u}/notifications/{n}': {
    ...ownAll,
    unseen: newNotice,
    create: all(({ ids }) => underNoKnownName(ids), naming('userId'), saying('isRead', false), sendable),
    update: all(own, short),
  },
  'users/{u}/goalmates/{other}': {
    read: own,
    // They meet again in a second folder.
    create: any(own, all(asGoalmate, naming('userId'), short)),
    update: any(own, all(asGoalmate, naming('userId'), short)),
  },
  // Day by day, it tells what somebody has done.
  'users/{u}/actions/{day}': {
    read: own,
    create: any(own, awardingToday),
    update: any(own, awardingToday),
    unseen: pointsOfDay,
  },
  'users/{u}/agenda/{event}': ownAll,
  'users/{u}/changes/{c}': { ...ownAll, create: tellingMyself, update: tellingMyself },
  // The backend reads thousands of them together, to forget the oldest.
  'offline_sync/{u}/jobs/{name}': { read: own, create: markingJob, update: markingJob },
  'users/{u}/alarms/{g}': ownAll,
  'users/{u}/alarms/{g}/reminders/{r}': ownAll,
  'users/{u}/focus_history/{day}': ownAll,
  'users/{u}/posts_liked/{p}': ownAll,
  'users/{u}/goals_liked/{g}': ownAll,
  'users/{u}/completed_challenges/{c}': ownAll,
  'contacts/{u}': ownAll,
  'user_feedback/{f}': { create: naming('userId') },
  'teams/{team}': {
    ask: any(myTeam, theirTeam),
    readEach: any(myTeam, theirTeam),
    searches: all(notByIds, any(askingForMe('ownerId'), askingForMe('userId'))),
    create: addingToTeam,
    update: addingToTeam,
    remove: any(myTeam, theirTeam),
  },
  'workspaces/{w}': {
    readEach: listed('admins'),
    searches: byIdsAlone,
    create: listing('admins'),
    update: listed('admins'),
    remove: listed('admins'),
  },

  'goals/{g}': {
    readEach: reader,
    searches: any(asking('access_level', 'PUBLIC'), askingForMe('userId')),
    create: all(naming('userId'), unused, fitForLists),
    update: any(
      all(owner, keeping('userId'), fitForLists),
      all(owner, closing),
      all(
        member,
        lightForMembers,
        any(notAsStranger, keepingArrangement),
        changing({
          ...forAll([...arrangement, ...newsOfFolder], anything),
          ...forAll([...folderCounters, 'lastUpdated'], number),
        }),
      ),
      all(reader, changing({ totalImpressions: upTo(1), totalLikes: upTo(1), totalUsers: withMyJoining })),
    ),
    remove: all(owner, keptAsCopy),
  },
  'goals/{g}/users/{u}': {
    ask: any(own, reader),
    read: any(reader, addressInvited),
    create: all(smallRecord, any(owning, joining, inviting)),
    update: all(smallRecord, any(owning, joining, inviting, all(own, keeping('status', 'invitedBy')))),
    remove: any(own, owner),
  },
  'goals/{g}/removed/{u}': { ask: any(own, member), read: any(own, member) },
  'goals/{g}/users/{u}/actions/{day}': {
    ask: any(own, member),
    read: member,
    create: all(own, member, short),
    update: all(own, member, short),
  },
  'goals/{g}/task/{t}': {
    read: reader,
    create: all(member, leavingOthersWork, inThisFolder, ringingForMe, easyItem),
    update: all(member, leavingOthersWork, inThisFolder, ringingForMe, easyItem),
    remove: all(member, leavingOthersWork),
  },
  'goals/{g}/OLD_TASKS/{t}': { read: member, searches: byIdsAlone, create: member, update: member },
  'archived_tasks/{t}': {
    readEach: memberOfItsFolder,
    create: all(memberOfItsFolder, leavingOthersWork, ringingForMe, easyItem),
    // One of another folder may have the same id. Apps then give theirs a new one.
    update: all(memberOfItsFolder, leavingOthersWork, keeping('goalId'), ringingForMe, easyItem),
    remove: all(memberOfItsFolder, leavingOthersWork),
  },
  'goals/{g}/diary/{n}': {
    read: reader,
    create: all(member, leavingOthersWork, inThisFolder, ringingForMe, unpublished, easyItem),
    update: all(member, leavingOthersWork, inThisFolder, ringingForMe, easyItem),
    remove: all(member, leavingOthersWork),
  },
  'goals/{g}/images/{i}': {
    read: reader,
    create: all(member, pinnable, naming('userId'), posingAsNobody, unpublished),
    update: all(member, pinnable, mine('userId'), keeping('userId'), posingAsNobody),
    remove: all(member, any(mine('userId'), owner)),
  },
  // Whoever doesn't want it in their day notes that in it: a full one all others would have there for good.
  'goals/{g}/routine/{r}': {
    read: reader,
    create: all(member, easyToLoad, naming('userId'), inThisFolder),
    update: all(
      member,
      inThisFolder,
      any(hidingForMe, all(easyBesideThat, any(mine('userId'), owner), editingHabit, hidingForNobodyElse)),
    ),
    remove: all(member, any(mine('userId'), owner)),
  },
  // Others see these streaks, so they are for those who see the habit.
  'goals/{g}/routine/{r}/users/{u}': {
    ask: any(own, member),
    read: member,
    create: all(own, reader, short),
    update: all(own, reader, short),
  },
  // A habit that somebody counts stays when whoever made it deletes it.
  'goals/{g}/routine/{r}/users/{u}/checkins/{day}': { ...ownAll, create: all(own, reader), update: all(own, reader) },
  // Their names say who works there.
  'goals/{g}/changes/{c}': { ask: reader, read: reader, create: tellingOthers, update: tellingOthers },
  'goals/{g}/automations/{a}': {
    read: member,
    create: all(member, notAsStranger, easyRule, naming('createdBy'), actingForNobodyElse),
    remove: all(member, any(mine('createdBy'), notAsStranger)),
  },
  'goals/{g}/automations/{a}/history/{h}': {
    read: member,
    searches: byTimeAlone,
    // Of the copy others see the task's name.
    create: all(member, naming('ranBy'), portable, besideCopy),
    remove: owner,
  },
  'deleted_goals/{g}': { create: all(owner, naming('userId')), update: all(owner, naming('userId')) },

  'posts/{p}': postIn('posts'),
  'help/{p}': postIn('help'),
  'posts/{p}/users/{u}': ownWishIn('posts'),
  'help/{p}/users/{u}': ownWishIn('help'),
  'posts/{p}/viewed_by/{u}': ownAll,
  'posts/{p}/messages/{m}': {
    read: signedIn,
    create: all(sayable, belowPost('posts'), any(naming('userId'), saying('userId', 'anonymous'))),
    remove: any(mine('userId'), onMyPost),
  },
  // Whoever came by a link may have left hundreds before they were put out.
  'goals/{g}/messages/{m}': {
    read: member,
    create: all(member, naming('userId'), sayable),
    remove: any(mine('userId'), owner),
  },
  'message_threads/{m}': {
    ask: amongTwo,
    readEach: listed('users_array'),
    searches: all(notByIds, myThreads),
    create: all(listing('users_array'), naming('userId'), betweenTwo, sayable),
    update: all(listed('users_array'), tellingInThread, sayable),
  },
  'message_threads/{m}/users/{u}': {
    ask: amongTwo,
    read: participant,
    create: all(participant, short),
    update: all(participant, short),
  },
  'message_threads/{m}/messages/{message}': {
    ask: amongTwo,
    read: participant,
    create: all(participant, naming('userId'), sayable),
    remove: mine('userId'),
  },
  'challenges/{c}': {
    read: signedIn,
    create: all(naming('createdBy'), keepingFlags('isPublished')),
    update: any(
      all(
        mine('createdBy'),
        keeping('createdBy'),
        any(keepingFlags('isPublished'), saying('isPublished', false), templateAdmin),
      ),
      all(templateAdmin, changesOnly('isPublished')),
      takingPart,
    ),
    remove: mine('createdBy'),
  },
  'challenge_users/{u}': ownAll,

  'ADMIN/{list}': { ...catalogue, searches: byIdsAlone },
  'categories/{c}': countedCatalogue,
  'postTypes/{t}': countedCatalogue,
  'goalTypes/{t}': countedCatalogue,
  'board_backgrounds/{b}': catalogue,
  'APP_BGS/{b}': catalogue,
  'routine_BGS/{b}': catalogue,
  'music/{m}': catalogue,
  'mass_notification_trigger/{m}': catalogue,
  'routine_categories/{c}': byTemplateAdmins(),
  'routine_templates/{t}': byTemplateAdmins('totalUsage'),
  'goal_templates/{t}': {
    readEach: any(published, templateAdmin),
    searches: any(asking('isPublished', true), asTemplateAdmin),
    create: templateAdmin,
    update: templateAdmin,
    remove: templateAdmin,
  },
  'project_templates/{g}': byTemplateAdmins('totalUsed'),

  'generic_notifications/{q}': { create: all(notifying, sendable) },
  'attachments_notifications/{q}': { create: all(memberOfNamedFolder, naming('userId'), sendable) },
  'trigger_post_comment_notifications/{q}': {
    create: all(sendable, any(naming('fromUserId'), saying('fromUserId', 'anonymous'))),
  },
  'trigger_message_thread_notifications/{q}': { create: all(participantOfNamedThread, naming('fromUserId'), sendable) },
  'clear_notifications_trigger/{q}': { create: naming('userId') },
  'email_notifications/{q}': { create: mailing },
  'ics_email_notifications/{q}': { create: light },
};
