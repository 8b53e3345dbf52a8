import { palette } from '@/kit/rules/palette';
import { readable } from '@/kit/rules/readable';

interface Circumstances {
  isDark: boolean;
  isWeb: boolean;
  /** An animation fills the timer. */
  hasPicture: boolean;
  /** The habit's, or the theme's. */
  color: string;
}

export interface TimerLook {
  /** From top to bottom. */
  ground: string[];
  ring: string;
  track: string;
  digits: string;
  words: string;
  /** Play and pause. */
  button: string;
  /** Music and picture. */
  choices: string;
  /** Skip and restart. */
  icons: string;
}

/** Over a picture everything is white and black, else the habit's colour paints. */
export function timerLook({ isDark, isWeb, hasPicture, color }: Circumstances): TimerLook {
  const ground = isDark ? ['#3A3F45', '#222222', '#111111'] : ['#FFFFFF', '#EEEEEE', '#CCCCCC'];
  if (hasPicture) {
    return {
      ground: ['#000000', '#000000'],
      ring: palette.yellow,
      track: 'rgba(255,255,255,.2)',
      digits: 'white',
      words: 'white',
      button: palette.shade,
      choices: '#000000',
      icons: palette.whiteSoft,
    };
  }
  const middle = isWeb ? '#F8F8FA' : (ground[1] ?? '');
  const written = readable(color, middle, 4.5);
  return {
    ground: isWeb ? [middle, middle] : ground,
    ring: color,
    track: isDark ? 'rgba(255,255,255,.1)' : 'rgba(24,28,46,.08)',
    digits: written,
    words: isDark ? 'white' : palette.darkInk,
    button: color,
    choices: readable(color, '#FFFFFF', 4.5),
    icons: isDark ? palette.whiteSoft : '#5B6072',
  };
}
