import { TextInput } from 'react-native';
import type { InputHandle } from './useInputHandle';

function isWriting(): boolean {
  const { currentlyFocusedInput, currentlyFocusedField } = TextInput.State;
  // In browsers there is only the second, which phones warn of.
  return !!(currentlyFocusedInput ? currentlyFocusedInput() : currentlyFocusedField.call(TextInput.State));
}

/** For a form that has just come in. Whoever was faster and writes in another field already is left alone. */
export function focusFirst(field: Pick<InputHandle, 'focus'> | null): void {
  if (!isWriting()) field?.focus();
}
