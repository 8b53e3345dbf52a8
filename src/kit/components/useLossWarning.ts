import { useEffect, useEffectEvent } from 'react';
import { warnOfLoss } from '@/data/lossWarning';
import { unsavedWords } from '../models/askBeforeClosing';

/**
 * Has the browser ask before it closes or reloads a page with something on it that isn't saved, and a phone's app before
 * it follows a link or a message.
 */
export function useLossWarning(hasUnsavedWords: () => boolean): void {
  const wouldLose = useEffectEvent(hasUnsavedWords);
  useEffect(() => {
    const ask = () => wouldLose();
    unsavedWords.add(ask);
    const stop = warnOfLoss(ask);
    return () => {
      unsavedWords.delete(ask);
      stop();
    };
  }, []);
}
