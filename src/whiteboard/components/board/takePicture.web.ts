import type { ShownBoard } from './Board';
import type { Size } from './useBoardView';

const SHARPNESS = 3;

/** What the window shows of the drawing, as a PNG's address. Throws when a picture's site allows no copies. */
export function takePicture({ stage, view }: ShownBoard, size: Size): string {
  const picture = document.createElement('canvas');
  picture.width = size.width * SHARPNESS;
  picture.height = size.height * SHARPNESS;
  const context = picture.getContext('2d');
  if (!context || !stage.current) throw new Error('There is nothing to draw on');
  context.fillStyle = 'white';
  context.fillRect(0, 0, picture.width, picture.height);
  const part = { x: view.stageCorner.x, y: view.stageCorner.y, ...size, pixelRatio: SHARPNESS };
  context.drawImage(stage.current.toCanvas(part), 0, 0);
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
