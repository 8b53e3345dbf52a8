import { beforeEach, expect, test } from 'vitest';
import { settingsFrom } from '@/store/rules/storedSettings';
import { settings } from '@/store/settings';
import { ColorsModel } from '../models/ColorsModel';
import { columnWidth } from '../models/platform';
import { theme } from '../models/theme';
import { contrast, hexOf, mixed } from '../rules/colors';
import { themeGradients } from '../rules/palette';
import { font } from './theme';
import { toggleLook } from './toggleLook';

beforeEach(() => {
  sim.reset({ os: 'ios' });
  settings.set(settingsFrom({ isDarkMode: 'false' }, 'ios'));
});

test('the raised look throws a deep shadow, the flat one a short one', () => {
  const height = () => (theme().cardShadow as any).shadowOffset.height;
  settings.set({ isFlat: false });
  expect(height()).toBe(30);
  settings.set({ isFlat: true });
  expect(height()).toBe(4);
});

test.each([
  [1200, '', 700],
  [900, '', 600],
  [500, '', 360],
  [320, '', 320],
  [1000, 'Mozilla/5.0 (iPad; CPU OS 17_0)', 360],
])('the column of a browser window %i wide (%s) is %i', (width, userAgent, column) => {
  sim.reset({ os: 'web', userAgent, window: { width, height: 1000 } });
  expect(columnWidth()).toBe(column);
});

test.each([
  ['ios', false],
  ['ios', true],
  ['web', false],
] as const)(
  'bars, switches, fields and "+" stand out, and small words can be read, in every colour (%s, dark: %s)',
  (os, isDark) => {
    sim.reset({ os });
    for (const colors of themeGradients) {
      settings.set({ isDark, colors });
      const { accentFill, ground, surface, sunk, accent, field, fieldLine, off } = theme();
      const { thumb, track = '' } = toggleLook(accent, theme()).on;
      const [red = 0, green = 0, blue = 0, alpha = 1] = (track.match(/[\d.]+/g) ?? []).map(Number);
      const pairs = [
        ...[ground, surface, sunk, '#ffffff'].map((other) => [accentFill, other]),
        [thumb, surface],
        [thumb, mixed(hexOf([red, green, blue]), surface, alpha)],
        ['#ffffff', off],
        [fieldLine, ground],
        [fieldLine, field],
      ];
      for (const [one = '', other = ''] of pairs)
        expect(contrast(one, other), `${colors}: ${one} on ${other}`).toBeGreaterThanOrEqual(3);
      const { accentText, chosenFill } = theme();
      const chip = mixed(accent, ground, isDark ? 0.18 : 0.12);
      for (const [one, other] of [
        [accentText, chip],
        ['#ffffff', chosenFill],
      ] as const)
        expect(contrast(one, other), `${colors}: ${one} on ${other}`).toBeGreaterThanOrEqual(4.5);
    }
  },
);

test('a family without a medium face takes the regular one', () => {
  settings.set({ fontFamily: 'OpenDyslexic' });
  expect(font('medium').fontFamily).toMatch(/^OpenDyslexic-Regular\b/);
  expect(font('bold').fontFamily).toMatch(/^OpenDyslexic-Bold\b/);
});

test.each([
  ['#757575', '#ffffff'],
  ['#767676', '#181C2E'],
  ['#CC516D', '#181C2E'],
  ['f6b63a', '#181C2E'],
  ['#fff', '#ffffff'],
])('words on %s are %s', (ground, words) => {
  expect(ColorsModel.getTextColorBasedOnBg(ground)).toBe(words);
});
