import { type BoardView, dotsApart } from '../../rules/boardView';
import type { ShownBoard } from './Board';
import type { Size } from './useBoardView';

const SHARPNESS = 3;
const DOT = 1.8;

/** What the window shows of the drawing, as a PNG's address. Throws when a picture's site allows no copies. */
export function takePicture({ stage, view }: ShownBoard, size: Size): string {
  const picture = document.createElement('canvas');
  picture.width = size.width * SHARPNESS;
  picture.height = size.height * SHARPNESS;
  const context = picture.getContext('2d');
  if (!context || !stage) throw new Error('There is nothing to draw on');
  context.fillStyle = 'white';
  context.fillRect(0, 0, picture.width, picture.height);
  drawDots(context, view.painted, size);
  const part = { x: view.stageCorner.x, y: view.stageCorner.y, ...size, pixelRatio: SHARPNESS };
  context.drawImage(stage.toCanvas(part), 0, 0);
  return picture.toDataURL('image/png');
}

function drawDots(context: CanvasRenderingContext2D, { x, y, scale }: BoardView, { width, height }: Size): void {
  const board = document.querySelector('.board') ?? document.body;
  context.fillStyle = getComputedStyle(board).getPropertyValue('--dots');
  const apart = dotsApart(scale);
  const first = (start: number) => ((start % apart) + apart) % apart;
  for (let across = first(x); across <= width; across += apart) {
    for (let down = first(y); down <= height; down += apart) {
      context.beginPath();
      context.arc(across * SHARPNESS, down * SHARPNESS, DOT * SHARPNESS, 0, 2 * Math.PI);
      context.fill();
    }
  }
}

export function downloadURI(uri: string, fileName: string): void {
  const link = document.createElement('a');
  link.href = uri;
  link.download = fileName;
  document.body.append(link);
  link.click();
  link.remove();
}
