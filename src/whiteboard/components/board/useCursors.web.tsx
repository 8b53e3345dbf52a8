import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useTheme } from '@/kit/components/theme';
import { followCursors } from '../../models/cursors';
import type { MouseEventRecord, Point } from '../../records';

/** Where the others point, and a way to tell them where this person does. */
export function useCursors(goalId: string, isShared: boolean): { cursors: ReactNode; point: (to: Point) => void } {
  const { accent } = useTheme();
  const [others, setOthers] = useState<readonly MouseEventRecord[]>([]);
  const link = useRef<ReturnType<typeof followCursors> | null>(null);
  useEffect(() => {
    if (!isShared) return;
    link.current = followCursors(goalId, accent, setOthers);
    return () => {
      link.current?.stop();
      link.current = null;
    };
  }, [goalId, isShared, accent]);
  return {
    point: (to) => link.current?.point(to),
    cursors: others.map(({ userId, username, x, y }) => (
      <div key={userId} className="board-cursor" style={{ transform: `translate(${x}px, ${y}px)` }}>
        <div title={username}>{[...(username || '?').trim()][0]?.toUpperCase()}</div>
      </div>
    )),
  };
}
