import { useLayoutEffect } from 'react';
import { focusable } from '@/kit/components/modals/focusPlaces';

/** What had the focus when a page was left, by the page's key in the browser's history. */
const left = new Map<string, string>();
/** The browser itself reads the page that a tab begins with. */
let isFirst = true;

const MOST_MS = 5000;

const nameOf = (control: Element): string =>
  `${control.role ?? control.tagName} ${control.ariaLabel ?? control.textContent}`;

/**
 * To a browser the app is one page, so it says nothing when another one opens. The focus goes to its title; who comes
 * back is where they were.
 */
export function PageFocus({ page }: { page: string }) {
  useLayoutEffect(() => {
    const stop = isFirst ? undefined : leadIn(left.get(page));
    isFirst = false;
    return () => {
      stop?.();
      // It is still there: this view stands before the page, and goes first.
      const { activeElement } = document;
      if (activeElement?.closest('main')) left.set(page, nameOf(activeElement));
    };
  }, [page]);
  return null;
}

/** Titles and lists may take a moment to come. Whoever does something meanwhile is left where they are. */
function leadIn(known?: string): () => void {
  let title: HTMLElement | null = null;
  const look = () => {
    // The page has chosen a field itself, or a sheet has opened.
    if (document.activeElement?.closest('input, textarea, [role=dialog]')) return stop();
    const main = document.querySelector('main');
    const opener = known && main && focusable(main).find((control) => nameOf(control) === known);
    if (opener) opener.focus();
    else if (!title) {
      title = main?.querySelector<HTMLElement>('[aria-level="1"]') ?? null;
      if (title) title.tabIndex = -1;
      title?.focus({ preventScroll: true });
    }
    if (opener || (title && !known)) stop();
  };
  const observer = new MutationObserver(look);
  const timer = setTimeout(() => stop(), MOST_MS);
  const stop = () => {
    observer.disconnect();
    clearTimeout(timer);
    for (const act of ['keydown', 'pointerdown']) document.removeEventListener(act, stop, true);
  };
  for (const act of ['keydown', 'pointerdown']) document.addEventListener(act, stop, true);
  observer.observe(document.body, { childList: true, subtree: true });
  look();
  return stop;
}
