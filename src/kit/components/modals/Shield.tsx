import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';

/** Else the field that has the focus would lose it in a browser, and with it the letters that are being typed. */
const KEEPS_FOCUS = { onMouseDown: (event: Event) => event.preventDefault() } as object;

/**
 * Lies over what has just come, or is leaving: the second tap of a double one must not meet it. What lies below can't
 * open itself to presses again, as it could if it were only told to take none.
 */
export const Shield = () => <View {...KEEPS_FOCUS} style={StyleSheet.absoluteFill} />;

/** Between two taps of one hand. */
const DOUBLE_TAP_MS = 400;

/** For a button that comes in the place of another one, which has just been pressed. */
export function ShieldedAtFirst({ children }: { children: ReactNode }) {
  const [isNew, setNew] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setNew(false), DOUBLE_TAP_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <View>
      {children}
      {isNew && <Shield />}
    </View>
  );
}
