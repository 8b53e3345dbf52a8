const MOST = 500;
/** Others wait while they are read. */
const LETTERS = 1_000_000;

/** How many documents to read at a time, seen from the last ones: some are ten thousand times as long as others. */
export class Portion {
  size = 4;

  note<T extends { text: string }>(documents: T[]): T[] {
    const letters = documents.reduce((sum, { text }) => sum + text.length, 0);
    const fitting = letters ? Math.floor((LETTERS * documents.length) / letters) : MOST;
    // The next ones may be longer.
    this.size = Math.max(1, Math.min(fitting, this.size * 8, MOST));
    return documents;
  }
}
