import type { TextInputProps, TextStyle } from 'react-native';
import { fromTheStart } from '@/kit/components/leftToRight';
import { font, useTheme } from '@/kit/components/theme';
import { convertHexToRgbA } from '@/kit/rules/colors';

/** What a field tells the keyboard, password managers and whoever reads the screen aloud. */
export type FieldHints = Pick<
  TextInputProps,
  | 'autoCapitalize'
  | 'autoComplete'
  | 'autoFocus'
  | 'inputMode'
  | 'returnKeyType'
  | 'submitBehavior'
  | 'tabIndex'
  | 'textContentType'
>;

interface FieldState {
  isFocused?: boolean;
  /** What was typed can't be taken. */
  isWrong?: boolean;
  /** Stands on a card or picture that is frame enough. */
  isBare?: boolean;
}

/** Ties the reason below a field to it, for those who don't see the two together. */
export const tellFault = (error: string | null | undefined, reasonId: string): TextInputProps =>
  error ? { accessibilityHint: error, ...({ 'aria-invalid': true, 'aria-describedby': reasonId } as object) } : {};

/** A box to type in. The focus is drawn by shadows, so that the words don't move. */
export function useFieldLook({ isFocused = false, isWrong = false, isBare = false }: FieldState = {}): TextStyle {
  const { accent, accentDisplay, danger, field, fieldLine, ink, surface } = useTheme();
  const words: TextStyle = { ...font(), fontSize: 16, color: ink, ...fromTheStart() };
  if (isBare) return { ...words, backgroundColor: 'transparent', borderWidth: 0 };

  const ring = `inset 0 0 0 1px ${accentDisplay}, 0 0 0 4px ${convertHexToRgbA(accent, 0.22)}`;
  return {
    ...words,
    borderWidth: 1,
    borderRadius: 12,
    borderColor: isFocused ? accentDisplay : fieldLine,
    backgroundColor: isFocused ? surface : field,
    ...(isFocused && { boxShadow: ring }),
    ...(isWrong && { borderColor: danger, boxShadow: `inset 0 0 0 1px ${danger}` }),
  };
}
