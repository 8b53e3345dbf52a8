/** Endless scenes for the timer, in the file format that design tools export and the app plays. */

import { random } from './artwork/shapes';

/**
 * The player reads these short keys as they stand, so they can't be renamed.
 */
interface Animation {
  v: string;
  nm: string;
  fr: number;
  ip: number;
  op: number;
  w: number;
  h: number;
  layers: object[];
}

type Point = [number, number];
/**
 * Keyframes in rising order of frame. A value has as many numbers as its property: three for
 * position and scale, one for opacity.
 */
type Motion = { frame: number; value: number[] }[];

const [WIDTH, HEIGHT] = [1080, 1920];
const SECONDS = 12;
/**
 * 12 seconds make 360 frames. The 30 stands once more as fr in scene, and both must change
 * together or the loop no longer takes SECONDS.
 */
const FRAMES = SECONDS * 30;

const still = (value: unknown) => ({ a: 0, k: value });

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

/**
 * Needs all six digits: #FFC04A gives 1, 0.753, 0.290 and the alpha 1, while a short #fff would
 * leave NaN for blue.
 */
const color = (hex: string) => [1, 3, 5].map((i) => Number.parseInt(hex.slice(i, i + 2), 16) / 255).concat(1);

interface Drawn {
  shape: object;
  fill: object;
  at?: Point;
  /**
   * Wins over at, which is then ignored.
   */
  position?: Motion;
  scale?: Motion;
  opacity?: number | Motion;
}

