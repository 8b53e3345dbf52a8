import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { NorimText } from './NorimText';
import { PlainButton, PlainIcon, PlainView } from './plain';
import { stylesOfTheme, type, useTheme } from './theme';

interface CheckBoxProps {
  isChecked: boolean;
  onChange?: (isChecked: boolean) => void;
  label: string;
  /** Beside the box, where nothing else says it. */
  showsLabel?: boolean;
  disabled?: boolean;
  size?: number;
  /** White on a coloured ground. */
  edgeColor?: string;
  /** For rows that are lower than a finger. */
  minHeight?: number;
  style?: StyleProp<ViewStyle>;
}

/** For the page's own styles, where the system chooses all colours. */
const BOX = { dataSet: { box: '' } } as object;

/** Done or not, chosen or not. */
export function CheckBox({
  isChecked,
  onChange,
  label,
  showsLabel = false,
  disabled = false,
  size = 22,
  edgeColor,
  minHeight = 44,
  style,
}: CheckBoxProps) {
  const theme = useTheme();
  const themed = themedStyles(theme);
  return (
    <PlainButton
      role="checkbox"
      aria-checked={isChecked}
      accessibilityLabel={label}
      disabled={disabled}
      onPress={() => onChange?.(!isChecked)}
      style={[
        { minHeight },
        styles.button,
        disabled && styles.disabled,
        showsLabel ? styles.withLabel : styles.withoutLabel,
        style,
      ]}
    >
      <PlainView
        {...BOX}
        style={[
          { width: size, height: size, borderRadius: size * 0.27 },
          isChecked ? themed.checked : edgeColor ? { borderColor: edgeColor } : themed.edge,
          styles.box,
          !isChecked && styles.empty,
        ]}
      >
        {isChecked && <PlainIcon name="check" size={size > 16 ? 16 : 12} color="white" />}
      </PlainView>
      {showsLabel && <NorimText text={label} style={[type('long'), { color: theme.ink, flexShrink: 1 }]} />}
    </PlainButton>
  );
}

const themedStyles = stylesOfTheme(({ okDisplay, iconSoft }) => ({
  checked: { backgroundColor: okDisplay },
  edge: { borderColor: iconSoft },
}));

const styles = StyleSheet.create({
  button: { flexDirection: 'row', alignItems: 'center', minWidth: 44, borderRadius: 8, gap: 12 },
  disabled: { opacity: 0.5 },
  withLabel: { alignSelf: 'flex-start', paddingVertical: 8, paddingRight: 8 },
  withoutLabel: { justifyContent: 'center' },
  box: { alignItems: 'center', justifyContent: 'center' },
  empty: { borderWidth: 2 },
});
