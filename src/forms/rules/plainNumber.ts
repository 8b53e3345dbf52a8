const ARABIC_ZERO = 0x660;

/**
 * What people type for a number, in the form that can be read: with a decimal comma, or in Arabic digits. "10,000" stays
 * as it is, and is none: to some it is ten, to others ten thousand.
 */
export const plainNumber = (typed: string): string =>
  typed.replace(/[٠-٩]/g, (digit) => String(digit.charCodeAt(0) - ARABIC_ZERO)).replace(/,(?!\d{3}$)|٫/, '.');
