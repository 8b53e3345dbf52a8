import { useEffect, useMemo, useRef } from 'react';
import Animated, {
  FadeInDown,
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withSequence,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { forward } from '@/kit/components/leftToRight';
import { useLostToKeyboard } from '@/kit/components/ScreenRoom';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { useTheme } from '@/kit/components/theme';
import { withHaptic } from '@/kit/models/onMakeHapticImpact';
import { go } from '@/navigation/go';
import { useGlobal } from '@/store/GlobalContext';
import { useHandle } from '@/store/useHandle';
import { Ntrans } from '@/translations/Ntrans';
import type { MainPlusButtonProps } from './mainPlusButtonProps';

const SIZE = 60;
const SLIDE_MS = 600;

/** Opens the add menu, on phones. The browser has its own beside the side bar. */
export function MainPlusButton({ name, navigation, selectedCat, day }: MainPlusButtonProps) {
  const { accentFill } = useTheme();
  const still = useReducedMotion();
  const away = useSharedValue(0);
  const isVisible = useRef(true);
  const handle = useMemo(() => {
    const slide = (isShown: boolean) => {
      isVisible.current = isShown;
      away.set(withTiming(isShown ? 0 : 1, { duration: still ? 0 : SLIDE_MS }));
    };
    return { show: () => slide(true), hide: () => slide(false), isVisible: () => isVisible.current };
  }, [away, still]);
  useHandle(name, handle);

  // While the tour runs, only that speaks.
  const isNew = useGlobal(
    ({ isDataReady, isOnBoarding, tasks, routines, events }) =>
      isDataReady && !isOnBoarding && !tasks.length && !routines.length && !events.length,
  );
  const size = useSharedValue(1);
  useEffect(() => {
    if (isNew && !still) size.set(withSequence(withTiming(0.6), withSpring(1, { damping: 4, stiffness: 60, mass: 1 })));
  }, [isNew, still, size]);

  // It would lie over what little is left of the page.
  const isTyping = useLostToKeyboard() > 0;
  const way = SIZE * 2 * forward();
  const place = useAnimatedStyle(() => ({
    transform: [{ translateX: away.get() * way }, { scale: size.get() }],
  }));
  if (isTyping) return null;
  return (
    <Animated.View
      entering={still ? undefined : FadeInDown}
      style={{ position: 'absolute', right: 10, bottom: 16, zIndex: 300 }}
    >
      <Animated.View style={place}>
        <TouchableButton
          accessibilityLabel={Ntrans.getT(Ntrans.getAll().add)}
          activeOpacity={0.9}
          onPress={withHaptic(() => go(navigation, 'add', { selectedCat, day }))}
          style={{
            width: SIZE,
            height: SIZE,
            borderRadius: SIZE / 2,
            alignItems: 'center',
            justifyContent: 'center',
            backgroundColor: accentFill,
            boxShadow: '0 8px 20px rgba(27,141,193,.4)',
          }}
        >
          <FeatherIcon name="plus" size={22} color="white" />
        </TouchableButton>
      </Animated.View>
    </Animated.View>
  );
}
