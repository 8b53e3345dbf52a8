import { preprocess as asWritten } from 'react-native-web/dist/exports/StyleSheet/preprocess';
import I18nManager from './I18nManager';

type Style = Record<string, unknown>;

const SIDES: Record<string, string> = { Left: 'Start', Right: 'End', left: 'start', right: 'end' };
const atStart = (text: string): string => text.replace(/left|right|Left|Right/, (side) => SIDES[side] ?? side);

/** Where a phone lays out from the right, it takes left for the side where lines begin. Pages don't by themselves. */
const turned = (style: Style): Style =>
  Object.fromEntries(
    Object.entries(style).map(([name, value]) => [
      atStart(name),
      name === 'textAlign' ? atStart(String(value)) : value,
    ]),
  );

export const preprocess = (style: Style | null | undefined, options?: object): Style =>
  asWritten(style && I18nManager.isRTL ? turned(style) : style, options);
