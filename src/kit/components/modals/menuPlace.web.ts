import type { MenuPlace, MenuSize } from './menuPlaceProps';

const ROW = 40;
const FRAME = 16;
const TITLE = 32;
const GAP = 4;
const EDGE = 8;
/** Of most menus. */
const WIDTH = 260;

/** Under the button that was pressed, above it where there is no room below, and never beyond the window's edge. */
export function menuPlace({ rows, hasTitle }: MenuSize): MenuPlace | undefined {
  // A press gives its button the focus.
  const button = document.activeElement;
  if (!button || button === document.body) return undefined;
  const { innerWidth, innerHeight } = window;
  const { left, right, top, bottom } = button.getBoundingClientRect();
  const needed = rows * ROW + FRAME + (hasTitle ? TITLE : 0) + GAP;
  const isBelow = innerHeight - bottom >= needed || innerHeight - bottom >= top;
  const isLeft = left + right < innerWidth;
  // In a narrow window a menu is wider than what lies beside its button.
  const aside = (room: number) => Math.max(EDGE, Math.min(room, innerWidth - EDGE - WIDTH));
  return {
    ...(isLeft ? { left: aside(left) } : { right: aside(innerWidth - right) }),
    ...(isBelow ? { top: bottom + GAP } : { bottom: innerHeight - top + GAP }),
    maxHeight: (isBelow ? innerHeight - bottom : top) - GAP - EDGE,
  };
}
