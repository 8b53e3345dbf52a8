import { NO_ROOM } from '@/data/rules/refusals';
import { Refusal } from './Refusal';
import { NoRoom } from './store/diskRoom';

/** The last: SQLite keeps a file for all that read at the same time, which has no room either. */
const FULL = ['SQLITE_FULL', 'ENOSPC', 'SQLITE_IOERR_SHMSIZE'];
const MINUTE = 60_000;
let tellAgain = 0;

/** What whoever asked is told of a fault of ours. */
export function refusalFor(error: unknown): Refusal {
  return isFull(error) ? new Refusal(507, NO_ROOM) : new Refusal(500, 'Something went wrong here');
}

/** For the log. Everybody runs into a full disk again and again, and the log itself may lie there. */
export function noteFailure(what: string, error: unknown): void {
  if (!isFull(error)) console.error(`${what} failed:`, error);
  else if (performance.now() >= tellAgain) {
    tellAgain = performance.now() + MINUTE;
    const isAtEnd = !(error instanceof NoRoom);
    console.error(isAtEnd ? `The disk is full (${codeOf(error)}): nothing more can be stored` : error.message);
  }
}

const codeOf = (error: unknown) => (error as NodeJS.ErrnoException | null)?.code ?? '';
const isFull = (error: unknown): boolean => FULL.includes(codeOf(error));
