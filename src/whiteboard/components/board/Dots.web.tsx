import { type Box, dotsApart } from '../../rules/boardView';
import { canvasOf } from './BoardNode';
import { Shape } from './scene';

const RADIUS = 1.8;

interface DotsProps {
  scale: number;
  /** The part of the board that they cover. */
  box: Box;
}

/** The ground of the drawing. Part of its picture: a layer of their own would double what each frame of a pan costs. */
export function Dots({ scale, box }: DotsProps) {
  return (
    <Shape
      listening={false}
      perfectDrawEnabled={false}
      sceneFunc={(context) => drawDots(canvasOf(context), scale, box)}
    />
  );
}

function drawDots(context: CanvasRenderingContext2D, scale: number, { x, y, width, height }: Box): void {
  const apart = dotsApart(scale) / scale;
  // The download has more pixels than the page.
  const pixels = context.getTransform().a;
  const tile = document.createElement('canvas');
  tile.width = Math.round(apart * pixels);
  tile.height = tile.width;
  const pencil = tile.getContext('2d');
  if (!pencil || !tile.width) return;
  const board = document.querySelector('.board') ?? document.body;
  pencil.fillStyle = getComputedStyle(board).getPropertyValue('--dots');
  pencil.arc(tile.width / 2, tile.width / 2, (RADIUS / scale) * pixels, 0, 2 * Math.PI);
  pencil.fill();
  const pattern = context.createPattern(tile, 'repeat');
  if (!pattern) return;
  // A dot stands in the middle of its tile.
  pattern.setTransform(new DOMMatrix().scale(apart / tile.width).translate(-tile.width / 2, -tile.width / 2));
  context.fillStyle = pattern;
  context.fillRect(x, y, width, height);
}