/** Layers further up in the list lie in front. */
const layer = ({ shape, fill, at = [0, 0], position, scale, opacity = 100 }: Drawn, index: number) => ({
  ty: 4,
  ind: index + 1,
  ip: 0,
  op: FRAMES,
  st: 0,
  sr: 1,
  bm: 0,
  ks: {
    o: typeof opacity === 'number' ? still(opacity) : moving(opacity),
    r: still(0),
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
});

/**
 * All layers last as long as the scene, so none vanishes before the loop begins again.
 */
const scene = (nm: string, drawn: Drawn[]): Animation => ({
  v: '5.7.0',
  nm,
  fr: 30,
  ip: 0,
  op: FRAMES,
  w: WIDTH,
  h: HEIGHT,
  layers: drawn.map(layer),
});

const plain = (hex: string) => ({ ty: 'fl', c: still(color(hex)), o: still(100), r: 1 });
/**
 * Centred on the origin, so that at names the middle and scaling grows it evenly to all sides. The
 * size is the diameter.
 */
const circle = (size: number) => ({ ty: 'el', p: still([0, 0]), s: still([size, size]) });

/** Colours from top to bottom over the whole picture. */
const sky = (...colors: string[]): Drawn => ({
  shape: { ty: 'rc', p: still([WIDTH / 2, HEIGHT / 2]), s: still([WIDTH, HEIGHT]), r: still(0) },
  fill: {
    ty: 'gf',
    t: 1,
    o: still(100),
    r: 1,
    s: still([0, 0]),
    e: still([0, HEIGHT]),
    g: { p: colors.length, k: still(colors.flatMap((hex, i) => [i / (colors.length - 1), ...color(hex).slice(0, 3)])) },
  },
});

/** Two waves wide, so that it can move by one and begin anew unseen. */
function wave(height: number, swing: number): object {
  const half = WIDTH / 2;
  // Crests and troughs take turns at x = 0, 540, 1080, 1620 and 2160. One period is thus 1080,
  // exactly WIDTH, and the second half repeats the first.
  const points: Point[] = [0, 1, 2, 3, 4].map((i) => [i * half, i % 2 ? -swing : swing]);
  // Handles lie level, so the curve passes through each point without a kink. The outermost points
  // have none towards the outside, where straight sides lead down to the two lower corners.
  const handle = half * 0.37;
  return {
    ty: 'sh',
    ks: still({
      c: true,
      v: [...points, [WIDTH * 2, height], [0, height]],
      i: [...points.map((_, i) => [i ? -handle : 0, 0]), [0, 0], [0, 0]],
      o: [...points.map((_, i) => [i < 4 ? handle : 0, 0]), [0, 0], [0, 0]],
    }),
  };
}

const drifting = (y: number, isLeftwards: boolean): Motion => {
  // Exactly one period of the wave, so the last frame looks like the first. At -1080 the 2160 wide
  // shape still reaches the right edge.
  const [from, to] = isLeftwards ? [0, -WIDTH] : [-WIDTH, 0];
  return [
    { frame: 0, value: [from, y, 0] },
    { frame: FRAMES, value: [to, y, 0] },
  ];
};

/** Even movement: a wave must not slow down where it begins anew. */
function evenly(animation: Animation): Animation {
  // Works on a copy by way of JSON, so the scene passed in stays as it was.
  return JSON.parse(JSON.stringify(animation), (key, value) => {
    if (key !== 'i' && key !== 'o') return value;
    // The keys i and o also name the handles of a path and the opacity of a layer. Just the easing
    // of a keyframe has a list in x, so only that is replaced.
    const isHandle = value && Array.isArray(value.x);
    // Equal x and y put both handles on the diagonal, which makes the speed constant.
    return isHandle ? { x: value.x.map(() => 0.5), y: value.x.map(() => 0.5) } : value;
  });
}

export function breathingSun(): Animation {
  const at: Point = [WIDTH / 2, HEIGHT * 0.42];
  // Six seconds to grow and six to shrink. It ends at the 100 it began with, or the loop would
  // jump.
  const breathing = (most: number): Motion => [
    { frame: 0, value: [100, 100, 100] },
    { frame: FRAMES / 2, value: [most, most, 100] },
    { frame: FRAMES, value: [100, 100, 100] },
  ];
  return scene('Breathing sun', [
    { shape: wave(600, 40), fill: plain('#6FB1DC'), at: [0, HEIGHT * 0.88] },
    { shape: wave(700, 50), fill: plain('#93C7E8'), at: [-300, HEIGHT * 0.8] },
    { shape: wave(800, 60), fill: plain('#B7D9EF'), at: [-600, HEIGHT * 0.72] },
    { shape: circle(260), fill: plain('#FFC04A'), at, scale: breathing(118) },
    { shape: circle(420), fill: plain('#FFE0B0'), at, scale: breathing(140), opacity: 60 },
    { shape: circle(620), fill: plain('#FFE0B0'), at, scale: breathing(155), opacity: 30 },
    sky('#E6F2FA', '#F6F1EC', '#FCE6CC'),
  ]);
}

export function slowWaves(): Animation {
  // Colour, height on the screen as a share, and swing, from the front wave to the farthest.
  const waves: [string, number, number][] = [
    ['#2F86B4', 0.82, 44],
    ['#3E9CC6', 0.72, 50],
    ['#5BB1D3', 0.63, 46],
    ['#86C8DF', 0.55, 36],
  ];
  return evenly(
    scene('Slow waves', [
      ...waves.map(([hex, y, swing], i) => ({
        shape: wave(1200, i < 2 ? swing : -swing),
        fill: plain(hex),
        position: drifting(HEIGHT * y, i % 2 === 0),
      })),
      { shape: circle(200), fill: plain('#FFC04A'), at: [WIDTH * 0.7, HEIGHT * 0.28] },
      { shape: circle(330), fill: plain('#FFE0B0'), at: [WIDTH * 0.7, HEIGHT * 0.28], opacity: 50 },
      sky('#BFE3F5', '#E9F5FA', '#FFF0D9'),
    ]),
  );
}

export function nightSky(): Animation {
  const next = random(7);
  const stars: Drawn[] = Array.from({ length: 46 }, () => {
    // With next() between 0 and 1 this lies from 20 to 340, so the brightest moment stays between
    // the first and the last keyframe.
    const frame = 20 + Math.round(next() * (FRAMES - 40));
    return {
      shape: circle(4 + next() * 6),
      fill: plain('#FFFFFF'),
      at: [next() * WIDTH, next() * HEIGHT * 0.6],
      opacity: [
        { frame: 0, value: [30] },
        { frame, value: [100] },
        { frame: FRAMES, value: [30] },
      ],
    };
  });
  const moon: Point = [WIDTH * 0.72, HEIGHT * 0.2];
  return scene('Night sky', [
    { shape: wave(600, 50), fill: plain('#11213E'), at: [0, HEIGHT * 0.88] },
    { shape: wave(700, 60), fill: plain('#1A3054'), at: [-400, HEIGHT * 0.8] },
    { shape: wave(800, 60), fill: plain('#26416A'), at: [-700, HEIGHT * 0.72] },
    { shape: circle(180), fill: plain('#F6EFD8'), at: moon },
    { shape: circle(320), fill: plain('#F6EFD8'), at: moon, opacity: 12 },
    ...stars,
    sky('#101B3B', '#1F3560', '#3F5F8F'),
  ]);
}
