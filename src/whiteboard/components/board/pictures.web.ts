import { channel } from '@/data/channel';
import { isWebAddress } from '@/device/rules/links';

type Picture = HTMLImageElement | null;

const pictures = new Map<string, Picture>();
const loaded = channel<[address: string]>();

const isShowable = (address: string) => isWebAddress(address) || address.startsWith('blob:');

/** First asked so that it may be exported, too; a site that refuses that may still show it. */
function load(address: string, isExportable = true): void {
  const picture = new Image();
  if (isExportable) picture.crossOrigin = 'anonymous';
  picture.onload = () => {
    pictures.set(address, picture);
    loaded.tell(address);
  };
  picture.onerror = () => isExportable && load(address, false);
  picture.src = address;
}

/** Tells of each picture that has come. */
export const followPictures = loaded.on;

/** Null until it has come, and for good when it can't be had. */
export function pictureOf(address: string | null | undefined): Picture {
  if (!address || !isShowable(address)) return null;
  if (!pictures.has(address)) {
    pictures.set(address, null);
    load(address);
  }
  return pictures.get(address) ?? null;
}
