import { View, type ViewProps } from 'react-native';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { theme } from '@/kit/components/theme';
import { Ntrans } from '@/translations/Ntrans';

const WAYS: Record<string, number> = {
  ArrowUp: -1,
  ArrowDown: 1,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

interface DragHandleProps {
  name: string;
  /** From 0. */
  place: number;
  count: number;
  onMove: (way: number) => void;
}

/** Shows that a row can be dragged, and moves it by the arrow keys or a screen reader's swipe up and down. */
export function DragHandle({ name, place, count, onMove }: DragHandleProps) {
  const keyboard = {
    tabIndex: 0,
    onKeyDown: (event: { key: string; preventDefault(): void }) => {
      const way = WAYS[event.key];
      if (way === undefined) return;
      event.preventDefault();
      onMove(way);
    },
  } as ViewProps;
  return (
    <View
      {...keyboard}
      accessible
      accessibilityRole="adjustable"
      accessibilityLabel={`${Ntrans.getT(Ntrans.getAll().rearrange)}: ${name}`}
      aria-valuemin={1}
      aria-valuemax={count}
      aria-valuenow={place + 1}
      aria-valuetext={`${place + 1} / ${count}`}
      accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
      onAccessibilityAction={({ nativeEvent }) => onMove(nativeEvent.actionName === 'increment' ? -1 : 1)}
      style={{ borderRadius: 8 }}
    >
      <DragMark />
    </View>
  );
}

export function DragMark() {
  return (
    <View style={{ width: 32, height: 32, alignItems: 'center', justifyContent: 'center' }}>
      <FeatherIcon name="menu" size={16} color={theme().iconSoft} />
    </View>
  );
}
