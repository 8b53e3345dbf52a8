/** Which of the eight places comes next, never the same twice in a row. `chance` is from 0 to 1. */
export function nextStreakSlot(last: string | null, chance: number): number {
  if (!last) return 1;
  const before = Number(last.replace('streak_', ''));
  const drawn = 1 + Math.min(7, Math.floor(chance * 8));
  return drawn === before ? (before % 8) + 1 : drawn;
}

interface Look {
  points: number;
  inner: number;
  colors: [string, string];
}

const star: Look = { points: 5, inner: 0.5, colors: ['#FFC04A', '#FFE0B0'] };
const burst: Look = { points: 16, inner: 0.8, colors: ['#F53C2F', '#F6B63A'] };

/** Two of them come twice as often. */
const LOOKS: Look[] = [
  star,
  { points: 8, inner: 0.62, colors: ['#EA8655', '#FFD889'] },
  { points: 8, inner: 0.62, colors: ['#EA8655', '#FFD889'] },
  burst,
  { points: 6, inner: 0.56, colors: ['#53A5DB', '#B7D9EF'] },
  { points: 12, inner: 0.72, colors: ['#33B864', '#C6EBC9'] },
  { points: 10, inner: 0.5, colors: ['#8C7BD0', '#C3B8EC'] },
  burst,
];

const FRAMES = 90;
const still = (value: unknown) => ({ a: 0, k: value });
const color = (hex: string) => [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255).concat(1);

const moving = (...steps: [frame: number, value: number[]][]) => ({
  a: 1,
  k: steps.map(([t, s]) => ({
    t,
    s,
    i: { x: s.map(() => 0.4), y: s.map(() => 1) },
    o: { x: s.map(() => 0.4), y: s.map(() => 0) },
  })),
});

/** A star with a bright heart that jumps up and turns, in the format that design tools export. */
export function streakAnimation(slot: number): object {
  const { points, inner, colors } = LOOKS[slot - 1] ?? star;
  const layers = [36, 62].map((radius, index) => ({
    ty: 4,
    ind: index + 1,
    ip: 0,
    op: FRAMES,
    st: 0,
    sr: 1,
    bm: 0,
    ks: {
      o: still(100),
      r: moving([0, [index ? -40 : 40]], [FRAMES - 1, [0]]),
      p: still([70, 70, 0]),
      a: still([0, 0, 0]),
      s: moving([0, [20, 20, 100]], [18 + 6 * index, [112, 112, 100]], [34, [96, 96, 100]], [48, [100, 100, 100]]),
    },
    shapes: [
      {
        ty: 'gr',
        it: [
          {
            ty: 'sr',
            sy: 1,
            d: 1,
            pt: still(points),
            p: still([0, 0]),
            r: still(0),
            ir: still(radius * inner),
            is: still(0),
            or: still(radius),
            os: still(0),
          },
          { ty: 'fl', c: still(color(colors[index ? 0 : 1] ?? '#FFFFFF')), o: still(100), r: 1 },
          { ty: 'tr', p: still([0, 0]), a: still([0, 0]), s: still([100, 100]), r: still(0), o: still(100) },
        ],
      },
    ],
  }));
  return { v: '5.7.0', nm: `streak ${slot}`, fr: 29.97, ip: 0, op: FRAMES, w: 140, h: 140, assets: [], layers };
}
