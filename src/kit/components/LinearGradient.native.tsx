import { LinearGradient as NativeGradient } from 'expo-linear-gradient';
import type { LinearGradientProps } from './linearGradientProps';

type TwoOrMore<T> = [T, T, ...T[]];

export function LinearGradient({ colors, locations, ...rest }: LinearGradientProps) {
  return <NativeGradient {...rest} colors={colors as TwoOrMore<string>} locations={locations as TwoOrMore<number>} />;
}
