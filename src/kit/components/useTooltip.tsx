import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Text, useWindowDimensions, View, type ViewStyle } from 'react-native';
import { inSight } from '../rules/inSight';
import { type Box, boxOf } from './boxOf';
import { Floating } from './Floating';
import type { TouchableButtonProps } from './TouchableButton';
import { liftedShadow, type, useTheme } from './theme';

const HOVER_MS = 500;
/** For the way from the button to the text, which people with magnifiers read under the mouse. */
const WAY_MS = 250;
/** After a finger has let go. */
const READING_MS = 1500;

const WIDTH = 240;
const GAP = 8;

/**
 * Says what a button without words is for: under a resting mouse, as soon as a key reaches it, and to a finger that
 * holds it. Spread `anchor` on the button, which has the same text as its label, and put `bubble` anywhere beside it.
 */
export function useTooltip(text: string): { anchor: Partial<TouchableButtonProps>; bubble: ReactNode } {
  const button = useRef<View>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [place, setPlace] = useState<Box | null>(null);
  useEffect(() => () => clearTimeout(timer.current), []);

  const later = (ms: number, change: () => void) => {
    clearTimeout(timer.current);
    timer.current = setTimeout(change, ms);
  };
  const show = () => setPlace(boxOf(button));
  const hide = () => {
    clearTimeout(timer.current);
    setPlace(null);
  };

  const isOpen = !!place;
  useEffect(() => {
    if (!isOpen || typeof document === 'undefined') return;
    const stop = new AbortController();
    const hideByKey = ({ key }: KeyboardEvent) => key === 'Escape' && setPlace(null);
    document.addEventListener('keydown', hideByKey, { capture: true, signal: stop.signal });
    // A key that reaches the button often scrolls to it, too.
    document.addEventListener('scroll', () => setPlace(boxOf(button)), { capture: true, signal: stop.signal });
    return () => stop.abort();
  }, [isOpen]);

  return {
    anchor: {
      ref: button,
      onHoverIn: () => later(HOVER_MS, show),
      onHoverOut: () => later(WAY_MS, hide),
      onFocus: ({ target }) => (target as unknown as Element).matches?.(':focus-visible') && show(),
      onBlur: hide,
      onPressIn: hide,
      onLongPress: show,
      onPressOut: () => later(READING_MS, hide),
    },
    bubble: place && (
      <Floating>
        <Bubble text={text} anchor={place} onEnter={() => clearTimeout(timer.current)} onLeave={hide} />
      </Floating>
    ),
  };
}

interface BubbleProps {
  text: string;
  anchor: Box;
  onEnter: () => void;
  onLeave: () => void;
}

function Bubble({ text, anchor, onEnter, onLeave }: BubbleProps) {
  const window = useWindowDimensions();
  const { ink, ground } = useTheme();
  return (
    <View style={[{ position: 'absolute', width: WIDTH }, placeBy(anchor, window)]}>
      <View
        // Who presses there means what lies below it: the next press reaches that.
        {...({ onMouseEnter: onEnter, onMouseLeave: onLeave, onMouseDown: onLeave } as object)}
        style={[
          {
            pointerEvents: 'auto',
            paddingHorizontal: 10,
            paddingVertical: 6,
            borderRadius: 8,
            backgroundColor: ink,
            maxWidth: WIDTH,
          },
          liftedShadow,
        ]}
      >
        <Text style={[type('note'), { color: ground }]}>{inSight(text, 2)}</Text>
      </View>
    </View>
  );
}

/** Below the button, or above it at the window's foot; centred on it, or in line with its edge at the sides. */
function placeBy({ left, top, width, height }: Box, window: { width: number; height: number }): ViewStyle {
  const middle = left + width / 2;
  const isLow = top + height + 60 > window.height;
  const level = isLow ? { bottom: window.height - top + GAP } : { top: top + height + GAP };
  if (middle < WIDTH / 2 + GAP) return { ...level, left: Math.max(GAP, left), alignItems: 'flex-start' };
  if (middle > window.width - WIDTH / 2 - GAP) {
    return { ...level, right: Math.max(GAP, window.width - left - width), alignItems: 'flex-end' };
  }
  return { ...level, left: middle - WIDTH / 2, alignItems: 'center' };
}
