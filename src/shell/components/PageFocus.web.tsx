import { useLayoutEffect } from 'react';
import { focusable } from '@/kit/components/modals/focusPlaces';

interface Page {
  /** Its own in the browser's history. */
  id: string;
  address: string;
  /** What had the focus when it was left. */
  control?: string;
}

/** The pages through which one has come here, without those that one has come back from. */
let way: Page[] = [];

const MOST_MS = 5000;

const nameOf = (control: Element): string =>
  `${control.role ?? control.tagName} ${control.ariaLabel ?? control.textContent}`;

/** Some pages are closed by opening the one before again. */
const isSame = (known: Page, next: Page): boolean =>
  known.id === next.id || (known.address === next.address && next.address !== way.at(-1)?.address);

/**
 * To a browser the app is one page, so it says nothing when another one opens. The focus goes to its title; who comes
 * back is where they were.
 */
export function PageFocus({ id, address }: Page) {
  useLayoutEffect(() => {
    // The browser itself reads the page that a tab begins with.
    const isFirst = !way.length;
    const at = way.findLastIndex((page) => isSame(page, { id, address }));
    const stop = isFirst ? undefined : leadIn(way[at]?.control);
    way = [...(at < 0 ? way : way.slice(0, at)), { id, address }];
    return () => {
      stop?.();
      // It is still there: this view stands before the page, and goes first.
      const control = document.activeElement?.closest('main *');
      // The side bar leads to pages, and not back to them.
      way = [...(control ? way.slice(0, -1) : []), { id, address, control: control ? nameOf(control) : '' }];
    };
  }, [id, address]);
  return null;
}

/** Titles and lists may take a moment to come. Whoever does something meanwhile is left where they are. */
function leadIn(known?: string): () => void {
  let title: HTMLElement | null = null;
  const look = () => {
    // The page has chosen a field itself, or a sheet has opened.
    if (document.activeElement?.closest('input, textarea, [role=dialog]')) return stop();
    const main = document.querySelector('main');
    const [opener] = known && main ? focusable(main, (control) => nameOf(control) === known) : [];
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
