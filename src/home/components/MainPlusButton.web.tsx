import type { MainPlusButtonProps } from './mainPlusButtonProps';

/** In browsers the add menu stands beside the side bar. */
export const MainPlusButton = (_: MainPlusButtonProps) => null;
