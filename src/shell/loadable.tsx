import { type ComponentType, createContext, lazy, type ReactNode, use, useDeferredValue } from 'react';

const failures = new Set<() => void>();

/** Stands in for a screen until it has been loaded. */
export const Waiting = createContext<ReactNode>(null);

/** As React's `lazy`, which would ask only once: what failed to load is asked for again after `forgetFailures`. */
export function loadable<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  let isThere = false;
  const open = () =>
    lazy(async () => {
      try {
        const screen = await load();
        isThere = true;
        return { default: screen };
      } catch (error) {
        failures.add(() => {
          Loaded = open();
        });
        throw error;
      }
    }) as unknown as ComponentType<Props>;
  let Loaded = open();
  return (props) => (
    <Unhurried isThere={isThere}>
      <Loaded {...props} />
    </Unhurried>
  );
}

/**
 * A first drawing that has to wait makes React show its fallback, and that stays for 300 ms, however soon the screen
 * comes. A deferred drawing may wait without one.
 */
function Unhurried({ isThere, children }: { isThere: boolean; children: ReactNode }) {
  const waiting = use(Waiting);
  const isDrawn = useDeferredValue(true, isThere ? undefined : false);
  return isDrawn ? children : waiting;
}

export function forgetFailures(): void {
  for (const forget of failures) forget();
  failures.clear();
}
