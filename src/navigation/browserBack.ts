import type { Stop } from '@/device/types';

interface Guard {
  /** The page's place in the history, as the router counts it. */
  entry: number;
  back: () => boolean;
}

/** Somebody in a hurry presses again before the browser is back. */
const HASTE_MS = 50;

/** The last one is asked first: words in a sheet over a page that has steps. */
const guards: Guard[] = [];
let returning: ReturnType<typeof setTimeout>;

function hear(event: PopStateEvent): void {
  const guard = guards.at(-1);
  if (!guard) return;
  const away = guard.entry - event.state?.idx;
  clearTimeout(returning);
  // Forward, too: it would take the words along, or put a page over them that Back couldn't close.
  if (away && !guards.toReversed().some(({ back }) => back())) return;
  event.stopImmediatePropagation();
  // The browser has left the page's entry already. Another page may open there before it is back.
  const isStillAway = () => history.state?.key === event.state?.key;
  if (away) returning = setTimeout(() => isStillAway() && history.go(away), HASTE_MS);
}

/** Call it before there is a router: browsers tell their listeners in the order in which they came. */
export function hearBrowserBack(): void {
  window.addEventListener('popstate', hear);
}

/** For a page that has steps, or words that aren't saved. `back` answers whether the person stays on it. */
export function guardBrowserBack(back: () => boolean): Stop {
  const guard = { entry: history.state?.idx, back };
  guards.push(guard);
  return () => void guards.splice(guards.indexOf(guard), 1);
}
