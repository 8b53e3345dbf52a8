import { type ComponentType, lazy } from 'react';

const failures = new Set<() => void>();

/** As React's `lazy`, which would ask only once: what failed to load is asked for again after `forgetFailures`. */
export function loadable<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  const open = () =>
    lazy(async () => {
      try {
        return { default: await load() };
      } catch (error) {
        failures.add(() => {
          Loaded = open();
        });
        throw error;
      }
    }) as unknown as ComponentType<Props>;
  let Loaded = open();
  return (props) => <Loaded {...props} />;
}

export function forgetFailures(): void {
  for (const forget of failures) forget();
  failures.clear();
}
