import type Animated from 'react-native-reanimated';
import { PlainView } from './plain';

/** Browsers do it by themselves, and rows are quicker to draw without a library's view around each. */
export const TransitionView = PlainView as unknown as typeof Animated.View;

export const atRest = (_: unknown): undefined => undefined;
