import { type StyleProp, Text, type TextStyle, View, type ViewStyle } from 'react-native';
import { type, useTheme } from '../theme';

interface SheetTitleProps {
  text: string;
  /** What the button at the right needs. */
  right: number;
  style?: StyleProp<ViewStyle>;
  titleStyle?: StyleProp<TextStyle>;
}

/** In the middle of a sheet if it fits there, else between the buttons at its top. */
export function SheetTitle({ text, right, style, titleStyle }: SheetTitleProps) {
  const { ink } = useTheme();
  return (
    <View style={[{ flexDirection: 'row' }, style]}>
      <View style={{ flexGrow: 1, flexShrink: 100, flexBasis: right, minWidth: 36 }} />
      <Text role="heading" style={[type('title'), { flexShrink: 1, textAlign: 'center', color: ink }, titleStyle]}>
        {text}
      </Text>
      <View style={{ flexGrow: 1, flexBasis: right, minWidth: 36 }} />
    </View>
  );
}
