/*
 * Puts the support address into a fixed text and hands that to `page`. Nothing is read from the
 * store, so the page depends on the settings alone. The text promises what other code has to keep,
 * such as who sees a folder or how passwords are stored, and nothing here checks it: whoever
 * changes one of these must change its sentence too.
 */
import { escapeHtml } from '@/kit/rules/escapeHtml';
import type { Settings } from '../settings';
import { page } from './page';

export function privacyPage({ supportEmail }: Settings): string {
  // The address stands in the text twice, in the link and as its words, and is escaped in both
  // places, since `body` is HTML already and a special character in the setting would else be read
  // as part of it.
  return page({
    title: 'Privacy',
    isLong: true,
    body: `
      <p>Norim keeps what you plan, so that you find it again on each of your devices. Whoever runs this Norim keeps that data
        on their own machine and is responsible for it.</p>
      <h2>What is kept</h2>
      <ul>
        <li>Your account: name, e-mail address, profile picture, and your password as a salted hash that can't be read back.</li>
        <li>What you create: folders, habits, tasks, notes, events, pictures, posts and messages.</li>
        <li>If you connect a calendar: the key that the calendar's maker gives for it, and the events you see in Norim.</li>
        <li>If you allow notifications: the address under which your device receives them.</li>
      </ul>
      <h2>Who sees it</h2>
      <ul>
        <li>Your private folders: you and the people you invite.</li>
        <li>Public folders, posts, your name, picture and points: everybody who has signed in here.</li>
        <li>People you share a folder or team with can see when you are busy, without titles or notes.</li>
        <li>Whoever has the link to your openings sees your name, your picture and when you are busy.</li>
        <li>A file's address opens it without signing in. Share it only with those who may see the file.</li>
      </ul>
      <h2>Outside services</h2>
      <p>Picture search, calendars, notifications and the assistant may pass a request on to the service that answers it. They get
        what the request needs and no more.</p>
      <h2>Taking it away</h2>
      <p>You can delete single items at any time, and your whole account in the settings. For questions, or a copy of your data,
        write to <a href="mailto:${escapeHtml(supportEmail)}">${escapeHtml(supportEmail)}</a>.</p>`,
  });
}
