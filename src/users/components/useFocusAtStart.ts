import { type RefObject, useEffect } from 'react';
import { TextInput } from 'react-native';

/** Once the page has come in, or its next step. Somebody who is typing already is left alone. */
export function useFocusAtStart(field: RefObject<TextInput | null>, step?: unknown): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step begins in a field of its own
  useEffect(() => {
    const timer = setTimeout(() => {
      if (!TextInput.State.currentlyFocusedInput()) field.current?.focus();
    }, 200);
    return () => clearTimeout(timer);
  }, [step]);
}
