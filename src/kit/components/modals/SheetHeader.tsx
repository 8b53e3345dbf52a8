import { type ReactNode, useState } from 'react';
import { type StyleProp, Text, type TextStyle, View } from 'react-native';
import { type, useTheme } from '../theme';

interface SheetHeaderProps {
  title?: string | null;
  titleStyle?: StyleProp<TextStyle>;
  /** The way out. */
  left?: ReactNode;
  /** The main action. */
  right?: ReactNode;
}

/** The first row of a sheet. The title stands in its middle if it fits there, else between the buttons. */
export function SheetHeader({ title, titleStyle, left, right }: SheetHeaderProps) {
  const { ink } = useTheme();
  const [rightWidth, setRightWidth] = useState(0);
  if (!title && !left && !right) return null;
  const side = Math.max(left ? 44 : 0, rightWidth);
  return (
    <View style={{ flexDirection: 'row', alignItems: 'flex-start', gap: 4 }}>
      <View
        style={{ flexGrow: 1, flexShrink: 100, flexBasis: side, minWidth: left ? 44 : 0, alignItems: 'flex-start' }}
      >
        {left}
      </View>
      {title ? (
        <Text
          role="heading"
          style={[type('title'), { flexShrink: 1, paddingVertical: 8, textAlign: 'center', color: ink }, titleStyle]}
        >
          {title}
        </Text>
      ) : null}
      <View style={{ flexGrow: 1, flexShrink: 100, flexBasis: side, minWidth: rightWidth, alignItems: 'flex-end' }}>
        <View onLayout={({ nativeEvent }) => setRightWidth(nativeEvent.layout.width)}>{right}</View>
      </View>
    </View>
  );
}
