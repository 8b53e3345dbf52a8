import { isSameList } from '@/data/rules/lists';
import { around, type BoardView, type Box, overlaps } from '../../rules/boardView';
import { type Drawing, isArrow, type Thing, thingsAt, thingsIn } from '../../rules/drawing';
import { paintable } from '../../rules/effort';
import { paintBoard } from './paint';

/**
 * Pixels of the page along each side of a tile. What a tile costs goes by its area, whatever it shows: one of this size
 * takes a slow phone less than a frame, and a changed note touches few.
 */
const SIDE = 256;
/** While the sheet is zoomed, no light comes through between two tiles. */
const OVERLAP = 2;
/** Of a canvas, for each of the page. More cost four times as much again, and nobody sees the difference. */
export const pixelRatio = (): number => Math.min(2, devicePixelRatio || 1);

/**
 * Tiles are painted here and hung up as finished pictures: browsers look at each canvas that may still change again in
 * every frame. Those of before 2023 can't do so.
 */
const easel = typeof OffscreenCanvas === 'undefined' ? null : new OffscreenCanvas(0, 0);

interface Tile {
  canvas: HTMLCanvasElement;
  /** On the sheet. */
  place: Box;
  /** Of the board. */
  area: Box;
  /** What it was last compared with, and what it shows of that. */
  drawing: Drawing | null;
  things: readonly Thing[];
  /** Some of what lies there isn't shown. */
  isCut: boolean;
}

/**
 * The board painted in one size, in tiles as maps have them: who pans or changes something has only those painted that
 * it is about.
 */
export class Sheet {
  readonly element = Object.assign(document.createElement('div'), { className: 'board-sheet' });
  readonly pixelRatio = pixelRatio();
  /** Of a tile's canvas, in its own. */
  private readonly pixels = Math.round(SIDE * this.pixelRatio) + OVERLAP;
  private readonly side = (this.pixels - OVERLAP) / this.pixelRatio;
  private readonly tiles = new Map<string, Tile>();

  /** A board point p lies at p × scale + (x, y) on the sheet. */
  constructor(readonly view: BoardView) {}

  /** Paints what is missing or old in this part. Answers false if the time is over before all is done. */
  cover(part: Box, drawing: Drawing, until: number): boolean {
    const tiles = this.keysIn(part).map(([key, column, row]) => this.tiles.get(key) ?? this.makeTile(key, column, row));
    return this.update(tiles, drawing, until);
  }

  /** Only what is old: far zoomed out, the page has room for a hundred thousand tiles of this size. */
  renew(part: Box, drawing: Drawing, until: number): boolean {
    const shown = [...this.tiles.values()].filter(({ canvas, place }) => canvas.parentNode && overlaps(place, part));
    return this.update(shown, drawing, until);
  }

  private update(tiles: readonly Tile[], drawing: Drawing, until: number): boolean {
    const old = tiles.filter((tile) => tile.drawing !== drawing);
    if (!old.length) return true;
    const near = thingsIn(drawing, around(old.map(({ area }) => area)));
    let count = 0;
    let longest = 0;
    for (const tile of old) {
      const start = performance.now();
      // One at least, or a slow machine would never be done. The next may take as long as any before.
      if (count && start + longest > until) return false;
      const all = thingsAt(near, tile.area);
      const things = paintable(all, this.view.scale);
      if (!isShown(tile, drawing, things)) {
        count++;
        this.paint(tile, drawing, things);
        longest = Math.max(longest, performance.now() - start);
      }
      Object.assign(tile, { drawing, things, isCut: things !== all });
    }
    return true;
  }

  isCutIn(part: Box): boolean {
    return [...this.tiles.values()].some(({ isCut, place }) => isCut && overlaps(place, part));
  }

  /** A picture has come. */
  forgetPicture(address: string): void {
    for (const tile of this.tiles.values()) {
      if (tile.things.some((thing) => !isArrow(thing) && thing.imageUrl === address)) tile.drawing = null;
    }
  }

  /** Safari would give the memory of tiles back only when it likes. */
  keepOnly(part: Box | null): void {
    for (const [key, { canvas, place }] of this.tiles) {
      if (part && overlaps(place, part)) continue;
      canvas.remove();
      canvas.width = 0;
      this.tiles.delete(key);
    }
  }

  takeDown(): void {
    this.keepOnly(null);
    this.element.remove();
  }

  private keysIn({ x, y, width, height }: Box): [key: string, column: number, row: number][] {
    const keys: [string, number, number][] = [];
    for (let row = Math.floor(y / this.side); row * this.side < y + height; row++) {
      for (let column = Math.floor(x / this.side); column * this.side < x + width; column++) {
        keys.push([`${column} ${row}`, column, row]);
      }
    }
    return keys;
  }

  private makeTile(key: string, column: number, row: number): Tile {
    const canvas = document.createElement('canvas');
    canvas.width = this.pixels;
    canvas.height = this.pixels;
    const size = canvas.width / this.pixelRatio;
    const place = { x: column * this.side, y: row * this.side, width: size, height: size };
    Object.assign(canvas.style, {
      position: 'absolute',
      left: `${place.x}px`,
      top: `${place.y}px`,
      width: `${size}px`,
      height: `${size}px`,
    });
    const { x, y, scale } = this.view;
    const area = { x: (place.x - x) / scale, y: (place.y - y) / scale, width: size / scale, height: size / scale };
    const tile = { canvas, place, area, drawing: null, things: [], isCut: false };
    this.tiles.set(key, tile);
    return tile;
  }

  private paint({ canvas, area }: Tile, { isShaded }: Drawing, things: readonly Thing[]): void {
    if (easel && easel.width !== this.pixels) Object.assign(easel, { width: this.pixels, height: this.pixels });
    const context = (easel ?? canvas).getContext('2d') as CanvasRenderingContext2D | null;
    const look = { scale: this.view.scale, pixelRatio: this.pixelRatio, isShaded };
    if (context) paintBoard(context, area, things, look);
    if (easel) canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(easel.transferToImageBitmap());
    if (!canvas.parentNode) this.element.append(canvas);
  }
}

const isShown = (tile: Tile, { isShaded }: Drawing, things: readonly Thing[]): boolean =>
  tile.drawing?.isShaded === isShaded && isSameList(tile.things, things);
