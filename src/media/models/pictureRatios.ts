import { channel } from '@/data/channel';
import { LocalStore } from '@/data/LocalStore';
import type { Stop } from '@/device/types';
import { report, reported } from '@/report';

export const PICTURE_RATIOS = 'PICTURE_RATIOS';
const MOST_KEPT = 500;
/** In letters. Others write addresses, too, and each new picture writes all that are kept. */
const LONGEST_KEPT = 2000;
const BURST_MS = 1000;
/** A member's picture of one pixel by thousands would push all others far out of sight. Opened large, each is whole. */
const [LOWEST, HIGHEST] = [0.1, 8];

/** Height by width. No address tells how large its picture is. */
const ratios = new Map<string, number>();
const reading = channel();
let state: 'new' | 'reading' | 'read' = 'new';
let isWritingSoon = false;

async function read(): Promise<void> {
  state = 'reading';
  try {
    const kept: [string, number][] = JSON.parse((await LocalStore.getItem(PICTURE_RATIOS)) ?? '[]');
    for (const [address, ratio] of kept) if (!ratios.has(address)) ratios.set(address, ratio);
  } catch (error) {
    report(error, 'reading the sizes of pictures');
  }
  state = 'read';
  reading.tell();
}

function write(): void {
  isWritingSoon = false;
  const latest = [...ratios].filter(([address]) => address.length <= LONGEST_KEPT).slice(-MOST_KEPT);
  LocalStore.setItem(PICTURE_RATIOS, JSON.stringify(latest)).catch(reported('keeping the sizes of pictures'));
}

/** All pictures that were measured on this device: shown again, they have their place before they are there. */
export const pictureRatios = {
  get(address: string): number | undefined {
    const ratio = ratios.get(address);
    return ratio && Math.min(HIGHEST, Math.max(LOWEST, ratio));
  },
  /** For `useSyncExternalStore`: changes once, when those of earlier visits are there. */
  isRead: (): boolean => state === 'read',
  subscribe(listener: () => void): Stop {
    if (state === 'new') void read();
    return reading.on(listener);
  },
  set(address: string, ratio: number): void {
    ratios.set(address, ratio);
    if (!isWritingSoon) setTimeout(write, BURST_MS);
    isWritingSoon = true;
  },
  /** By these addresses anybody opens the pictures, also who has the browser next. */
  async forget(): Promise<void> {
    ratios.clear();
    await LocalStore.removeItem(PICTURE_RATIOS);
  },
};
