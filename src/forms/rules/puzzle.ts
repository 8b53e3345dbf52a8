/** The picture with its gap; all else is measured in its units. */
export const PICTURE = { width: 300, height: 150, pieceWidth: 50 };

/** From the picture's left edge to that of the piece which fills the gap. */
export const GAP_OFFSET = 172;

const TOLERANCE = 6;

/** A square of 38 with a knob at the top and one at the right, in the gap's place. */
export const GAP_PATH = `M${GAP_OFFSET + 1} 62h13a7 7 0 1 1 12 0h13v13a7 7 0 1 1 0 12v13h-38z`;

/** Whether a piece that was dragged so far fills the gap of a picture that is `width` wide. */
export function fillsGap(distance: number, width: number = PICTURE.width): boolean {
  return Math.abs(distance - (GAP_OFFSET * width) / PICTURE.width) <= TOLERANCE;
}
