import { createContext, type Ref, type RefObject, use, useCallback } from 'react';
import { type LayoutChangeEvent, View, type ViewProps } from 'react-native';

/** How many rows the list has now. A ref, as no row is to be drawn anew for it. */
export const RowCount = createContext<RefObject<number>>({ current: 0 });

interface CellProps extends ViewProps {
  ref?: Ref<View>;
  index: number;
  onLayout: (event: LayoutChangeEvent) => void;
}

/** Browsers measure a row a moment later. By then a search may have taken it away, and the list would fail. */
export function Cell({ index, onLayout, ...rest }: CellProps) {
  const count = use(RowCount);
  const tell = useCallback(
    (event: LayoutChangeEvent) => {
      if (index < count.current) onLayout(event);
    },
    [index, count, onLayout],
  );
  return <View {...rest} onLayout={tell} />;
}
