import type { MenuPlace, MenuSize } from './menuPlaceProps';

/** Menus of phones come from below, wherever the button is. */
export const menuPlace: (menu: MenuSize) => MenuPlace | undefined = () => undefined;
