import { type RefObject, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { ScrollView } from 'react-native';
import { Gesture, PointerType } from 'react-native-gesture-handler';
import { useAnimatedStyle, useReducedMotion, useSharedValue, withTiming } from 'react-native-reanimated';
import { onMakeHapticImpact } from '@/kit/models/onMakeHapticImpact';
import { edgeSpeed, placeAt, rowTops } from '../../rules/rowDrag';
import { lockScroll } from './scrollLock';

const HOLD_MS = 250;
const LANDING_MS = 160;

/** The list on the screen, kept up to date by its layout and scroll events. */
export interface ListFrame {
  scroll: number;
  viewHeight: number;
  /** Above the rows. */
  headerHeight: number;
  contentHeight: number;
}

export interface RowDrag {
  key: string;
  from: number;
  to: number;
  height: number;
}

interface RowDragOptions {
  keys: readonly string[];
  heightOf: (key: string) => number;
  scrollView: RefObject<ScrollView | null>;
  frame: RefObject<ListFrame>;
  onDrop: (from: number, to: number) => void;
}

/**
 * Lets a finger pick up a row after holding it, and a mouse at once. The gesture belongs to the whole list, so a drag
 * goes on whatever becomes of the rows: the host may draw them anew, and the row's own cell may have scrolled away.
 */
export function useRowDrag({ keys, heightOf, scrollView, frame, onDrop }: RowDragOptions) {
  const [drag, setDrag] = useState<RowDrag | null>(null);
  const still = useReducedMotion();
  const ghostY = useSharedValue(0);
  const ghostStyle = useAnimatedStyle(() => ({ transform: [{ translateY: ghostY.get() }, { rotate: '-1deg' }] }));

  const now = useRef({ keys, heightOf, onDrop, still });
  now.current = { keys, heightOf, onDrop, still };
  const [hand] = useState(() => makeHand({ now, frame, scrollView, setDrag, moveGhost: (y) => ghostY.set(y) }));

  // Rows may come and go under the finger.
  const order = keys.join('\n');
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a change of the rows matters
  useLayoutEffect(() => hand.followRows(), [order]);
  useEffect(() => hand.letGo, [hand]);

  const gesture = useMemo(() => {
    const pan = () =>
      Gesture.Pan()
        .runOnJS(true)
        .onBegin(({ y }) => hand.press(y))
        .onStart(({ y }) => hand.pickUp(y))
        .onUpdate(({ y }) => hand.moveTo(y))
        .onFinalize((_, isWanted) => hand.drop(isWanted));
    const finger = pan().activateAfterLongPress(HOLD_MS);
    const mouse = pan()
      .minDistance(5)
      .onTouchesDown(({ pointerType }, manager) => {
        if (pointerType !== PointerType.MOUSE) manager.fail();
      });
    return Gesture.Race(finger, mouse);
  }, [hand]);

  return { drag, gesture, ghostStyle };
}

interface Hand {
  now: RefObject<Omit<RowDragOptions, 'frame' | 'scrollView'> & { still: boolean }>;
  frame: RefObject<ListFrame>;
  scrollView: RefObject<ScrollView | null>;
  setDrag: (drag: RowDrag | null) => void;
  /** To a number, or by an animation to it. */
  moveGhost: (y: number) => void;
}

/** What holds a row: it outlives the drawings of the list. */
function makeHand({ now, frame, scrollView, setDrag, moveGhost }: Hand) {
  let drag: RowDrag | null = null;
  let isHeld = false;
  /** A quick mouse is over another row by the time that it counts as dragging. */
  let pressed = 0;
  /** Of the finger on the row, and of the row in the list's view. */
  let grab = 0;
  let top = 0;
  let animation = 0;
  let landing: ReturnType<typeof setTimeout> | undefined;

  const show = (changed: RowDrag | null) => {
    drag = changed;
    setDrag(changed);
  };
  const heights = () => now.current.keys.map(now.current.heightOf);

  const makeRoom = () => {
    if (!drag) return;
    const to = placeAt(heights(), drag.from, top + frame.current.scroll - frame.current.headerHeight);
    if (to !== drag.to) show({ ...drag, to });
  };

  const scrollAtEdges = (last: number) => {
    animation = requestAnimationFrame((time) => {
      const { scroll, viewHeight, contentHeight } = frame.current;
      const way = edgeSpeed(top + grab, viewHeight) * Math.min(50, time - last);
      const next = Math.max(0, Math.min(contentHeight - viewHeight, scroll + way));
      if (way !== 0 && next !== scroll) {
        frame.current.scroll = next;
        scrollView.current?.scrollTo({ y: next, animated: false });
        makeRoom();
      }
      scrollAtEdges(time);
    });
  };

  const letGo = () => {
    isHeld = false;
    cancelAnimationFrame(animation);
    clearTimeout(landing);
    lockScroll(false);
  };

  const land = () => {
    letGo();
    if (!drag) return;
    const { from, to } = drag;
    show(null);
    if (from !== to) now.current.onDrop(from, to);
  };

  const moveTo = (y: number) => {
    if (!isHeld) return;
    top = y - grab;
    moveGhost(top);
    makeRoom();
  };

  return {
    letGo,
    moveTo,

    press(y: number) {
      pressed = y;
    },

    pickUp(y: number) {
      land();
      const { scroll, headerHeight } = frame.current;
      const sizes = heights();
      const tops = rowTops(sizes);
      const inRows = pressed + scroll - headerHeight;
      const from = sizes.findIndex((height, index) => {
        const begin = tops[index] ?? 0;
        return inRows >= begin && inRows < begin + height;
      });
      const key = now.current.keys[from];
      if (key === undefined) return;
      top = (tops[from] ?? 0) + headerHeight - scroll;
      grab = pressed - top;
      isHeld = true;
      moveGhost(top);
      lockScroll(true);
      onMakeHapticImpact();
      show({ key, from, to: from, height: sizes[from] ?? 0 });
      scrollAtEdges(performance.now());
      moveTo(y);
    },

    /** A drag taken away by the system leaves the list as it was. */
    drop(isWanted: boolean) {
      if (!drag || !isHeld) return;
      letGo();
      const to = isWanted ? drag.to : drag.from;
      show({ ...drag, to });
      if (now.current.still) return land();
      const others = heights().filter((_, index) => index !== drag?.from);
      const { scroll, headerHeight } = frame.current;
      moveGhost(withTiming((rowTops(others)[to] ?? 0) + headerHeight - scroll, { duration: LANDING_MS }));
      landing = setTimeout(land, LANDING_MS);
    },

    followRows() {
      if (!drag) return;
      const { keys } = now.current;
      const from = keys.indexOf(drag.key);
      if (from >= 0) return show({ ...drag, from, to: Math.min(drag.to, keys.length - 1) });
      letGo();
      show(null);
    },
  };
}
