import { setTimeout as pause } from 'node:timers/promises';
import { isFolderPath } from '@/data/rules/toldChanges';
import { MINUTE } from '@/dates/rules/days';
import { threadIdOf } from '@/social/rules/threadId';
import { isId, isLinked, isStrangerIn } from '../access/people';
import type { Backend } from '../Backend';
import { type Limited, mayApproach, mayTell, nearbyKey, speakerKey, strangersKey } from '../limits';
import { neighbourhoodOf } from '../networks';
import { DocumentError, tooManyOfThese } from '../store/DocumentError';
import type { Change as DocumentChange } from '../store/documents';
import { evidenceIn } from '../store/evidence';
import { allIn, askerIn, NOBODYS, networkOfAsker, personOfAsker } from '../store/FairLine';
import { HeldResult } from '../store/HeldResult';
import { openLocalData } from '../store/localData';
import type { StoredDocument } from '../store/StoredDocument';
import { letOthersIn } from '../store/slices';
import { demandNoStandstill } from '../store/standstills';
import { setOf } from '../store/writes';
import { boundArchives } from './archives';
import {
  keepAmongMembers,
  keepFormerVersions,
  keepInLists,
  keepOthersTicks,
  keepOutOfArchive,
  keepPlacesOfPosts,
  keepPostsAsTheirItems,
  keepReadersApart,
  keepSourcesOfTemplates,
  keepTalkInPlace,
  keepUnseenRelations,
  namePeopleOnce,
  nameWhoWrites,
  tellHiddenAuthors,
} from './authors';
import { boundAwards } from './awards';
import { followPeople } from './comingAndGoing';
import { startDelivery } from './delivery';
import { keepFirstRecord } from './firstRecord';
import { keepFollowedHabits, keepFollowersDays } from './followedHabits';
import { forgetMarks } from './forgetMarks';
import { boundNewsOfGuests } from './guestsNews';
import { judgeFailures } from './hopeless';
import { correctRanking, keepOrder } from './keepingOrder';
import { keepNewestNotices } from './newestNotices';
import { MOST_TOGETHER } from './notices';
import { keepTalksInOrder } from './orderOfTalks';
import { boundTicksOfStrangers } from './othersTicks';
import { tellLatestOfPhone } from './phones';
import { queueOf, queues } from './queues';
import { remindWhoAsks } from './reminding';
import { noteSelfJoined } from './selfJoined';
import { keepNoticesShort } from './shortNotices';
import { forgetTakenBack } from './takenBack';
import { keepPlacesOfTalks } from './talksLeftBehind';
import { tellTwinsApart } from './twins';
import { WaitingEffects } from './WaitingEffects';
import { type Waiting, WaitingLine } from './WaitingLine';

