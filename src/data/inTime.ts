import type { Stop } from '@/device/types';

const STEP_MS = 500;

/**
 * Tells after so much time in which an answer could have been heard. A slow phone that draws its first pages hears
 * nothing for seconds, and would take the backend for lost.
 */
export function whenPatienceEnds(milliseconds: number, tell: () => void): Stop {
  let left = milliseconds;
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    const step = Math.min(left, STEP_MS);
    left -= step;
    timer = setTimeout(left > 0 ? wait : tell, step);
  };
  wait();
  return () => clearTimeout(timer);
}

/** The value, or null when it takes longer. What is under way goes on. */
export function inTime<T>(value: Promise<T>, milliseconds: number): Promise<T | null> {
  let stop: Stop = () => {};
  const late = new Promise<null>((resolve) => {
    stop = whenPatienceEnds(milliseconds, () => resolve(null));
  });
  return Promise.race([value, late]).finally(() => stop());
}
