const MOST_BYTES = 10_000_000;

const VIDEO_ENDINGS = ['mp4', 'mov'];

/** What stands after the last dot; empty without one. */
export function fileEnding(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot < 0 ? '' : name.slice(dot + 1).toLowerCase();
}

export const isVideoFile = (name: string): boolean => VIDEO_ENDINGS.includes(fileEnding(name));

export type FileProblem = 'too-big' | 'unsupported';

/** Whether the browser may store this file. Phones make theirs smaller first. */
export function fileProblem({ type, size }: { type: string; size: number }): FileProblem | null {
  if (size > MOST_BYTES) return 'too-big';
  if (!type || (type.includes('application') && !type.includes('pdf'))) return 'unsupported';
  return null;
}

/** A name of letters, digits, "_" and "-" reads back unchanged from the address; a browser's video is known by it. */
export function browserObjectName(fileName: string, uuid: string): string {
  return isVideoFile(fileName) ? `VIDEO_400__400__5000__${uuid}` : `800__800__${uuid}`;
}
