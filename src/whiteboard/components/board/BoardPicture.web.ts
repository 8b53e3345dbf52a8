import { channel } from '@/data/channel';
import { type BoardView, type Box, toBoard, widened, zoomAbout } from '../../rules/boardView';
import { type Drawing, thingsIn } from '../../rules/drawing';
import { MOST_EFFORT_AT_ONCE, paintable } from '../../rules/effort';
import { paintBoard } from './paint';
import { followPictures } from './pictures';
import { pixelRatio, Sheet } from './Sheet';

export interface Size {
  width: number;
  height: number;
}

/** Painted beyond the page's edges, so that there is something to move in. */
const AHEAD = 200;
/** Kept further away, for who turns back. */
const BEHIND = 600;
/** Who zooms out needs more of the board soon: painted smaller, it lasts longer. */
const SMALLER = 0.75;
/** Of each frame, for what isn't seen yet. */
const SPARE_MS = 5;
/** And while much of the page is bare. */
const HURRIED_MS = 30;
/** What is to change together with what the page has around it. Boards that people draw take less. */
const AT_ONCE_MS = 150;

/**
 * What the page shows of the drawing. It pans and zooms by moving what is painted, as maps do: this costs the same for
 * any number of nodes. What comes into view next is painted beforehand, a little each frame.
 */
export class BoardPicture {
  private sheet: Sheet;
  /**
   * In another size, until all that the page shows of it is painted. It hangs behind the other one meanwhile: to take
   * in all its tiles at once would stop the browser for many frames.
   */
  private next: Sheet | null = null;
  private drawing: Drawing | null = null;
  private frame = 0;
  private isAtRest = true;
  /** Whether the page shows all that was drawn last. What lies beyond its edges may be still to come. */
  isDone = true;
  private isCut = false;
  private readonly cuts = channel();

  constructor(
    private view: BoardView,
    private page: Size,
  ) {
    this.sheet = new Sheet(view);
  }

  /** Whether the page leaves something out, as there is too much in one place. */
  readonly getIsCut = (): boolean => this.isCut;
  readonly followCuts = this.cuts.on;

  /** Answers how to take it away again. */
  hangUp(element: HTMLElement): () => void {
    element.replaceChildren(this.sheet.element);
    const stop = followPictures((address) => {
      for (const sheet of [this.sheet, this.next]) sheet?.forgetPicture(address);
      this.goOn();
    });
    return () => {
      stop();
      for (const sheet of [this.sheet, this.next]) sheet?.takeDown();
      this.next = null;
      cancelAnimationFrame(this.frame);
      this.frame = 0;
    };
  }

  /** At once: together with what the page has around it. */
  draw(drawing: Drawing): void {
    this.drawing = drawing;
    const part = this.partOn(this.sheet);
    const until = performance.now() + AT_ONCE_MS;
    this.isDone = this.zoom === 1 ? this.sheet.cover(part, drawing, until) : this.sheet.renew(part, drawing, until);
    this.goOn();
  }

  look(view: BoardView, page: Size, isAtRest: boolean): void {
    Object.assign(this, { view, page, isAtRest });
    this.place();
    if (!this.drawing) return;
    if (this.zoom === 1) this.sheet.cover(this.partOn(this.sheet), this.drawing, performance.now() + AT_ONCE_MS);
    this.goOn();
  }

  /** With so many pixels for each of the page. */
  copy(pixelRatio: number): HTMLCanvasElement {
    const { view, page, drawing } = this;
    const canvas = document.createElement('canvas');
    canvas.width = page.width * pixelRatio;
    canvas.height = page.height * pixelRatio;
    const context = canvas.getContext('2d');
    if (!context || !drawing) throw new Error('There is nothing to draw on');
    const { scale } = view;
    const area = { ...toBoard(view, { x: 0, y: 0 }), width: page.width / scale, height: page.height / scale };
    const things = paintable(thingsIn(drawing, area), scale, MOST_EFFORT_AT_ONCE);
    paintBoard(context, area, things, { scale, pixelRatio, isShaded: drawing.isShaded });
    return canvas;
  }

  private get zoom(): number {
    return this.view.scale / this.sheet.view.scale;
  }

  private place(): void {
    const { view } = this;
    for (const sheet of [this.sheet, this.next]) {
      if (!sheet) continue;
      const zoom = view.scale / sheet.view.scale;
      // Between two pixels, each would have to be mixed from four.
      const [left, top] = [onPixel(view.x - zoom * sheet.view.x), onPixel(view.y - zoom * sheet.view.y)];
      sheet.element.style.transform = `translate(${left}px, ${top}px) scale(${zoom})`;
    }
  }

  /** What the page shows, or would show, of a sheet. */
  private partOn({ view: { x, y, scale } }: Sheet): Box {
    const zoom = this.view.scale / scale;
    const { width, height } = this.page;
    return { x: x - this.view.x / zoom, y: y - this.view.y / zoom, width: width / zoom, height: height / zoom };
  }

  private goOn(): void {
    this.frame ||= requestAnimationFrame(() => {
      this.frame = 0;
      const until = performance.now() + (this.zoom < SMALLER ? HURRIED_MS : SPARE_MS);
      if (!this.drawing || this.prepare(this.drawing, until)) this.isDone = true;
      else this.goOn();
      this.tellCuts();
    });
  }

  private tellCuts(): void {
    const isCut = this.sheet.isCutIn(this.partOn(this.sheet));
    if (isCut === this.isCut) return;
    this.isCut = isCut;
    this.cuts.tell();
  }

  /** Answers whether there is nothing more to do for now. */
  private prepare(drawing: Drawing, until: number): boolean {
    const isNeeded = !this.suits(this.sheet, 0.95);
    if (this.next && !(isNeeded && this.suits(this.next, 0.5))) {
      this.next.takeDown();
      this.next = null;
    }
    if (isNeeded) {
      const next = this.next ?? this.beginNext();
      if (!next.cover(this.partOn(next), drawing, until)) return false;
      this.sheet.takeDown();
      this.sheet = next;
      this.next = null;
      return false;
    }
    const part = this.partOn(this.sheet);
    if (!this.sheet.cover(this.zoom === 1 ? widened(part, AHEAD) : part, drawing, until)) return false;
    this.sheet.keepOnly(widened(part, BEHIND));
    return true;
  }

  private beginNext(): Sheet {
    const { view, page, zoom, isAtRest } = this;
    const middle = { x: page.width / 2, y: page.height / 2 };
    const next = new Sheet(isAtRest || zoom > 1 ? view : zoomAbout(view, middle, view.scale * SMALLER));
    this.next = next;
    this.sheet.element.before(next.element);
    this.place();
    return next;
  }

  /** Sharp enough, and not so large that the page shows ever more of its tiles. */
  private suits({ view, pixelRatio: painted }: Sheet, leastZoom: number): boolean {
    const zoom = this.view.scale / view.scale;
    if (this.isAtRest) return zoom === 1 && painted === pixelRatio();
    return zoom > leastZoom && zoom < 2;
  }
}

const onPixel = (place: number): number => Math.round(place * devicePixelRatio) / devicePixelRatio;
