import { type ReactNode, useEffect } from 'react';
import type { ViewProps } from 'react-native';
import Animated, {
  Easing,
  FadeIn,
  ReduceMotion,
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withRepeat,
  withSequence,
  withTiming,
} from 'react-native-reanimated';
import { endless } from './endless';

export { useReducedMotion };

interface Moved extends ViewProps {
  children?: ReactNode;
}

const late = FadeIn.delay(200).duration(200).reduceMotion(ReduceMotion.Never);

/** For what stands in while something loads. Quick answers come before it shows, so that nothing flickers. */
export const Late = (props: Moved) => <Animated.View entering={late} {...props} />;

export function FadingIn(props: Moved) {
  const still = useReducedMotion();
  return <Animated.View entering={still ? undefined : FadeIn.duration(300)} {...props} />;
}

/** For what tells that something is under way: it goes on with reduced motion too. */
export function Turning({ style, ...props }: Moved) {
  const turn = useSharedValue(0);
  useEffect(() => {
    turn.set(endless(360, { duration: 900, easing: Easing.linear }));
  }, [turn]);
  const turned = useAnimatedStyle(() => ({ transform: [{ rotate: `${turn.get()}deg` }] }));
  return <Animated.View {...props} style={[style, turned]} />;
}

const SHAKES = 5;

export const ShakenView = Animated.View;

/** For half a second, on phones: a style for a `ShakenView`. */
export function useShaking() {
  const still = useReducedMotion();
  const turn = useSharedValue(0);
  const shaken = useAnimatedStyle(() => ({ transform: [{ rotate: `${turn.get()}deg` }] }));
  const shake = () => {
    if (still) return;
    const once = withSequence(withTiming(0.8, { duration: 50 }), withTiming(-0.8, { duration: 50 }));
    turn.set(withSequence(withRepeat(once, SHAKES), withTiming(0, { duration: 40 })));
  };
  return { shaken, shake };
}
