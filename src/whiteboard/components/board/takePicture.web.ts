import type { ShownBoard } from './Board';

const SHARPNESS = 3;

/** What the window shows of the drawing, as a PNG's address. Throws when a picture's site allows no copies. */
export const takePicture = ({ view }: ShownBoard): string => view.copy(SHARPNESS).toDataURL('image/png');

export function downloadURI(uri: string, fileName: string): void {
  const link = document.createElement('a');
  link.href = uri;
  link.download = fileName;
  document.body.append(link);
  link.click();
  link.remove();
}