/** Acts on what clients queue and sends what waits in the outbox, beginning with what an earlier run left. */
export function startQueues(backend: Backend): { close(): Promise<void> } {
  const { database, documents } = backend;
  const delivery = startDelivery(backend);
  const isHopeless = judgeFailures(backend);
  let isClosed = false;

  const waiting = new WaitingEffects();
  const actOn = async (path: string) => {
    const network = waiting.networkOf(path) ?? NOBODYS;
    const held = new HeldResult(allIn(network || EARLIER_RUN));
    const part = { path, network, asker: held.asker, isHopeless };
    const outcome = await act({ ...backend, data: openLocalData(backend, held) }, part).finally(() => held.letGo());
    if (outcome === 'over') waiting.remove(path);
    return outcome;
  };
  const forFew = startLine(actOn, 50);
  const forMany = startLine(actOn, 4);
  const enqueue = ({ path, writer, plain }: StoredDocument) => {
    // Of what the backend has written here, the person in whose name it did.
    const person = writer ?? String(plain.writer ?? plain.userId);
    const askedBy = askerIn(waiting.networkOf(path) ?? NOBODYS, person);
    (queueOf(path)?.isForMany ? forMany : forFew).add({ path, askedBy, receivers: 1 });
  };
  const actOnLeftovers = async () => {
    for (const collection of Object.keys(queues))
      for (let last = ''; ; ) {
        const some = [...documents.firstIn(collection, FEW, last)];
        if (!some.length) break;
        for (const document of some) {
          while (!isClosed && !waiting.hasRoom(NOBODYS)) await pause(SOON);
          if (isClosed) return;
          last = document.id;
          // It may have been queued since the start.
          if (waiting.has(document.path)) continue;
          waiting.add(document.path, NOBODYS);
          enqueue(document);
          await letOthersIn(NOBODYS);
        }
      }
  };

  // Earlier versions put messages there that nobody took, wherever no push service was set.
  const clearing = backend.data
    .clearTree('delivered_pushes')
    .catch((error) => console.error('Clearing failed:', error));

  const correcting = correctRanking(backend).catch((error) => console.error('The ranking stays as it was:', error));

  // First, or its person would have left their team.
  keepFirstRecord(backend);
  followPeople(backend);
  keepFollowedHabits(backend);
  keepFollowersDays(backend);
  tellLatestOfPhone(backend);
  keepPlacesOfTalks(backend);
  // Before others put the same item right: as it is by then, it would pass for what it was.
  keepTalkInPlace(backend);
  remindWhoAsks(backend);
  keepOrder(backend);
  noteSelfJoined(backend);
  // By what the times of messages are then.
  keepTalksInOrder(backend);
  boundArchives(backend);
  boundAwards(backend);
  boundTicksOfStrangers(backend);
  boundNewsOfGuests(backend);
  tellTwinsApart(backend);
  keepNoticesShort(backend);
  tellHiddenAuthors(backend);
  keepNewestNotices(backend);
  nameWhoWrites(backend);
  keepUnseenRelations(backend);
  keepPostsAsTheirItems(backend);
  keepPlacesOfPosts(backend);
  keepAmongMembers(backend);
  keepReadersApart(backend);
  keepSourcesOfTemplates(backend);
  keepOthersTicks(backend);
  keepOutOfArchive(backend);
  keepInLists(backend);
  namePeopleOnce(backend);
  keepFormerVersions(backend);
  forgetTakenBack(backend);
  const forgetting = forgetMarks(backend);
  documents.onCommit((changes) => {
    for (const change of changes) {
      const { path, before, after } = change;
      const isQueued = !before && !!after && !!queueOf(path);
      // First: whoever is refused uses up nothing. What the backend does by itself goes on in any case.
      const isAskedFor = !!after?.writer && database.network !== NOBODYS;
      if (isQueued && isAskedFor && !waiting.hasRoom(database.network)) throw tooManyOfThese();
      demandLimits(backend, change);
      if (!isQueued) continue;
      waiting.add(path, database.network);
      database.ifUndone(() => waiting.remove(path));
    }
  });
  documents.onStored((changes) => {
    for (const { path, before, after } of changes) if (!before && after && queueOf(path)) enqueue(after);
    const isSent = ({ path, after }: DocumentChange) => path.startsWith('backend_') && after?.plain.isWaiting;
    const toSend = changes.filter(isSent).map(({ path, after }) => ({ path, data: after?.plain ?? {} }));
    if (toSend.length) delivery.add(toSend);
  });
  const leftovers = actOnLeftovers().catch((error) => console.error('The queues could not be read:', error));

  return {
    async close() {
      isClosed = true;
      const ends = [clearing, correcting, forgetting.close(), leftovers, forFew.close(), forMany.close()];
      await Promise.race([Promise.all(ends), pause(MOST_TO_CLOSE, undefined, { ref: false })]);
      await delivery.close();
    },
  };
}

/** Milliseconds. Some may stand behind hundreds of long writes, and the next start goes on with them. */
const MOST_TO_CLOSE = 3000;
/** Of what an earlier run left, at a time. */
const FEW = 50;
/** Milliseconds until there may be room for more of it. */
const SOON = 100;
/**
 * What that left counts together as asked for from one network: nobody knows from where. In no network's name it could fill the
 * disk to its end.
 */
const EARLIER_RUN = 'an earlier run';
/** The disk may have room again, or whoever asked may fill more of it. */
const PAUSE = 5 * MINUTE;

/** "more": other parts follow. "later": it failed, and may succeed then. */
type Outcome = 'over' | 'more' | 'later';

