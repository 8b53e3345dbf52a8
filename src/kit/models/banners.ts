/** What a banner shows, and for how long. */
export type Banner = {
  /** Milliseconds from the start of the slide until it leaves by itself. */
  duration: number;
  slideMs: number;
} & (
  | { kind: 'tile'; title: string; description: string }
  | { kind: 'points'; description: string }
  | { kind: 'streak'; text: string; animation?: object; streakCount?: number }
);

export interface ShownBanner {
  id: number;
  banner: Banner;
  leaving: boolean;
}

let lastId = 0;
let shown: ShownBanner | undefined;
let waiting: Banner | undefined;
const hosts = new Set<() => void>();

function change(next: ShownBanner | undefined) {
  shown = next;
  for (const tell of hosts) tell();
}

const enter = (banner: Banner) => change({ id: ++lastId, banner, leaving: false });

/** One banner at a time. A new one sends the current one away and takes the place of any that waits. */
export const banners = {
  get: () => shown,

  /** Mounts a host; without one, banners are dropped. */
  subscribe(tell: () => void): () => void {
    hosts.add(tell);
    return () => {
      hosts.delete(tell);
      if (hosts.size === 0) {
        shown = undefined;
        waiting = undefined;
      }
    };
  },

  show(banner: Banner): void {
    if (hosts.size === 0) return;
    if (shown) {
      waiting = banner;
      banners.hide(shown.id);
    } else enter(banner);
  },

  /** Begins to leave. */
  hide(id: number): void {
    if (shown?.id === id && !shown.leaving) change({ ...shown, leaving: true });
  },

  /** Out of sight: the next one may come. */
  gone(id: number): void {
    if (shown?.id !== id) return;
    const next = waiting;
    waiting = undefined;
    if (next) enter(next);
    else change(undefined);
  },
};
