/** Marks what a finger can pull down. */
const PULLED = '[data-pull]';

let start: { x: number; y: number } | undefined;

function isScrolled(from: Element, upTo: Element): boolean {
  for (let element: Element | null = from; element && element !== upTo; element = element.parentElement) {
    if (element.scrollTop >= 1 && element.tagName !== 'INPUT') return true;
  }
  return false;
}

document.addEventListener(
  'touchstart',
  ({ target, touches: [touch] }) => {
    const sheet = target instanceof Element && target.closest(PULLED);
    start = sheet && touch && !isScrolled(target, sheet) ? { x: touch.clientX, y: touch.clientY } : undefined;
  },
  { passive: true },
);

// Browsers take a finger away from the page as soon as it could scroll, also where nothing is left to scroll to.
document.addEventListener(
  'touchmove',
  (event) => {
    const touch = event.touches[0];
    if (!start || !touch) return;
    const down = touch.clientY - start.y;
    if (down > 0 && down >= Math.abs(touch.clientX - start.x) && event.cancelable) event.preventDefault();
  },
  { passive: false },
);
