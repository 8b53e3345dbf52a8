import { useCallback, useMemo, useState } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, useWindowDimensions } from 'react-native';
import type { DayBlock } from '../../rules/dayLayout';

const STEP = 400;
/** Three flicks of a finger. */
const AROUND = 1200;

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
    const ids = new Set<string>();
    let top = 0;
    for (const block of blocks) {
      const bottom = top + block.height + block.gap;
      if (bottom > from && top < to) ids.add(block.id);
      top = bottom;
    }
    return ids;
  }, [blocks, step, height]);
  const onScroll = useCallback(({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    setStep(Math.floor(nativeEvent.contentOffset.y / STEP));
  }, []);
  return { near, onScroll };
}
