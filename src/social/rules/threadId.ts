/** Of the thread between two people. It is the same for both: they may begin at the same moment. */
export const threadIdOf = (people: readonly string[]): string => [...people].sort().join('_');
