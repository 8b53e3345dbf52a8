import { escapeHtml } from '@/kit/rules/escapeHtml';
import { page } from '../pages/page';
import type { Settings } from '../settings';

/**
 * How links begin that open the phone app. Expo Go opens none of its scheme: there the app names an address of its own,
 * which has to be on this very machine, as anybody may have written it.
 */
function appAddress({ scheme, url }: Pick<Settings, 'scheme' | 'url'>, named: string | null): string {
  const [, host] = /^exp:\/\/([\w.-]+)(?::\d+)?\/--\/$/.exec(named ?? '') ?? [];
  return named && host === new URL(url).hostname ? named : `${scheme}://`;
}

/** Ends a sign-in with a calendar: on a phone the link opens the app, in the preview the opener gets it. */
export function returnPage(
  settings: Pick<Settings, 'scheme' | 'url' | 'webUrl'>,
  { path, result, returnTo }: { path: 'GAuthResult' | 'authResult'; result: string; returnTo: string | null },
): string {
  const link = `${appAddress(settings, returnTo)}${path}?body=${Buffer.from(result).toString('base64')}`;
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
          window.opener.postMessage({ norimLink }, ${literal(new URL(settings.webUrl).origin)});
          window.close();
        } else location.href = norimLink;
      </script>`,
  });
}
