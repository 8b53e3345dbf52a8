/**
 * How many documents to read at a time: few at first, as often nobody asks for more. Whoever has hundreds of searches at
 * work has as many portions in memory.
 */
export const nextPortion = (size = 0): number => Math.min(size * 8 || 4, 50);
