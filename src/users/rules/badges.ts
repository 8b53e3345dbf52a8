import type { BadgeItem } from '../records';

const BADGES: BadgeItem[] = [
  { name: 'Dreamer', min: 0, max: 99 },
  { name: 'Achiever', min: 100, max: 299 },
  { name: 'Go-getter', min: 300, max: 599 },
  { name: 'High Achiever', min: 600, max: 999 },
  { name: 'Goal Master', min: 1000, max: 1999 },
  { name: 'Norimholic', min: 2000, max: 4999 },
  { name: 'Coach', min: 5000, max: 9900 },
  { name: 'Mentor', min: 9901, max: 14999 },
  { name: 'Role Model', min: 15000, max: 24999 },
  { name: 'MVP', min: 25000, max: 50000 },
];

export const getBadgesAndLimits = (): BadgeItem[] => BADGES;

const indexOf = (points: number): number => BADGES.findIndex(({ min, max }) => points >= min && points <= max);

/** No badge yet is an empty text; past the last level there is none any more. */
export function getBadgeName(points?: number | null): BadgeItem | '' | undefined {
  return points && points > 0 ? BADGES[indexOf(points)] : '';
}

/** The last level comes after itself. */
export function getNextBadgeName(points = 0): BadgeItem | undefined {
  return BADGES[Math.min(indexOf(points) + 1, BADGES.length - 1)];
}

/** The badge that somebody has reached since they were last told of one; who loses points has reached none. */
export function newBadge(points: number, told?: string): BadgeItem | null {
  const level = getBadgeName(points) || null;
  const before = BADGES.find(({ name }) => name === told);
  return level && level.min > (before?.min ?? -1) ? level : null;
}
