import { type StyleProp, Text, type TextProps, type TextStyle } from 'react-native';
import { font, useTheme } from './theme';

interface NorimTextProps {
  text?: string | number | null;
  style?: StyleProp<TextStyle>;
  /** Further properties of the text, such as `numberOfLines`. */
  props?: TextProps;
}

export function NorimText({ text, style, props }: NorimTextProps) {
  const { ink } = useTheme();
  return (
    <Text {...props} style={[font(), { color: ink }, style]}>
      {text}
    </Text>
  );
}
