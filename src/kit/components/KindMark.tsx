import type { ViewStyle } from 'react-native';
import { type DayMark, markColors } from '../rules/dayMarks';
import { keepsColor } from './keepsColor';
import { PlainView } from './plain';

/** Round, upright or on its tip: red and green are one colour to many people. */
const SHAPES: Readonly<Record<DayMark, (size: number) => ViewStyle>> = {
  events: (size) => ({ borderRadius: size / 2 }),
  tasks: () => ({ borderRadius: 1 }),
  habits: () => ({ borderRadius: 1, transform: [{ rotate: '45deg' }, { scale: 0.85 }] }),
};

/** The dot that tells an event, a task and a habit apart. */
export function KindMark({ kind, size }: { kind: DayMark; size: number }) {
  return (
    <PlainView
      {...keepsColor}
      style={[{ width: size, height: size, backgroundColor: markColors[kind] }, SHAPES[kind](size)]}
    />
  );
}
