const HANDED_OVER = 'norim-reset';

/**
 * What the link of a reset mail says. Browsers list where a tab has been, also after its address was changed, and whoever uses
 * one next could choose a password by it. So Norim's backend leads on to an address without it, and hands it over in a cookie
 * (server/wire/pages.ts).
 */
export function readResetLink(): URLSearchParams {
  const [, handedOver] = new RegExp(`\\b${HANDED_OVER}=([^;]*)`).exec(document.cookie) ?? [];
  return new URLSearchParams(handedOver ?? location.search);
}

/** The page knows it by now. A backend that leads nowhere else has left it in the address: at least "Back" finds it there no more. */
export function forgetResetLink(): void {
  // biome-ignore lint/suspicious/noDocumentCookie: Safari has no other way that ends before the tab is closed.
  document.cookie = `${HANDED_OVER}=; Path=${location.pathname}; Max-Age=0`;
  history.replaceState(history.state, '', location.pathname);
}
