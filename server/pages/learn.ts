import { escapeHtml } from '../escapeHtml';
import type { Settings } from '../settings';
import { page } from './page';

/** Questions in the order in which people come to ask them. */
const ANSWERS: Record<string, [question: string, answer: string][]> = {
  'Your day': [
    [
      'How do I put something on my day?',
      'Press the plus button and choose a task, a habit, an event or a note. What has a time stands on the timeline; press a day in the strip above it to see another one.',
    ],
    [
      'What does the bar above the timeline count?',
      "The tasks and habits of the shown day. At 100% the day's reward waits for you.",
    ],
    ['Where is the whole month?', 'Press the title “Today”.'],
  ],
  'Folders and people': [
    [
      'What are folders for?',
      'Everything lies in one. Goal folders have a date and milestones, project folders a board with columns, whiteboards an endless page; all others simply keep things together.',
    ],
    [
      'How do I share one?',
      'Open it and invite people by their e-mail address. They see only this folder. Private folders are seen by nobody else.',
    ],
    [
      'How can others book a time with me?',
      'Share your openings: on a phone from the calendar settings, in the browser from the side bar. Guests see when you are free, and nothing of what you do.',
    ],
  ],
  'Habits and reminders': [
    ['How does a streak go on?', 'Reach the goal of your habit on each of its days. Days off don’t break it.'],
    [
      'My phone doesn’t remind me.',
      'Allow notifications for Norim in the phone’s own settings. Norim plans its reminders when you leave the app, so open it now and then.',
    ],
  ],
  'Your account': [
    ['I forgot my password.', 'Press “Forgot password?” where you sign in, and follow the link in the mail.'],
    [
      'Does it work without a network?',
      'Yes. What you change waits on your device and is sent as soon as you are back online.',
    ],
    ['How do I delete my account?', 'On a phone: Settings, Advanced, Delete Account.'],
  ],
};

export function learnPage({ supportEmail }: Settings): string {
  const sections = Object.entries(ANSWERS).map(([title, answers]) => {
    const entries = answers.map(
      ([question, answer]) =>
        `<details><summary>${escapeHtml(question)}</summary><p>${escapeHtml(answer)}</p></details>`,
    );
    return `<h2>${escapeHtml(title)}</h2>${entries.join('')}`;
  });
  const address = escapeHtml(supportEmail);
  return page({
    title: 'Help',
    isLong: true,
    body: `${sections.join('')}
      <h2>Something else?</h2><p>Write to <a href="mailto:${address}">${address}</a>.</p>`,
  });
}
