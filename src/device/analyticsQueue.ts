import type { Analytics } from './types';

export interface AnalyticsEvent {
  name: string;
  params: Record<string, string | number | boolean>;
  /** Milliseconds. */
  time: number;
}

const MOST_IN_A_BATCH = 50;
const PAUSE = 10_000;

let send: ((events: AnalyticsEvent[]) => Promise<unknown>) | null = null;
let waiting: AnalyticsEvent[] = [];
let timer: ReturnType<typeof setTimeout> | null = null;

/** `data` knows the backend and who is signed in, which this layer doesn't. */
export function sendAnalyticsWith(newSend: typeof send): void {
  send = newSend;
}

function flush(): void {
  if (timer) clearTimeout(timer);
  timer = null;
  const batch = waiting;
  waiting = [];
  // What can't be sent now is dropped: these counts are worth no storage and no second try.
  send?.(batch).catch(() => {});
}

function add(name: string, params: AnalyticsEvent['params']): void {
  waiting.push({ name, params, time: Date.now() });
  if (waiting.length >= MOST_IN_A_BATCH) flush();
  else timer ??= setTimeout(flush, PAUSE);
}

export const analyticsQueue: Analytics = {
  screen: (name) => add('screen_view', { screen_name: name }),
  event: add,
};
