import type { FullScreenVideoProps } from './fullScreenProps';

/** Browsers open a window instead. */
export function FullScreenVideo(_: FullScreenVideoProps) {
  return null;
}
