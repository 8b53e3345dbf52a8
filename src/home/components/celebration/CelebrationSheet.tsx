import { use, useEffect } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated, {
  Easing,
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withDelay,
  withRepeat,
  withTiming,
} from 'react-native-reanimated';
import Svg, { Circle, Line, Path } from 'react-native-svg';
import { RoomBelowContext } from '@/kit/components/modals/RoomBelow';
import { Sheet } from '@/kit/components/modals/Sheet';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { NorimText } from '@/kit/components/NorimText';
import { RubyIcon } from '@/kit/components/pointIcons';
import { type, useTheme } from '@/kit/components/theme';
import { convertHexToRgbA } from '@/kit/rules/colors';
import { Ntrans } from '@/translations/Ntrans';
import { Confetti } from './Confetti';
import { CountedPoints } from './CountedPoints';

interface CelebrationSheetProps {
  isVisible: boolean;
  title: string;
  text: string;
  /** In place of the ruby: they are counted up. */
  points?: number;
  onCounted?: () => void;
  onOk: () => void;
  onClose: () => void;
}

const SKY = 330;
const SUN = 166;
const MIDDLE = 150;
const RAYS = Array.from({ length: 16 }, (_, index) => index * 22.5);
const TURN_MS = 40_000;
const RISE_MS = 600;

/** A sunrise for a day that is done. */
export function CelebrationSheet({ isVisible, title, text, onOk, onClose, ...prize }: CelebrationSheetProps) {
  const { ink } = useTheme();
  return (
    <Sheet visible={isVisible} title={title} hidesTitle onHide={onClose} padding={0} paddingBottom={0}>
      <View style={{ paddingHorizontal: 36, gap: 12 }}>
        <NorimText
          text={title}
          props={{ role: 'heading' }}
          style={[type('screen'), { color: ink, textAlign: 'center' }]}
        />
        <NorimText text={text} style={[type('long'), { color: ink, textAlign: 'center' }]} />
      </View>
      <Sunrise {...prize} />
      <View style={{ marginTop: -104, paddingBottom: 36, alignItems: 'center' }}>
        <NorimOfficialButton text={Ntrans.getT(Ntrans.getAll().ok)} onPress={onOk} top={0} style={{ width: 230 }} />
      </View>
      <Foothills />
    </Sheet>
  );
}

/** The hills go on below the phone's buttons. */
function Foothills() {
  const { accent, isDark } = useTheme();
  const height = use(RoomBelowContext);
  const backgroundColor = convertHexToRgbA(accent, isDark ? 0.42 : 0.315);
  return (
    <View style={{ height, marginBottom: -height, backgroundColor }}>
      <View style={{ flex: 1, backgroundColor }} />
    </View>
  );
}

function Sunrise({ points, onCounted }: Pick<CelebrationSheetProps, 'points' | 'onCounted'>) {
  const { accent, ground, isDark, sunDisc } = useTheme();
  const { width } = useWindowDimensions();
  const still = useReducedMotion();
  const turn = useSharedValue(0);
  const rise = useSharedValue(still ? 1 : 0);
  useEffect(() => {
    if (still) return;
    turn.set(withRepeat(withTiming(1, { duration: TURN_MS, easing: Easing.linear }), -1));
    rise.set(withDelay(200, withTiming(1, { duration: RISE_MS, easing: Easing.out(Easing.back(1.2)) })));
  }, [still, turn, rise]);
  const turning = useAnimatedStyle(() => ({ transform: [{ rotate: `${turn.get() * 360}deg` }] }));
  const rising = useAnimatedStyle(() => ({
    opacity: Math.min(1, rise.get() * 2),
    transform: [{ translateY: (1 - rise.get()) * 60 }, { scale: 0.6 + rise.get() * 0.4 }],
  }));
  const wave = (strength: number) => convertHexToRgbA(accent, isDark ? strength * 0.6 : strength * 0.45);
  return (
    <View style={{ height: SKY + 40, overflow: 'hidden' }}>
      <Confetti width={Math.min(width, 700)} height={SKY - 30} />
      <Animated.View style={[styles.sky, turning]}>
        <Svg width={SKY} height={SKY} viewBox="-165 -165 330 330">
          {RAYS.map((angle, index) => (
            <Line
              key={angle}
              x1={0}
              x2={0}
              y1={-122}
              y2={index % 2 ? -142 : -156}
              stroke={sunDisc}
              strokeOpacity={isDark ? 0.75 : 1}
              strokeWidth={5}
              strokeLinecap="round"
              transform={`rotate(${angle})`}
            />
          ))}
        </Svg>
      </Animated.View>
      <View style={styles.sky}>
        <Svg width={SKY} height={SKY} viewBox="-165 -165 330 330">
          <Circle r={SUN / 2 + 22} fill={sunDisc} fillOpacity={0.28} />
          <Circle r={SUN / 2} fill={sunDisc} />
        </Svg>
      </View>
      <Animated.View style={[styles.prize, rising]}>
        {points ? <CountedPoints points={points} onCounted={onCounted} /> : <RubyIcon size={104} />}
      </Animated.View>
      <View style={styles.hills}>
        <Svg width="100%" height={130} viewBox="0 0 390 130" preserveAspectRatio="none">
          <Path d="M0 30C70-6 130 2 200 26s130 30 190-6v110H0z" fill={ground} />
          <Path d="M0 30C70-6 130 2 200 26s130 30 190-6v110H0z" fill={wave(0.7)} />
          <Path d="M0 78c80-26 150-16 215 0s120 14 175-8v60H0z" fill={wave(0.7)} />
        </Svg>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  sky: { position: 'absolute', top: MIDDLE - SKY / 2 + 15, alignSelf: 'center', width: SKY, height: SKY },
  prize: {
    position: 'absolute',
    top: MIDDLE - SUN / 2 + 15,
    alignSelf: 'center',
    width: SUN,
    height: SUN,
    alignItems: 'center',
    justifyContent: 'center',
  },
  hills: { position: 'absolute', left: 0, right: 0, bottom: 0 },
});
