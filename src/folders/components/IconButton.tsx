import { FeatherIcon, type IconName } from '@/kit/components/FeatherIcon';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { useTheme } from '@/kit/components/theme';

interface IconButtonProps {
  icon: IconName;
  label: string;
  color?: string;
  disabled?: boolean;
  onPress: () => void;
}

export function IconButton({ icon, label, color, disabled, onPress }: IconButtonProps) {
  const { accentTint } = useTheme();
  return (
    <TouchableButton
      accessibilityLabel={label}
      onPress={onPress}
      disabled={disabled}
      hoverStyle={{ backgroundColor: accentTint }}
      style={{ width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' }}
    >
      <FeatherIcon name={icon} size={22} color={color} />
    </TouchableButton>
  );
}
