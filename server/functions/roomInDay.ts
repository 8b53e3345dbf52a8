import type { GoalRecord } from '@/folders/records';
import { isPrivateTo } from '@/folders/rules/folderChoice';
import type { Candidate, Find } from '../store/Data';
import { filling, type Room } from '../store/Room';

/**
 * Letters of what lies in a person's shared folders. Whoever was let into one may fill it, and its members' apps begin
 * with all that concerns them there: those must open nevertheless, also with years of work in folders of their own. Each
 * folder has its part of the first, and the largest share the other. Of a folder's part no member takes all, or nobody
 * would be shown any more what all others have to do.
 */
const [MOST_OF_EACH, MOST_OF_LARGE] = [10_000_000, 10_000_000];
/** Of a folder's part: what each writer has is no more than so many times what they leave to all others. */
const MOST_OF_REST = 2;
/** What they have written themself stays in sight. Whoever looks at a single folder has this for all that is in it. */
const MOST_OF_OWN = 20_000_000;
/**
 * Of what one guest has written last in somebody's day: two thousand tasks. All in a large team may have five thousand, and a
 * hundred who come to work at once wait for each other.
 */
const MOST_OF_GUEST = 3_000_000;
/**
 * For so many letters a long one of others counts with each byte that a line carries, but for those of a usual one. People write a
 * few hundred such; what can't be packed is hidden there to keep others waiting, in their own work as well.
 */
const [OF_PACKED, USUAL_PACKED] = [15, 500];
/** Bytes: a letter of many scripts takes three. To pack shorter ones would take long where a large team has thousands. */
const LONG = 3000;
/** Of a usual task. Shorter ones take as long to go through, and somebody may have stored tens of thousands. */
const USUAL = 1500;
/** Letters for each kind of what lies there: of all folders together, but of a single one not less than this. */
const [MOST_OF_BOUND, LEAST_OF_BOUND] = [3_000_000, 100_000];

interface RoomInDay extends Required<Room> {
  /** Only for what this person has written last. */
  writer?: string;
  isForAll?: boolean;
}

interface Rooms {
  all: readonly RoomInDay[];
  /** Whose day it is, in which guests have little. */
  uid?: string;
}

const rooms = new WeakMap<GoalRecord, Rooms>();
const bound = new WeakMap<GoalRecord, number>();

interface Sharing {
  writer?: string;
  /** What is done comes alone, and may take more. */
  isForDone?: boolean;
}

/** Folders are read anew for each request. */
export function shareRoom(folders: readonly GoalRecord[], { writer, isForDone }: Sharing = {}): void {
  const shared = folders.filter((folder) => !isPrivateTo(folder.userId ?? null, folder));
  const forOwn: RoomInDay = { letters: MOST_OF_OWN, writer, shares: new Map() };
  const forLarge: RoomInDay = { letters: isForDone ? 2 * MOST_OF_LARGE : MOST_OF_LARGE, shares: new Map() };
  for (const folder of shared) {
    const forEach: RoomInDay = { letters: MOST_OF_EACH / shared.length, shares: new Map(), isForAll: true };
    rooms.set(folder, { all: [forOwn, forEach, forLarge], uid: isForDone ? undefined : writer });
  }
}

/** For who has more than one answer holds: of each folder, also of those that nobody else is in, the latest comes. */
export function boundEach(folders: readonly GoalRecord[]): void {
  for (const folder of folders) bound.set(folder, Math.max(MOST_OF_BOUND / folders.length, LEAST_OF_BOUND));
}

/** Far more than a guest finds of what one of the others has to do. */
const MOST_LEFT = 1000;
/**
 * Long ones of one writer for which there was no room. To take each apart and pack it takes as long as a hundred usual ones, and the
 * owner of a folder may have stored gigabytes: whoever has joined it would wait for half a minute at each start.
 */
const MOST_REFUSED = 20;

interface Counting {
  /** For how many letters each counts at least. */
  least?: number;
  authorOf: (document: Candidate) => string | null;
}

interface Within extends Pick<Find, 'latest' | 'taking'> {
  /**
   * Work of others in which somebody has hidden more than there is room for, as far as the search has come. Left out, it would be
   * missed by those who have to do it.
   */
  left?: readonly Candidate[];
}

/** How a search finds no more of a folder than belongs there. */
export function withinRoom(folder: GoalRecord, { least = USUAL, authorOf }: Counting): Within {
  if (bound.has(folder)) return { latest: bound.get(folder) };
  if (!rooms.has(folder)) shareRoom([folder]);
  const known = rooms.get(folder);
  if (!known) return {};
  const { all, uid } = known;
  // Whoever moves or ticks off what others have written hasn't made it theirs: by a touch of each a guest with much in the folder
  // would take all of that from the days of its members. What is long may be what they have hidden in it.
  const isLong = ({ bytes }: Candidate) => bytes > LONG;
  const writerOf = (document: Candidate) => (!isLong(document) && authorOf(document)) || document.writer;
  // What the backend has written, or nobody knows who, is no guest's either.
  const isOfGuest = (document: Candidate) => !!uid && ![null, folder.userId, uid].includes(writerOf(document));
  // What a guest has written there themself takes none of the room for this.
  const sharerOf = (document: Candidate) => {
    const [writer, author] = [writerOf(document), authorOf(document)];
    return author && author !== writer && isOfGuest(document) ? `${author} by ${writer}` : writer;
  };
  // Whoever has joined somebody's folder finds as little what its owner hides there.
  const isHeavy = (document: Candidate) => isLong(document) && !!uid && ![null, uid].includes(document.writer);
  const lettersOf = (document: Candidate) => {
    const packed = isHeavy(document) ? OF_PACKED * (document.packed - USUAL_PACKED) : 0;
    return Math.max(document.lettersToRead, least, packed);
  };
  const refused = new Map<string | null, number>();
  const { taking } = filling(
    (document, letters) => {
      const most = isOfGuest(document) ? MOST_OF_GUEST : Number.POSITIVE_INFINITY;
      const found = all.find((room) => hasRoom(room, sharerOf(document), letters, most));
      if (!found && isLong(document)) refused.set(document.writer, (refused.get(document.writer) ?? 0) + 1);
      return found;
    },
    lettersOf,
    sharerOf,
  );
  const left: Candidate[] = [];
  const isHiddenIn = (document: Candidate) =>
    isLong(document) && isOfGuest(document) && (authorOf(document) ?? document.writer) !== document.writer;
  return {
    left,
    taking() {
      left.length = 0;
      refused.clear();
      const take = taking();
      return (document, isFound) => {
        const isOver = isHeavy(document) && (refused.get(document.writer) ?? 0) >= MOST_REFUSED;
        if (!isOver && take(document, isFound)) return true;
        if (left.length < MOST_LEFT && isHiddenIn(document) && isFound(document)) left.push(document);
        return false;
      };
    },
  };
}

function hasRoom(room: RoomInDay, writer: string | null, letters: number, mostOfWriter: number): boolean {
  const rest = room.letters - letters;
  if (rest < 0) return false;
  if (room.writer) return room.writer === writer;
  const share = (room.shares.get(writer) ?? 0) + letters;
  return share <= mostOfWriter && (!room.isForAll || share <= MOST_OF_REST * rest);
}
