import type { Theme } from '../models/theme';
import { convertHexToRgbA } from '../rules/colors';
import { readable } from '../rules/readable';

/** Whichever colour people have chosen, what is on stands out more than what is off, on light ground and on dark. */
export function toggleLook(color: string, { isDark, surface, sunk, iconSoft, off }: Theme) {
  const thumb = readable(color, surface, isDark ? 7 : 4.5);
  return {
    on: { thumb, track: convertHexToRgbA(thumb, isDark ? 0.4 : 0.3) },
    off: isDark ? { thumb: iconSoft, track: sunk } : { thumb: 'white', track: off },
  };
}
