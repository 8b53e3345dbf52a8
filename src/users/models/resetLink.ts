const HANDED_OVER = 'norim-reset';
const handedOver = (): string | undefined => new RegExp(`\\b${HANDED_OVER}=([^;]*)`).exec(document.cookie)?.[1];

/** Some press a link twice, and what they see is the second tab. */
const SECONDS_FOR_ANOTHER_TAB = 15;

/**
 * What the link of a reset mail says. Browsers list where a tab has been, also after its address was changed, and whoever uses
 * one next could choose a password by it. So Norim's backend leads on to an address without it, and hands it over in a cookie
 * (server/wire/pages.ts).
 */
export const readResetLink = (): URLSearchParams => new URLSearchParams(handedOver() ?? location.search);

/** The page knows it by now. A backend that leads nowhere else has left it in the address. */
export function forgetResetLink(): void {
  const link = handedOver();
  if (link) {
    // biome-ignore lint/suspicious/noDocumentCookie: Safari has no other way.
    document.cookie = `${HANDED_OVER}=${link}; Path=${location.pathname}; Max-Age=${SECONDS_FOR_ANOTHER_TAB}; SameSite=Strict`;
  }
  history.replaceState(history.state, '', location.pathname);
  // "Back" may show the page as it was left.
  window.addEventListener('pageshow', ({ persisted }) => persisted && location.reload());
}
