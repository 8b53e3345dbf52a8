import type { ReactElement } from 'react';
import type { RefreshControlProps } from 'react-native';

export interface RowsProps<Item> {
  items: readonly Item[];
  /** Keep it and the next one the same functions. */
  keyOf: (item: Item) => string;
  /** Gives a view, which the list measures. */
  renderItem: (item: Item, index: number, count: number) => ReactElement;
  header: ReactElement;
  /** In place of rows. */
  empty: ReactElement | null;
  footer?: ReactElement | null;
  /** Shortly before the last row comes into view. */
  onEndReached?: () => void;
  refreshControl?: ReactElement<RefreshControlProps>;
  roomBelow: number;
  /** With another one the list begins at the top again. */
  topic?: string;
}
