import { groupsOf } from '@/data/rules/lists';
import type { BrowserChannel } from './BrowserChannel';

/** A browser has six connections to a host, for all its tabs; two stay free for everything else. */
const MOST_SHARED = 4;
const TURN = 40;
const IDLE_TURN = 400;
const BUSY_TIME = 2000;

/** Tabs that share a host's connections would wait for each other for ever; this way each gets one soon. */
export function takeTurns(channels: Map<string, BrowserChannel>): { begin(): void; hurry(): void; stop(): void } {
  let busyUntil = 0;
  let lastTurn = 0;
  let timer: NodeJS.Timeout | undefined;
  const stop = () => {
    clearInterval(timer);
    timer = undefined;
  };
  const turn = () => {
    const now = performance.now();
    if (now > busyUntil && now - lastTurn < IDLE_TURN) return;
    lastTurn = now;
    const crowded = [...byPool(channels.values())].filter(({ length }) => length > MOST_SHARED);
    if (!crowded.length) stop();
    for (const sharing of crowded) {
      sharing.sort((a, b) => a.connectedSince - b.connectedSince);
      for (const channel of sharing.slice(0, -MOST_SHARED)) channel.yieldConnection();
    }
  };
  return {
    /** For each connection that is taken. Without any new ones nobody has to yield, and the machine may sleep. */
    begin() {
      timer ??= setInterval(turn, TURN).unref();
    },
    /** Somebody works: answers shall not wait for a slow turn. */
    hurry() {
      busyUntil = performance.now() + BUSY_TIME;
    },
    stop,
  };
}

const byPool = (channels: Iterable<BrowserChannel>): Iterable<BrowserChannel[]> =>
  groupsOf(channels, ({ pool, isConnected }) => (isConnected && pool) || null).values();
