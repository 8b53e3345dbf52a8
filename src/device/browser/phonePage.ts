import type { Store } from '../types';

/** The page lies in the phone app's web view, which shows a whiteboard with it. */
export const isPhonePage = (): boolean =>
  typeof location !== 'undefined' && /^\/mobile-b(\/|$)/i.test(location.pathname);

/** Lasts until the page is left. The phone's next person must find nothing of the last one in its web view. */
export function passingTexts(): Store {
  const texts = new Map<string, string>();
  return {
    get: (key) => texts.get(key) ?? null,
    set: (key, value) => void texts.set(key, value),
    setLong: async (key, value) => void texts.set(key, value),
    remove: (key) => void texts.delete(key),
    keys: () => [...texts.keys()],
    clear: () => texts.clear(),
  };
}

/** Begins the names of drawings that the backend has yet to get. They outlast the page, as nobody else has them. */
export const UNSAVED_BOARD = 'norim-board:';

/** Earlier versions kept the session and its data there. The preview's frame shares them with the browser's own app. */
export function emptyWebView(): void {
  if (!isPhonePage() || window.parent !== window || !('ReactNativeWebView' in window)) return;
  for (const key of Object.keys(localStorage)) if (!key.startsWith(UNSAVED_BOARD)) localStorage.removeItem(key);
  indexedDB.deleteDatabase('firebaseLocalStorageDb');
}
