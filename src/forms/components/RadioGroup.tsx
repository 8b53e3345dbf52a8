import { View, type ViewProps } from 'react-native';
import { oneStop } from '@/kit/components/arrowKeys';
import { useRowLabel } from './formRows';

const WAYS: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

/** Arrows only move: a choice may close the sheet that it stands in, so it takes Enter or the space bar. */
const keyboard = oneStop({
  items: '[role=radio]',
  current: '[role=radio][aria-checked=true]',
  move: (radios, at, key) => {
    const way = WAYS[key];
    return way ? radios[(at + way + radios.length) % radios.length] : undefined;
  },
});

/** Holds choices of which one is taken. In a form's row it has the name of that. */
export function RadioGroup(props: ViewProps) {
  const rowLabel = useRowLabel();
  return <View {...keyboard} aria-label={rowLabel || undefined} {...props} role="radiogroup" />;
}
