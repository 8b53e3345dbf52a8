import { type ComponentType, createContext, lazy, type ReactNode, use, useDeferredValue, useState } from 'react';

const failures = new Set<() => void>();

/** Stands in for a screen until it has been loaded. */
export const Waiting = createContext<ReactNode>(null);

/**
 * As React's `lazy`, which would ask only once: what failed to load is asked for again after `forgetFailures`. What was
 * loaded by `preload` is drawn at once.
 */
export function loadable<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  let There: ComponentType<Props> | undefined;
  const fetch = async () => {
    There ??= await load();
    return There;
  };
  const open = () =>
    lazy(async () => {
      try {
        return { default: await fetch() };
      } catch (error) {
        failures.add(() => {
          Coming = open();
        });
        throw error;
      }
    }) as unknown as ComponentType<Props>;
  let Coming = open();
  const preload = async () => void (await fetch());
  // biome-ignore lint/correctness/noComponentHookFactories: one for each file, made when the app starts
  const Loadable: ComponentType<Props> = (props) => {
    // It stays what it began as: as another component it would be made anew.
    const [isThere] = useState(!!There);
    if (isThere && There) return <There {...props} />;
    return (
      <Unhurried isThere={!!There}>
        <Coming {...props} />
      </Unhurried>
    );
  };
  return Object.assign(Loadable, { preload, isLoaded: () => !!There });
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
