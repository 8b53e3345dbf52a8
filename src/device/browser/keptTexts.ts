import type { OldStore, Store } from '../types';

/** A store in the page's localStorage; several live beside each other, each behind its own prefix. */
export function keptTexts(prefix: string): Store {
  // Values that found no room in the browser's 5 MB: they last until the page is left.
  const unsaved = new Map<string, string>();

  const savedKeys = () =>
    Object.keys(localStorage)
      .filter((key) => key.startsWith(prefix))
      .map((key) => key.slice(prefix.length));

  const remove = (key: string) => {
    unsaved.delete(key);
    localStorage.removeItem(prefix + key);
  };

  const set = (key: string, value: string) => {
    try {
      localStorage.setItem(prefix + key, value);
      unsaved.delete(key);
    } catch {
      // An outdated value would come back at the next start.
      localStorage.removeItem(prefix + key);
      unsaved.set(key, value);
    }
  };

  return {
    get: (key) => unsaved.get(key) ?? localStorage.getItem(prefix + key),
    set,
    setLong: async (key, value) => set(key, value),
    remove,
    keys: () => [...savedKeys(), ...unsaved.keys()],
    clear: () => {
      unsaved.clear();
      for (const key of savedKeys()) localStorage.removeItem(prefix + key);
    },
  };
}

export function asOldStore(store: Store): OldStore {
  return {
    get: async (key) => store.get(key),
    set: async (key, value) => store.set(key, value),
    remove: async (key) => store.remove(key),
    keys: async () => store.keys(),
    getMany: async (keys) => keys.map((key) => [key, store.get(key)]),
    clear: async () => store.clear(),
  };
}
