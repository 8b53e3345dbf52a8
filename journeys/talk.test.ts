import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { BOARD_TYPE } from '../src/folders/records';
import type { TestBackend } from './backend';
import { say } from './controls';
import { joinedFolder, ownFolder, writeAs } from './documents';
import { newcomer, openHome } from './newcomers';
import { type Person, signIn } from './people';
import { pause } from './phone';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

async function openMessages(page: Page) {
  await button(page, /^Menu/).click();
  await button(page, /^Notifications/).click();
  await page.getByRole('radio', { name: /^Messages/ }).click();
}

test('people talk beside a whiteboard, and see each other type', async () => {
  let mayasId = '';
  const app = await openHome('web', '/board/terrace', {
    before: async (backend, maya) => {
      const folder = { typeCode: BOARD_TYPE.CANVAS, isSharedByLink: true };
      mayasId = await writeAs(backend, maya, (uid) => ownFolder('terrace', uid, folder));
    },
  });
  onTestFinished(app.close);
  const desk = app.page;
  await button(desk, 'Comments').click();
  await say(desk, 'Is the awning wide enough?');

  const { page: phone } = await app.openHome('Theo Marsh', 'preview', '/', {
    before: (backend, theo) => writeAs(backend, theo, (uid) => joinedFolder('terrace', uid, mayasId)),
  });
  await button(phone, 'Folders').click();
  await phone.getByText('terrace').first().click();
  await button(phone, 'Comments').click();
  await phone.getByText('Is the awning wide enough?').waitFor();
  await phone.getByLabel('Type something...').fill('Three metres.');
  await desk.getByText('typing...').waitFor();
  await button(phone, 'Send message').click();
  await desk.getByText('Three metres.').waitFor();
  await desk.getByText('typing...').waitFor({ state: 'detached' });
  await desk.keyboard.press('Escape');
  // The chat is headed with its folder's name, too, until it has gone.
  await desk.getByRole('heading', { name: 'terrace' }).first().waitFor();
  await expect.poll(() => new URL(desk.url()).pathname).toBe('/board/terrace');
});

test('what is read on one device is read on the other', async () => {
  const app = await openHome('preview');
  onTestFinished(app.close);
  const { backend, page: phone } = app;
  const maya = app.person;
  const theos = await app.openHome('Theo Marsh', 'preview');
  const { page: desk } = await app.openAnother('web', '/login');
  await signIn(desk, maya);
  await desk.goto(`${backend.url}/activity`);
  await openMessages(phone);

  await openMessages(theos.page);
  await button(theos.page, 'New message').click();
  await theos.page.getByPlaceholder('Enter their email here...').fill(maya.email);
  await button(theos.page, 'Write a message').click();
  // Anybody may have signed up with it, and would read what is meant for her.
  await theos.page.getByText('Nobody has confirmed this address yet.').waitFor();
  await button(theos.page, 'Write a message').click();
  await say(theos.page, 'The chairs are here!');

  await desk.getByRole('radio', { name: 'Messages, 1 Unread' }).click();
  await button(phone, 'Theo Marsh, Unread, The chairs are here!').click();
  await phone.getByText('The chairs are here!').last().waitFor();
  await button(desk, 'Theo Marsh, The chairs are here!').waitFor();
  // What comes while she looks on is never unread.
  await say(theos.page, 'All of them.');
  await button(desk, 'Theo Marsh, All of them.').waitFor();
  await desk.getByRole('radio', { name: 'Notices', exact: true }).waitFor();
});

test('a talk opens also while somebody moves others up without end', async () => {
  const { person: theo } = newcomer('Theo Marsh', 'web');
  const say = (backend: TestBackend, person: Person, talk: string, turn: number) =>
    writeAs(backend, person, (userId) => ({
      [`message_threads/${talk}/messages/${turn}`]: { text: talk, userId, isSystem: false, dateCreated: Date.now() },
    }));
  const { backend, page, close } = await openHome('web', '/activity', {
    before: async (backend, maya) => {
      const mayasId = await writeAs(backend, maya, () => ({}));
      for (const latestComment of ['Restless', 'Lively', 'Calm']) {
        await writeAs(backend, theo, (uid) => {
          const talk = { userId: uid, users_array: [uid, mayasId], [uid]: true, [mayasId]: true, totalUsers: 2 };
          return { [`message_threads/${latestComment}`]: { ...talk, latestComment, hasComments: true } };
        });
        await say(backend, maya, latestComment, 0);
      }
    },
  });
  onTestFinished(close);
  await page.getByRole('radio', { name: /^Messages/ }).click();
  await button(page, /Restless/).waitFor();
  let isOver = false;
  const moving = (async () => {
    for (let turn = 1; !isOver; turn++) await say(backend, theo, turn % 2 ? 'Restless' : 'Lively', turn);
  })();
  await pause(page, 500);
  await button(page, /Calm/)
    .click({ timeout: 5000 })
    .finally(() => {
      isOver = true;
      return moving;
    });
  await page.getByLabel('Type something...').waitFor();
});
