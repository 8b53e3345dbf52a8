import { type RefObject, useEffect, useState } from 'react';
import { useTheme } from '@/kit/components/theme';
import { followCursors } from '../../models/cursors';
import type { MouseEventRecord } from '../../records';

export type CursorLink = ReturnType<typeof followCursors>;

interface CursorsProps {
  goalId: string;
  /** Tells the others where this person points. */
  link: RefObject<CursorLink | null>;
}

/** Where the others point. Apart from the board, which needn't be drawn again with each of their moves. */
export function Cursors({ goalId, link }: CursorsProps) {
  const { accent } = useTheme();
  const [others, setOthers] = useState<readonly MouseEventRecord[]>([]);
  useEffect(() => {
    const followed = followCursors(goalId, accent, setOthers);
    link.current = followed;
    return () => {
      followed.stop();
      link.current = null;
    };
  }, [goalId, accent, link]);
  return others.map(({ userId, username, x, y }) => (
    <div key={userId} className="board-cursor" style={{ transform: `translate(${x}px, ${y}px)` }}>
      <div title={username}>{[...(username || '?').trim()][0]?.toUpperCase()}</div>
    </div>
  ));
}
