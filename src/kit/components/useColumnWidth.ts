import { useWindowDimensions } from 'react-native';
import { columnWidth } from '../models/platform';

/** Follows a window that is made wider or narrower. */
export function useColumnWidth(): number {
  return columnWidth(useWindowDimensions().width);
}
