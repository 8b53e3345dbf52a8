import { type DimensionValue, Text, TextInput, View } from 'react-native';
import { Ntrans } from '@/translations/Ntrans';
import { fromTheStart } from './leftToRight';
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
      style={{ width, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', padding: 10 }}
    >
      <Text style={[font('medium'), { color: labelColor ?? ink, fontSize, flexShrink: 1 }]}>{label}</Text>
      <Toggle label={label} value={value} onChange={onChange} disabled={disabled} color={color ?? accent} />
    </View>
  );
}

interface TextRowProps {
  label?: string;
  value?: string;
  placeholder?: string;
  maxLength?: number;
  onChange?: (text: string) => void;
}

/** A label and a bordered text field of several lines. */
export function TextRow({
  label = Ntrans.getT(Ntrans.getAll().name),
  value = '',
  placeholder = Ntrans.getT(Ntrans.getAll().type_here),
  maxLength = 50,
  onChange,
}: TextRowProps) {
  const { ink, inkSoft, iconSoft } = useTheme();
  return (
    <View style={{ padding: 10 }}>
      <Text style={[font(), { color: ink }]}>{`${label}:`}</Text>
      <TextInput
        aria-label={label}
        multiline
        submitBehavior="blurAndSubmit"
        returnKeyType="done"
        keyboardAppearance="dark"
        value={value}
        onChangeText={onChange}
        maxLength={maxLength}
        placeholder={placeholder}
        placeholderTextColor={inkSoft}
        selectionColor={inkSoft}
        style={[
          font(),
          { marginTop: 10, padding: 8, minHeight: maxLength, borderWidth: 1, borderColor: iconSoft, borderRadius: 8 },
          { color: ink, textAlignVertical: 'top' },
          fromTheStart(),
        ]}
      />
    </View>
  );
}
