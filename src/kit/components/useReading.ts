import { useCallback, useEffect, useRef, useState } from 'react';
import { report } from '@/report';

/** Reads something for as long as the view is there, and anew when `read` is another one. Null: it is too early for that. */
export function useReading<Value>(read: (() => Promise<Value>) | null, what: string) {
  const [value, setValue] = useState<Value>();
  const [hasFailed, setFailed] = useState(false);
  const turns = useRef(0);
  const again = useCallback(async () => {
    if (!read) return;
    const turn = ++turns.current;
    // An earlier one may take longer, and tell how all was before somebody changed it.
    const isLatest = () => turn === turns.current;
    setFailed(false);
    try {
      const found = await read();
      if (isLatest()) setValue(found);
    } catch (error) {
      report(error, what);
      if (isLatest()) setFailed(true);
    }
  }, [read, what]);
  useEffect(() => void again(), [again]);
  return { value, setValue, hasFailed, again };
}
