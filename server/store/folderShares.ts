import { groupsOf } from '@/data/rules/lists';
import { FOLDER_FULL } from '@/data/rules/refusals';
import { folderIdIn } from '@/data/rules/toldChanges';
import { isId, isStrangerIn } from '../access/people';
import { DocumentError } from './DocumentError';
import type { Database } from './database';
import type { Change, Documents } from './documents';
import { Recent } from './Recent';
import type { StoredDocument } from './StoredDocument';
import { visitorPath } from './visitors';

/** Pages of a folder read these as a whole. Talks are read bit by bit, and a person's changes take each other's place. */
const READ_WHOLE = /^goals\/[^/]+\/(?!messages\/|changes\/)[^/]+(?=\/[^/]+$)/;

/** Bytes of one collection. Ten thousand tasks have three fifths of it, and any page still shows it. */
const MOST = 50_000_000;
/** The rules of a project: each change of a task reads them all, and apps let people make five. */
const MOST_OF_RULES = 5_000_000;
/**
 * Where there is so much, nobody adds any who has come by the folder's link: every change of a task loads all of it. A large team
 * has more, as each rule may name all members.
 */
const MOST_FOR_VISITORS = 750_000;
const isOfRules = (place: string): boolean => place.endsWith('/automations');
/** Far more than anybody keeps up with: they stand in the day of each member. */
const MOST_OF_HABITS = 10_000_000;
function mostIn(place: string): number {
  if (isOfRules(place)) return MOST_OF_RULES;
  return place.endsWith('/routine') ? MOST_OF_HABITS : MOST;
}
/**
 * Apps let people make five. They go on when their maker has left, and the owner takes away one after the other: a visitor's
 * thousand would delete all that anybody adds to the project.
 */
const MOST_RULES = 50;
/**
 * Where there is no room for anything new, what stands there is still ticked off, moved and worded anew: each time by no
 * more than this,
 */
const SMALL = 1000;
/** and by so much in all, for each, and at last for each who bring one another along: enough for some ten thousand times. */
const MOST_OF_EDITS = 2_500_000;
/**
 * So many times what is still free there may be one member's, together with all whom they have brought along: some bring
 * all that a team has.
 */
const MOST_OF_REST = 2;
/**
 * Up to here each member has a little for themselves, some 250 tasks, whatever others have there: of all who came by a link one
 * had soon taken what there was for them together. In folders that are open to all strangers have it together with their network: there
 * are always more accounts, and fifty had soon taken it all.
 */
const FOR_EACH = 0.9;
const OWN = 0.01;
/** What each document costs beside its text, */
const OF_EACH = 500;
/** and at least in all: pages take as long to go through short ones, and somebody adds tens of thousands in a minute. */
const LEAST = 2000;
/** So much may come to one before somebody looks what is there. */
const UNCOUNTED = 1_000_000;
const UNCOUNTED_RULES = 100_000;
/**
 * A collection with more is full, and its owner may have stored gigabytes. Some of it is beyond that, so that it is counted
 * anew only after much has gone.
 */
const ENOUGH = 1.2 * MOST;
/** Milliseconds. A short commit may name hundreds of collections that nobody has counted for long. */
const MOST_OF_COUNTING = 300;
/** Collections in which somebody has lately written. */
const MOST_KNOWN = 10_000;

/** By who wrote it last. */
type Shares = Map<string | null, number>;

interface Filled {
  added: number;
  /** Since it has been full, by the writer, or by who has brought them along. */
  edits: Map<string | null, number>;
  shares: Shares | null;
  /** There may be more than was counted. */
  hasMore: boolean;
  /** What `guideOf` knows: many may have brought one another. */
  guides: Map<string, string | null>;
  /** What `originOf` knows. */
  origins: Map<string, unknown>;
}

/**
 * Whoever was let into a folder could fill it until nobody can open it any more. So what a member may have there depends
 * on what is still free: one who takes all they can leaves a third. Anybody may sign up a dozen times, so all whom they
 * have asked in count as one with them, and so do all who came by themselves. Its owner may write as much as they like.
 */
