import { ReduceMotion, type WithTimingConfig, withRepeat, withTiming } from 'react-native-reanimated';

const reduceMotion = ReduceMotion.Never;

interface Endless extends WithTimingConfig {
  isBackAndForth?: boolean;
}

/** For what tells that something is under way: the motion is its meaning, so it goes on with reduced motion too. */
export function endless(to: number, { isBackAndForth, ...timing }: Endless): number {
  return withRepeat(withTiming(to, { ...timing, reduceMotion }), -1, isBackAndForth, undefined, reduceMotion);
}
