let last = 0;

/** The time in milliseconds, never the same twice: for names and keys that must not meet. */
export function nextMoment(): number {
  last = Math.max(Date.now(), last + 1);
  return last;
}
