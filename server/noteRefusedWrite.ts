const MINUTE = 60_000;
const MOST_IN_MINUTE = 100;
let minute = 0;
let refused = 0;

/** For who looks into a failed save. What was to be written is nobody's business. */
export function noteRefusedWrite(path: string): void {
  const now = Math.floor(performance.now() / MINUTE);
  if (now !== minute) {
    if (refused > MOST_IN_MINUTE) console.warn(`Refused ${refused - MOST_IN_MINUTE} more writes`);
    [minute, refused] = [now, 0];
  }
  refused += 1;
  // Anybody can have thousands refused in a second, and the log may lie on the disk that holds everything.
  if (refused > MOST_IN_MINUTE) return;
  // As JSON: ids may hold line ends, which would fake lines of the log.
  console.warn(`Refused to write ${JSON.stringify(path.slice(0, 300))}`);
}
