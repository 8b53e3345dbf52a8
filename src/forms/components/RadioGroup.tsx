import { View, type ViewProps } from 'react-native';
import { rowOf } from '@/kit/components/arrowKeys';
import { useRowLabel } from './formRows';

/** A choice may close the sheet that it stands in, so it takes Enter or the space bar. */
const keyboard = rowOf('[role=radio]', 'aria-checked');

/** Holds choices of which one is taken. In a form's row it has the name of that. */
export function RadioGroup({ 'aria-label': label, ...props }: ViewProps) {
  const rowLabel = useRowLabel();
  return <View {...keyboard} {...props} aria-label={label || rowLabel || undefined} role="radiogroup" />;
}
