import type { Stop } from '../types';

export function listen(target: EventTarget, names: string[], listener: () => void): Stop {
  for (const name of names) target.addEventListener(name, listener);
  return () => {
    for (const name of names) target.removeEventListener(name, listener);
  };
}
