import { changedPart } from '@/kit/rules/changedPart';

interface Versions {
  /** What both began with. */
  base: string;
  mine: string;
  theirs: string;
}

/** Two people's changes of one text together, line by line. Of lines that both have changed, both versions stay. */
export function mergeTexts({ base, mine, theirs }: Versions): string {
  if (mine === theirs || theirs === base || !theirs.trim()) return mine;
  if (mine === base || !mine.trim()) return theirs;
  const known = base.split('\n');
  const own = changed(known, mine.split('\n'));
  const other = changed(known, theirs.split('\n'));
  if (own.to <= other.from) return joined(own, known, other);
  if (other.to <= own.from) return joined(other, known, own);

  const before = Math.min(own.from, other.from);
  const after = Math.min(own.after, other.after);
  const middle = (lines: string[]) => lines.slice(before, lines.length - after);
  const end = known.slice(known.length - after);
  return [...known.slice(0, before), ...middle(own.lines), ...middle(other.lines), ...end].join('\n');
}

interface Change {
  lines: string[];
  /** The known lines that it replaces, and how many follow them. */
  from: number;
  to: number;
  after: number;
}

function changed(known: string[], lines: string[]): Change {
  const { start, after } = changedPart(known, lines);
  return { lines, from: start, to: known.length - after, after };
}

const joined = (first: Change, known: string[], second: Change): string =>
  [
    ...first.lines.slice(0, first.lines.length - first.after),
    ...known.slice(first.to, second.from),
    ...second.lines.slice(second.from),
  ].join('\n');
