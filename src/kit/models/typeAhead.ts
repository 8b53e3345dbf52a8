import type { Stop } from '@/device/types';

/** A sheet that has to be loaded first may take that long. */
const PATIENCE_MS = 5000;

const isField = (element: unknown): boolean =>
  element instanceof HTMLElement && /^(INPUT|TEXTAREA)$/.test(element.tagName);

let stopLast: Stop = () => {};

/** Browsers only, for a sheet that begins with a field: letters that come before the field wait for it. */
export function typeAhead(): void {
  stopLast();
  let letters = '';
  const onKey = (event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, altKey } = event;
    if (isField(document.activeElement) || ctrlKey || metaKey || altKey) return;
    if (key.length === 1) letters += key;
    else if (key === 'Backspace') letters = letters.slice(0, -1);
    else if (key !== 'Enter') return;
    // The button that opens the sheet still has the focus, and space or return would press it again.
    event.preventDefault();
    event.stopPropagation();
  };
  const onFocus = ({ target }: FocusEvent) => {
    if (!isField(target)) return;
    stop();
    // The view that sets the focus is still being put together.
    if (letters) queueMicrotask(() => document.execCommand('insertText', false, letters));
  };
  const stop = () => {
    clearTimeout(timer);
    window.removeEventListener('keydown', onKey, true);
    window.removeEventListener('focusin', onFocus);
  };
  const timer = setTimeout(stop, PATIENCE_MS);
  window.addEventListener('keydown', onKey, true);
  window.addEventListener('focusin', onFocus);
  stopLast = stop;
}
