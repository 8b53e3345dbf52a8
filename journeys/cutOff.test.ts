import type { BrowserContext } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { ownFolder, writeAs } from './documents';
import { openHome } from './newcomers';
import { openTasks } from './people';

const ways: [string, (context: BrowserContext) => Promise<unknown>, (context: BrowserContext) => Promise<unknown>][] = [
  ['no network', (context) => context.setOffline(true), (context) => context.setOffline(false)],
  [
    'a backend that is down',
    (context) => context.route('**/*', (route) => route.abort()),
    (context) => context.unroute('**/*'),
  ],
];

test.each(ways)('a browser with %s says so, and goes on by itself', async (_, cut, mend) => {
  const sails = { text: 'Sails', goalId: 'Boat', isCompleted: false, columnId: 0, position: 0, dateCreated: 1 };
  const columns = [{ id: 0, title: 'To do', color: '#888888' }];
  const { page, context, close } = await openHome('web', '/', {
    before: (backend, maya) =>
      writeAs(backend, maya, (uid) => ({
        ...ownFolder('Boat', uid, { typeCode: 3, columns }),
        'goals/Boat/task/sails': { ...sails, userId: uid },
        'posts/awning': { title: 'The awning is up', userId: uid, dateCreated: 1, isIncognito: false },
      })),
  });
  onTestFinished(close);
  await openTasks(page);
  await page.getByText('Sails').waitFor();
  await cut(context);

  // Pages that were never opened before.
  const label = page.getByRole('status').getByText('No connection');
  await page.getByRole('link', { name: 'Notifications' }).click();
  await label.waitFor();
  await mend(context);
  await page.getByRole('radio', { name: 'Community' }).click();
  await page.getByRole('article', { name: 'The awning is up' }).waitFor();
  await label.waitFor({ state: 'detached' });

  await page.getByRole('link', { name: 'Team' }).click();
  await page.getByText('Add Teammate').waitFor();
  await openTasks(page);
  await cut(context);
  await page.getByRole('link', { name: 'Team' }).click();
  await page.getByRole('main').getByText('No connection').waitFor();
  await openTasks(page);
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await page.locator('textarea:focus').fill('Paint the door');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByText('It will be saved as soon as Norim can be reached.').waitFor();
  await mend(context);
  await page.getByText('Saved', { exact: true }).waitFor();
  await label.waitFor({ state: 'detached' });

  await page.getByRole('link', { name: 'Folders' }).click();
  await cut(context);
  await page.getByText('Boat').click();
  await label.waitFor();
  await mend(context);
  await page.getByText('Sails').waitFor();
  expect(await page.getByText('Try again').count()).toBe(0);
});
