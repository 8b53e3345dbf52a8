import { type StyleProp, View, type ViewStyle } from 'react-native';
import { FeatherIcon, type IconName } from './FeatherIcon';
import { NorimText } from './NorimText';
import { useTheme } from './theme';

interface FeatherIconWithTextProps {
  text?: string;
  iconName: IconName;
  fontSize?: number;
  color?: string;
  iconColor?: string;
  extraStyle?: StyleProp<ViewStyle>;
}

export function FeatherIconWithText({
  text = '',
  iconName,
  fontSize = 12,
  color: givenColor,
  iconColor,
  extraStyle,
}: FeatherIconWithTextProps) {
  const { inkSoft } = useTheme();
  const color = givenColor ?? inkSoft;
  return (
    <View
      style={[
        { flexDirection: 'row', alignItems: 'center', alignSelf: 'center', justifyContent: 'center' },
        extraStyle,
      ]}
    >
      <FeatherIcon name={iconName} size={fontSize} color={iconColor ?? color} />
      <NorimText text={text} style={{ marginLeft: 5, fontSize, color }} />
    </View>
  );
}
