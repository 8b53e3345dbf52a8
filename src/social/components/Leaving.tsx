import { type ReactNode, useEffect, useState } from 'react';
import Animated from 'react-native-reanimated';
import { dropSecondPress } from '@/kit/models/secondPress';

/** How long it takes; then the row can go. */
export const LEAVING_MS = 220;

/** A row of a list that fades, and what is below closes up. */
export function Leaving({ isLeaving, children }: { isLeaving: boolean; children: ReactNode }) {
  const [height, setHeight] = useState(0);
  useEffect(() => {
    // The next row comes with the same buttons in the same place.
    if (isLeaving) dropSecondPress();
  }, [isLeaving]);
  return (
    <Animated.View
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      style={{
        opacity: isLeaving ? 0 : 1,
        marginBottom: isLeaving ? -height : 0,
        transitionProperty: ['opacity', 'marginBottom'],
        transitionDuration: isLeaving ? `${LEAVING_MS}ms` : '0ms',
      }}
    >
      {children}
    </Animated.View>
  );
}
