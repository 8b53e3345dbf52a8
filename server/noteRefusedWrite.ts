/** For who looks into a failed save. What was to be written is nobody's business. */
export function noteRefusedWrite(path: string): void {
  // As JSON: ids may hold line ends, which would fake lines of the log.
  console.warn(`Refused to write ${JSON.stringify(path.slice(0, 300))}`);
}
