import { Switch } from 'react-native';
import { useTheme } from './theme';
import { toggleLook } from './toggleLook';
import type { ToggleProps } from './toggleProps';

/** The phone's own switch. */
export function Toggle({ label, value, color, disabled, onChange }: ToggleProps) {
  const look = toggleLook(color, useTheme());
  return (
    <Switch
      accessibilityLabel={label}
      value={value}
      disabled={disabled}
      onValueChange={onChange}
      thumbColor={look[value ? 'on' : 'off'].thumb}
      trackColor={{ true: look.on.track, false: look.off.track }}
    />
  );
}
