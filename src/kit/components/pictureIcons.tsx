import { type StyleProp, View, type ViewStyle } from 'react-native';
import { convertHexToRgbA } from '../rules/colors';
import { FeatherIcon, type IconName } from './FeatherIcon';
import { useTheme } from './theme';

interface PictureIconProps {
  size?: number;
  color?: string;
  style?: StyleProp<ViewStyle>;
}

function Picture({ name, size = 25, color = 'white', style }: PictureIconProps & { name: IconName }) {
  return (
    <View style={[{ width: size, height: size }, style]}>
      <FeatherIcon name={name} size={size} color={color} />
    </View>
  );
}

export const GoalsIcon = (props: PictureIconProps) => <Picture {...props} name="folder" />;
export const PaperclipIcon = (props: PictureIconProps) => <Picture {...props} name="paperclip" />;
export const MenuIcon = (props: PictureIconProps) => <Picture {...props} name="menu" />;
export const TaskIcon = (props: PictureIconProps) => <Picture size={30} {...props} name="check-square" />;

export function ChevronIcon({ size = 30, color }: PictureIconProps) {
  const { accent } = useTheme();
  return <FeatherIcon name="chevron-down" size={size} color={color ?? convertHexToRgbA(accent, 0.7)} />;
}
