import type { UserRecord } from '@/users/records';

export interface RankedUser extends UserRecord {
  /** "--": no points today. */
  rank: number | '--';
}

const MOST_OTHERS = 5;

const points = ({ todaysTotalPoints }: Pick<UserRecord, 'todaysTotalPoints'>): number => todaysTotalPoints ?? 0;

/** Equal ones keep their order. */
const byPoints = <User extends UserRecord>(users: readonly User[]): User[] =>
  [...users].sort((a, b) => points(b) - points(a));

/**
 * The best of those who earned something lately, and always the person themselves, whose points of today are known
 * better. The product's own accounts take no part.
 */
export function todaysRanking(latest: readonly UserRecord[], me: UserRecord, pointsToday: number): RankedUser[] {
  if (!latest.length) return [];
  const candidates = byPoints(latest.filter(({ name }) => name && !name.includes('deleted')));
  const best = candidates.slice(0, MOST_OTHERS).filter(({ isNorim }) => !isNorim);
  const isMe = ({ id }: UserRecord) => id === me.id;
  const own = { ...me, todaysTotalPoints: pointsToday };
  const rows = best.some(isMe)
    ? best.map((user) => (isMe(user) ? { ...user, todaysTotalPoints: pointsToday } : user))
    : [...best, candidates.find(isMe) ?? own];
  return byPoints(rows).map((user, index) => ({
    ...user,
    rank: user === own && !pointsToday ? '--' : index + 1,
  }));
}
