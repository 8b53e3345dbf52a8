import { channelsOf, sixDigits } from './colors';

/** The order of the words in the catalogue. */
export const COLOR_WORDS = [
  'red',
  'orange',
  'brown',
  'yellow',
  'green',
  'turquoise',
  'blue',
  'purple',
  'pink',
  'white',
  'gray',
  'black',
] as const;

type ColorWord = (typeof COLOR_WORDS)[number];

const HUES: [upTo: number, word: ColorWord][] = [
  [15, 'red'],
  [40, 'orange'],
  [65, 'yellow'],
  [165, 'green'],
  [192, 'turquoise'],
  [252, 'blue'],
  [292, 'purple'],
  [343, 'pink'],
  [360, 'red'],
];

/** What people would call "#" and three or six digits; null for anything else. */
export function colorWord(color: string): ColorWord | null {
  const [red = 0, green = 0, blue = 0] = channelsOf(sixDigits(color)).map((channel) => channel / 255);
  const most = Math.max(red, green, blue);
  const least = Math.min(red, green, blue);
  const range = most - least;
  const lightness = (most + least) / 2;
  if (Number.isNaN(lightness)) return null;
  if (lightness > 0.95) return 'white';
  if (lightness < 0.08) return 'black';
  if (range < 0.1) return 'gray';
  const sixths =
    most === red ? (green - blue) / range + 6 : most === green ? (blue - red) / range + 2 : (red - green) / range + 4;
  const hue = (sixths % 6) * 60;
  const word = HUES.find(([upTo]) => hue < upTo)?.[1] ?? 'red';
  return word === 'orange' && lightness < 0.42 ? 'brown' : word;
}
