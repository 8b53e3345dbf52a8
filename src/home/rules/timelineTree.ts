import { MINUTE } from '@/dates/rules/days';
import { heightOfMinutes } from '@/tasks/rules/cardLook';
import {
  TIMELINE_ITEM_TYPE,
  type TimelineChildNode,
  type TimelineItem,
  type TimelineNode,
  type TimelineRow,
} from '../records';
import { byStart, UNTIMED_HEIGHT } from './timelineRows';

const NESTED_HABIT = { minutes: 25, height: 35 };

/** Rows that overlap a longer one go into it, at any depth. */
export function buildTimelineTree(rows: readonly TimelineRow[]): TimelineNode[] {
  const ordered = [...rows].sort(byStart);
  const nodes = ordered.map((row, index) => nodeOf(row, ordered.slice(index + 1)));
  const firsts = new Map<string, TimelineNode>();
  for (const node of nodes) if (!firsts.has(keyOf(node))) firsts.set(keyOf(node), node);

  const nested = new Set<TimelineNode>();
  for (const { intersections } of nodes) {
    for (const child of intersections) {
      const own = firsts.get(keyOf(child));
      if (!own) continue;
      nested.add(own);
      child.intersections = own.intersections;
    }
  }
  const top = nodes.filter((node) => firsts.get(keyOf(node)) === node && !nested.has(node));
  for (const node of top) if (node.intersections.length) node.allIntersections = everythingIn(node);
  return top;
}

/** Items of different kinds may share an id: each folder gives its own. */
const keyOf = ({ type, id }: Pick<TimelineItem, 'type' | 'id'>): string => `${type} ${id}`;

function everythingIn(node: TimelineNode): TimelineChildNode[] {
  const found = new Map<number | undefined, TimelineChildNode>();
  const collect = (children: readonly TimelineChildNode[]) => {
    for (const child of children) {
      if (found.has(child.timestamp)) continue;
      found.set(child.timestamp, child);
      collect(child.intersections ?? []);
    }
  };
  collect(node.intersections);
  return [...found.values()].sort(byStart);
}

function nodeOf(row: TimelineRow, later: readonly TimelineRow[]): TimelineNode {
  const { data, date, timestamp } = row;
  const longest = longestOf(data);
  const minutes = longest.durationInMinutes;
  const height = heightOfMinutes(minutes || plainMinutes(longest));
  const isTimed = timestamp !== undefined;
  return {
    id: longest.id,
    title: longest.title,
    time: longest.time,
    type: longest.type,
    duration: minutes || 60,
    data,
    date,
    height: longest.type === TIMELINE_ITEM_TYPE.Routine ? UNTIMED_HEIGHT : height,
    ...(isTimed && { timestamp }),
    ...(isTimed && minutes !== undefined && { endTime: endOf(data, timestamp) }),
    intersections: isTimed ? childrenOf(longest, timestamp, height, later) : [],
  };
}

function childrenOf(
  longest: TimelineItem,
  start: number,
  parentHeight: number,
  later: readonly TimelineRow[],
): TimelineChildNode[] {
  return later.flatMap((row) => {
    const [first] = row.data;
    if (!first || row.timestamp === undefined || row.timestamp <= start) return [];
    return keyOf(first) !== keyOf(longest) && overlap(longest, first)
      ? childOf(row, row.timestamp, first, parentHeight)
      : [];
  });
}

function childOf(row: TimelineRow, timestamp: number, first: TimelineItem, parentHeight: number): TimelineChildNode {
  const isHabit = first.type === TIMELINE_ITEM_TYPE.Routine;
  const minutes = isHabit ? NESTED_HABIT.minutes : (first.durationInMinutes ?? 0);
  return {
    id: first.id,
    title: first.title,
    time: first.time,
    type: first.type,
    data: row.data,
    date: row.date,
    timestamp,
    duration: minutes || 60,
    height: isHabit ? NESTED_HABIT.height : heightOfMinutes(minutes),
    endTime: timestamp + minutes * MINUTE,
    parentHeight,
  };
}

/** The first of the longest; without any length the first of all. */
function longestOf(data: readonly TimelineItem[]): TimelineItem {
  let longest: TimelineItem | undefined;
  for (const item of data) {
    if (typeof item.durationInMinutes !== 'number') continue;
    if (!longest || item.durationInMinutes > (longest.durationInMinutes ?? 0)) longest = item;
  }
  return longest ?? (data[0] as TimelineItem);
}

/** Each counts from its own start: what begins in one hour stands in one row. */
const endOf = (data: readonly TimelineItem[], start: number): number =>
  data.reduce((last, item) => Math.max(last, (item.timestamp ?? start) + (item.durationInMinutes ?? 0) * MINUTE), 0);

const plainMinutes = ({ duration, durationInMinutes }: TimelineItem): number =>
  typeof duration === 'number' ? duration : durationInMinutes === undefined ? 10 : 0;

/** Touching isn't overlapping, and what has no length overlaps nothing. */
function overlap(a: TimelineItem, b: TimelineItem): boolean {
  const [startA = 0, startB = 0] = [a.timestamp, b.timestamp];
  const endA = startA + (a.durationInMinutes ?? 0) * MINUTE;
  const endB = startB + (b.durationInMinutes ?? 0) * MINUTE;
  return endA > startA && endB > startB && startA < endB && startB < endA;
}

/** The latest end in a row with everything inside it. */
export function getMaxEndTime({ endTime, allIntersections = [] }: TimelineNode): number | undefined {
  const ends = [endTime, ...allIntersections.map((child) => child.endTime)].filter((end) => end !== undefined);
  return ends.length ? Math.max(...ends) : undefined;
}

/** How fast time passes inside a row. */
export const getPixelsPerMinute = ({ duration, height }: Pick<TimelineNode, 'duration' | 'height'>): number =>
  duration < 30 ? 1 : height / duration || 1;
