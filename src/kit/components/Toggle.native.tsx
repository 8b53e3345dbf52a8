import { Switch } from 'react-native';
import { convertHexToRgbA } from '../rules/colors';
import { palette } from '../rules/palette';
import type { ToggleProps } from './toggleProps';

/** The phone's own switch. */
export function Toggle({ label, value, color, disabled, onChange }: ToggleProps) {
  return (
    <Switch
      aria-label={label}
      value={value}
      disabled={disabled}
      onValueChange={onChange}
      thumbColor={value ? color : 'white'}
      trackColor={{ true: convertHexToRgbA(color, 0.5), false: palette.off }}
    />
  );
}
