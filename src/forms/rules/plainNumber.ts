const ARABIC_ZERO = 0x660;

/** What people type for a number, in the form that can be read: with a decimal comma, or in Arabic digits. */
export const plainNumber = (typed: string): string =>
  typed.replace(/[٠-٩]/g, (digit) => String(digit.charCodeAt(0) - ARABIC_ZERO)).replace(/[,٫]/, '.');
