import { useEffect, useEffectEvent } from 'react';
import { onCloseRequest } from '../models/closeRequests';

/** Android's back button and the Escape key, while the view is there. They don't reach what lies behind. */
export function useCloseRequest(close: () => void): void {
  const asked = useEffectEvent(close);
  useEffect(() => onCloseRequest(() => asked()), []);
}
