/*
 * Draws landscapes as SVG text for whatever size is asked. Places are shares of width and height,
 * which lets the same function fill a wide background and a tall wallpaper. Parts are listed from
 * back to front, as later ones cover earlier ones, and most of the ground comes from range or from
 * single calls of hills. The seeds are constants, each picture having its own.
 */
import { random } from '@/kit/rules/randomNumbers';
import { at, cloud, disc, firs, hills, line, path, peak, sky, stars, sun, svg } from './shapes';

type Draw = (width: number, height: number) => string;

/** Layers of hills, from the far and pale to the near and strong. */
const range = (width: number, height: number, from: number, colors: string[], seed: number, swing = 0.07): string =>
  colors
    .map((fill, i) => {
      // Spreads the layers between from and the lower edge. With from 0.5, four colours and a
      // height of 1000, the first lies at 544 and the last at 919.
      const y = height * (from + ((1 - from) * (i + 0.35)) / colors.length);
      // A seed of its own gives each layer another outline; otherwise they would look like copies
      // moved down.
      return hills(width, height, { y, swing: height * swing, seed: seed + i * 7, fill, waves: 1.6 + i * 0.35 });
    })
    .join('');

const dawn: Draw = (w, h) =>
  svg(
    w,
    h,
    sky(w, h, '#E6F2FA', '#F6F1EC', '#FCE6CC'),
    sun(w * 0.72, h * 0.42, h * 0.075),
    cloud(w * 0.16, h * 0.18, h / 900, '#fff', 0.9),
    cloud(w * 0.5, h * 0.1, h / 1300, '#fff', 0.7),
    range(w, h, 0.5, ['#D5E9F6', '#B7D9EF', '#93C7E8', '#6FB1DC'], 3),
  );

/**
 * Clouds are sized by height alone: the first gets 1.6 at a height of 1000, but 3.1 at 1920, where
 * the picture is also narrower.
 */
const noon: Draw = (w, h) =>
  svg(
    w,
    h,
    sky(w, h, '#8FCBEE', '#CBE7F7', '#EAF5FB'),
    cloud(w * 0.12, h * 0.16, h / 620),
    cloud(w * 0.62, h * 0.24, h / 820),
    cloud(w * 0.8, h * 0.08, h / 1100, '#fff', 0.6),
    range(w, h, 0.56, ['#BFDCC4', '#9CCBA3', '#78B887', '#57A06F'], 11),
  );

const dusk: Draw = (w, h) =>
  svg(
    w,
    h,
    sky(w, h, '#5B6C9E', '#C98FA2', '#F7B98C', '#FCD9A6'),
    sun(w * 0.34, h * 0.52, h * 0.085, '#FFE3A8', '#FFD9A0'),
    range(w, h, 0.54, ['#B98CA3', '#8F7297', '#66598A', '#433F6E'], 21),
  );

/**
 * The crescent is a bright disc with a slightly smaller dark one over it, moved to the right and
 * up. Its colour has to stay close to the sky behind, or the covering disc shows.
 */
const night: Draw = (w, h) =>
  svg(
    w,
    h,
    sky(w, h, '#101B3B', '#1F3560', '#3F5F8F'),
    stars(w, h * 0.6, 110, 5),
    disc(w * 0.74, h * 0.2, h * 0.12, '#F6EFD8', 0.08),
    disc(w * 0.74, h * 0.2, h * 0.06, '#F6EFD8'),
    disc(w * 0.74 + h * 0.022, h * 0.188, h * 0.052, '#1D3059'),
    range(w, h, 0.6, ['#34537F', '#26416A', '#1A3054', '#11213E'], 31),
  );

const forest: Draw = (w, h) =>
  svg(
    w,
    h,
    sky(w, h, '#DCEBE6', '#EEF3E6', '#F7EFD9'),
    sun(w * 0.5, h * 0.34, h * 0.06, '#FFE0A0', '#FFEFCB'),
    ...['#BCD6CB', '#93BDAE', '#669C8C', '#3F7A6D', '#255A52'].map((fill, i) => {
      // Rows come nearer from 0.5 to 0.98 of the height, with fewer and larger trees: 26 at 0.13
      // of the height become 14 at 0.31.
      const y = h * (0.5 + i * 0.12);
      const ground = hills(w, h, { y, swing: h * 0.03, seed: 40 + i, fill });
      // Trees go before the ground of the same colour, which then hides their feet.
      return firs(w, y + h * 0.05, h * 0.05, h * (0.13 + i * 0.045), 26 - i * 3, 50 + i, fill) + ground;
    }),
  );

