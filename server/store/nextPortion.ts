/** How many documents to read at a time: few at first, as often nobody asks for more. */
export const nextPortion = (size = 0): number => Math.min(size * 8 || 4, 500);
