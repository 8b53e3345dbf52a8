import { type StyleProp, StyleSheet, Text, type TextProps, type TextStyle } from 'react-native';
import { inSight } from '../rules/inSight';
import { atStart } from './leftToRight';
import { font, shadeOf, useTheme } from './theme';

interface NorimTextProps {
  text?: string | number | null;
  style?: StyleProp<TextStyle>;
  /** Further properties of the text, such as `numberOfLines`. */
  props?: TextProps;
}

/** Below the page's own title, which says so itself. */
const SECTION = { 'aria-level': 2 } as const;

export function NorimText({ text, style, props }: NorimTextProps) {
  const { ink } = useTheme();
  return (
    <Text
      {...(props?.role === 'heading' && SECTION)}
      {...props}
      style={[atStart(), font(), { color: ink }, style, shadeOf(StyleSheet.flatten(style)?.color)]}
    >
      {inSight(text, props?.numberOfLines)}
    </Text>
  );
}
