import { differences } from './differences';
import { plainText, readMarkup, type TextRun, writeMarkup } from './richText';

/** Of something that two people changed at once. */
export interface Versions<Item> {
  /** What both began with. */
  base: Item;
  mine: Item;
  theirs: Item;
}

/** Where two people have put different words in place of the same ones: both stay, as "[theirs / mine]", or mine hold. */
export type AtOdds = 'both' | 'mine';

/** Two people's changes of one text together: line by line, and word by word in lines that both have changed. */
export function mergeTexts({ base, mine, theirs }: Versions<string>): string {
  if (mine === theirs || theirs === base) return mine;
  if (mine === base) return theirs;
  const runs = (text: string): TextRun[] => (text ? [{ text, marks: '' }] : []);
  return plainText(merge({ base: runs(base), mine: runs(mine), theirs: runs(theirs) }, 'both'));
}

/** The same for words with their looks. */
export const mergeWords = (versions: Versions<readonly TextRun[]>, atOdds: AtOdds = 'both'): readonly TextRun[] =>
  readMarkup(writeMarkup(merge(versions, atOdds)));

/** Each ends with a break. */
type Line = readonly TextRun[];

const run = (text: string): TextRun => ({ text, marks: '' });

/**
 * In all three versions together, and of all lines that both have changed. Nobody writes as much at a time. It isn't
 * compared, as the backend serves others, too.
 */
const [MOST_LINES, MOST_IN_LINES] = [15_000, 1_000_000];
const MOST_LETTERS = 40_000;

const sumOf = <Item>({ base, mine, theirs }: Versions<Item>, sizeOf: (item: Item) => number): number =>
  sizeOf(base) + sizeOf(mine) + sizeOf(theirs);

const countLines = (runs: readonly TextRun[]): number => plainText(runs).split('\n').length;
const lettersOf = (runs: readonly TextRun[]): number => runs.reduce((sum, { text }) => sum + text.length, 0);
const countLetters = (lines: readonly Line[]): number => plainText(lines.flat()).length;

function merge({ base, mine, theirs }: Versions<readonly TextRun[]>, atOdds: AtOdds): TextRun[] {
  const versions = { base, mine, theirs };
  if (sumOf(versions, lettersOf) > MOST_IN_LINES || sumOf(versions, countLines) > MOST_LINES)
    return withBoth({ mine, theirs }, atOdds);
  const room = { letters: MOST_LETTERS };
  const merged = mergeChanges<Line>(
    { base: linesOf(base), mine: linesOf(mine), theirs: linesOf(theirs) },
    {
      keysOf: (lines) => lines.map((line) => line.map(({ text, marks }) => `${marks}\t${text}`).join('')),
      both(lines, { own, others }) {
        if (lines.base.every(isBlank)) return withNewLines(lines);
        // A new line may have come between those that the other one has written anew.
        if (others.every(isPutIn)) return [...lines.mine, ...others.flatMap(({ items }) => items)];
        if (own.every(isPutIn)) return [...lines.theirs, ...own.flatMap(({ items }) => items)];
        return [mergeLines(lines, atOdds, room)];
      },
    },
  );
  const runs = merged.flat();
  if (runs.at(-1)?.text === '\n') runs.pop();
  return runs;
}

function linesOf(runs: readonly TextRun[]): Line[] {
  if (!plainText(runs)) return [];
  const lines: TextRun[][] = [[]];
  for (const { text, marks } of runs) {
    const [first = '', ...others] = text.split('\n');
    if (first) lines.at(-1)?.push({ text: first, marks });
    for (const other of others) {
      lines.at(-1)?.push(run('\n'));
      lines.push(other ? [{ text: other, marks }] : []);
    }
  }
  lines.at(-1)?.push(run('\n'));
  return lines;
}

const isBlank = (line: Line): boolean => !plainText(line).trim();

/** What both have written where nothing stood: a line that both wrote stands there once. */
function withNewLines({ mine, theirs }: Versions<Line[]>): Line[] {
  const [known, own] = [theirs, mine].map((lines) => lines.map(plainText)) as [string[], string[]];
  const added = new Map(differences(known, own).map(({ end, from, to }) => [end, mine.slice(from, to)]));
  return [...theirs, []].flatMap((line, at) => [...(added.get(at) ?? []), line]);
}

