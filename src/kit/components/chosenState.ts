import type { ViewProps } from 'react-native';

/** Tells a screen reader that a button's choice is the present one. Browsers and phones have different words for it. */
export const chosenState = (isChosen: boolean) =>
  ({ 'aria-pressed': isChosen, accessibilityState: { selected: isChosen } }) as ViewProps;
