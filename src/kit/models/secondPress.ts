import { channel } from '@/data/channel';
import { lastPress } from './finger';

/** So long after the first press of a double one the second may come. */
const DOUBLE_PRESS_MS = 500;

interface Spot {
  x: number;
  y: number;
}

let spot: Spot | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;
const changes = channel();

function change(next: Spot | null): void {
  spot = next;
  changes.tell();
}

/**
 * People press twice out of habit. Whoever lets something come, go or change by a press says so here: the next press at
 * the same spot would meet what nobody has chosen.
 */
export function dropSecondPress(): void {
  const { at, ...pressed } = lastPress();
  const left = at + DOUBLE_PRESS_MS - performance.now();
  if (left <= 0) return;
  clearTimeout(timer);
  timer = setTimeout(() => change(null), left);
  change(pressed);
}

/** Where presses are dropped now. */
export const droppedAt = {
  get: () => spot,
  subscribe: changes.on,
};
