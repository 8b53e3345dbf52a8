const PARTS = /^(?:https?:\/\/)?([^/:?#]+)(?::\d+)?(?:\/[\w%.~+-]*)*(?:\?[;&\w%.~+=-]*)?(?:#[\w-]*)?$/i;
const NUMBERS = /^\d{1,3}(?:\.\d{1,3}){3}$/;

/** Labels are looked at one by one: a single expression for the whole name takes ages over a long wrong one. */
function isHost(host: string): boolean {
  if (NUMBERS.test(host)) return true;
  const labels = host.split('.');
  const last = labels.pop() ?? '';
  return (
    labels.length > 0 &&
    /^[a-z]{2,}$/i.test(last) &&
    labels.every((label) => /^[a-z\d-]+$/i.test(label) && !/^-|-$/.test(label))
  );
}

/** Whether somebody typed a web address, with or without its beginning. */
export function isValidUrl(text: string): boolean {
  const host = PARTS.exec(text)?.[1];
  return !!host && isHost(host);
}

export const asLink = (text: string): string => (/^http/i.test(text) ? text : `https://${text}`);
