import Animated from 'react-native-reanimated';

/** Glides to its new style, as its `transition…` say. */
export const TransitionView = Animated.View;

/** Where it glides from. Browsers know that without being told, and each transform is work for them. */
export const atRest = <Style>(style: Style): Style | undefined => style;
