import { FeatherIcon, type IconName } from '@/kit/components/FeatherIcon';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { font, useTheme } from '@/kit/components/theme';
import { FormArea, FormLabel, FormSection } from './formRows';

interface FormCaretButtonProps {
  text?: string;
  onPress?: () => void;
  iconName?: IconName;
  showCaret?: boolean;
}

/** A whole row that leads somewhere. */
export function FormCaretButton({ text = '', onPress, iconName, showCaret = true }: FormCaretButtonProps) {
  const { accentTint, iconSoft } = useTheme();
  return (
    <FormArea style={{ paddingHorizontal: 0 }}>
      <TouchableButton accessibilityLabel={text} onPress={onPress} hoverStyle={{ backgroundColor: accentTint }}>
        <FormSection style={{ minHeight: 52, gap: 14, paddingHorizontal: 16 }}>
          {iconName && <FeatherIcon name={iconName} size={20} />}
          <FormLabel text={text} style={[font('bold'), { flexGrow: 1 }]} />
          {showCaret && <FeatherIcon name="chevron-right" color={iconSoft} />}
        </FormSection>
      </TouchableButton>
    </FormArea>
  );
}
