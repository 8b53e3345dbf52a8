import { type DimensionValue, Text, View } from 'react-native';
import { Ntrans } from '@/translations/Ntrans';
import { inSight } from '../rules/inSight';
import { Toggle } from './Toggle';
import { font, useTheme } from './theme';

interface SwitchRowProps {
  label?: string;
  labelColor?: string;
  value?: boolean;
  onChange?: (value: boolean) => void;
  fontSize?: number;
  /** Of the switch that is on. */
  color?: string;
  width?: DimensionValue;
  disabled?: boolean;
}

/** A label and its switch. */
export function SwitchRow({
  label = Ntrans.getT(Ntrans.getAll().public),
  labelColor,
  value = false,
  onChange,
  fontSize,
  color,
  width = '100%',
  disabled = false,
}: SwitchRowProps) {
  const { accent, ink } = useTheme();
  return (
    <View
      pointerEvents="box-none"
      style={{
        width,
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'space-between',
        gap: 12,
        padding: 10,
      }}
    >
      <Text style={[font('medium'), { color: labelColor ?? ink, fontSize, flexShrink: 1 }]}>{inSight(label)}</Text>
      <Toggle label={label} value={value} onChange={onChange} disabled={disabled} color={color ?? accent} />
    </View>
  );
}
