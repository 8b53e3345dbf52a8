import { channel } from '@/data/channel';

/** What a banner shows, and for how long. */
export type Banner = {
  /** Milliseconds from the start of the slide until it leaves by itself. */
  duration: number;
  slideMs: number;
  /** It says what somebody has to know, and doesn't only confirm what they did. */
  isToRead?: boolean;
} & (
  | { kind: 'tile'; title: string; description: string }
  | { kind: 'points'; description: string }
  | { kind: 'streak'; text: string; animation?: object; streakCount?: number }
);

export interface ShownBanner {
  id: number;
  banner: Banner;
  leaving: boolean;
  /** Milliseconds: as long as it likes, or as it takes to read when others wait. */
  stay: number;
}

let lastId = 0;
let shown: ShownBanner | undefined;
let waiting: Banner[] = [];
const changes = channel();
/** It comes after all that people see at the start, and finds what has been said meanwhile. */
let isHostToCome = true;

function change(next: ShownBanner | undefined) {
  shown = next;
  changes.tell();
}

const wordsOf = (banner: Banner) => {
  if (banner.kind === 'tile') return `${banner.title} ${banner.description}`;
  return banner.kind === 'points' ? banner.description : `${banner.streakCount ?? ''} ${banner.text}`;
};
const isSame = (one: Banner) => (other: Banner) => one.kind === other.kind && wordsOf(one) === wordsOf(other);

const isAnotherSuch = (one: Banner, other: Banner) =>
  one.kind === 'tile' && other.kind === 'tile' && !other.isToRead && !!one.title && one.title === other.title;

const LOOK_MS = 700;
const LETTER_MS = 45;

const readingTime = (banner: Banner) => banner.slideMs + LOOK_MS + LETTER_MS * wordsOf(banner).length;
const stayOf = (banner: Banner) => (waiting.length ? Math.min(banner.duration, readingTime(banner)) : banner.duration);

/** One banner at a time, and each long enough to be read. What is said already isn't said twice. */
export const banners = {
  get: () => shown,

  /** Mounts a host; once it has gone, banners are dropped. */
  subscribe(tell: () => void): () => void {
    isHostToCome = false;
    const stop = changes.on(tell);
    return () => {
      stop();
      if (!changes.hasListeners()) {
        shown = undefined;
        waiting = [];
      }
    };
  },

  show(banner: Banner): void {
    if (!changes.hasListeners() && !isHostToCome) return;
    if (!shown) {
      change({ id: ++lastId, banner, leaving: false, stay: banner.duration });
      return;
    }
    if (waiting.some(isSame(banner)) || (!shown.leaving && isSame(banner)(shown.banner))) return;
    // Of many invitations in a row the last one is told: together they would lie over what somebody goes on with for long.
    waiting = [...waiting.filter((each) => !isAnotherSuch(banner, each)), banner];
    change({ ...shown, stay: stayOf(shown.banner) });
  },

  /** Somebody goes on with something else, which it may cover. */
  makeWay(): void {
    if (!shown || shown.leaving) return;
    const { banner, stay } = shown;
    const least = banner.isToRead ? readingTime(banner) : banner.slideMs + LOOK_MS;
    if (least < stay) change({ ...shown, stay: least });
  },

  /** Begins to leave. */
  hide(id: number): void {
    if (shown?.id === id && !shown.leaving) change({ ...shown, leaving: true });
  },

  /** Out of sight: the next one may come. */
  gone(id: number): void {
    if (shown?.id !== id) return;
    const banner = waiting.shift();
    change(banner && { id: ++lastId, banner, leaving: false, stay: stayOf(banner) });
  },
};
