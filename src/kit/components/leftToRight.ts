import {
  I18nManager,
  type NativeScrollEvent,
  type StyleProp,
  type TextStyle,
  type ViewProps,
  type ViewStyle,
} from 'react-native';

/** For what runs from left to right in every language. Browsers have an attribute for it, phones a style. */
export const leftToRight = (style: StyleProp<ViewStyle>): ViewProps =>
  typeof document === 'undefined' ? { style: [style, { direction: 'ltr' }] } : ({ style, dir: 'ltr' } as ViewProps);

/** Around all that is drawn, and again around what turns with it in the midst of what doesn't. */
export function readingDirection(): ViewProps {
  if (!I18nManager.isRTL) return {};
  return typeof document === 'undefined' ? { style: { direction: 'rtl' } } : ({ dir: 'rtl' } as ViewProps);
}

/** Words begin where the lines around them do, whatever language they are in. */
export const atStart = (): TextStyle | undefined => (I18nManager.isRTL ? { textAlign: 'left' } : undefined);

/** The same for fields. Pages take an empty one for one that is written from the left. */
export const fromTheStart = (): TextStyle =>
  typeof document !== 'undefined' && I18nManager.isRTL ? { textAlign: 'left' } : {};

/** The sign of a way towards the end of the line: such moves don't turn with the layout. */
export const forward = (): 1 | -1 => (I18nManager.isRTL ? -1 : 1);

/** Rows count from where they begin. Phones count from the left in every language, and pages below 0. */
export function offsetInRow(x: number, { content, room }: { content: number; room: number }): number {
  if (!I18nManager.isRTL) return x;
  return typeof document === 'undefined' ? content - x - room : -x;
}

/** How far a row has been scrolled from where it begins. */
export const scrolledInRow = ({ contentOffset, contentSize, layoutMeasurement }: NativeScrollEvent): number =>
  Math.abs(offsetInRow(contentOffset.x, { content: contentSize.width, room: layoutMeasurement.width }));

/** Of a view that was measured in the window: how far it lies from where lines begin. Styles call that side left. */
export const insetOf = ({ left, width }: { left: number; width: number }, window: number): number =>
  I18nManager.isRTL ? window - left - width : left;
