import { createHash } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { KINDS, type Kind, type OfflineSyncReply, type RefusalReason } from '@/data/records';
import { changedFields, isAsSent, isSameValue } from '@/data/rules/mergeRecord';
import { hasLocalFile, isCompletedFolder, kindOfJob, turnOfJob } from '@/data/rules/offlineJobs';
import { FOLDER_FULL, TOO_MANY } from '@/data/rules/refusals';
import { storedMark } from '@/data/rules/storedMark';
import { DAY } from '@/dates/rules/days';
import { isOrderPath, mergeOrders, orderIn } from '@/tasks/rules/manualOrder';
import { askData } from '../access/askData';
import type { Person, Plain } from '../access/caller';
import { type DocumentChange, findRefused, mayHearOf, mayReadDocument, type Refused } from '../access/documents';
import { isId } from '../access/people';
import { mayWriteTree, signedEntry } from '../access/tree';
import { seenBy } from '../access/views';
import { inOrder, mayAddEntry, speaksAsStranger } from '../gathering';
import { isHarmless } from '../json';
import { noteFailure } from '../noteFailure';
import { noteRefusedWrite } from '../noteRefusedWrite';
import { Refusal } from '../Refusal';
import type { Change, Data, Reads, Writer } from '../store/Data';
import { DocumentError, invalid, refusedRead } from '../store/DocumentError';
import { inTime } from '../store/inTime';
import { rest, shortTurn } from '../store/slices';
import { cleanValue, keysOf, TreeFault } from '../store/treeValues';
import { checkedFields, toFields } from '../store/values';
import { type FunctionCall, forSignedIn } from './BackendFunction';
import { changeOf, syncBundle } from './offline/bundle';
import { syncCheckin } from './offline/checkins';
import { syncEvent } from './offline/events';
import { syncFolder } from './offline/folders';
import { syncItem } from './offline/items';
import type { Effect, Job, Work } from './offline/Job';
import { syncOwn } from './offline/own';
import { drawRealIds, isOfflineId, readRealId, realIdPath, replaceIds } from './offline/realIds';
import { syncReminder } from './offline/reminders';
import { tellOthers } from './offline/tellOthers';
import { hasText, listIn, momentIn } from './requests';

/** All others are items of folders. */
const ownWork: Partial<Record<Kind, Work>> = {
  goal: syncFolder,
  event: syncEvent,
  checkin: syncCheckin,
  person: syncOwn,
  member: syncOwn,
  bundle: syncBundle,
  reminder: syncReminder,
};

/** Records have a few dozen. */
const MOST_FIELDS_APART = 200;
/** At all fields, for each of those. A task that a whole company ticks off has thousands. */
const MOST_LOOKS = 100_000;

type PersonsCall = FunctionCall<Person>;

/** A stored document has twenty levels, and what the app joined to an item some more. */
const MOST_LEVELS = 40;

/** Of what the jobs have made of records. Many small changes of a large one would fill the memory with its copies. */
const MOST_LETTERS_TOLD = 10_000_000;

/**
 * Takes over what a phone did offline. Each job is stored together with a mark that it was, so a phone that
 * didn't hear the reply may send everything again. Served at /offline-sync/.
 */
export const offlineSync = forSignedIn(
  async (request, call): Promise<OfflineSyncReply> => {
    const { accounts, caller, data } = call;
    const writer = accounts.writerOf(caller.uid);
    const sentJobs = Array.isArray(request.storedJobs) ? request.storedJobs : [];
    // What can't be looked at is refused like anything else that is no job.
    const jobs = sentJobs.map((job) => (isHarmless(job, MOST_LEVELS) ? job : null));
    const ids = await drawRealIds(
      data,
      caller.uid,
      listIn(jobs).flatMap(({ item, movedFrom }) => [item, movedFrom]),
    );
    // All who have the folder open hear it with each change.
    const device = isId(request.device) ? request.device : '';

    const merged: { job: number; record: Plain }[] = [];
    let told = 0;
    const reply: OfflineSyncReply = { accepted: [], rejected: [], ids: {} };
    const turns = jobs
      .map((sent: Plain | null, position) => ({ sent, position, turn: turnOfJob(sent ?? {}) }))
      .sort((a, b) => a.turn - b.turn || a.position - b.position);
    for (const [before, { sent, position }] of turns.entries()) {
      // Each takes a moment, and a page asks for dozens of things: it would wait for the jobs of several phones with each. What
      // somebody saves at this moment comes alone, and doesn't wait behind all that their colleagues have done in a night.
      await shortTurn(before ? `${call.asker} later` : call.asker, call.asker);
      // A single request may bring thousands that take long.
      await rest(call.asker);
      writer.demandSession();
      const { reason, record } = await takeOver(sent, ids, call, { device, writer });
      if (reason) reply.rejected.push({ job: position, reason });
      else reply.accepted.push(position);
      if (!record || told > MOST_LETTERS_TOLD) continue;
      merged.push({ job: position, record });
      told += JSON.stringify(record).length;
    }
    for (const [offlineId, id] of ids) {
      if (await isCreated(data, caller.uid, offlineId)) reply.ids[offlineId] = id;
    }
    return merged.length ? { ...reply, merged } : reply;
  },
  // A page that is left sends once more what it has just sent. Between a move and what was said before it, that would find
  // nothing there.
  { takesParts: true, isInTurn: true },
);

