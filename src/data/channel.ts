import type { Stop } from '@/device/types';

interface Channel<Told extends unknown[]> {
  tell(...told: Told): void;
  on(listener: (...told: Told) => void): Stop;
  hasListeners(): boolean;
}

/** For whatever others want to hear of. */
export function channel<Told extends unknown[] = []>(): Channel<Told> {
  const listeners = new Set<(...told: Told) => void>();
  return {
    // Who hears of it may stop listening by that.
    tell(...told) {
      for (const listener of [...listeners]) listener(...told);
    },
    on(listener) {
      // One function may listen twice, and each has its own end.
      const own = (...told: Told) => listener(...told);
      listeners.add(own);
      return () => void listeners.delete(own);
    },
    hasListeners: () => listeners.size > 0,
  };
}
