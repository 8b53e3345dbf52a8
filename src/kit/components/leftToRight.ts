import { I18nManager, type TextStyle, type ViewProps, type ViewStyle } from 'react-native';
import { Ntrans } from '@/translations/Ntrans';

/** For what runs from left to right in every language. Browsers have an attribute for it, phones a style. */
export const leftToRight = (style: ViewStyle): ViewProps =>
  typeof document === 'undefined' ? { style: [style, { direction: 'ltr' }] } : ({ style, dir: 'ltr' } as ViewProps);

/** Words begin at the side where titles do. By itself an empty field begins at the left in every language. */
export const fromTheStart = (): TextStyle => (Ntrans.isRightToLeft() ? { textAlign: 'right' } : {});

/** Of parts that are read one after the other. Phones that lay out from the right turn rows by themselves. */
export const readingRow = (): 'row' | 'row-reverse' =>
  Ntrans.isRightToLeft() === !!I18nManager.isRTL ? 'row' : 'row-reverse';
