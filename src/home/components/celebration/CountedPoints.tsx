import { useEffect, useEffectEvent, useState } from 'react';
import { useReducedMotion } from 'react-native-reanimated';
import { SteadyDigits } from '@/kit/components/SteadyDigits';
import { font, onFill } from '@/kit/components/theme';

const STEP_MS = 200;

/** Counts up one by one, in a box that stays as it is; with reduced motion the sum is there at once. */
export function CountedPoints({ points, onCounted }: { points: number; onCounted?: () => void }) {
  const still = useReducedMotion();
  const [count, setCount] = useState(still ? points : 0);
  const tell = useEffectEvent(() => onCounted?.());
  useEffect(() => {
    let reached = 0;
    const timer = setInterval(() => {
      if (!still) setCount(++reached);
      if (!still && reached < points) return;
      clearInterval(timer);
      tell();
    }, STEP_MS);
    return () => clearInterval(timer);
  }, [points, still]);
  return (
    <SteadyDigits
      text={`+${count}`}
      digits={`${points}`.length}
      style={{ ...font('bold'), ...onFill, fontSize: 60, lineHeight: 72 }}
    />
  );
}
