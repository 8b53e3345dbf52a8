import { luminance, sixDigits } from '@/kit/rules/colors';
import { palette } from '@/kit/rules/palette';

/** Dark on bright notes, white on dark ones. */
export const noteInk = (color: string): string => (luminance(sixDigits(color)) > 0.35 ? palette.darkInk : 'white');
