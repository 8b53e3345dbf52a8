import { useRef, useState } from 'react';
import type { LayoutChangeEvent, LayoutRectangle, ScrollView } from 'react-native';
import { insetOf, offsetInRow } from './leftToRight';

/** For a row that scrolls sideways to one of its parts: spread `row` on it, and `part(…)` on each of them. */
export function useRowOfParts<Key>() {
  const row = useRef<ScrollView>(null);
  const [parts] = useState(() => new Map<Key, LayoutRectangle>());
  const size = useRef({ content: 0, room: 0 });
  return {
    row: {
      ref: row,
      onLayout: ({ nativeEvent }: LayoutChangeEvent) => {
        size.current.room = nativeEvent.layout.width;
      },
      onContentSizeChange: (width: number) => {
        size.current.content = width;
      },
    },
    part: (key: Key) => ({
      onLayout: ({ nativeEvent }: LayoutChangeEvent) => void parts.set(key, nativeEvent.layout),
    }),
    /** Until the part stands where the row begins, or so far behind it. */
    scrollTo(key: Key, behind = 0) {
      const part = parts.get(key);
      if (!part) return;
      const start = insetOf({ left: part.x, width: part.width }, size.current.content);
      row.current?.scrollTo({ x: offsetInRow(Math.max(0, start - behind), size.current), animated: true });
    },
  };
}