/** Letters with what joins them, such as "17:30" and "don't"; by itself what is written without spaces. */
const WORDS = (() => {
  const whole = '[\\u3040-\\u30ff\\u3400-\\u9fff\\uf900-\\ufaff]';
  const letters = `(?:(?!${whole})[\\p{L}\\p{N}\\p{M}\\u200d\\ufe0f\\u{1f000}-\\u{1faff}])+`;
  const signs = '[^\\s\\p{L}\\p{N}\\p{M}\\u200d\\ufe0f\\u{1f000}-\\u{1faff}]+';
  return new RegExp(`${letters}(?:${signs}${letters})*|[^]`, 'gu');
})();
const HAS_LETTERS = /[\p{L}\p{N}\u{1f000}-\u{1faff}]/u;

const wordsIn = (lines: readonly Line[]): TextRun[] =>
  lines.flat().flatMap(({ text, marks }) => (text.match(WORDS) ?? []).map((word) => ({ text: word, marks })));

function mergeLines({ base, mine, theirs }: Versions<Line[]>, atOdds: AtOdds, room: { letters: number }): Line {
  const letters = sumOf({ base, mine, theirs }, countLetters);
  if (letters > room.letters) return withBoth({ mine: mine.flat(), theirs: theirs.flat() }, atOdds);
  room.letters -= letters;
  return mergeChanges<TextRun>(
    { base: wordsIn(base), mine: wordsIn(mine), theirs: wordsIn(theirs) },
    {
      keysOf: keysOfWords,
      both: (words) => settle(words) ?? withBoth(words, atOdds),
    },
  );
}

/** Letters by which a word is known to the signs before it. There may be thousands of them, each with a copy. */
const MOST_FOR_SIGN = 50;

/**
 * A space or a comma belongs to the word after it, and a break to the first word of its line: who writes a sentence anew
 * has not kept those of the old one.
 */
function keysOfWords(words: readonly TextRun[]): string[] {
  const keys: string[] = [];
  let [first, between] = ['', 0];
  words.forEach(({ text, marks }, at) => {
    const isBreak = text === '\n';
    keys.push(`${marks}\t${text}\t${isBreak ? first : ''}`);
    if (!isBreak && !HAS_LETTERS.test(text)) return;
    for (; between < at; between++) keys[between] += isBreak ? '' : text.slice(0, MOST_FOR_SIGN);
    first = isBreak ? '' : first || text;
    between = at + 1;
  });
  return keys;
}

/** Null: each has put other words in place of the same ones. */
function settle({ base, mine, theirs }: Versions<TextRun[]>): TextRun[] | null {
  // Who writes on keeps what stands there, and a word that the other one has changed isn't deleted.
  if (areIn(theirs, mine) || isSameText(base, theirs)) return mine;
  if (areIn(mine, theirs) || isSameText(base, mine)) return theirs;
  if (base.length) return null;
  const isApart = [theirs.at(-1), mine[0]].some((word) => !HAS_LETTERS.test(word?.text ?? ''));
  return [...theirs, ...(isApart ? [] : [run(' ')]), ...mine];
}

function withBoth({ mine, theirs }: Omit<Versions<readonly TextRun[]>, 'base'>, atOdds: AtOdds): TextRun[] {
  if (atOdds === 'mine') return [...mine];
  const shorter = Math.min(mine.length, theirs.length);
  const isAlike = (at: number) => mine.at(at)?.text === theirs.at(at)?.text;
  let [before, after] = [0, 0];
  while (before < shorter && isAlike(before)) before++;
  while (after < shorter - before && isAlike(-1 - after)) after++;
  const [own, other] = [mine, theirs].map((words) => words.slice(before, words.length - after)) as [
    TextRun[],
    TextRun[],
  ];
  const isLong = [...own, ...other].some(({ text }) => text === '\n');
  const both = [run('['), ...other, run(isLong ? '\n/\n' : ' / '), ...own, run(']')];
  return [...mine.slice(0, before), ...both, ...mine.slice(mine.length - after)];
}

const isSameText = (one: readonly TextRun[], other: readonly TextRun[]) => plainText(one) === plainText(other);

