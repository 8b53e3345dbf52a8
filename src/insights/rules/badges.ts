import type { BadgeItem } from '@/users/records';
import { getBadgeName, getBadgesAndLimits, getNextBadgeName } from '@/users/rules/badges';

const percentOf = (points: number, { min, max }: BadgeItem): number =>
  Math.max(0, Math.round(((points - min) / (max - min)) * 100) - 1);

export interface BadgeProgress {
  toGo: number;
  /** Its name; empty where there is nothing to tell. */
  next: string;
  percent: number;
}

/** How far somebody has come within their level. */
export function badgeProgress(points = 0): BadgeProgress {
  const level = getBadgeName(points);
  if (!level) return { toGo: 0, next: '', percent: 0 };
  return { toGo: level.max - points, next: getNextBadgeName(points)?.name ?? '', percent: percentOf(points, level) };
}

/** The levels that lie behind, and one's own once it has really begun. */
export const earnedBadges = (points = 0): BadgeItem[] =>
  getBadgesAndLimits().filter((level) => percentOf(points, level) > 0);
