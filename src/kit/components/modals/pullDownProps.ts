import type { ReactElement } from 'react';
import type { SharedValue } from 'react-native-reanimated';

export interface PullDownProps {
  /** How far the sheet is below its place. */
  pulled: SharedValue<number>;
  /** Far enough to close. The sheet waits there for the answer. */
  onPulledAway: () => void;
  children: ReactElement;
}
