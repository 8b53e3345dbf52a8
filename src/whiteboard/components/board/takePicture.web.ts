import type { ShownBoard } from './Board';

const SHARPNESS = 3;

/** What the window shows of the drawing, as a PNG's address. Throws when a picture's site allows no copies. */
export function takePicture({ copy }: ShownBoard): string {
  const drawing = copy(SHARPNESS);
  const picture = document.createElement('canvas');
  const context = picture.getContext('2d');
  if (!context || !drawing) throw new Error('There is nothing to draw on');
  picture.width = drawing.width;
  picture.height = drawing.height;
  context.fillStyle = 'white';
  context.fillRect(0, 0, picture.width, picture.height);
  context.drawImage(drawing, 0, 0);
  return picture.toDataURL('image/png');
}

export function downloadURI(uri: string, fileName: string): void {
  const link = document.createElement('a');
  link.href = uri;
  link.download = fileName;
  document.body.append(link);
  link.click();
  link.remove();
}
