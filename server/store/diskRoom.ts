import { type StatsFs, statfsSync } from 'node:fs';
import { DAY } from '@/dates/rules/days';
import type { Settings } from '../settings';

/** So many times what is still free may one network have filled lately: a quarter stays for all others. */
const MOST_OF_REST = 3;
/**
 * So much of that still counts a day later. Forgotten over night, three quarters of the rest would be free to fill again each day, and a single
 * line have filled any disk within a week. A company that is alone here goes on by some percent of the disk a day.
 */
const LEFT_OVER_NIGHT = 0.9;
/** Of less nobody needs to remember who it was. */
const FORGOTTEN = 1_000_000;
/**
 * And then this part of it. A company that has brought its videos still writes down what there is to do, but leaves others room for
 * theirs. Deletions take next to nothing: with more one could replace things by longer ones for ever.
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
type Filled = Map<string, Record<Kind, number>>;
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
  let tomorrow = performance.now() + DAY;
  let expected = 0;
  const filledBy = (network: string) => {
    for (; performance.now() >= tomorrow; tomorrow += DAY) filled = nextDay(filled);
    return filled.get(network) ?? { files: 0, documents: 0, deletions: 0 };
  };
  return {
    note(network, what, bytes) {
      const before = filledBy(network);
      filled.set(network, { ...before, [what]: before[what] + bytes });
    },
    demand(network, what, unused = 0) {
      const { files, documents, deletions } = filledBy(network);
      if (what === 'deletions' && deletions < ALWAYS_FOR_DELETIONS) return;
      const last = settings.freeDisk * 1e6 * LEAVES[what];
      const rest = freeBytes(disk(), what) + unused - expected - last;
      const few = what === 'files' ? ', or room for few files (df -i)' : '';
      if (rest < 0)
        throw new NoRoom(`The disk has less than ${inMegabytes(last)} left${few}, so no more ${what} are taken`);
      const all = files + documents + deletions;
      if (what !== 'deletions' && all <= MOST_OF_REST * rest) return;
      const own = { files: all, documents: documents + deletions, deletions }[what];
      if (own > BEYOND[what] * rest)
        throw new NoRoom(`${network} has filled ${inMegabytes(own)} lately, so no more ${what} are taken from there`);
    },
    expect(bytes) {
      expected = bytes;
    },
  };
}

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