const isCreated = async (stored: Reads, uid: string, id: string) => !!(await readRealId(stored, uid, id))?.isCreated;

interface Answer {
  /** Without one it is done, now or earlier. */
  reason?: RefusalReason;
  /** The record, if others have changed it, too. */
  record?: Plain;
}

async function takeOver(
  sent: Plain | null,
  ids: Map<string, string>,
  call: PersonsCall,
  { device, writer }: { device: string; writer: Writer },
): Promise<Answer> {
  const { caller, data, now } = call;
  const item = sent?.item as Plain | undefined;
  const kind = kindOfJob(sent?.type);
  if (!sent || !kind || !item || typeof item !== 'object') return { reason: 'invalid' };
  if (hasText(sent.opened, sent.movedFrom)) return { reason: 'invalid' };
  const movedFrom = sent.movedFrom as Plain | null | undefined;
  const known = (sent.opened ?? movedFrom) as Plain | null | undefined;
  // Its upload failed, and the next sync tries again.
  if (!sent.isDelete && hasLocalFile(item) && (!known || hasLocalFile(changedFields(known, item))))
    return { reason: 'local-file' };
  const { uid } = caller;
  const newId = isOfflineId(item.id) ? item.id : null;
  const holders = [...holdersOf(kind, item), movedFrom?.id].filter(isOfflineId);
  // Pages that were opened before 28 December, 14:00, also store it by themselves, and leave this name.
  const mark = storedMark(uid, isId(sent.name) ? sent.name : fingerprint(sent, item));

  try {
    const { news = [], ...answer } = await data.change(async (change): Promise<Answer & Pick<Effect, 'news'>> => {
      if (await change.read(mark)) return {};
      // What it lies in, or comes from, was refused.
      for (const holder of holders) if (!(await isCreated(change, uid, holder))) return { reason: 'not-allowed' };
      const real = <T>(value: T): T => (ids.size ? replaceIds(value, (id) => ids.get(id) ?? id) : value);
      const job: Job = {
        kind,
        item: real(item),
        opened: real(sent.opened as Plain | null | undefined),
        movedFrom: real(movedFrom),
        isUpdate: !!sent.isUpdate,
        isDelete: !!sent.isDelete,
        isComplete: !!sent.isComplete,
        // What was refused, or has gone with a move of others, is no less gone when somebody goes on with it.
        isNew:
          !sent.opened &&
          (newId ? !(await isCreated(change, uid, newId)) : !sent.isUpdate && !sent.isDelete && !sent.isComplete),
        timestamp: Math.min(momentIn(item.timestamp) || now(), now()),
      };
      // What makes something may be on its way for so long that it comes after what deletes it. Older apps move what they make
      // in one folder and delete in another.
      const deleted = storedMark(
        uid,
        fingerprint({ type: sent.type, isDelete: true }, { ...job.item, timestamp: null }),
      );
      const madeAt = momentIn(item.timestamp);
      // A day's count is never deleted. Whoever had the account before may say so of all days to come.
      const mayBeGone = job.isNew && job.opened === null && kind !== 'checkin';
      if (mayBeGone && madeAt < Number((await change.read(deleted))?.at)) return {};
      const seen = seenThrough(change, caller);
      // Others may have called a label or a step as phones call what they make, and it's the same one all the same.
      const stored = { ...seen, read: async (path: string) => real(await seen.read(path)) };
      const knownOf = (path: string) => call.known.of(path, uid, job.timestamp);
      const effect = await (ownWork[kind] ?? syncItem)(job, { stored, uid, caller, now: now(), knownOf });
      if (typeof effect === 'string') return { reason: effect };
      let record: Plain | undefined;
      if (effect) {
        const isPrecise = job.opened !== undefined;
        const allowed = await allowedChanges(change, { caller, now: now(), isPrecise }, effect.changes);
        if (!allowed || !(await mayWriteEntries(change, call, effect.entries))) return { reason: 'not-allowed' };
        for (const each of allowed) apply(change, each);
        const orders = (effect.entries ?? []).filter(({ path }) => isOrderPath(path));
        const told = [...allowed, ...orders.map(({ path }) => ({ path, before: null, after: {} }))];
        await tellOthers(change, { uid, kind, changes: told, at: now(), device });
        for (const [path, value] of Object.entries(effect.tree ?? {})) change.setTree(path, value);
        for (const { path, value } of effect.entries ?? []) {
          const signed = await askData(change, (look) => signedEntry(caller, keysOf(path), value, look));
          change.setTree(...inOrder(path, isOrderPath(path) ? await orderWith(path, signed, data) : signed, now()));
        }
        const first = allowed[0];
        const after = first?.after && (await recordFor(caller, first.path, first.after, change));
        // Points, say, or a folder's end change another record than what was sent.
        const isItself = kind === 'checkin' || first?.path.endsWith(`/${job.item.id}`);
        const isKept = job.opened !== undefined && !job.isDelete && isItself;
        if (isKept && after && !isAsSent(kind, job.item, after)) record = after;
      }
      if (job.isNew && effect && newId) change.merge(realIdPath(uid, newId), { isCreated: true });
      change.set(mark, { date: now() });
      // Phones number their events: whoever had the account before may say so of all that are to come.
      const deletedAt = Math.min(madeAt || 0, now() + DAY);
      if (job.isDelete && !isCompletedFolder(sent)) change.set(deleted, { date: now(), at: deletedAt });
      return { record, news: effect?.news };
    }, writer);
    await tellNews(news, call, writer);
    return answer;
  } catch (error) {
    if (error instanceof DocumentError || error instanceof TreeFault)
      return { reason: REASONS.get(error.message) ?? 'invalid' };
    if (!(error instanceof TypeError || error instanceof RangeError)) throw error;
    // One broken item must not keep all that the phone did from being taken over.
    console.error('An offline job could not be read:', error);
    return { reason: 'invalid' };
  }
}

