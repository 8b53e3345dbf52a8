interface Ranked {
  totalPoints?: number;
}

/** Best first. Of equal ones the later comes first. */
export const rankMembers = <Member extends Ranked>(members: readonly Member[]): Member[] =>
  [...members].sort((a, b) => (a.totalPoints ?? 0) - (b.totalPoints ?? 0)).reverse();
