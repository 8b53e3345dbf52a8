import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { dropSecondPress } from '../../models/secondPress';
import { dismissKeyboard } from '../dismissKeyboard';

export type ModalState = 'closed' | 'opening' | 'opened' | 'closing';

interface Opening {
  visible: boolean;
  openMs: number;
  closeMs: number;
  onShow?: () => void;
  onDismiss?: () => void;
}

/**
 * Takes a modal through its states as `visible` changes. Each change ends the timer of the one before, so a
 * modal that is opened again while it closes stays open.
 */
export function useOpening({ visible, openMs, closeMs, onShow, onDismiss }: Opening): ModalState {
  const [state, setState] = useState<ModalState>('closed');
  const tell = useEffectEvent(() => (visible ? onShow : onDismiss)?.());
  const wasOpen = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the times only count when a change begins
  useEffect(() => {
    if (!visible && !wasOpen.current) return;
    wasOpen.current = visible;
    dropSecondPress();
    // Before the content is there: a field in it may ask for the keyboard.
    dismissKeyboard();
    setState(visible ? 'opening' : 'closing');
    const timer = setTimeout(
      () => {
        setState(visible ? 'opened' : 'closed');
        tell();
      },
      visible ? openMs : closeMs,
    );
    return () => clearTimeout(timer);
  }, [visible]);

  return state;
}
