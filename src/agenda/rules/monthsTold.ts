/** The owner's times are told for a year. */
export const MONTHS_TOLD = 11;
