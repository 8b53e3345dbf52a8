import type { ScrollViewProps, ViewProps } from 'react-native';
import { forward } from './leftToRight';

interface GroupEvent<Event> {
  currentTarget: HTMLElement;
  nativeEvent: Event;
}

interface Stop {
  /** A selector of what the arrow keys go through. */
  items: string;
  /** The one that the Tab key comes to, if there is one. */
  current: string;
  /** Where a key leads to; nothing for keys that mean something else. True: it has been dealt with. */
  move: (items: HTMLElement[], at: number, key: string) => HTMLElement | boolean | undefined;
}

/** Where lines run to the left. */
const OPPOSITE: Record<string, string> = { ArrowLeft: 'ArrowRight', ArrowRight: 'ArrowLeft' };

/** In browsers, for a view around many controls: one stop for the Tab key, and arrows inside. */
export function oneStop({ items, current, move }: Stop): ViewProps {
  if (typeof document === 'undefined') return {};
  const keyboard = {
    onFocus({ currentTarget: group, nativeEvent: { target, relatedTarget } }: GroupEvent<FocusEvent>) {
      const item = target as HTMLElement;
      // What a choice opens in a sheet is not in the group.
      const isByKey = group.contains(item) && item.matches(items) && item.matches(':focus-visible');
      // From nothing it comes when what had it has gone.
      if (isByKey && relatedTarget && !group.contains(relatedTarget as Node))
        group.querySelector<HTMLElement>(current)?.focus();
    },
    /** Before the sheet around it looks whether its last control has the focus. */
    onKeyDownCapture({ currentTarget: group, nativeEvent: event }: GroupEvent<KeyboardEvent>) {
      const all = [...group.querySelectorAll<HTMLElement>(items)];
      const at = all.indexOf(document.activeElement as HTMLElement);
      if (at < 0 || event.altKey || event.ctrlKey || event.metaKey) return;
      // The browser itself goes on from there to what follows the group.
      if (event.key === 'Tab') {
        const usable = all.filter((item) => !item.hasAttribute('disabled'));
        return usable.at(event.shiftKey ? 0 : -1)?.focus({ preventScroll: true });
      }
      const next = move(all, at, (forward() < 0 && OPPOSITE[event.key]) || event.key);
      if (!next) return;
      event.preventDefault();
      if (next !== true) next.focus();
    },
  };
  return keyboard as unknown as ViewProps;
}

const WAYS: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

/** Round a row of buttons, of which the one with this attribute is chosen. Arrows only move; Enter chooses. */
export const rowOf = (items: string, chosen: string): ViewProps =>
  oneStop({
    items,
    current: `${items}[${chosen}=true]`,
    move: (all, at, key) => {
      const way = WAYS[key];
      return way ? all[(at + way + all.length) % all.length] : undefined;
    },
  });

/** For a list that scrolls sideways, of which one is chosen. */
export const rowOfTabs: ScrollViewProps = {
  ...rowOf('[role=tab]', 'aria-selected'),
  horizontal: true,
  role: 'tablist',
  showsHorizontalScrollIndicator: false,
};
