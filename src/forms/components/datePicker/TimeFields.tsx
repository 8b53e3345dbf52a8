import { type Ref, useRef, useState } from 'react';
import { StyleSheet, TextInput, type TextInputKeyPressEvent, View } from 'react-native';
import { halvesOfDay } from '@/dates/rules/formats';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { leftToRight } from '@/kit/components/leftToRight';
import { NorimText } from '@/kit/components/NorimText';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { font, useTheme } from '@/kit/components/theme';
import { useSettings } from '@/store/settings';
import { Ntrans } from '@/translations/Ntrans';
import type { TimeOfDay } from '../../rules/pickedDate';
import { digitsIn } from '../../rules/plainNumber';
import { fromTwelveHour, turn, twelveHour, typedHours } from '../../rules/timeOfDay';
import { useFieldLook } from '../fieldLook';
import { RadioGroup } from '../RadioGroup';

interface TimeFieldsProps {
  value: TimeOfDay;
  onChange: (time: TimeOfDay) => void;
  onSubmit?: () => void;
  /** The keyboard types into the hours at once. */
  autoFocus?: boolean;
}

/** Hours and minutes to type, or to turn by arrows. */
export function TimeFields({ value, onChange, onSubmit, autoFocus }: TimeFieldsProps) {
  const { is24Hours } = useSettings();
  const t = Ntrans.getAll();
  const minutes = useRef<TextInput>(null);
  const { hour, isPm } = twelveHour(value.hours);
  /** Before the first digit: a 0 is midnight, and yet "09" stays in the afternoon. */
  const half = useRef(isPm);
  return (
    <View {...leftToRight(styles.time)}>
      <Field
        label={Ntrans.getT(t.hours)}
        autoFocus={autoFocus}
        value={is24Hours ? value.hours : hour}
        max={23}
        onType={(typed, isFirst) => {
          if (isFirst) half.current = isPm;
          onChange({ ...value, hours: is24Hours ? typed : typedHours(typed, half.current) });
        }}
        onTurn={(by) => onChange({ ...value, hours: turn(value.hours, by, 24) })}
        onFull={() => minutes.current?.focus()}
        onSubmit={onSubmit}
      />
      <NorimText text=":" style={[font('bold'), { fontSize: 30 }]} />
      <Field
        ref={minutes}
        label={Ntrans.getT(t.minutes)}
        value={value.minutes}
        max={59}
        buttonTurn={5}
        onType={(typed) => onChange({ ...value, minutes: typed })}
        onTurn={(by) => onChange({ ...value, minutes: turn(value.minutes, by, 60) })}
        onSubmit={onSubmit}
      />
      {!is24Hours && (
        <RadioGroup style={{ gap: 6, marginLeft: 8 }}>
          {halvesOfDay().map((half, index) => (
            <Half
              key={half}
              text={half}
              isChosen={isPm === (index === 1)}
              onPress={() => onChange({ ...value, hours: fromTwelveHour({ hour, isPm: index === 1 }) })}
            />
          ))}
        </RadioGroup>
      )}
    </View>
  );
}

interface FieldProps {
  ref?: Ref<TextInput>;
  label: string;
  value: number;
  /** More than that is taken for it. */
  max: number;
  /** Arrow keys turn by one. */
  buttonTurn?: number;
  onType: (value: number, isFirstDigit: boolean) => void;
  onTurn: (by: number) => void;
  /** Two digits are there. */
  onFull?: () => void;
  onSubmit?: () => void;
  autoFocus?: boolean;
}

function Field({ ref, ...props }: FieldProps) {
  const { autoFocus, label, value, max, buttonTurn = 1, onType, onTurn, onFull, onSubmit } = props;
  const [isFocused, setFocused] = useState(false);
  const [draft, setDraft] = useState<string>();
  const look = useFieldLook({ isFocused });
  const { ink, inkSoft, accent } = useTheme();
  const shown = `${value}`.padStart(2, '0');

  const type = (text: string) => {
    const digits = digitsIn(text).slice(-2);
    if (!digits) return setDraft(digits);
    const typed = Math.min(Number(digits), max);
    setDraft(typed < Number(digits) ? `${typed}` : digits);
    onType(typed, digits.length === 1);
    if (digits.length === 2 || typed * 10 > max) onFull?.();
  };
  const turnBy = (by: number) => {
    setDraft(isFocused ? '' : undefined);
    onTurn(by);
  };
  const arrow = (by: number) => (
    <TouchableButton
      accessibilityLabel={`${label} ${by > 0 ? '+' : '−'}${Math.abs(by)}`}
      // The field itself takes arrow keys.
      tabIndex={-1}
      onPress={() => turnBy(by)}
      style={{ width: 72, height: 40, alignItems: 'center', justifyContent: 'center' }}
    >
      <FeatherIcon name={by > 0 ? 'chevron-up' : 'chevron-down'} size={24} color={inkSoft} />
    </TouchableButton>
  );

  return (
    <View style={{ alignItems: 'center' }}>
      {arrow(buttonTurn)}
      <TextInput
        ref={ref}
        // While it has the focus it is empty, and yet it has a value.
        role="spinbutton"
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={max}
        aria-valuenow={value}
        aria-valuetext={shown}
        value={draft ?? shown}
        // While nothing has been typed, so that the first digit begins anew.
        placeholder={shown}
        placeholderTextColor={ink}
        onChangeText={type}
        onKeyPress={(event: TextInputKeyPressEvent) => {
          const by = { ArrowUp: 1, ArrowDown: -1 }[event.nativeEvent.key];
          if (!by) return;
          event.preventDefault();
          turnBy(by);
        }}
        onFocus={() => {
          setFocused(true);
          setDraft('');
        }}
        onBlur={() => {
          setFocused(false);
          setDraft(undefined);
        }}
        onSubmitEditing={onSubmit}
        autoFocus={autoFocus}
        keyboardType="number-pad"
        keyboardAppearance="dark"
        selectionColor={accent}
        style={[look, font('bold'), { width: 76, height: 64, padding: 0, fontSize: 30, textAlign: 'center' }]}
      />
      {arrow(-buttonTurn)}
    </View>
  );
}

function Half({ text, isChosen, onPress }: { text: string; isChosen: boolean; onPress: () => void }) {
  const { accentTint, accentText, inkSoft } = useTheme();
  return (
    <TouchableButton
      role="radio"
      aria-checked={isChosen}
      onPress={onPress}
      style={{
        width: 52,
        height: 40,
        borderRadius: 12,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor: isChosen ? accentTint : 'transparent',
      }}
    >
      <NorimText
        text={text}
        style={[font(isChosen ? 'bold' : 'regular'), { fontSize: 15, color: isChosen ? accentText : inkSoft }]}
      />
    </TouchableButton>
  );
}

const styles = StyleSheet.create({
  time: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 8, paddingVertical: 8 },
});
