interface Ranked {
  id: string;
  totalPoints?: number;
}

/** Adds a page of members to those shown, best first. Of equal ones the later comes first. */
export function rankMembers<Member extends Ranked>(shown: readonly Member[], page: readonly Member[]): Member[] {
  const all = new Map<string, Member>();
  for (const member of [...shown, ...page]) if (!all.has(member.id)) all.set(member.id, member);
  return [...all.values()].sort((a, b) => (a.totalPoints ?? 0) - (b.totalPoints ?? 0)).reverse();
}
