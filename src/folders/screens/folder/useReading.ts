import { useCallback, useEffect, useRef, useState } from 'react';
import { report } from '@/report';

/** Reads something once, for as long as the view is there. */
export function useReading<Value>(read: () => Promise<Value>, what: string) {
  const [value, setValue] = useState<Value>();
  const [hasFailed, setFailed] = useState(false);
  const latest = useRef(read);
  latest.current = read;
  const again = useCallback(() => {
    setFailed(false);
    latest.current().then(setValue, (error) => {
      report(error, what);
      setFailed(true);
    });
  }, [what]);
  useEffect(again, [again]);
  return { value, hasFailed, again };
}
