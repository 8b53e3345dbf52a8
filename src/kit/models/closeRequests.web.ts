const open: (() => void)[] = [];

function onKey(event: KeyboardEvent) {
  if (event.key !== 'Escape' || event.defaultPrevented) return;
  event.preventDefault();
  open.at(-1)?.();
}

/** Text fields keep their keys to themselves, so we look on the way down and act when the field is done. */
const onKeyInField = (event: KeyboardEvent) => event.key === 'Escape' && setTimeout(onKey, 0, event);

/** The Escape key. The newest listener is asked alone, so that dialogs close one by one. */
export function onCloseRequest(close: () => void): () => void {
  const entry = () => close();
  if (open.push(entry) === 1) {
    document.addEventListener('keydown', onKey);
    document.addEventListener('keydown', onKeyInField, true);
  }
  return () => {
    const at = open.indexOf(entry);
    if (at >= 0) open.splice(at, 1);
    if (open.length > 0) return;
    document.removeEventListener('keydown', onKey);
    document.removeEventListener('keydown', onKeyInField, true);
  };
}
