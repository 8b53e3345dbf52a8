import { createContext, type ReactNode, use, useEffect, useMemo, useState } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { Alone } from '@/kit/components/drawnAlone';
import { NorimText } from '@/kit/components/NorimText';
import { font, type, useTheme } from '@/kit/components/theme';
import { convertHexToRgbA } from '@/kit/rules/colors';
import { inSight } from '@/kit/rules/inSight';
import { useSettings } from '@/store/settings';

/** The geometry that the rows of all editors share. */
export const formStyles = StyleSheet.create({
  /** Pins a control to the right end of its row. */
  rightEndStyle: { marginLeft: 'auto', flexShrink: 0, alignSelf: 'center', justifyContent: 'center' },
  containerViewStyle: {
    width: '100%',
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingVertical: 8,
  },
  /** The content of strips of chips or faces. */
  pickerScrollViewStyle: { alignItems: 'center', justifyContent: 'flex-start', minWidth: '90%', paddingVertical: 8 },
});

interface BoxProps {
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

interface FormAreaProps extends BoxProps {
  /** What stands in it can't be taken. */
  isWrong?: boolean;
}

/** A group of rows on a card of its own. */
export function FormArea({ isWrong = false, style, children }: FormAreaProps) {
  const { danger, isDark, surface } = useTheme();
  const { wallpaper } = useSettings();
  // Words over a picture need a ground.
  const opacity = isDark && !wallpaper ? 0.4 : 1;
  return (
    <View
      style={[
        { width: '95%', alignSelf: 'center', marginVertical: 6, paddingHorizontal: 16, borderRadius: 12 },
        { overflow: 'hidden', backgroundColor: convertHexToRgbA(surface, opacity) },
        isWrong && { boxShadow: `inset 0 0 0 1px ${danger}` },
        style,
      ]}
    >
      {/* One odd field, such as a folder's own, would keep all of a task from opening. */}
      <Alone>{children}</Alone>
    </View>
  );
}

interface Row {
  label: string;
  setLabel: (label: string) => void;
}

const RowContext = createContext<Row | null>(null);

/** What the row's label says, for controls that show no words of their own. */
export function useRowLabel(): string {
  return use(RowContext)?.label ?? '';
}

/** For controls that stand below the words which tell what they are about. */
export function Labelled({ label, children }: { label: string; children: ReactNode }) {
  const row = useMemo(() => ({ label, setLabel: () => {} }), [label]);
  return <RowContext value={row}>{children}</RowContext>;
}

/** A label at the left, a control at the right. */
export function FormSection({ style, children }: BoxProps) {
  const [label, setLabel] = useState('');
  return (
    <RowContext value={{ label, setLabel }}>
      <View style={[formStyles.containerViewStyle, style]}>{children}</View>
    </RowContext>
  );
}

export function FormLabel({ text = '', style }: { text?: string; style?: StyleProp<TextStyle> }) {
  const setLabel = use(RowContext)?.setLabel;
  useEffect(() => setLabel?.(text), [setLabel, text]);
  return <NorimText text={inSight(text, 2)} style={[type('item'), font(), { flexShrink: 1 }, style]} />;
}

/** Between the rows of an area. */
export function FormSeparator({ style }: { style?: StyleProp<ViewStyle> }) {
  const { line } = useTheme();
  return <View style={[{ width: '100%', height: 1, backgroundColor: line }, style]} />;
}
