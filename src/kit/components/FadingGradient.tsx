import { type StyleProp, useWindowDimensions, type ViewStyle } from 'react-native';
import { convertHexToRgbA } from '../rules/colors';
import { LinearGradient } from './LinearGradient';
import { useTheme } from './theme';

interface FadingGradientProps {
  height?: number;
  style?: StyleProp<ViewStyle>;
}

/** Lets a list fade out at the bottom of its parent. */
export function FadingGradient({ height = 40, style }: FadingGradientProps) {
  const { ground } = useTheme();
  const { width } = useWindowDimensions();
  const colors = [0.1, 0.9].map((alpha) => convertHexToRgbA(ground, alpha) ?? ground).concat(ground);
  return (
    <LinearGradient
      colors={colors}
      pointerEvents="none"
      style={[{ position: 'absolute', bottom: 0, zIndex: 1, height, width }, style]}
    />
  );
}
