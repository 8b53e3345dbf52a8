import { type ReactNode, useEffect } from 'react';
import { View, type ViewStyle } from 'react-native';
import Animated, {
  Easing,
  ReduceMotion,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import Svg, { Path } from 'react-native-svg';

const ROUND_MS = 4000;
const PEN = { fill: 'none', strokeWidth: 7, strokeLinecap: 'round', strokeLinejoin: 'round' } as const;
/** The same bubble with its tail at the left or at the right. */
const LEFT = 'M20 8H80A14 14 0 0 1 94 22V64A14 14 0 0 1 80 78H42L24 95V78H20A14 14 0 0 1 6 64V22A14 14 0 0 1 20 8Z';
const RIGHT = 'M20 8H80A14 14 0 0 1 94 22V64A14 14 0 0 1 80 78H76V95L58 78H20A14 14 0 0 1 6 64V22A14 14 0 0 1 20 8Z';

/** Two bubbles talk in turn, once, each in its own script. */
export function SpeakingBubbles({ size }: { size: number }) {
  const time = useSharedValue(0);
  useEffect(() => {
    const round = withTiming(1, { duration: ROUND_MS, easing: Easing.linear, reduceMotion: ReduceMotion.System });
    time.value = round;
  }, [time]);

  return (
    <View style={{ width: size * 1.3, height: size }} aria-hidden>
      <Bubble time={time} turn={0} size={size * 0.78} style={{ left: 0, top: 0, transformOrigin: '25% 100%' }}>
        <Path d={LEFT} fill="#53A5DB" />
        <Path d="M34 61 50 24 66 61M40 49H60" {...PEN} stroke="#ffffff" />
      </Bubble>
      <Bubble time={time} turn={0.5} size={size * 0.66} style={{ right: 0, bottom: 0, transformOrigin: '75% 100%' }}>
        <Path d={RIGHT} fill="#ffffff" />
        <Path d="M50 19V28M29 32H71M63 33Q55 54 30 63M37 33Q45 54 70 63" {...PEN} stroke="#146A91" />
      </Bubble>
    </View>
  );
}

interface BubbleProps {
  /** Of the round, from 0 to 1. */
  time: SharedValue<number>;
  /** When in the round it begins to talk. */
  turn: number;
  size: number;
  style: ViewStyle;
  children: ReactNode;
}

function Bubble({ time, turn, size, style, children }: BubbleProps) {
  const talking = useAnimatedStyle(() => {
    const since = (time.value + 1 - turn) % 1;
    const voice = since < 0.5 ? Math.sin(since * 2 * Math.PI) : 0;
    return { transform: [{ scale: 1 + 0.08 * voice }, { rotate: `${3 * voice * Math.sin(since * 12 * Math.PI)}deg` }] };
  });
  return (
    <Animated.View style={[{ position: 'absolute', width: size, height: size }, style, talking]}>
      <Svg width={size} height={size} viewBox="0 0 100 100">
        {children}
      </Svg>
    </Animated.View>
  );
}
