import type { ReactElement, Ref } from 'react';

/** How much there is around what is in view, and how high that is. */
export interface PlaceInRows {
  above: number;
  below: number;
  height: number;
}

export interface RowsFromEndProps<Item> {
  ref: Ref<{ toEnd(): void }>;
  items: readonly Item[];
  keyOf: (item: Item) => string;
  /** Gives a view, which the list measures. */
  renderItem: (item: Item) => ReactElement;
  header: ReactElement;
  footer: ReactElement;
  /** Also as it opens, once it has found its end. */
  onMove: (place: PlaceInRows) => void;
}
