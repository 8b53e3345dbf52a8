/** Endless scenes behind the timer. */

import { type Animation, circle, colorOf, type Drawn, type Motion, plain, scene, still } from '@/kit/rules/animation';
import { random } from '@/kit/rules/randomNumbers';

type Point = [number, number];

const [WIDTH, HEIGHT] = [1080, 1920];
const FRAMES = 12 * 30;
const SIZE = { width: WIDTH, height: HEIGHT, frames: FRAMES, frameRate: 30 };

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
    g: {
      p: colors.length,
      k: still(colors.flatMap((hex, i) => [i / (colors.length - 1), ...colorOf(hex).slice(0, 3)])),
    },
  },
});

/** Two waves wide, so that it can move by one and begin anew unseen. */
function wave(height: number, swing: number): object {
  const half = WIDTH / 2;
  const points: Point[] = [0, 1, 2, 3, 4].map((i) => [i * half, i % 2 ? -swing : swing]);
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
  const [from, to] = isLeftwards ? [0, -WIDTH] : [-WIDTH, 0];
  return [
    { frame: 0, value: [from, y, 0] },
    { frame: FRAMES, value: [to, y, 0] },
  ];
};

/** Even movement: a wave must not slow down where it begins anew. */
function evenly(animation: Animation): Animation {
  return JSON.parse(JSON.stringify(animation), (key, value) => {
    if (key !== 'i' && key !== 'o') return value;
    const isHandle = value && Array.isArray(value.x);
    return isHandle ? { x: value.x.map(() => 0.5), y: value.x.map(() => 0.5) } : value;
  });
}

/** White words lie over all scenes: their middle is dark and calm. */
export function breathingSun(): Animation {
  const at: Point = [WIDTH / 2, HEIGHT * 0.72];
  const breathing = (most: number): Motion => [
    { frame: 0, value: [100, 100, 100] },
    { frame: FRAMES / 2, value: [most, most, 100] },
    { frame: FRAMES, value: [100, 100, 100] },
  ];
  return scene('Breathing sun', SIZE, [
    { shape: wave(600, 40), fill: plain('#152C4F'), at: [0, HEIGHT * 0.9] },
    { shape: wave(700, 50), fill: plain('#1E3E67'), at: [-300, HEIGHT * 0.82] },
    { shape: wave(800, 60), fill: plain('#2C527F'), at: [-600, HEIGHT * 0.74] },
    { shape: circle(300), fill: plain('#FFC04A'), at, scale: breathing(118) },
    { shape: circle(480), fill: plain('#FFB067'), at, scale: breathing(140), opacity: 40 },
    { shape: circle(720), fill: plain('#FFB067'), at, scale: breathing(155), opacity: 18 },
    sky('#1B2A55', '#46436F', '#A8594F'),
  ]);
}

export function slowWaves(): Animation {
  const waves: [string, number, number][] = [
    ['#0E3550', 0.84, 44],
    ['#134763', 0.74, 50],
    ['#1A5A78', 0.65, 46],
    ['#236E8D', 0.57, 36],
  ];
  const moon: Point = [WIDTH * 0.82, HEIGHT * 0.12];
  return evenly(
    scene('Slow waves', SIZE, [
      ...waves.map(([hex, y, swing], i) => ({
        shape: wave(1200, i < 2 ? swing : -swing),
        fill: plain(hex),
        position: drifting(HEIGHT * y, i % 2 === 0),
      })),
      { shape: circle(130), fill: plain('#FFE9C9'), at: moon },
      { shape: circle(220), fill: plain('#FFE0B0'), at: moon, opacity: 20 },
      sky('#12304F', '#1F4A6E', '#4B7F9C'),
    ]),
  );
}

const polygon = (...points: Point[]) => {
  // Players write into these lists: one for both would bend the edges.
  const straight = () => points.map(() => [0, 0]);
  return { ty: 'sh', ks: still({ c: true, v: points, i: straight(), o: straight() }) };
};

const fir = (height: number) =>
  polygon(
    [0, -height],
    [height * 0.28, -height * 0.3],
    [height * 0.36, 0],
    [-height * 0.36, 0],
    [-height * 0.28, -height * 0.3],
  );

export function nightLake(): Animation {
  const next = random(7);
  const shore = HEIGHT * 0.78;
  const stars: Drawn[] = Array.from({ length: 60 }, () => {
    const frame = 20 + Math.round(next() * (FRAMES - 40));
    return {
      shape: circle(4 + next() * 6),
      fill: plain('#FFFFFF'),
      at: [next() * WIDTH, next() * HEIGHT * 0.62],
      opacity: [
        { frame: 0, value: [30] },
        { frame, value: [100] },
        { frame: FRAMES, value: [30] },
      ],
    };
  });
  const firs: Drawn[] = [-10, 60, 150, 230, 850, 930, 1010, 1090].map((x, index) => ({
    shape: fir(120 + ((index * 53) % 90)),
    fill: plain('#0E1B36'),
    at: [x, shore],
  }));
  const sail: Motion = [
    { frame: 0, value: [170, shore + 40, 0] },
    { frame: FRAMES / 2, value: [250, shore + 46, 0] },
    { frame: FRAMES, value: [170, shore + 40, 0] },
  ];
  const glints: Drawn[] = [0, 1, 2, 3].map((row) => ({
    shape: { ty: 'rc', p: still([0, 0]), s: still([110 - row * 14, 5]), r: still(3) },
    fill: plain('#F6EFD8'),
    position: [
      { frame: 0, value: [790, shore + 40 + row * 36, 0] },
      { frame: FRAMES / 2, value: [810 - row * 8, shore + 40 + row * 36, 0] },
      { frame: FRAMES, value: [790, shore + 40 + row * 36, 0] },
    ],
    opacity: 50 - row * 8,
  }));
  const moon: Point = [WIDTH * 0.84, HEIGHT * 0.085];
  return scene('Night lake', SIZE, [
    { shape: polygon([0, -74], [0, -6], [42, -6]), fill: plain('#FFC04A'), position: sail },
    { shape: polygon([-40, 0], [58, 0], [38, 20], [-24, 20]), fill: plain('#C8553D'), position: sail },
    ...glints,
    { shape: polygon([0, shore], [WIDTH, shore], [WIDTH, HEIGHT], [0, HEIGHT]), fill: plain('#1C355C') },
    ...firs,
    { shape: polygon([-46, 52], [0, 0], [46, 52], [16, 40], [-12, 56]), fill: plain('#8C9AB4'), at: [540, 1130] },
    { shape: polygon([0, 0], [330, 370], [-330, 370]), fill: plain('#22395F'), at: [540, 1130] },
    { shape: polygon([0, 0], [300, 290], [-300, 290]), fill: plain('#1D3257'), at: [210, 1210] },
    { shape: polygon([0, 0], [300, 300], [-300, 300]), fill: plain('#1D3257'), at: [890, 1200] },
    { shape: circle(130), fill: plain('#F6EFD8'), at: moon },
    { shape: circle(210), fill: plain('#F6EFD8'), at: moon, opacity: 12 },
    ...stars,
    sky('#0B1533', '#182B54', '#2C4A78'),
  ]);
}