const areIn = (some: readonly TextRun[], all: readonly TextRun[]): boolean =>
  areAllIn(some.map(textOf), all.map(textOf));

const textOf = ({ text }: TextRun): string => text;

/** In the same order, maybe with others between them. */
function areAllIn(some: readonly string[], all: readonly string[]): boolean {
  let at = 0;
  for (const each of all) if (each === some[at]) at++;
  return at === some.length;
}

interface Merging<Item> {
  keysOf: (items: readonly Item[]) => string[];
  /** What both have changed. */
  both: (versions: Versions<Item[]>, changes: Pick<Part<Item>, 'own' | 'others'>) => readonly Item[];
}

/** Items that stand where those from `start` to `end` stood. */
interface Change<Item> {
  start: number;
  end: number;
  items: Item[];
  keys: string[];
}

function mergeChanges<Item>(
  { base, mine, theirs }: Versions<readonly Item[]>,
  { keysOf, both }: Merging<Item>,
): Item[] {
  const known = keysOf(base);
  const changesTo = (now: readonly Item[]): Change<Item>[] => {
    const keys = keysOf(now);
    return differences(known, keys).map(({ start, end, from, to }) => ({
      start,
      end,
      items: now.slice(from, to),
      keys: keys.slice(from, to),
    }));
  };

  const merged: (readonly Item[])[] = [];
  let done = 0;
  for (const { start, end, own, others } of partsOf(changesTo(mine), changesTo(theirs))) {
    merged.push(base.slice(done, start));
    const now = (changes: readonly Change<Item>[]): Item[] => {
      let at = start;
      const changed = changes.flatMap((change) => {
        const kept = base.slice(at, change.start);
        at = change.end;
        return [...kept, ...change.items];
      });
      return [...changed, ...base.slice(at, end)];
    };
    const versions = { base: base.slice(start, end), mine: now(own), theirs: now(others) };
    if (isPartOf(others, own)) merged.push(versions.mine);
    else if (isPartOf(own, others)) merged.push(versions.theirs);
    else merged.push(both(versions, { own, others }));
    done = end;
  }
  return [...merged, base.slice(done)].flat() as Item[];
}

/** Whoever made `all` has built on `some`, or done the same. */
function isPartOf<Item>(some: readonly Change<Item>[], all: readonly Change<Item>[]): boolean {
  const put = some.flatMap(keysIn);
  const isTakenOut = ({ start, end }: Change<Item>) => all.some((each) => each.start <= start && end <= each.end);
  return put.length ? areAllIn(put, all.flatMap(keysIn)) : some.every(isTakenOut);
}

const keysIn = ({ keys }: Change<unknown>): string[] => keys;

const isPutIn = ({ start, end }: Change<unknown>): boolean => start === end;

interface Part<Item> {
  start: number;
  end: number;
  own: Change<Item>[];
  others: Change<Item>[];
}

/** Changes of both sides that reach into each other are one part. */
function partsOf<Item>(own: readonly Change<Item>[], others: readonly Change<Item>[]): Part<Item>[] {
  const [mine, theirs] = [withoutKnown(own, others), withoutKnown(others, own)];
  const isOwn = new Set(mine);
  const parts: Part<Item>[] = [];
  for (const change of [...mine, ...theirs].sort((a, b) => a.start - b.start || a.end - b.end)) {
    const { start, end } = change;
    let part = parts.at(-1);
    if (!part || !(start < part.end || (start === part.start && end === part.end))) {
      part = { start, end, own: [], others: [] };
      parts.push(part);
    }
    part[isOwn.has(change) ? 'own' : 'others'].push(change);
    part.end = Math.max(part.end, end);
  }
  return parts;
}

/** Without what one has put in beside a change of the other that was made with it. */
function withoutKnown<Item>(changes: readonly Change<Item>[], others: readonly Change<Item>[]): Change<Item>[] {
  const beside = new Map(others.flatMap((other) => [other.start, other.end].map((at) => [at, other] as const)));
  return changes.filter(({ start, end, keys }) => {
    const other = start === end ? beside.get(start) : undefined;
    return !other || other.start === other.end || !areAllIn(keys, other.keys);
  });
}
