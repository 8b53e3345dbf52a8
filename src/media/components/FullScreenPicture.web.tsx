import type { FullScreenPictureProps } from './fullScreenProps';

/** Browsers open a window instead. */
export function FullScreenPicture(_: FullScreenPictureProps) {
  return null;
}
