import type { ShortcutsProps } from './Shortcuts.native';

/** In browsers all of them stand in the side bar. */
export const Shortcuts = (_: ShortcutsProps) => null;
