import { LocalStore } from './LocalStore';

/** Where a phone remembers who is signed in. */
export const phoneStorage = {
  getItem: (key: string): Promise<string | null> => LocalStore.getItem(key),
  setItem: async (key: string, value: string): Promise<void> => void (await LocalStore.setItem(key, value)),
  removeItem: async (key: string): Promise<void> => void (await LocalStore.removeItem(key)),
};
