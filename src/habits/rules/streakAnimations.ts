import { type Animation, plain, scene, still } from '@/kit/rules/animation';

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

/** A star with a bright heart that jumps up and turns. */
export function streakAnimation(slot: number): Animation {
  const { points, inner, colors } = LOOKS[slot - 1] ?? star;
  const [fill, glow] = colors;
  const jump = (top: number) => [
    { frame: 0, value: [20, 20, 100] },
    { frame: top, value: [112, 112, 100] },
    { frame: 34, value: [96, 96, 100] },
    { frame: 48, value: [100, 100, 100] },
  ];
  const turning = (from: number) => [
    { frame: 0, value: [from] },
    { frame: FRAMES - 1, value: [0] },
  ];
  return scene(`streak ${slot}`, { width: 140, height: 140, frames: FRAMES, frameRate: 29.97 }, [
    { shape: starShape(points, 36, inner), fill: plain(glow), at: [70, 70], scale: jump(18), turn: turning(40) },
    { shape: starShape(points, 62, inner), fill: plain(fill), at: [70, 70], scale: jump(24), turn: turning(-40) },
  ]);
}

const starShape = (points: number, radius: number, inner: number) => ({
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
});
