import { useEffect, useEffectEvent, useState } from 'react';
import type { StyleProp, TextStyle } from 'react-native';
import Animated, {
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withDelay,
  withSequence,
  withTiming,
  ZoomIn,
} from 'react-native-reanimated';
import { NorimText } from './NorimText';
import { font } from './theme';

interface AnimatedNumberProps {
  toValue?: number;
  textStyle?: StyleProp<TextStyle>;
  showPlusSign?: boolean;
  onAnimationEnd?: (value: number) => void;
}

/** Counts points up one by one, once. Give it its target as `key` to count again. */
export function AnimatedNumber({ toValue = 0, textStyle, showPlusSign = true, onAnimationEnd }: AnimatedNumberProps) {
  const [target] = useState(toValue);
  const [count, setCount] = useState(0);
  const tell = useEffectEvent(() => onAnimationEnd?.(target));
  const still = useReducedMotion();
  const tada = useSharedValue(0);
  const changed = toValue !== target;

  useEffect(() => {
    if (target <= 0 || changed) return;
    let reached = 0;
    const timer = setInterval(() => {
      setCount(++reached);
      if (reached < target) return;
      clearInterval(timer);
      tell();
      if (still) return;
      const swing = [-1, 1, -1, 1, 0].map((turn) => withTiming(turn, { duration: 200 }));
      tada.set(withDelay(16, withSequence(...swing)));
    }, 200);
    return () => clearInterval(timer);
  }, [target, changed, still, tada]);

  const swinging = useAnimatedStyle(() => ({
    transform: [{ rotate: `${tada.get() * 3}deg` }, { scale: 1 + Math.abs(tada.get()) * 0.1 }],
  }));
  return (
    <Animated.View entering={ZoomIn.delay(500)}>
      <Animated.View style={swinging}>
        <NorimText
          text={`${showPlusSign ? '+' : ''}${count}`}
          style={[font('bold'), { fontSize: 70, textAlign: 'center' }, textStyle]}
        />
      </Animated.View>
    </Animated.View>
  );
}
