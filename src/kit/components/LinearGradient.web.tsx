import { View, type ViewStyle } from 'react-native';
import type { LinearGradientProps } from './linearGradientProps';

export function LinearGradient({ colors, locations, start, end, style, ...rest }: LinearGradientProps) {
  const stops = colors.map((color, i) => {
    const location = locations?.[i] ?? i / (colors.length - 1);
    return `${color} ${Math.round(location * 100)}%`;
  });
  const background = { backgroundImage: `linear-gradient(-180deg, ${stops.join(', ')})` } as ViewStyle;
  return <View {...rest} style={[style, background]} />;
}
