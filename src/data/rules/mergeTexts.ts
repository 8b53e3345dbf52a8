import { type ChangedPart, changedPart } from '@/kit/rules/changedPart';
import type { Versions } from './mergeWords';

/** Two people's changes of one text together, line by line. Of lines that both have changed, both versions stay. */
export function mergeTexts({ base, mine, theirs }: Versions<string>): string {
  if (mine === theirs || theirs === base || !theirs.trim()) return mine;
  if (mine === base || !mine.trim()) return theirs;
  const known = base.split('\n');
  const own = changeOf(known, mine.split('\n'));
  const other = changeOf(known, theirs.split('\n'));
  if (own.end <= other.start) return joined(own, known, other);
  if (other.end <= own.start) return joined(other, known, own);

  const before = Math.min(own.start, other.start);
  const after = Math.min(own.after, other.after);
  const middle = (lines: string[]) => lines.slice(before, lines.length - after);
  const end = known.slice(known.length - after);
  return [...known.slice(0, before), ...middle(own.lines), ...middle(other.lines), ...end].join('\n');
}

interface Change extends ChangedPart {
  lines: string[];
  /** The first known line that follows it. */
  end: number;
}

function changeOf(known: string[], lines: string[]): Change {
  const part = changedPart(known, lines);
  return { ...part, lines, end: known.length - part.after };
}

const joined = (first: Change, known: string[], second: Change): string =>
  [
    ...first.lines.slice(0, first.lines.length - first.after),
    ...known.slice(first.end, second.start),
    ...second.lines.slice(second.start),
  ].join('\n');
