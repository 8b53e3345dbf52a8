import { useSyncExternalStore } from 'react';
import { isWebAddress } from '@/device/rules/links';

type Picture = HTMLImageElement | null;

const pictures = new Map<string, Picture>();
const listeners = new Set<() => void>();

const isShowable = (address: string) => isWebAddress(address) || address.startsWith('blob:');

/** First asked so that it may be exported, too; a site that refuses that may still show it. */
function load(address: string, isExportable = true): void {
  const picture = new Image();
  if (isExportable) picture.crossOrigin = 'anonymous';
  picture.onload = () => {
    pictures.set(address, picture);
    for (const listener of listeners) listener();
  };
  picture.onerror = () => isExportable && load(address, false);
  picture.src = address;
}

const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
};

/** Null until it has come, and for good when it can't be had. */
export function usePicture(address: string | null | undefined): Picture {
  return useSyncExternalStore(subscribe, () => {
    if (!address || !isShowable(address)) return null;
    if (!pictures.has(address)) {
      pictures.set(address, null);
      load(address);
    }
    return pictures.get(address) ?? null;
  });
}