const REASONS = new Map<string, RefusalReason>([
  [FOLDER_FULL, 'full'],
  [TOO_MANY, 'too-many'],
  [refusedRead().message, 'not-allowed'],
]);

/** A habit's days lie in it, and what was said of a task below that. */
const HOLDERS: { [K in Kind]?: string } = { checkin: 'routineId', reminder: 'routineId', bundle: 'taskId' };

/**
 * What a change lies in. Phones send all of a record: under these names any member could else keep all others from changing a
 * task or leaving a folder, as if it lay in something that was never stored.
 */
const holdersOf = (kind: Kind, item: Plain): unknown[] =>
  kind === 'goal' ? [] : [item.goalId, item[HOLDERS[kind] ?? 'goalId']];

/** What the person can't see they neither change nor get back. */
const seenThrough = (stored: Reads, caller: Person): Reads => ({
  find: (query) => stored.find(query),
  look: (path) => stored.look(path),
  async read(path) {
    const record = await stored.read(path, undefined, (look) => {
      const found = look(path);
      return !found || mayReadDocument(caller, path, found, look);
    });
    return record && askData(stored, (look) => seenBy(caller, path, record, look));
  },
});

/** Null for what they may only add to, such as another person's points. */
const recordFor = async (caller: Person, path: string, record: Plain, stored: Reads): Promise<Plain | null> =>
  askData(stored, (look) => (mayReadDocument(caller, path, record, look) ? seenBy(caller, path, record, look) : null));

/** What it tells of is stored by then, and nobody sends it again. */
const [MOST_TRIES, PAUSE] = [3, 1000];

/** As a browser does: nobody loses a comment because all of a large team, or too many within an hour, would hear of it. */
async function tellNews(news: Plain[], { caller, data, now }: PersonsCall, writer: Writer) {
  for (const write of news) {
    const tell = async (change: Change) => {
      const told = await changeOf(write, { stored: seenThrough(change, caller), caller });
      if (!told || typeof told === 'string') return;
      const allowed = await allowedChanges(change, { caller, now: now() }, [told]);
      for (const each of allowed ?? []) apply(change, each);
    };
    const tellPatiently = (tries: number): Promise<void> =>
      data.change(tell, writer).catch(async (error) => {
        const hadNoRoom = error instanceof Refusal && error.status === 503;
        if (hadNoRoom && tries > 1) {
          await pause(PAUSE);
          return tellPatiently(tries - 1);
        }
        if (!(error instanceof DocumentError)) noteFailure('Telling others of an offline job', error);
      });
    await tellPatiently(MOST_TRIES);
  }
}

