/** A browser has its own. */
export const PhoneBars = () => null;