const mountains: Draw = (w, h) => {
  // The shore. Peaks stand on it and the water, a second sky moved down, begins there. The hills
  // reach two units further, so that no gap shows between them.
  const lake = h * 0.72;
  return svg(
    w,
    h,
    sky(w, h, '#A9D5F0', '#DDEFF9', '#FDF0DD'),
    sun(w * 0.2, h * 0.26, h * 0.055),
    cloud(w * 0.62, h * 0.13, h / 900),
    peak(w * 0.8, lake, w * 0.55, h * 0.4, '#A5C4DA', '#86AAC6'),
    peak(w * 0.24, lake, w * 0.5, h * 0.36, '#A5C4DA', '#86AAC6'),
    peak(w * 0.52, lake, w * 0.6, h * 0.56, '#7FA5C3', '#5D87AA'),
    hills(w, lake + 2, { y: lake - h * 0.05, swing: h * 0.03, seed: 62, fill: '#6FA487' }),
    firs(w, lake, h * 0.02, h * 0.09, 34, 63, '#477E68'),
    `<g transform="translate(0 ${lake})">${sky(w, h - lake, '#9CCBE6', '#5FA6D0')}</g>`,
    path(`M${w * 0.3} ${lake}L${w * 0.52} ${h * 0.97}L${w * 0.74} ${lake}z`, '#4E93BE', 'opacity=".35"'),
    ...[0.78, 0.84, 0.9].map((y, i) =>
      line(`M${w * (0.2 + i * 0.18)} ${h * y}h${w * 0.16}`, '#fff', h * 0.005, 'opacity=".5"'),
    ),
  );
};

/**
 * The swell is made see-through by replacing the fill in the finished markup. This relies on how
 * hills writes that attribute: without a match the waves would stay solid white. Both strips of
 * sand share seed 76, so that the paler one shows as a rim above the other.
 */
const sea: Draw = (w, h) =>
  svg(
    w,
    h,
    sky(w, h, '#BFE3F5', '#E9F5FA', '#FFF0D9'),
    sun(w * 0.68, h * 0.3, h * 0.07),
    cloud(w * 0.14, h * 0.14, h / 760),
    `<g transform="translate(0 ${h * 0.5})">${sky(w, h * 0.5, '#79C0DD', '#3E9CC6')}</g>`,
    ...[0, 1, 2].map((i) =>
      hills(w, h, { y: h * (0.62 + i * 0.09), swing: h * 0.012, seed: 70 + i, fill: '#fff', waves: 7 }).replace(
        'fill="#fff"',
        'fill="#fff" opacity=".16"',
      ),
    ),
    path(`M${w * 0.26} ${h * 0.5}l${h * 0.05} -${h * 0.13}l${h * 0.05} ${h * 0.13}z`, '#fff'),
    path(`M${w * 0.26 - h * 0.02} ${h * 0.51}h${h * 0.15}l-${h * 0.03} ${h * 0.025}h-${h * 0.09}z`, '#EA8655'),
    hills(w, h, { y: h * 0.88, swing: h * 0.04, seed: 76, fill: '#FCE3BE', waves: 1.2 }),
    hills(w, h, { y: h * 0.93, swing: h * 0.035, seed: 76, fill: '#F7D3A2', waves: 1.2 }),
  );

const dunes: Draw = (w, h) =>
  svg(
    w,
    h,
    sky(w, h, '#FCE9D2', '#FBDCC0', '#F7C9A6'),
    sun(w * 0.5, h * 0.4, h * 0.09, '#FFF3DA', '#FFF0D2'),
    range(w, h, 0.5, ['#F1BE97', '#E6A67D', '#D58C67', '#BC7154'], 81, 0.09),
  );

const winter: Draw = (w, h) => {
  // Each flake takes three numbers in turn, for x, y and radius. The radius is in plain units, so
  // flakes don't grow with the picture.
  const next = random(92);
  return svg(
    w,
    h,
    sky(w, h, '#9FBAD6', '#CFDEEC', '#F1F0F4'),
    range(w, h, 0.5, ['#D3E0EE', '#E2EBF4'], 91),
    firs(w, h * 0.8, h * 0.05, h * 0.16, 18, 93, '#7C9DBB'),
    hills(w, h, { y: h * 0.82, swing: h * 0.04, seed: 94, fill: '#fff' }),
    firs(w, h * 0.97, h * 0.04, h * 0.24, 9, 95, '#54799C'),
    hills(w, h, { y: h * 0.95, swing: h * 0.03, seed: 96, fill: '#F3F7FB' }),
    ...Array.from({ length: 90 }, () => disc(next() * w, next() * h, 1.5 + next() * 3, '#fff', 0.8)),
  );
};

const paper: Draw = (w, h) =>
  svg(
    w,
    h,
    sky(w, h, '#FDFBF7', '#F4F1EA'),
    ...['#EAF3F9', '#D9EAF5', '#FBE9CF'].map((fill, i) =>
      at(0, 0, 1, hills(w, h, { y: h * (0.74 + i * 0.1), swing: h * 0.06, seed: 101 + i * 3, fill, waves: 1.3 })),
    ),
    disc(w * 0.84, h * 0.2, h * 0.1, '#FFE9C6', 0.8),
  );

/**
 * These names end up in the names of stored pictures. A new entry becomes a background by itself,
 * but a wallpaper only if drawings lists it too.
 */
export const landscapes = { dawn, noon, dusk, night, forest, mountains, sea, dunes, winter, paper };
