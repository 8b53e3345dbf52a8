import { FeatherIcon, type IconName } from './FeatherIcon';
import { TouchableButton } from './TouchableButton';
import { useTheme } from './theme';

interface IconButtonProps {
  icon: IconName;
  label: string;
  color?: string;
  size?: number;
  disabled?: boolean;
  onPress: () => void;
}

export function IconButton({ icon, label, color, size = 22, disabled, onPress }: IconButtonProps) {
  const { accentTint } = useTheme();
  return (
    <TouchableButton
      accessibilityLabel={label}
      onPress={onPress}
      disabled={disabled}
      hoverStyle={{ backgroundColor: accentTint }}
      style={{ width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' }}
    >
      <FeatherIcon name={icon} size={size} color={color} />
    </TouchableButton>
  );
}
