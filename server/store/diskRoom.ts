import { type StatsFs, statfsSync } from 'node:fs';
import { DAY } from '@/dates/rules/days';
import type { Settings } from '../settings';

/** So many times what is still free may one network have filled within a day: a quarter stays for all others. */
const MOST_OF_REST = 3;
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
  let filled = new Map<string, Record<Kind, number>>();
  let tomorrow = performance.now() + DAY;
  let expected = 0;
  const filledToday = (network: string) => {
    if (performance.now() >= tomorrow) [filled, tomorrow] = [new Map(), performance.now() + DAY];
    return filled.get(network) ?? { files: 0, documents: 0, deletions: 0 };
  };
  return {
    note(network, what, bytes) {
      const before = filledToday(network);
      filled.set(network, { ...before, [what]: before[what] + bytes });
    },
    demand(network, what, unused = 0) {
      const { files, documents, deletions } = filledToday(network);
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
        throw new NoRoom(`${network} has filled ${inMegabytes(own)} today, so no more ${what} are taken from there`);
    },
    expect(bytes) {
      expected = bytes;
    },
  };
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
