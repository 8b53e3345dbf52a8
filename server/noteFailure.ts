const FULL = ['SQLITE_FULL', 'ENOSPC'];
const MINUTE = 60_000;
let tellAgain = 0;

/** For the log. Everybody runs into a full disk again and again, and the log itself may lie there. */
export function noteFailure(what: string, error: unknown): void {
  const code = (error as NodeJS.ErrnoException | null)?.code ?? '';
  if (!FULL.includes(code)) console.error(`${what} failed:`, error);
  else if (performance.now() >= tellAgain) {
    tellAgain = performance.now() + MINUTE;
    console.error(`The disk is full (${code}): nothing more can be stored`);
  }
}
