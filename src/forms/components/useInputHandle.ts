import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { TextInput } from 'react-native';

/** What a field gives its caller. */
export interface InputHandle {
  focus(): void;
  blur(): void;
  /** Shows a text without reporting a change. A field whose `value` is bound keeps showing that. */
  setText(text: string): void;
}

export interface HeldInput {
  ref: RefObject<TextInput | null>;
  text: string;
  setText: (text: string) => void;
}

/** Holds the text of a field whose caller may or may not bind it, and hands out the field's handle once. */
export function useInputHandle(
  value: string | null | undefined,
  onRef: ((handle: InputHandle) => void) | undefined,
): HeldInput {
  const ref = useRef<TextInput>(null);
  const [own, setText] = useState('');
  const tell = useEffectEvent((handle: InputHandle) => onRef?.(handle));
  useEffect(() => {
    tell({ focus: () => ref.current?.focus(), blur: () => ref.current?.blur(), setText });
  }, []);
  return { ref, text: value ?? own, setText };
}
