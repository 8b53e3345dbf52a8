import { memo, type ReactNode, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import Animated from 'react-native-reanimated';
import { liftedShadow, theme } from '@/kit/components/theme';
import { moveEntry, rowsNear, rowTops, shiftOf } from '../../rules/rowDrag';
import { DragHandle, DragMark } from './DragHandle';
import { type ListFrame, useRowDrag } from './useRowDrag';

interface DraggableRowsProps<Row> {
  rows: readonly Row[];
  /** Unique in the list. */
  keyOf: (row: Row) => string;
  nameOf: (row: Row) => string;
  /** Draws a row with its handle somewhere in it. Keep it the same function, and a redraw costs only what changed. */
  renderRow: (row: Row, handle: ReactNode, index: number) => ReactNode;
  /** The new order, after each completed drag or key press. The host passes it back as `rows`. */
  onReorder: (rows: Row[]) => void;
  /** What a row with its gap is expected to need, until it has been measured. */
  rowHeight: number;
  /** Between rows, and beside them. */
  gap?: number;
  inset?: number;
  header?: ReactNode;
  roomBelow?: number;
  style?: StyleProp<ViewStyle>;
}

/**
 * A scrolling list whose rows are put in another order: by holding and dragging, or by the arrow keys on a row's
 * handle. Needs a bounded height. Only rows near the view are drawn; the others keep their place.
 */
export function DraggableRows<Row>({
  rows,
  keyOf,
  nameOf,
  renderRow,
  onReorder,
  rowHeight,
  gap = 10,
  inset = 8,
  header,
  roomBelow = 0,
  style,
}: DraggableRowsProps<Row>) {
  const scrollView = useRef<ScrollView>(null);
  const frame = useRef<ListFrame>({ scroll: 0, viewHeight: 600, headerHeight: 0, contentHeight: 0 });
  const measured = useRef(new Map<string, number>());
  const heightOf = useCallback((key: string) => measured.current.get(key) ?? rowHeight, [rowHeight]);

  const keys = useMemo(() => rows.map(keyOf), [rows, keyOf]);
  const place = (from: number, to: number) => onReorder(moveEntry(rows, from, to));
  const { drag, gesture, ghostStyle } = useRowDrag({ keys, heightOf, scrollView, frame, onDrop: place });

  const [near, setNear] = useState({ first: 0, last: 24 });
  const lookAround = () => {
    const { scroll, headerHeight, viewHeight } = frame.current;
    const found = rowsNear(rowTops(keys.map(heightOf)), scroll - headerHeight, viewHeight);
    if (found.first !== near.first || found.last !== near.last) setNear(found);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolling and resizing look around by themselves
  useLayoutEffect(lookAround, [rows.length]);

  const latest = useRef({ rows, place });
  latest.current = { rows, place };
  const moveByKey = useCallback(
    (index: number, way: number) => {
      const { rows, place } = latest.current;
      const to = Math.max(0, Math.min(rows.length - 1, index + way));
      if (to === index) return;
      place(index, to);

      const { scroll, viewHeight, headerHeight } = frame.current;
      const top = headerHeight + to * rowHeight;
      if (top < scroll || top + rowHeight > scroll + viewHeight) {
        scrollView.current?.scrollTo({ y: Math.max(0, top - viewHeight / 2), animated: false });
      }
    },
    [rowHeight],
  );
  const setHeight = useCallback((key: string, height: number) => measured.current.set(key, height), []);

  const held = drag && rows[drag.from];
  return (
    <GestureDetector gesture={gesture} touchAction="manipulation">
      <View style={[{ flexShrink: 1, overflow: 'hidden' }, style]} collapsable={false}>
        <ScrollView
          ref={scrollView}
          scrollEnabled={!drag}
          showsVerticalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          scrollEventThrottle={32}
          onScroll={({ nativeEvent }) => {
            frame.current.scroll = nativeEvent.contentOffset.y;
            lookAround();
          }}
          onLayout={({ nativeEvent }) => {
            frame.current.viewHeight = nativeEvent.layout.height;
            lookAround();
          }}
          onContentSizeChange={(_, height) => {
            frame.current.contentHeight = height;
          }}
          contentContainerStyle={{ paddingBottom: roomBelow }}
        >
          <View
            onLayout={({ nativeEvent }) => {
              frame.current.headerHeight = nativeEvent.layout.height;
            }}
          >
            {header}
          </View>
          {rows.map((row, index) => {
            const key = keys[index] ?? '';
            const isHeld = key === drag?.key;
            // A touch ends with the element that it began on, so that one stays.
            const isNear = isHeld || (index >= near.first && index <= near.last);
            return (
              <Cell
                key={key}
                row={row}
                id={key}
                name={nameOf(row)}
                index={index}
                count={rows.length}
                isMoving={isNear && !!drag}
                shift={drag && isNear && !isHeld ? shiftOf(index, drag.from, drag.to, drag.height) : 0}
                emptyHeight={isNear ? undefined : heightOf(key)}
                isHeld={isHeld}
                gap={gap}
                inset={inset}
                renderRow={renderRow as RenderRow}
                moveBy={moveByKey}
                setHeight={setHeight}
              />
            );
          })}
          {drag && (
            <View
              style={[
                styles.slot,
                { left: inset, right: inset, height: drag.height - gap, borderColor: theme().iconSoft },
                { top: slotTop(keys.map(heightOf), drag.from, drag.to, frame.current) },
              ]}
            />
          )}
        </ScrollView>
        {drag && held !== null && held !== undefined && (
          <Animated.View
            style={[styles.ghost, { left: inset, right: inset, outlineColor: theme().accent }, ghostStyle]}
            aria-hidden
          >
            {renderRow(held, <DragMark />, drag.from)}
          </Animated.View>
        )}
      </View>
    </GestureDetector>
  );
}

/** Where the held row would land. */
function slotTop(heights: number[], from: number, to: number, { headerHeight }: ListFrame) {
  return headerHeight + (rowTops(heights.filter((_, index) => index !== from))[to] ?? 0);
}

type RenderRow = (row: unknown, handle: ReactNode, index: number) => ReactNode;

interface CellProps extends ContentProps {
  /** Something is being dragged: others glide out of its way. */
  isMoving: boolean;
  shift: number;
  /** Too far away to be drawn. */
  emptyHeight?: number;
  isHeld: boolean;
  gap: number;
  inset: number;
  setHeight: (key: string, height: number) => void;
}

const Cell = memo(function Cell({
  isMoving,
  shift,
  emptyHeight,
  isHeld,
  gap,
  inset,
  setHeight,
  ...content
}: CellProps) {
  if (emptyHeight !== undefined) return <View style={{ height: emptyHeight }} />;
  return (
    <Animated.View
      onLayout={({ nativeEvent }) => setHeight(content.id, nativeEvent.layout.height)}
      style={[
        { paddingHorizontal: inset, paddingBottom: gap },
        { transform: [{ translateY: shift }], opacity: isHeld ? 0 : 1 },
        isMoving && { transitionProperty: 'transform', transitionDuration: 160 },
      ]}
    >
      <Content {...content} />
    </Animated.View>
  );
});

interface ContentProps {
  row: unknown;
  id: string;
  name: string;
  index: number;
  count: number;
  renderRow: RenderRow;
  moveBy: (index: number, way: number) => void;
}

/** By itself, so that a drag moves the rows without drawing them anew. */
const Content = memo(function Content({ row, name, index, count, renderRow, moveBy }: ContentProps) {
  const handle = <DragHandle name={name} place={index} count={count} onMove={(way) => moveBy(index, way)} />;
  return renderRow(row, handle, index);
});

const styles = StyleSheet.create({
  ghost: {
    position: 'absolute',
    top: 0,
    borderRadius: 12,
    pointerEvents: 'none',
    // On dark grounds the shadow alone doesn't set it off.
    outlineWidth: 1,
    outlineStyle: 'solid',
    ...liftedShadow,
  },
  slot: { position: 'absolute', borderWidth: 1, borderStyle: 'dashed', borderRadius: 12 },
});
