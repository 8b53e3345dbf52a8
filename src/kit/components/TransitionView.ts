import Animated from 'react-native-reanimated';

/** Glides to its new style, as its `transition…` say. */
export const TransitionView = Animated.View;
