import { type StyleProp, Text, type ViewStyle } from 'react-native';
import { withHaptic } from '../models/onMakeHapticImpact';
import { inSight } from '../rules/inSight';
import { ButtonBadge } from './ButtonBadge';
import { TouchableButton } from './TouchableButton';
import { font, labelOn, useTheme } from './theme';

interface NorimFlatButtonProps {
  onPress?: () => void;
  text?: string;
  /** Room above the button. */
  top?: number;
  color?: string;
  disabled?: boolean;
  disableTouch?: boolean;
  borderRadius?: number;
  fontSize?: number;
  fontColor?: string;
  badgeText?: string | null;
  style?: StyleProp<ViewStyle>;
}

export function NorimFlatButton({
  onPress,
  text,
  top = 20,
  color: givenColor,
  disabled,
  disableTouch,
  borderRadius = 25,
  fontSize = 16,
  fontColor,
  badgeText,
  style,
}: NorimFlatButtonProps) {
  const { accent } = useTheme();
  const color = givenColor ?? accent;
  return (
    <TouchableButton
      disabled={disabled || disableTouch}
      activeOpacity={0.9}
      onPress={withHaptic(onPress)}
      style={[
        { marginTop: top, paddingVertical: 10, paddingHorizontal: 20, borderRadius, backgroundColor: color },
        { alignSelf: 'center', alignItems: 'center', justifyContent: 'center' },
        style,
      ]}
    >
      <Text style={[font('bold'), labelOn(color), fontColor ? { color: fontColor } : null, { fontSize }]}>
        {inSight(text, 2)}
      </Text>
      <ButtonBadge text={badgeText} />
    </TouchableButton>
  );
}
