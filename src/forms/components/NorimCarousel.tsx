import { type ReactNode, type Ref, useEffect, useImperativeHandle, useState } from 'react';
import { I18nManager, StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';

export interface CarouselHandle {
  next(): void;
  previous(): void;
}

interface NorimCarouselProps {
  ref?: Ref<CarouselHandle>;
  items?: readonly { render?: () => ReactNode }[];
  /** From 0. */
  currentStep?: number;
  onGetViewWidth?: (width: number) => void;
}

/** As long as the header's bar takes. */
const TURN_MS = 320;

/** One slide at a time, turned by the caller alone. Slides that have been seen keep what was typed into them. */
export function NorimCarousel({ ref, items = [], currentStep = 0, onGetViewWidth }: NorimCarouselProps) {
  const { width } = useWindowDimensions();
  const [{ index, leaving, seen, followed }, setPlace] = useState({
    index: currentStep,
    leaving: currentStep,
    seen: [currentStep],
    followed: currentStep,
  });
  const turnTo = (next: number) =>
    setPlace((place) => ({
      index: next,
      leaving: place.index,
      seen: place.seen.includes(next) ? place.seen : [...place.seen, next],
      followed: currentStep,
    }));
  if (currentStep !== followed) turnTo(currentStep);

  const turnBy = (by: 1 | -1) => turnTo(Math.max(0, Math.min(items.length - 1, index + by)));
  useImperativeHandle(ref, () => ({ next: () => turnBy(1), previous: () => turnBy(-1) }));
  useEffect(() => onGetViewWidth?.(width), [onGetViewWidth, width]);

  const place = useSharedValue(index);
  useEffect(() => {
    place.set(withTiming(index, { duration: TURN_MS }));
    const hide = setTimeout(() => setPlace((now) => ({ ...now, leaving: now.index })), TURN_MS);
    return () => clearTimeout(hide);
  }, [index, place]);

  return (
    <View style={{ flex: 1, width, maxWidth: '100%', alignSelf: 'center' }}>
      {items.map(
        ({ render }, at) =>
          seen.includes(at) && (
            // biome-ignore lint/suspicious/noArrayIndexKey: slides have fixed places
            <Slide key={at} at={at} place={place} width={width} isShown={at === index} isLeaving={at === leaving}>
              {render?.()}
            </Slide>
          ),
      )}
    </View>
  );
}

interface SlideProps {
  at: number;
  /** The slide in view, with fractions on the way. */
  place: SharedValue<number>;
  width: number;
  isShown: boolean;
  isLeaving: boolean;
  children: ReactNode;
}

function Slide({ at, place, width, isShown, isLeaving, children }: SlideProps) {
  const ahead = I18nManager.isRTL ? -width : width;
  const moved = useAnimatedStyle(() => ({ transform: [{ translateX: (at - place.get()) * ahead }] }));
  return (
    <Animated.View
      aria-hidden={!isShown}
      style={[
        StyleSheet.absoluteFill,
        { alignItems: 'center', display: isShown || isLeaving ? 'flex' : 'none' },
        { pointerEvents: isShown ? 'auto' : 'none' },
        moved,
      ]}
    >
      {children}
    </Animated.View>
  );
}
