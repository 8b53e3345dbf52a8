const open: (() => void)[] = [];

function onKey(event: KeyboardEvent) {
  if (event.key !== 'Escape' || event.defaultPrevented) return;
  event.preventDefault();
  open.at(-1)?.();
}

/** The Escape key. The newest listener is asked alone, so that dialogs close one by one. */
export function onCloseRequest(close: () => void): () => void {
  const entry = () => close();
  if (open.push(entry) === 1) document.addEventListener('keydown', onKey);
  return () => {
    const at = open.indexOf(entry);
    if (at >= 0) open.splice(at, 1);
    if (open.length === 0) document.removeEventListener('keydown', onKey);
  };
}
