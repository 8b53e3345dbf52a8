import type { ViewProps } from 'react-native';

const WAYS: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 };

interface KeyPress {
  currentTarget: HTMLElement;
  nativeEvent: KeyboardEvent;
}

/** For the view around a browser's menu: the arrow keys go from choice to choice. */
export const menuKeys = {
  dataSet: { cuts: '' },
  onKeyDownCapture({ currentTarget: menu, nativeEvent: event }: KeyPress) {
    const way = WAYS[event.key];
    if (!way) return;
    event.preventDefault();
    const choices = [...menu.querySelectorAll<HTMLElement>('[role=button], [role=menuitem]')];
    const at = choices.indexOf(document.activeElement as HTMLElement);
    const next = at < 0 && way < 0 ? -1 : at + way;
    choices.at(next % choices.length)?.focus();
  },
} as unknown as ViewProps;