/** Effects that go on beside each other, `most` at a time: what each has found is in memory. */
function startLine(actOn: (path: string) => Promise<Outcome>, most: number) {
  const line = new WaitingLine();
  const resting = new Set<NodeJS.Timeout>();
  let isClosed = false;
  /** Whose effects go on. Each has one at a time, so that notices arrive in the order of what caused them. */
  const busy = new Map<string, Promise<void>>();
  /** How many of these go on for each. Those of hundreds of accounts in one may take long, and leave half of the room to others. */
  const ofNetworks = new Map<string, number>();
  const count = (network: string, more: number) => {
    const now = (ofNetworks.get(network) ?? 0) + more;
    if (now) ofNetworks.set(network, now);
    else ofNetworks.delete(network);
  };
  const goOn = () => {
    while (!isClosed && busy.size < most) {
      const mayGoOn = ({ askedBy }: Waiting) =>
        !busy.has(personOfAsker(askedBy)) && (ofNetworks.get(networkOfAsker(askedBy)) ?? 0) < most / 2;
      const next = line.next(mayGoOn);
      if (!next) return;
      const { path, askedBy } = next;
      const [person, network] = [personOfAsker(askedBy), networkOfAsker(askedBy)];
      const work = actOn(path)
        .then((outcome) => {
          const rest = { path, askedBy, receivers: MOST_TOGETHER };
          if (outcome === 'more') line.add(rest);
          if (outcome !== 'later' || isClosed) return;
          const timer = setTimeout(() => {
            resting.delete(timer);
            add(rest);
          }, PAUSE);
          resting.add(timer);
        })
        .catch((error) => console.error(`${path} could not be ended:`, error))
        .finally(() => {
          busy.delete(person);
          count(network, -1);
          goOn();
        });
      busy.set(person, work);
      count(network, 1);
    }
  };
  const add = (waiting: Waiting) => {
    line.add(waiting);
    goOn();
  };
  return {
    add,
    async close() {
      isClosed = true;
      for (const timer of resting) clearTimeout(timer);
      await Promise.all(busy.values());
    },
  };
}

interface Part {
  path: string;
  network: string;
  /** In whose name it goes on. */
  asker: string;
  isHopeless(since: number): boolean;
}

/** One part of a document's effect. It ends together with the last one: whatever happens in between, it takes effect once. */
async function act(
  { data, documents, ...backend }: Backend,
  { path, network, asker, isHopeless }: Part,
): Promise<Outcome> {
  const queue = queueOf(path);
  try {
    // After each start it would make the process end again.
    demandNoStandstill(asker);
    return await data.change(async (change) => {
      const queued = await change.read(path);
      if (!queued || !queue) return 'over';
      // Once there has been a part, the backend was the last to write the document, and has noted there whose it is.
      const writer = documents.get(path)?.writer ?? (isId(queued.writer) ? queued.writer : null);
      const rest = await queue.effect(change, queued, { ...backend, writer, network });
      if (rest) change.merge(path, { ...rest, writer });
      else change.remove(path);
      return rest ? 'more' : 'over';
    });
  } catch (error) {
    console.error(`${path} had no effect:`, error);
    // What is too large will always be.
    if (!(error instanceof DocumentError) && !isHopeless((documents.get(path)?.created ?? 0) / 1000)) return 'later';
    await data.change(async (change) => change.remove(path));
    return 'over';
  }
}

/** Counted when the document is added, so that its writer hears of it. */
function demandLimits(backend: Backend, change: DocumentChange): void {
  const writer = change.after?.writer;
  const limit = writer ? limitOf(change, writer) : undefined;
  if (writer && limit && !mayAdd(backend, change, writer, limit)) throw tooManyOfThese();
  const { database, limits } = backend;
  if (writer && isOpened(change) && !limits.take('openFolder', neighbourhoodOf(database.network)))
    throw tooManyOfThese();
}

const isOpened = ({ path, before, after }: DocumentChange): boolean =>
  isFolderPath(path) && after?.plain.access_level === 'PUBLIC' && before?.plain.access_level !== 'PUBLIC';

