/** A finger that rests on a row this long picks it up; one that moves before scrolls. */
export const HOLD_MS = 250;

/** A mouse that moves this far with its button down picks a row up. */
export const LEAST_PULL = 5;
