import caveat from '@fontsource/caveat/files/caveat-latin-400-normal.woff2';
import { plainText, type TextRun, textRuns } from '@/data/rules/richText';
import { NODE_TYPES, type WhiteboardConnection, type WhiteboardNode } from '../../records';
import { isNodeGeometry } from '../../rules/newNode';
import { isRightToLeft, layOutText, type TextLine } from '../../rules/textLayout';

export const PADDING = 15;
export const PADDING_ABOVE = 10;
export const LINE_HEIGHT = 1.5;

/** How words are set, on the canvas and in the editor alike. */
export interface TextLook {
  /** From the node's own point. */
  x: number;
  y: number;
  width: number;
  height: number;
  size: number;
  family: string;
  isBold: boolean;
  align: 'left' | 'center' | 'right';
  color: string;
  /** Keeps the words apart from what lies below them. */
  halo?: string;
  isOneLine?: boolean;
  /** Further lines come below the first, not around it. */
  isFromTop?: boolean;
}

/** Loads the handwriting before the first text is measured, but lets nobody wait long. */
export async function loadBoardFonts(): Promise<void> {
  const face = new FontFace('Caveat', `url(${caveat})`);
  document.fonts.add(face);
  await Promise.race([face.load().catch(() => {}), new Promise((later) => setTimeout(later, 1500))]);
}

const TITLE_HEIGHT = 25;

export function textLook(node: WhiteboardNode): TextLook {
  const { type, width, height, isFrame, textAlign, textSize, textColor, fontFamily, isBoldText } = node;
  const family = `${fontFamily ?? 'Poppins'}, sans-serif`;
  if (isFrame) {
    const title = { size: 12, isBold: false, align: 'left', color: 'gray', family, isOneLine: true } as const;
    return { x: -PADDING, y: -TITLE_HEIGHT - 5, width: Math.max(120, width ?? 0), height: TITLE_HEIGHT, ...title };
  }
  return {
    // Its lower side stands further left.
    x: isNodeGeometry(type) ? -(width ?? 0) / 2 : type === NODE_TYPES.PARALLELOGRAM ? -(width ?? 0) / 4 : 0,
    y: isNodeGeometry(type) ? -(height ?? 0) / 2 : 0,
    width: width ?? 0,
    height: height ?? 0,
    size: Math.max(1, Math.floor(textSize || 18)),
    family,
    isBold: !!isBoldText,
    align: textAlign ?? 'center',
    color: textColor ?? 'black',
  };
}

/** Below the middle of the arrow. */
export function labelLook(connection: Partial<WhiteboardConnection>, path: readonly number[]): TextLook {
  const size = Math.floor(connection.textSize || 12);
  const width = size > 20 ? 400 : 200;
  return {
    x: (path[2] ?? 0) - width / 2,
    y: (path[3] ?? 0) + 10,
    width,
    height: LINE_HEIGHT * size,
    size,
    family: 'Poppins, sans-serif',
    isBold: false,
    align: 'center',
    color: connection.stroke ?? 'black',
    // The arrow itself may run below them.
    halo: 'white',
    isFromTop: true,
  };
}

const pencil = document.createElement('canvas').getContext('2d') as CanvasRenderingContext2D;

const fontOf = ({ size, family, isBold }: TextLook, marks: string): string =>
  `${marks.includes('i') ? 'italic ' : ''}${isBold || marks.includes('b') ? 'bold ' : ''}${size}px ${family}`;

export interface SetText {
  lines: TextLine[];
  /** From the top of a line to where its letters stand. */
  baseline: number;
  top: number;
  isRightToLeft: boolean;
}

const known = new WeakMap<WhiteboardNode, SetText>();

/** Remembered, as the store's nodes never change. */
export function setNodeText(node: WhiteboardNode): SetText {
  let text = known.get(node);
  if (!text) {
    text = setText(textRuns(node), textLook(node));
    known.set(node, text);
  }
  return text;
}

/** What a node needs for its words. */
export function textHeight(node: WhiteboardNode): number {
  const look = textLook(node);
  return setText(textRuns(node), look).lines.length * LINE_HEIGHT * look.size + 2 * PADDING_ABOVE;
}

/** More would lie on what a frame holds. */
function oneLine([first, ...more]: TextLine[]): TextLine[] {
  if (!first || !more.length) return first ? [first] : [];
  const last = first.pieces.at(-1) ?? { text: '', marks: '', x: 0, width: 0 };
  return [{ ...first, pieces: [...first.pieces.slice(0, -1), { ...last, text: `${last.text}…` }] }];
}

export function setText(runs: readonly TextRun[], look: TextLook): SetText {
  // To ask the browser takes longer than all else.
  const widths = new Map<string, Map<string, number>>();
  let font: string | undefined;
  const measure = (text: string, marks: string) => {
    const known = widths.get(marks) ?? new Map<string, number>();
    widths.set(marks, known);
    let width = known.get(text);
    if (width === undefined) {
      if (font !== marks) pencil.font = fontOf(look, marks);
      font = marks;
      width = pencil.measureText(text).width;
      known.set(text, width);
    }
    return width;
  };
  const allLines = layOutText(runs, Math.max(1, look.width - 2 * PADDING), measure);
  const lines = look.isOneLine ? oneLine(allLines) : allLines;
  pencil.font = fontOf(look, '');
  const { fontBoundingBoxAscent: above, fontBoundingBoxDescent: below } = pencil.measureText('x');
  const height = LINE_HEIGHT * look.size;
  return {
    lines,
    baseline: (height - above - below) / 2 + above,
    top: look.isFromTop ? 0 : (look.height - lines.length * height) / 2,
    isRightToLeft: isRightToLeft(plainText(runs)),
  };
}

export function drawText(context: CanvasRenderingContext2D, text: SetText, look: TextLook): void {
  const { lines, baseline, top, isRightToLeft } = text;
  context.direction = isRightToLeft ? 'rtl' : 'ltr';
  context.textBaseline = 'alphabetic';
  context.textAlign = 'left';
  context.fillStyle = look.color;
  context.strokeStyle = look.halo ?? '';
  context.lineWidth = look.size / 2;
  context.lineJoin = 'round';
  const room = look.width - 2 * PADDING;
  lines.forEach(({ pieces, width }, index) => {
    const free = room - width;
    const start = look.x + PADDING + (look.align === 'left' ? 0 : look.align === 'right' ? free : free / 2);
    const y = look.y + top + index * LINE_HEIGHT * look.size + baseline;
    for (const { text, marks, x, width: wide } of pieces) {
      const left = start + (isRightToLeft ? width - x - wide : x);
      context.font = fontOf(look, marks);
      if (look.halo) context.strokeText(text, left, y);
      context.fillText(text, left, y);
      if (marks.includes('u')) context.fillRect(left, y + look.size * 0.1, wide, Math.max(1, look.size / 16));
    }
  });
}
