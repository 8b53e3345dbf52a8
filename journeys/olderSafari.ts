import type { Page } from 'playwright-core';

/** What Safari has only since later versions than 16.4, by where it lies. `npm run check` knows our own code alone. */
const LATER = {
  Object: ['groupBy'],
  Map: ['groupBy'],
  Promise: ['withResolvers', 'try'],
  RegExp: ['escape'],
  URL: ['canParse', 'parse'],
  AbortSignal: ['any'],
  Uint8Array: ['fromBase64', 'fromHex'],
  'Set.prototype': ['union', 'intersection', 'difference', 'symmetricDifference', 'isSubsetOf', 'isSupersetOf'],
  'Iterator.prototype': ['map', 'filter', 'take', 'drop', 'flatMap', 'reduce', 'toArray', 'forEach', 'some', 'every'],
  'ArrayBuffer.prototype': ['transfer'],
  'Uint8Array.prototype': ['toBase64', 'toHex'],
  'URLSearchParams.prototype': ['size'],
  'Element.prototype': ['checkVisibility', 'getHTML', 'setHTMLUnsafe'],
  'HTMLElement.prototype': ['showPopover', 'hidePopover', 'togglePopover'],
  'Document.prototype': ['startViewTransition', 'caretPositionFromPoint'],
  'PointerEvent.prototype': ['getCoalescedEvents', 'getPredictedEvents'],
  globalThis: ['requestIdleCallback', 'cancelIdleCallback', 'scheduler', 'cookieStore', 'navigation', 'URLPattern'],
};

/** From its next load on the page does without all that. Gives what then went wrong. */
export async function asInOlderSafari(page: Page): Promise<string[]> {
  const failures: string[] = [];
  const note = (text: string) =>
    / is not (a function|defined|a constructor|iterable)/.test(text) && failures.push(text);
  page.on('pageerror', ({ message }) => note(message));
  page.on('console', (message) => message.type() === 'error' && note(message.text()));
  await page.addInitScript((later) => {
    for (const [path, names] of Object.entries(later)) {
      // biome-ignore lint/suspicious/noExplicitAny: any object of the page.
      const owner = path.split('.').reduce((object: any, name) => object?.[name], globalThis);
      for (const name of names) if (owner) delete owner[name];
    }
  }, LATER);
  return failures;
}
