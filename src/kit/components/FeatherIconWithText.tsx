import { type StyleProp, View, type ViewStyle } from 'react-native';
import { FeatherIcon, type IconName } from './FeatherIcon';
import { NorimText } from './NorimText';
import { theme } from './theme';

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
  color = theme().inkSoft,
  iconColor = color,
  extraStyle,
}: FeatherIconWithTextProps) {
  return (
    <View
      style={[
        { flexDirection: 'row', alignItems: 'center', alignSelf: 'center', justifyContent: 'center' },
        extraStyle,
      ]}
    >
      <FeatherIcon name={iconName} size={fontSize} color={iconColor} />
      <NorimText text={text} style={{ marginLeft: 5, fontSize, color }} />
    </View>
  );
}
