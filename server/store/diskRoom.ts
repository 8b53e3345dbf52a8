import { type StatsFs, statfsSync } from 'node:fs';
import { DAY } from '@/dates/rules/days';
import type { Settings } from '../settings';

/**
 * So many times what is still free may have been filled lately: a quarter stays. By all together, as half a dozen networks that each left a
 * quarter of the rest would leave nothing.
 */
const MOST_OF_REST = 3;
/**
 * Then each network fills this part of the rest a day, or of what is kept free: an ordinary office beside one that takes all it can goes on
 * storing its photos.
 */
const [OF_REST, OF_FREE] = [1 / 20, 1 / 50];
/**
 * So much of that still counts a day later. Forgotten over night, three quarters of the rest would be free to fill again each day, and a single
 * line have filled any disk within a week. A company that is alone here goes on by some percent of the disk a day.
 */
const LEFT_OVER_NIGHT = 0.9;
/** Of less nobody needs to remember who it was. */
const FORGOTTEN = 1_000_000;
/**
 * And this part of it for what all write. A company that has brought its videos still notes what there is to do, but leaves others room
 * for theirs. Deletions take next to nothing: with more one could replace things by longer ones for ever.
 */
const BEYOND = { files: 0, documents: 1 / 4, deletions: 1 / 10 };
/** Bytes, however little is left: who deletes thousands of short things needs some pages first, and only that makes room. */
const ALWAYS_FOR_DELETIONS = 1_000_000;
/**
 * How much of the last room each leaves to what comes after it. Who deletes something also writes a little: others are
 * told of it. At the very end people still sign in.
 */
const LEAVES = { files: 1, documents: 1 / 4, deletions: 1 / 8 };

type Kind = keyof typeof LEAVES;
type Bytes = Record<Kind, number>;
type Filled = Map<string, Bytes>;
const NOTHING: Bytes = { files: 0, documents: 0, deletions: 0 };
type Disk = Pick<StatsFs, 'bavail' | 'bsize' | 'blocks' | 'files' | 'ffree'>;

/** As the system says it of a disk without a byte left, so people are told of both in the same words. */
export class NoRoom extends Error {
  readonly code = 'ENOSPC';
}

export interface DiskRoom {
  /** Somebody in this network has filled so much. */
  note(network: string, what: Kind, bytes: number): void;
  /** Throws a `NoRoom`. `unused`: bytes of a file that holds nothing in them. */
  demand(network: string, what: Kind, unused?: number): void;
  /** So many bytes will still be needed by what was taken already. */
  expect(bytes: number): void;
}

/**
 * Anybody may sign up, a hundred times as well, and store as much as their line carries. So who has filled most of what
 * was free is refused alone, long before the disk is full for everybody.
 */
export function openDiskRoom(
  settings: Pick<Settings, 'dataFolder' | 'freeDisk'>,
  disk: () => Disk = () => statfsSync(settings.dataFolder),
): DiskRoom {
  let filled: Filled = new Map();
  let today: Filled = new Map();
  let tomorrow = performance.now() + DAY;
  let expected = 0;
  let byAll = NOTHING;
  const filledBy = (network: string) => {
    for (; performance.now() >= tomorrow; tomorrow += DAY) {
      [filled, today] = [nextDay(filled), new Map()];
      byAll = [...filled.values()].reduce(sumOf, NOTHING);
    }
    return filled.get(network) ?? NOTHING;
  };
  const isUsual = (what: Exclude<Kind, 'deletions'>, ofToday: Bytes, rest: number): boolean =>
    countedFor('files', byAll) <= MOST_OF_REST * rest ||
    countedFor(what, byAll) <= BEYOND[what] * rest ||
    countedFor(what, ofToday) <= Math.max(OF_REST * rest, OF_FREE * settings.freeDisk * 1e6);
  return {
    note(network, what, bytes) {
      const more = { ...NOTHING, [what]: bytes };
      filled.set(network, sumOf(filledBy(network), more));
      today.set(network, sumOf(today.get(network) ?? NOTHING, more));
      byAll = sumOf(byAll, more);
    },
    demand(network, what, unused = 0) {
      const own = filledBy(network);
      const ofToday = today.get(network) ?? NOTHING;
      if (what === 'deletions' && ofToday.deletions < ALWAYS_FOR_DELETIONS) return;
      const last = settings.freeDisk * 1e6 * LEAVES[what];
      const rest = freeBytes(disk(), what) + unused - expected - last;
      const few = what === 'files' ? ', or room for few files (df -i)' : '';
      if (rest < 0)
        throw new NoRoom(`The disk has less than ${inMegabytes(last)} left${few}, so no more ${what} are taken`);
      if (what === 'deletions' ? ofToday.deletions <= BEYOND.deletions * rest : isUsual(what, ofToday, rest)) return;
      const bytes = countedFor(what, own);
      throw new NoRoom(`${network} has filled ${inMegabytes(bytes)} lately, so no more ${what} are taken from there`);
    },
    expect(bytes) {
      expected = bytes;
    },
  };
}

const sumOf = (some: Bytes, more: Bytes): Bytes => ({
  files: some.files + more.files,
  documents: some.documents + more.documents,
  deletions: some.deletions + more.deletions,
});

/** Who adds files is asked for all that they have stored, who writes for that alone. */
const countedFor = (what: Kind, { files, documents, deletions }: Bytes): number =>
  ({ files: files + documents + deletions, documents: documents + deletions, deletions })[what];

function nextDay(filled: Filled): Filled {
  const left: Filled = new Map();
  for (const [network, { files, documents }] of filled) {
    // Deletions have a little room of their own each day.
    const rest = { files: files * LEFT_OVER_NIGHT, documents: documents * LEFT_OVER_NIGHT, deletions: 0 };
    if (rest.files + rest.documents > FORGOTTEN) left.set(network, rest);
  }
  return left;
}

/**
 * Many a disk holds only so many files, however short they are, and without a free one the database doesn't open again. So the
 * rest of these counts like as much of the disk. Others name no number.
 */
function freeBytes({ bavail, bsize, blocks, files, ffree }: Disk, what: Kind): number {
  const free = bavail * bsize;
  return what === 'files' && files ? Math.min(free, (ffree / files) * blocks * bsize) : free;
}

const inMegabytes = (bytes: number) => `${Math.ceil(bytes / 1e6)} MB`;