/** One after the other: each limit remembers for whom it was asked, and whoever is refused must not fill the memory. */
function mayAdd(
  { accounts, database, documents, limits, now }: Backend,
  change: DocumentChange,
  writer: string,
  limit: Limited,
): boolean {
  const tell = () => mayTell(limits, speakerKey(writer, change.after?.plain), receiverOf(change));
  const isTaken = limit === 'notice' ? tell() : limits.take(limit, writer);
  const other = approachedBy(change, writer);
  if (!isTaken || (isTalk(change) && !mayBeginTalk(documents, [writer, String(other)]))) return false;
  const [, folderId = '', kind = ''] = /^goals\/([^/]+)\/([^/]+)\//.exec(change.path) ?? [];
  if (folderId && isStrangerIn(documents.look, folderId, writer))
    return limits.take('talkOfStrangers', strangersKey(database.network, kind, folderId));
  const nearby = nearbyKey({ accounts, now }, database.network, writer);
  if (/^(posts|help)\/[^/]+$/.test(change.path)) return limits.take('postNearby', nearby);
  if (limit === 'comment') return limits.take('commentNearby', nearby);
  const listener = listenerOf(change, writer, documents);
  if (
    listener
      ? limits.take('messageNearby', `${nearby} ${listener}`)
      : !isId(other) || mayApproach(limits, nearby, other)
  )
    return true;
  const { look, find } = evidenceIn(documents);
  return isLinked(look, find, writer, listener ?? String(other));
}

/** To whom something is said in a talk. */
function listenerOf({ path }: DocumentChange, writer: string, { look }: Backend['documents']): string | undefined {
  const [, talk] = /^(message_threads\/[^/]+)\/messages\/[^/]+$/.exec(path) ?? [];
  const people = talk && look(talk)?.users_array;
  return Array.isArray(people) ? people.find((uid) => isId(uid) && uid !== writer) : undefined;
}

function receiverOf({ path, after }: DocumentChange): string | undefined {
  const receiver = /^users\/([^/]+)/.exec(path)?.[1] ?? after?.plain.toUserId;
  return isId(receiver) ? receiver : undefined;
}

/**
 * Between the same two. Early apps begin a second one when both write at once, and nobody can remove any: by a few an hour
 * somebody would soon find nothing else in their list.
 */
const MOST_TALKS = 10;

function mayBeginTalk({ commit, look }: Backend['documents'], people: string[]): boolean {
  const place = `backend_talks/${threadIdOf(people)}`;
  const total = Number(look(place)?.total ?? 0);
  if (total >= MOST_TALKS) return false;
  commit([setOf(place, { total: total + 1 })]);
  return true;
}

const isTalk = ({ path }: DocumentChange) => /^message_threads\/[^/]+$/.test(path);

/** In whose lists the writer stands from then on, whether or not they know each other. */
function approachedBy(change: DocumentChange, writer: string): unknown {
  const { users_array: people, userId } = change.after?.plain ?? {};
  if (change.path.startsWith('teams/')) return userId;
  return isTalk(change) && Array.isArray(people) && people.find((uid) => uid !== writer);
}

/**
 * Somebody is asked into a folder once more. They can neither accept nor decline while that changes without end, as it must stand
 * there as they have seen it.
 */
const isAskedAgain = ({ path, before, after }: DocumentChange, writer: string): boolean =>
  /^goals\/[^/]+\/users\/[^/]+$/.test(path) &&
  !path.endsWith(`/${writer}`) &&
  [before, after].every((state) => state?.plain.status === 'PENDING');

function limitOf(change: DocumentChange, writer: string): Limited | undefined {
  const { path, before, after } = change;
  if (isAskedAgain(change, writer)) return 'notice';
  if (before || !after) return undefined;
  if (path.startsWith('teams/')) return 'teamLink';
  if (isFolderPath(path)) return 'folder';
  // They come by themselves into lists of others.
  if (/^(posts|help|message_threads|challenges)\/[^/]+$/.test(path)) return 'post';
  if (/\/messages\/[^/]+$/.test(path)) return path.startsWith('posts/') ? 'comment' : 'message';
  if (/^goals\/[^/]+\/images\/[^/]+$/.test(path)) return 'message';
  if (/^goals\/[^/]+\/automations\/[^/]+\/history\/[^/]+$/.test(path)) return 'historyEntry';
  const isOthers = !`${path}/`.startsWith(`users/${writer}/`);
  return isOthers && /^users\/[^/]+\/notifications\//.test(path) ? 'notice' : queueOf(path)?.limit;
}
