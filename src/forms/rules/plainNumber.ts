import { withPlainDigits } from '@/device/rules/plainDigits';

/**
 * What people type for a number, in the form that can be read: with a decimal comma, or in Arabic digits. "10,000" stays
 * as it is, and is none: to some it is ten, to others ten thousand.
 */
export const plainNumber = (typed: string): string => withPlainDigits(typed).replace(/,(?!\d{3}$)|٫/, '.');

/** Of a code or a time. Who writes in Arabic has a keyboard with other digits. */
export const digitsIn = (typed: string): string => withPlainDigits(typed).replace(/\D/g, '');
