import type { ViewProps, ViewStyle } from 'react-native';

/** For what runs from left to right in every language. Browsers have an attribute for it, phones a style. */
export const leftToRight = (style: ViewStyle): ViewProps =>
  typeof document === 'undefined' ? { style: [style, { direction: 'ltr' }] } : ({ style, dir: 'ltr' } as ViewProps);
