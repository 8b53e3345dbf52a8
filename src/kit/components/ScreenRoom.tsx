import { createContext, type ReactNode, use, useMemo } from 'react';
import { View, type ViewProps } from 'react-native';
import { type Edges, NO_EDGES } from './edges';
import { useEdges, useKeyboard } from './useEdges';

/** What a screen leaves free, and how much of it is the phone's own bar below. */
const TakenContext = createContext<Edges & { bar: number }>({ ...NO_EDGES, bar: 0 });

interface ScreenRoomProps extends ViewProps {
  /** People look at it, and at nothing that lies over it. */
  isOpen: boolean;
  children: ReactNode;
}

/** Keeps a whole screen free of the phone's signs and buttons, and of its keyboard. */
export function ScreenRoom({ isOpen, style, children, ...props }: ScreenRoomProps) {
  const { top, right, bottom, left } = useEdges();
  const keyboard = useKeyboard({ isSheet: false, isOpen });
  const lower = Math.max(bottom, keyboard);
  const bar = keyboard ? 0 : bottom;
  const taken = useMemo(() => ({ top, right, bottom: lower, left, bar }), [top, right, lower, left, bar]);
  const padding = { paddingTop: top, paddingRight: right, paddingBottom: lower, paddingLeft: left };
  return (
    <View {...props} style={[{ flex: 1 }, style, padding]}>
      <TakenContext value={taken}>{children}</TakenContext>
    </View>
  );
}

/** For what a screen is painted on: it reaches the window's edges, and what stands on it stays where it was. */
export function useReach() {
  const { top, right, left } = use(TakenContext);
  return {
    marginTop: -top,
    marginRight: -right,
    marginLeft: -left,
    paddingTop: top,
    paddingRight: right,
    paddingLeft: left,
    ...useReachDown(),
  };
}

/** For a panel that ends with the window: only its ground lies below the phone's bar. */
export function useReachDown() {
  const { bottom } = use(TakenContext);
  return { marginBottom: -bottom, paddingBottom: bottom };
}

/** For lists at the end of a page: they run on below the phone's bar, and end with air of their own, 60 or more. */
export const useRunOn = () => ({ marginBottom: -use(TakenContext).bar });

/** How much lower the keyboard makes a screen. */
export function useLostToKeyboard(): number {
  const { bottom, bar } = use(TakenContext);
  const edges = useEdges();
  return bar ? 0 : bottom - edges.bottom;
}