/** Another device may have put things in order since. */
async function orderWith(path: string, order: unknown, data: Data): Promise<unknown> {
  if (!order) return order;
  const stored = await data.ifItFits(() => data.readTree(path));
  return inTime(() => mergeOrders(orderIn(order), orderIn(stored)), [order, stored]);
}

async function mayWriteEntries(
  change: Change,
  { caller, network, ...backend }: PersonsCall,
  entries: Effect['entries'] = [],
): Promise<boolean> {
  for (const { path, value } of entries) {
    const isNew = !(await change.hasTree(path));
    const parts = keysOf(path);
    const after = cleanValue(value);
    if (!(await askData(change, (look, find) => mayWriteTree(caller, parts, isNew, after, look, find)))) return false;
    if (!isNew || after === null) continue;
    const { uid } = caller;
    const isStranger = await askData(change, (look) => speaksAsStranger(look, parts, uid));
    if (!mayAddEntry(backend, parts, after, { uid, network, isStranger })) return false;
  }
  return true;
}

function fingerprint({ type, isUpdate, isDelete, isComplete }: Plain, item: Plain): string {
  const subject = type === KINDS.checkin.jobType ? [item.routineId, item.dateRestrictedTo] : [item.id];
  const known = [type, ...subject, item.timestamp, !!isUpdate, !!isDelete, !!isComplete];
  return createHash('sha256').update(JSON.stringify(known)).digest('base64url');
}

/**
 * Null if the person may not make these changes. An update of somebody else's item often carries fields that
 * they may not touch, unchanged in meaning but not in form: then the others are taken alone. Where only what they have
 * changed was sent (`isPrecise`), a field that holds too much holds their words, and they have to hear of it.
 */
async function allowedChanges(
  change: Change,
  { caller, now, isPrecise }: { caller: Person; now: number; isPrecise?: boolean },
  changes: DocumentChange[],
): Promise<DocumentChange[] | null> {
  const refused = (some: DocumentChange[]) => {
    const passed = new Set<string>();
    return askData(change, (look, find) => findRefused(caller, some, { look, find, now, passed }));
  };
  const first = await refused(changes);
  if (!first) return changes;
  noteRefusedWrite(first.path);
  const [only, ...others] = changes;
  const there = changes.find(({ path }) => path === first.path)?.before ?? null;
  // How much comes of it together with what stands there, and how long it takes to find out what may stay, tells others what that is, or
  // that there is nothing.
  const isTold = await askData(change, (look) => mayHearOf(caller, first.path, there, look));
  if (!isTold) return null;
  /** Whoever may write there is told that the record is at fault, not their rights. */
  const refuse = ({ isIllegible }: Refused): null => {
    if (isIllegible) throw invalid('A field holds more than it can, or something else than it should');
    return null;
  };
  const isTooMuch = isPrecise && first.isIllegible;
  if (others.length || !only?.before || !only.after || isTooMuch) return refuse(first);
  const { path, before, after } = only;
  const part: Plain = { ...before };
  const fields = namesOfChanged(only);
  // Each is weighed by itself, together with all that stands there.
  if (fields.length > MOST_FIELDS_APART || fields.length * Object.keys(after).length > MOST_LOOKS) return refuse(first);
  for (const field of fields) {
    const step = { ...before, [field]: after[field] };
    const fault = await refused([{ path, before, after: step }]);
    // Else it would only be as before, and nobody would say why.
    const isSaid = ![before[field], after[field]].every(saysNothing);
    if (fault && isPrecise && (fault.isIllegible || isSaid)) return refuse(fault);
    if (!fault) part[field] = after[field];
  }
  const allowed = [{ path, before, after: part }];
  // Two that may be changed one by one may say something else together.
  return namesOfChanged({ path, before, after: part }).length && !(await refused(allowed)) ? allowed : refuse(first);
}

/** An editor has an empty list where the record has none. */
const saysNothing = (value: unknown): boolean =>
  isSameValue(value, null) || (typeof value === 'object' && !Object.keys(value as object).length);

const namesOfChanged = ({ before, after }: DocumentChange): string[] =>
  Object.keys({ ...before, ...after }).filter((field) => !isDeepStrictEqual(before?.[field], after?.[field]));

function apply(change: Change, { path, before, after }: DocumentChange): void {
  if (!after) {
    change.remove(path);
    return;
  }
  // Phones send what they like; nothing may be stored that no client can read.
  checkedFields(toFields(after));
  const fields = namesOfChanged({ path, before, after });
  change.merge(path, Object.fromEntries(fields.map((field) => [field, after[field]])));
}
