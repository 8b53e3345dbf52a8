const MOST_BYTES = 10_000_000;

const VIDEO_ENDINGS = ['mp4', 'mov'];

/** What stands after the last dot; empty without one. */
export function fileEnding(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot < 0 ? '' : name.slice(dot + 1).toLowerCase();
}

interface ChosenFile {
  name: string;
  type: string;
}

export const isVideoFile = ({ name, type }: ChosenFile): boolean =>
  type.startsWith('video/') || VIDEO_ENDINGS.includes(fileEnding(name));

export type FileProblem = 'too-big' | 'unsupported';

/** File dialogs let people choose other files than they were asked for. */
const WANTED = {
  photo: /^image\//,
  video: /^video\//,
  media: /^(image|video)\//,
  document: /pdf|^(?!.*application)./,
};

/** Whether the browser may store this file. Phones make theirs smaller first. */
export function fileProblem(
  { type, size }: { type: string; size: number },
  kind: keyof typeof WANTED,
): FileProblem | null {
  if (size > MOST_BYTES) return 'too-big';
  return WANTED[kind].test(type) ? null : 'unsupported';
}

/** A name of letters, digits, "_" and "-" reads back unchanged from the address; a browser's video is known by it. */
export function browserObjectName(file: ChosenFile, uuid: string): string {
  return isVideoFile(file) ? `VIDEO_400__400__5000__${uuid}` : `800__800__${uuid}`;
}
