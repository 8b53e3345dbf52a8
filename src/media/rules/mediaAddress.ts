import { isWebAddress } from '@/device/rules/links';

/** Between two addresses of one picture; the first is the one shown. */
export const ADDRESS_SPLITTER = '__##__';

const THUMBNAIL = 'THUMBNAIL_';

/** What pictures and videos are shown from: attachments, posts, items of vision boards. */
export interface ShownMedia {
  imageUrl?: string | null;
  /** Of a video its still picture. */
  thumbnail?: string | null;
  /** The video itself, where there is a still picture. */
  uri?: string;
}

/** On this device, or in this page. */
export const isLocalAddress = (url: string): boolean => /^(file:\/|blob:)/i.test(url);

/** Addresses come from other people, too: only the web and the device's own files may be opened. */
export const canBeOpened = (url: string): boolean => isWebAddress(url) || isLocalAddress(url);

/** The address that is drawn; null when there is nothing that may be. */
export function pictureAddress(media: ShownMedia): string | null {
  const address = media.thumbnail || media.imageUrl?.split(ADDRESS_SPLITTER)[0];
  return address && canBeOpened(address) && !isBareVideo(media) ? address : null;
}

/** Browsers store videos without a still picture, under names that say so. */
export const isBareVideo = ({ imageUrl, thumbnail }: ShownMedia): boolean =>
  !thumbnail && !!imageUrl?.includes('VIDEO_');

/** A still picture is named after its video, whose name begins with the size at which it is shown. */
export function videoOfThumbnail(address: string): { name: string; height: string; width: string } | null {
  const at = address.indexOf(THUMBNAIL);
  if (at < 0) return null;
  const [height = '', width = ''] = address.slice(at + THUMBNAIL.length).split('__');
  const name = address.replace(THUMBNAIL, '').split('?')[0]?.split('/').pop() ?? '';
  return { name, height, width };
}
