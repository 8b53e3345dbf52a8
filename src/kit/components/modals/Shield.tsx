import { useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { droppedAt } from '../../models/secondPress';
import { Floating } from '../Floating';

/** Else the field that has the focus would lose it in a browser, and with it the letters that are being typed. */
const KEEPS_FOCUS = { onMouseDown: (event: Event) => event.preventDefault() } as object;

/**
 * Lies over what is still coming, or leaving. What lies below can't open itself to presses again, as it could if it were
 * only told to take none.
 */
export const Shield = () => <View {...KEEPS_FOCUS} style={StyleSheet.absoluteFill} />;

/** A finger is less exact than a mouse. */
const REACH = 20;

/** Lies over the spot where the second press of a double one would do what nobody wants. Mounted once. */
export function SecondPressShield() {
  const spot = useSyncExternalStore(droppedAt.subscribe, droppedAt.get, droppedAt.get);
  if (!spot) return null;
  const place = { left: spot.x - REACH, top: spot.y - REACH, width: 2 * REACH, height: 2 * REACH };
  return (
    <Floating catchesPresses>
      <View {...KEEPS_FOCUS} style={[{ position: 'absolute' }, place]} />
    </Floating>
  );
}
