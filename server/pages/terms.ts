/*
 * Gives the terms as a fixed text in which only the support address varies, in the same way as the
 * privacy page. It only tells people the rules: what it says of removed content or lost accounts
 * has to be done elsewhere.
 */
import { escapeHtml } from '@/kit/rules/escapeHtml';
import type { Settings } from '../settings';
import { page } from './page';

export function termsPage({ supportEmail }: Settings): string {
  // `body` holds ready HTML, so a new value from the settings has to go through `escapeHtml` as
  // the address does, and literal text has to be written as HTML.
  return page({
    title: 'Terms of use',
    isLong: true,
    body: `
      <p>By using Norim you agree to these terms. They are short, so that you can read them.</p>
      <h2>Your account</h2>
      <p>Use an e-mail address that is yours, keep your password to yourself, and tell us if you believe that somebody else has it.</p>
      <h2>What you write</h2>
      <p>It stays yours. You allow Norim to store it and to show it to the people you share it with.</p>
      <h2>Other people</h2>
      <ul>
        <li>Be friendly. No threats, no hatred, no advertising that nobody asked for.</li>
        <li>Post only what you may share: no stolen pictures, no private data of others.</li>
        <li>Don't try to see or change what isn't meant for you, and don't overload the service.</li>
      </ul>
      <p>There is no tolerance for abusive content. It is removed, and whoever posts it can lose the account.</p>
      <h2>No promises</h2>
      <p>Norim is offered as it is. It helps you to plan, but don't rely on it alone where health, safety or large sums are at
        stake. As far as the law allows, nobody is liable for losses that come from using it.</p>
      <h2>Questions</h2>
      <p>Write to <a href="mailto:${escapeHtml(supportEmail)}">${escapeHtml(supportEmail)}</a>.</p>`,
  });
}
