import type { ViewProps } from 'react-native';

interface Point {
  x: number;
  y: number;
}

export interface LinearGradientProps extends ViewProps {
  colors: string[];
  /** Where each colour stands, from 0 to 1; evenly spread if missing. */
  locations?: number[];
  /** Phones only: in the browser every gradient runs from top to bottom. */
  start?: Point;
  end?: Point;
}
