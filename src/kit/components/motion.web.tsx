import type { ViewProps } from 'react-native';
import { PlainView } from './plain';

/** The page's own styles say how: the first picture does without the library for animations, which is large. */
const moving = (motion: 'late' | 'in' | 'turning') => (props: ViewProps) => (
  <PlainView {...props} {...{ dataSet: { motion } }} />
);

export const Late = moving('late');
export const FadingIn = moving('in');
export const Turning = moving('turning');

const still = matchMedia('(prefers-reduced-motion: reduce)').matches;
export const useReducedMotion = () => still;

export const ShakenView = PlainView;
export const useShaking = () => ({ shaken: undefined, shake: () => {} });
