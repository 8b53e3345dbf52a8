/** Builds animations in the file format that design tools export and the app plays. */

export interface Animation {
  v: string;
  nm: string;
  fr: number;
  ip: number;
  op: number;
  w: number;
  h: number;
  layers: object[];
}

export type Motion = { frame: number; value: number[] }[];

export const still = (value: unknown) => ({ a: 0, k: value });

/** Softly from one value to the next. */
const moving = (steps: Motion) => ({
  a: 1,
  k: steps.map(({ frame, value }) => ({
    t: frame,
    s: value,
    i: { x: value.map(() => 0.5), y: value.map(() => 1) },
    o: { x: value.map(() => 0.5), y: value.map(() => 0) },
  })),
});

export const colorOf = (hex: string) =>
  [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255).concat(1);

export const plain = (hex: string) => ({ ty: 'fl', c: still(colorOf(hex)), o: still(100), r: 1 });
export const circle = (size: number) => ({ ty: 'el', p: still([0, 0]), s: still([size, size]) });

export interface Drawn {
  shape: object;
  fill: object;
  at?: [number, number];
  position?: Motion;
  scale?: Motion;
  turn?: Motion;
  opacity?: number | Motion;
}

interface Size {
  width: number;
  height: number;
  frames: number;
  frameRate: number;
}

/** What comes first in the list lies in front. */
export const scene = (nm: string, { width, height, frames, frameRate }: Size, drawn: Drawn[]): Animation => ({
  v: '5.7.0',
  nm,
  fr: frameRate,
  ip: 0,
  op: frames,
  w: width,
  h: height,
  layers: drawn.map(({ shape, fill, at = [0, 0], position, scale, turn, opacity = 100 }, index) => ({
    ty: 4,
    ind: index + 1,
    ip: 0,
    op: frames,
    st: 0,
    sr: 1,
    bm: 0,
    ks: {
      o: typeof opacity === 'number' ? still(opacity) : moving(opacity),
      r: turn ? moving(turn) : still(0),
      p: position ? moving(position) : still([...at, 0]),
      a: still([0, 0, 0]),
      s: scale ? moving(scale) : still([100, 100, 100]),
    },
    shapes: [
      {
        ty: 'gr',
        it: [
          shape,
          fill,
          { ty: 'tr', p: still([0, 0]), a: still([0, 0]), s: still([100, 100]), r: still(0), o: still(100) },
        ],
      },
    ],
  })),
});
