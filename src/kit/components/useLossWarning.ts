import { useEffect, useEffectEvent } from 'react';
import { warnOfLoss } from '@/data/lossWarning';

/** Has the browser ask before it closes or reloads a page with something on it that isn't saved. */
export function useLossWarning(hasUnsavedWords: () => boolean): void {
  const wouldLose = useEffectEvent(hasUnsavedWords);
  useEffect(() => warnOfLoss(() => wouldLose()), []);
}
