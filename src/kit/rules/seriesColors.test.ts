import { describe, expect, test } from 'vitest';
import { channelsOf, contrast, luminance } from './colors';
import { seriesColors } from './seriesColors';

// How eyes see that lack one of the three kinds of cones (Machado and others, 2009).
const EYES = {
  'all colours': [1, 0, 0, 0, 1, 0, 0, 0, 1],
  'little red': [0.152, 1.053, -0.205, 0.115, 0.786, 0.099, -0.004, -0.048, 1.052],
  'little green': [0.367, 0.861, -0.228, 0.28, 0.673, 0.047, -0.012, 0.043, 0.969],
  'little blue': [1.256, -0.077, -0.179, -0.078, 0.931, 0.148, 0.005, 0.691, 0.304],
};

/** In a space where equal distances look equally different: 0.02 is just noticed, black and white are 1 apart. */
function seen(color: string, eye: number[]): number[] {
  const mix = (m: number[], values: number[]) =>
    [0, 3, 6].map((row) => values.reduce((sum, value, at) => sum + value * (m[row + at] ?? 0), 0));
  const light = channelsOf(color).map((channel) => luminance(`#${channel.toString(16).padStart(2, '0').repeat(3)}`));
  const cones = mix(
    [0.4122, 0.5363, 0.0514, 0.2119, 0.6807, 0.1074, 0.0883, 0.2817, 0.63],
    mix(eye, light).map((part) => Math.max(0, part)),
  );
  return mix([0.2105, 0.7936, -0.0041, 1.978, -2.4286, 0.4506, 0.0259, 0.7828, -0.8087], cones.map(Math.cbrt));
}

describe.each([
  ['light', ['#F2F1F5', '#F8F8FA', '#FFFFFF']],
  ['dark', ['#2F3338', '#000000']],
])('on %s grounds', (_, grounds) => {
  const colors = seriesColors(grounds[0] ?? '');

  test('every series stands out', () => {
    expect(new Set(colors).size).toBe(8);
    for (const ground of grounds) {
      expect(seriesColors(ground)).toBe(colors);
      for (const color of colors) expect(contrast(color, ground), `${color} on ${ground}`).toBeGreaterThanOrEqual(3);
    }
  });

  test.each(Object.entries(EYES))('no two look alike to eyes that see %s', (_name, eye) => {
    const places = colors.map((color) => seen(color, eye));
    const distances = places.flatMap((a, index) =>
      places.slice(0, index).map((b) => Math.hypot(...a.map((part, at) => part - (b[at] ?? 0)))),
    );
    expect(Math.min(...distances)).toBeGreaterThan(0.085);
  });
});