export function boundShares(database: Pick<Database, 'sql' | 'ifUndone'>, documents: Documents): void {
  const known = new Recent<Filled>(MOST_KNOWN, () => 1);
  // Who has written a long one stands behind its text, so that nobody asks for it but in those that are counted.
  const size = `max(octet_length(fields) + ${OF_EACH}, ${LEAST})`;
  const sizes = `SELECT sum(${size}) OVER (ORDER BY id) AS size FROM documents
    WHERE collection = ?1 ORDER BY id LIMIT ${ENOUGH / LEAST}`;
  const count = database.sql
    .prepare(
      `SELECT writer, sum(size) FROM
       (SELECT writer, ${size} AS size FROM documents WHERE collection = ?1 ORDER BY id
        LIMIT (SELECT count(*) + 1 FROM (${sizes}) WHERE size < ${ENOUGH}))
       GROUP BY writer`,
    )
    .raw();

  /** Whom the owner has asked in, and who has brought this person, be it by others. Null: they came by themselves. */
  function guideOf(uid: string, { guides }: Filled, folder: string, owner: unknown): string | null {
    const passed: string[] = [];
    for (let person: unknown = uid; isId(person) && !guides.has(person); ) {
      passed.push(person);
      // Two who came by themselves may have asked each other.
      guides.set(person, null);
      const { invitedBy } = documents.look(`${folder}/users/${person}`) ?? {};
      if (invitedBy === owner) guides.set(person, person);
      else person = invitedBy;
      if (isId(person) && guides.has(person)) for (const each of passed) guides.set(each, guides.get(person) ?? null);
    }
    return guides.get(uid) ?? null;
  }

  /** From where somebody came by themself. */
  function originOf(uid: string, { origins }: Filled, folderId: string): unknown {
    if (!origins.has(uid)) origins.set(uid, documents.look(visitorPath(folderId, uid))?.origin);
    return origins.get(uid);
  }

  documents.onCommit((changes, writer) => {
    const end = performance.now() + MOST_OF_COUNTING;
    for (const [place, some] of groupsOf(changes, ({ path }) => READ_WHOLE.exec(path)?.[0])) {
      const isNewRule = !!writer && isOfRules(place) && some.some(({ before }) => !before);
      if (isNewRule && [...documents.firstIn(place, MOST_RULES + 1)].length > MOST_RULES)
        throw new DocumentError('INVALID_ARGUMENT', FOLDER_FULL);
      const filled = known.get(place) ?? {
        added: 0,
        edits: new Map(),
        shares: null,
        hasMore: false,
        guides: new Map(),
        origins: new Map(),
      };
      known.set(place, filled);
      const growth = some.reduce((sum, { before, after }) => sum + sizeOf(after) - sizeOf(before), 0);
      filled.added += Math.max(0, growth);
      if (filled.added < (isOfRules(place) ? UNCOUNTED_RULES : UNCOUNTED)) continue;
      const folder = place.slice(0, place.lastIndexOf('/'));
      const owner = documents.look(folder)?.userId;
      const isBound = !!writer && writer !== owner && growth > 0;
      if (filled.shares) for (const change of some) note(filled.shares, change);
      // What is committed stands there already.
      if (isBound && (!filled.shares || (filled.hasMore && sumOf([...filled.shares.values()]) <= MOST))) {
        if (performance.now() > end) {
          filled.shares = null;
          throw new DocumentError('RESOURCE_EXHAUSTED', 'Too much at once. Please try again');
        }
        filled.shares = new Map(count.all(place) as [string | null, number][]);
        filled.hasMore = sumOf([...filled.shares.values()]) >= ENOUGH;
      }
      const { shares } = filled;
      if (!shares) continue;
      database.ifUndone(() => {
        for (const { path, before, after } of some) note(shares, { path, before: after, after: before });
      });
      if (!isBound) continue;
      const all = sumOf([...shares.values()]);
      const isVisitor = () => guideOf(writer, filled, folder, owner) === null;
      const most = isOfRules(place) && isVisitor() ? MOST_FOR_VISITORS : mostIn(place);
      if (all + all / MOST_OF_REST <= most) {
        filled.edits.clear();
        continue;
      }
      const guide = guideOf(writer, filled, folder, owner);
      const isWith = (uid: string | null) => !!uid && uid !== owner && guideOf(uid, filled, folder, owner) === guide;
      const together = sumOf([...shares].flatMap(([uid, share]) => (isWith(uid) ? share : [])));
      if (all + together / MOST_OF_REST <= most) continue;
      const hasRoomForEach = all <= most * FOR_EACH;
      const folderId = folderIdIn(folder);
      const origin = isStrangerIn(documents.look, folderId, writer) ? originOf(writer, filled, folderId) : null;
      const isNeighbour = (uid: string | null) => isWith(uid) && originOf(String(uid), filled, folderId) === origin;
      const own = origin
        ? sumOf([...shares].flatMap(([uid, share]) => (isNeighbour(uid) ? share : [])))
        : shares.get(writer);
      if (hasRoomForEach && (own ?? 0) <= most * OWN) continue;
      const isEdit = some.every(({ before, after }) => !after || (before && sizeOf(after) - sizeOf(before) <= SMALL));
      const editor = hasRoomForEach ? String(origin ?? writer) : guide;
      const edits = (filled.edits.get(editor) ?? 0) + growth;
      if (isEdit) filled.edits.set(editor, edits);
      if (!isEdit || edits > MOST_OF_EDITS) throw new DocumentError('INVALID_ARGUMENT', FOLDER_FULL);
    }
  });
}

function note(shares: Shares, { before, after }: Change): void {
  const add = (writer: string | null, size: number) => shares.set(writer, (shares.get(writer) ?? 0) + size);
  if (before) add(before.writer, -sizeOf(before));
  if (after) add(after.writer, sizeOf(after));
}

const sumOf = (sizes: number[]) => sizes.reduce((sum, each) => sum + each, 0);

const sizeOf = (document: StoredDocument | null) =>
  document ? Math.max(Buffer.byteLength(document.text) + OF_EACH, LEAST) : 0;
