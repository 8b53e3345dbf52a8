import { escapeHtml } from '@/kit/rules/escapeHtml';
import { page } from '../pages/page';
import type { Settings } from '../settings';

/** Ends a sign-in with a calendar: on a phone the link opens the app, in the preview the opener gets it. */
export function returnPage(
  { scheme, webUrl }: Pick<Settings, 'scheme' | 'webUrl'>,
  path: 'GAuthResult' | 'authResult',
  result: string,
): string {
  const link = `${scheme}://${path}?body=${Buffer.from(result).toString('base64')}`;
  // "<" would end the script early.
  const literal = (text: string) => JSON.stringify(text).replace(/</g, '\\u003c');
  return page({
    title: 'Back to Norim',
    body: `
      <p>You can close this page now.</p>
      <p class="actions"><a class="button" href="${escapeHtml(link)}">Open Norim</a></p>
      <script>
        const norimLink = ${literal(link)};
        if (window.opener) {
          window.opener.postMessage({ norimLink }, ${literal(new URL(webUrl).origin)});
          window.close();
        } else location.href = norimLink;
      </script>`,
  });
}
