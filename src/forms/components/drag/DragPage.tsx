import { createContext } from 'react';
import { ScrollView, type ScrollViewProps } from 'react-native';
import type { StripPort } from './dragPorts';
import { useStrip } from './useStrip';

export const PageContext = createContext<StripPort | null>(null);

/**
 * A page with lists that have `scrolls={false}`, between whatever else it shows; scrolls when a row is held near its
 * upper or lower edge.
 */
export function DragPage(props: ScrollViewProps) {
  const { strip, scrolling } = useStrip({ isVertical: true });
  return (
    <PageContext value={strip}>
      <ScrollView keyboardShouldPersistTaps="handled" {...props} {...scrolling} />
    </PageContext>
  );
}
