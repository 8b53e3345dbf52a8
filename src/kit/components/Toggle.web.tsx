import { View, type ViewStyle } from 'react-native';
import { forward } from './leftToRight';
import { TouchableButton } from './TouchableButton';
import { useTheme } from './theme';
import { toggleLook } from './toggleLook';
import type { ToggleProps } from './toggleProps';

const MOVE = {
  transitionProperty: 'transform, background-color',
  transitionDuration: '200ms',
  transitionTimingFunction: 'cubic-bezier(.2,0,0,1)',
} as ViewStyle;

/** The look of a phone's switch, which browsers lack. */
export function Toggle({ label, value, color, disabled = false, onChange }: ToggleProps) {
  const look = toggleLook(color, useTheme())[value ? 'on' : 'off'];
  return (
    <TouchableButton
      role="switch"
      aria-checked={value}
      accessibilityLabel={label}
      disabled={disabled}
      activeOpacity={0.9}
      hitSlop={8}
      onPress={() => onChange?.(!value)}
      style={[
        { width: 50, height: 28, padding: 2, borderRadius: 14, opacity: disabled ? 0.5 : 1 },
        { backgroundColor: look.track },
      ]}
    >
      <View
        style={[
          { width: 24, height: 24, borderRadius: 12, boxShadow: '0 1px 3px rgba(0,0,0,.35)' },
          { backgroundColor: look.thumb, transform: [{ translateX: value ? 22 * forward() : 0 }] },
          MOVE,
        ]}
      />
    </TouchableButton>
  );
}
