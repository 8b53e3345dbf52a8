import type { PressableProps } from 'react-native';

/**
 * For buttons that serve a field: in a browser a press takes the focus away from the field, and what shows only
 * while it has the focus would be gone before the press lands.
 */
export const keepFocus = {
  onMouseDown: (event: { preventDefault(): void }) => event.preventDefault(),
} as PressableProps;
