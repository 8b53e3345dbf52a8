/** In place of what stood from `start` to `end` stands now what stands from `from` to `to`. */
export interface Difference {
  start: number;
  end: number;
  from: number;
  to: number;
}

/** Where two lists differ: as little as can be, unless nearly all does. */
export function differences(old: readonly string[], now: readonly string[]): Difference[] {
  const places = placesIn(old, now);
  const found: Difference[] = [];
  for (let start = 0, from = 0; start < old.length || from < now.length; ) {
    let end = start;
    while (places[end] === -1) end++;
    const to = places[end] ?? now.length;
    if (end > start || to > from) found.push({ start, end, from, to });
    start = end + 1;
    from = to + 1;
  }
  return found
    .reduceRight<Difference[]>((later, each) => {
      const next = later.at(-1);
      const change = asLateAsCanBe(each, { old, now, until: next?.start ?? old.length });
      if (next?.start === change.end) Object.assign(next, { start: change.start, from: change.from });
      else later.push(change);
      return later;
    }, [])
    .reverse();
}

interface Lists {
  old: readonly string[];
  now: readonly string[];
  until: number;
}

/** A new line stands between two breaks. It came with the later one, and not with the end of the line before it. */
function asLateAsCanBe({ start, end, from, to }: Difference, { old, now, until }: Lists): Difference {
  let by = 0;
  const isPutIn = start === end;
  if (isPutIn) while (end + by < until && now[from + by] === old[end + by]) by++;
  else if (from === to) while (end + by < until && old[start + by] === old[end + by]) by++;
  return { start: start + by, end: end + by, from: from + by, to: to + by };
}

/** Where each of them stands now; -1: nowhere. */
function placesIn(old: readonly string[], now: readonly string[]): number[] {
  const places: number[] = new Array(old.length).fill(-1);
  // As numbers they are compared quickly, and what only one list has needn't be looked for.
  const numbers = new Map(old.map((each, at) => [each, at]));
  const isNow = new Set(now);
  const before = numbered(old, (each) => (isNow.has(each) ? numbers.get(each) : undefined));
  const after = numbered(now, (each) => numbers.get(each));
  let [end, to] = [before.length, after.length];
  const keep = (x: number, y: number) => (places[before.places[x] as number] = after.places[y] as number);
  while (end && to && before.numbers[end - 1] === after.numbers[to - 1]) keep(--end, --to);
  for (let [x, y] = [0, 0]; x < end && y < to; )
    ({ x, y } = goOn({ old: before.numbers, now: after.numbers, x, y, end, to, keep }));
  return places;
}

function numbered(list: readonly string[], numberOf: (each: string) => number | undefined) {
  const numbers: number[] = [];
  const places: number[] = [];
  list.forEach((each, at) => {
    const number = numberOf(each);
    if (number === undefined) return;
    numbers.push(number);
    places.push(at);
  });
  return { numbers, places, length: numbers.length };
}

/** After so many, the best way so far is taken: time grows with the lists, and not with their square. */
const MOST_STEPS = 50;
const MIDDLE = MOST_STEPS + 1;

/** Both lists are gone through from `x` and `y`, and to `end` and `to`. */
interface Way {
  old: readonly number[];
  now: readonly number[];
  x: number;
  y: number;
  end: number;
  to: number;
  /** Told what is alike. */
  keep: (x: number, y: number) => void;
}

/**
 * The shortest way from the old list to the new one, where each step takes one out or puts one in, and what is alike
 * costs nothing. By how many more were taken out than put in, it knows how far one comes with the steps so far.
 */
function goOn({ old, now, x: left, y: top, end, to, keep }: Way) {
  const far = new Int32Array(2 * MIDDLE + 1).fill(left);
  const history: Int32Array[] = [];
  const lead = left - top;
  const isPutIn = (before: Int32Array, surplus: number, step: number) =>
    surplus === -step ||
    (surplus !== step && (before[MIDDLE + surplus - 1] as number) < (before[MIDDLE + surplus + 1] as number));

  let best = { x: left, surplus: 0, step: 0, length: -1 };
  for (let step = 0; step <= MOST_STEPS && best.length < end + to; step++) {
    const before = far.slice();
    history.push(before);
    for (let surplus = -step; surplus <= step; surplus += 2) {
      const isPut = isPutIn(before, surplus, step);
      let x = isPut ? (before[MIDDLE + surplus + 1] as number) : (before[MIDDLE + surplus - 1] as number) + 1;
      let y = x - surplus - lead;
      while (x < end && y < to && old[x] === now[y]) {
        x++;
        y++;
      }
      far[MIDDLE + surplus] = x;
      if (x + y > best.length && x <= end && y <= to) best = { x, surplus, step, length: x + y };
    }
  }

  let { x, surplus } = best;
  for (let { step } = best; step >= 0; step--) {
    const before = history[step] as Int32Array;
    const isPut = isPutIn(before, surplus, step);
    const from = isPut ? surplus + 1 : surplus - 1;
    const start = before[MIDDLE + from] as number;
    for (const first = isPut ? start : start + 1; x > first; ) keep(--x, x - surplus - lead);
    [x, surplus] = [start, from];
  }
  return { x: best.x, y: best.x - best.surplus - lead };
}
