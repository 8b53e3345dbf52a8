import type { Stop } from '@/device/types';

/** What others do is shown within a second. */
const PAUSE_MS = 1000;

/**
 * For what is read anew whenever others have done something: anybody can do that a thousand times a second, and the apps
 * of all who follow it would ask for ever more. Work runs at once, and again after a pause if it was asked for meanwhile.
 */
export function withPauses(work: () => void, follow: (ask: () => void) => Stop): Stop {
  let pause: ReturnType<typeof setTimeout> | undefined;
  let isWanted = false;
  const run = () => {
    pause = undefined;
    if (!isWanted) return;
    isWanted = false;
    pause = setTimeout(run, PAUSE_MS);
    work();
  };
  const stop = follow(() => {
    isWanted = true;
    if (!pause) run();
  });
  return () => {
    stop();
    clearTimeout(pause);
  };
}
