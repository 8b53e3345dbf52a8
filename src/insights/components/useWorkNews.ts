import { useEffect, useEffectEvent } from 'react';
import { recordNews } from '@/store/recordNews';

/** Of several changes in a row the last one counts. */
const SETTLED_MS = 1500;

/** Runs work after something was done that statistics count, here or on another device. */
export function useWorkNews(work: () => void): void {
  const run = useEffectEvent(() => work());
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stop = recordNews.subscribe(({ kind }, state) => {
      if (state !== 'stored' || !['task', 'routine', 'checkin'].includes(kind)) return;
      clearTimeout(timer);
      timer = setTimeout(run, SETTLED_MS);
    });
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, []);
}
