import { useCallback, useMemo, useState } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, useWindowDimensions } from 'react-native';
import type { DayBlock } from '../../rules/dayLayout';

/** The part of a block that is drawn, in pixels from its top. */
interface Near {
  from: number;
  to: number;
}

/** Few cards at a time, so that no frame is late. */
const STEP = 200;
/** A screen more on both sides. */
const AROUND = 900;

/** Full days have hundreds of cards: only those near the window are drawn. The list opens at the clock's hand. */
export function useNearBlocks(blocks: readonly DayBlock[], hand: { id: string; top: number } | null) {
  const { height } = useWindowDimensions();
  const [step, setStep] = useState(() => {
    const present = blocks.findIndex(({ id }) => id === hand?.id);
    const above = blocks.slice(0, Math.max(0, present));
    return Math.floor(above.reduce((top, block) => top + block.height + block.gap, hand?.top ?? 0) / STEP);
  });
  const near = useMemo(() => {
    const [from, to] = [step * STEP - AROUND, (step + 1) * STEP + height + AROUND];
    const parts = new Map<string, Near>();
    let top = 0;
    for (const { id, height, gap } of blocks) {
      // A block that is drawn whole needn't know how the page is scrolled.
      const near = { from: top < from ? from - top : 0, to: top + height > to ? to - top : Number.MAX_VALUE };
      if (near.from < height + gap && near.to > 0) parts.set(id, near);
      top += height + gap;
    }
    return parts;
  }, [blocks, step, height]);
  const onScroll = useCallback(({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    setStep(Math.floor(nativeEvent.contentOffset.y / STEP));
  }, []);
  return { near, onScroll };
}
