import type { Milliseconds } from '@/agenda/records';
import { roomForWords } from '@/agenda/rules/eventLook';
import { MINUTE } from '@/dates/rules/days';
import { TIMELINE_ITEM_TYPE, type TimelineItem, type TimelineNode } from '../records';
import { getMaxEndTime, getPixelsPerMinute } from './timelineTree';

export interface DayCard {
  item: TimelineItem;
  /** Pixels from what stands above. */
  room: number;
  height: number;
  /** Its own time, where that isn't the block's. */
  start?: Milliseconds;
}

/** What stands together at one time of the day. */
export interface DayBlock {
  id: string;
  /** Missing: at any time of the day. */
  start?: Milliseconds;
  end?: Milliseconds;
  /** An event with what happens during it. */
  host?: { item: TimelineItem; height: number; inside: DayCard[] };
  /** Below each other. */
  cards: DayCard[];
  height: number;
  /** Up to the next block. */
  gap: number;
  freeMinutes: number;
  /** Where the clock's hand stands when: from the top of the block. */
  marks: [when: Milliseconds, top: number][];
}

const BETWEEN = 8;
const EDGE = 12;
const SMALLEST_GAP = 12;
const LARGEST_GAP = 80;
const GAP_BEFORE_UNTIMED = 50;

type HeightOf = (item: TimelineItem, isInside: boolean) => number;

/**
 * Vertical distance follows time, as far as the words allow: a card that would lie over another one's gives way
 * downwards, and whatever holds it grows.
 */
export function layoutDay(nodes: readonly TimelineNode[], heightOf: HeightOf): DayBlock[] {
  return nodes.map((node, index) => {
    const next = nodes[index + 1]?.timestamp;
    const end = getMaxEndTime(node) ?? node.timestamp;
    const free = next !== undefined && end !== undefined ? Math.max(0, (next - end) / MINUTE) : 0;
    const isBeforeUntimed = index < nodes.length - 1 && next === undefined;
    const gap = isBeforeUntimed ? GAP_BEFORE_UNTIMED : Math.min(LARGEST_GAP, Math.max(SMALLEST_GAP, 1 + free));
    return { ...blockOf(node, heightOf), end, gap, freeMinutes: Math.round(free) };
  });
}

function blockOf(node: TimelineNode, heightOf: HeightOf): Omit<DayBlock, 'end' | 'gap' | 'freeMinutes'> {
  const { id, timestamp: start } = node;
  const items = [...node.data, ...(node.allIntersections ?? []).flatMap(({ data }) => data)];
  if (start === undefined) {
    const cards = items.map((item, at) => ({ item, room: at && BETWEEN, height: heightOf(item, false) }));
    return { id: 'untimed', cards, height: sum(cards), marks: [] };
  }
  const startOf = (item: TimelineItem) => item.timestamp ?? start;
  const longest = items.find((item) => item.id === id);
  const others = items.filter((item) => item !== longest).sort((a, b) => startOf(a) - startOf(b));
  const marks: DayBlock['marks'] = [[start, 0]];
  const pace = getPixelsPerMinute(node);
  const cardAt = (item: TimelineItem, above: number, isInside: boolean): DayCard => {
    const when = startOf(item);
    const top = Math.max(above, ((when - start) / MINUTE) * pace);
    if (when > start) marks.push([when, top]);
    const card = { item, room: top - above, height: heightOf(item, isInside) };
    return when - start < MINUTE ? card : { ...card, start: when };
  };

  const cards: DayCard[] = [];
  let host: DayBlock['host'];
  let bottom = 0;
  let rest = others;
  if (longest?.type === TIMELINE_ITEM_TYPE.Event && others.length) {
    const end = start + (longest.durationInMinutes ?? 0) * MINUTE;
    const natural = heightOf(longest, false);
    const inside: DayCard[] = [];
    bottom = roomForWords(longest);
    for (const item of others.filter((each) => startOf(each) < end)) {
      const above = bottom + (inside.length && BETWEEN);
      const card = cardAt(item, above, true);
      inside.push({ ...card, room: card.room + (inside.length && BETWEEN) });
      bottom = above + card.room + card.height;
    }
    bottom = Math.max(natural, bottom + EDGE);
    host = { item: longest, height: bottom, inside };
    rest = others.filter((each) => startOf(each) >= end);
  } else if (longest) rest = [longest, ...others];

  for (const item of rest) {
    const above = bottom && bottom + BETWEEN;
    const card = cardAt(item, above, false);
    cards.push({ ...card, room: card.room + (bottom && BETWEEN) });
    bottom = above + card.room + card.height;
  }
  return { id: `${start} ${id}`, start, host, cards, height: bottom, marks };
}

const sum = (cards: readonly DayCard[]) => cards.reduce((total, { room, height }) => total + room + height, 0);

/** Where the present stands: in which block, and how far below its top. Null in a day without times. */
export function handAt(blocks: readonly DayBlock[], now: Milliseconds): { id: string; top: number } | null {
  const timed = blocks.filter((block) => block.start !== undefined);
  const [first] = timed;
  if (!first) return null;
  const at = timed.findLastIndex(({ start = 0 }) => start <= now);
  const block = timed[at];
  if (!block) return { id: first.id, top: -SMALLEST_GAP };
  const next = timed[at + 1]?.start;
  const end = Math.max(block.end ?? 0, block.marks.at(-1)?.[0] ?? 0);
  const marks: DayBlock['marks'] = [...block.marks, [end, block.height]];
  // After the last block the hand waits below it.
  marks.push(next === undefined ? [end + MINUTE, block.height + SMALLEST_GAP] : [next, block.height + block.gap]);
  const after = marks.findIndex(([when]) => when > now);
  const [from, to] = [marks[after - 1], marks[after]];
  if (!from || !to) return { id: block.id, top: marks.at(-1)?.[1] ?? 0 };
  return { id: block.id, top: from[1] + ((to[1] - from[1]) * (now - from[0])) / (to[0] - from[0]) };
}
