import { escapeHtml } from '@/kit/rules/escapeHtml';
import type { Settings } from '../settings';
import { page } from './page';

/** Browsers of phones are sent here: the web app is made for wide windows. Both ways on lead to what they wanted. */
export function downloadPage({ scheme, webUrl }: Settings, wanted: string): string {
  // Anybody may have written it.
  const place = /^\/(?!\/)/.test(wanted) ? encodeURI(wanted.slice(1)) : '';
  return page({
    title: 'Norim on your phone',
    body: `
      <p>On a phone, Norim is an app of its own: your day, your habits and your folders, also without a connection.</p>
      <p class="actions">
        <a class="button" href="${escapeHtml(`${scheme}://${place}`)}">Open the app</a>
        <a class="button quiet" href="${escapeHtml(`/phone/${place}`)}">Use it in the browser</a>
      </p>
      <p class="soft" style="margin-top:20px">Not installed yet? Ask whoever runs this Norim for the app. On a computer, open
        <a href="${escapeHtml(webUrl)}/">${escapeHtml(webUrl.replace(/^https?:\/\//, ''))}</a>.</p>`,
  });
}
