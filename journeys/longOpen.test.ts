import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { button, confirm } from './controls';
import { joinedFolder, ownFolder, writeAs } from './documents';
import { newcomer, openHome } from './newcomers';
import { reload, write } from './phone';

test('a sheet that stood open takes away nothing that was saved elsewhere', async () => {
  const alps = { typeCode: 1, milestones: ['Train'] };
  const app = await openHome('web', '/board/alps', {
    before: (backend, maya) => writeAs(backend, maya, (uid) => ownFolder('alps', uid, alps)),
  });
  onTestFinished(app.close);
  const pages = [app.page, (await app.openHome('Maya Lindholm', 'web', '/board/alps')).page];

  const sheet = (each: Page) => each.getByRole('dialog', { name: 'Edit Milestones' });
  for (const each of pages) await button(each, 'Edit: Milestones').click();
  for (const [at, words] of ['Tent', 'Stove'].entries()) {
    const each = pages[at] as Page;
    await each.getByPlaceholder('Tap to add ...').fill(words);
    await each.keyboard.press('Enter');
  }
  for (const each of pages) {
    await button(each, 'Save').click();
    await confirm(each);
    await sheet(each).waitFor({ state: 'detached' });
  }
  for (const each of pages) await reload(each);
  for (const each of pages)
    for (const name of ['Train', 'Tent', 'Stove']) await each.getByRole('checkbox', { name }).waitFor();
});

/** Theo's boat in which Maya works, too, with its task open before her. */
async function crew() {
  const theo = newcomer('Theo Marsh', 'web').person;
  const task = {
    text: 'Deck',
    title: 'Deck',
    details: 'Scrub\nTar\nPaint\nOil at four\nDry',
    dateCreated: 1,
    isCompleted: false,
  };
  const app = await openHome('web', '/board/boat', {
    before: async (backend, maya) => {
      const theosId = await writeAs(backend, theo, (userId) => ({
        ...ownFolder('boat', userId, { isSharedByLink: true, totalUsers: 2 }),
        'goals/boat/task/deck': { ...task, userId, goalId: 'boat' },
      }));
      await writeAs(backend, maya, (uid) => joinedFolder('boat', uid, theosId));
    },
  });
  onTestFinished(app.close);
  await button(app.page, 'Deck').click();
  return { ...app, theo };
}

test('two people change lines of one description, and both find both', async () => {
  const { page, openHome } = await crew();
  const { page: theosPage } = await openHome('Theo Marsh', 'web', '/board/boat');
  await button(theosPage, 'Deck').click();
  const details = (each: Page) => each.getByRole('dialog').locator('textarea').last();
  for (const each of [page, theosPage]) await button(each, 'Edit').last().click();
  await write(details(page), 'Scrub\nTar twice\nPaint\nOil at five\nDry');
  await write(details(theosPage), 'Scrub well\nTar\nPaint\nOil at six\nDry\nSail');
  for (const each of [page, theosPage]) {
    await button(each, 'Save').last().click();
    await details(each).waitFor({ state: 'detached' });
  }
  for (const each of [page, theosPage]) {
    await each.reload();
    await button(each, 'Deck').click();
    await each.getByText(/Scrub well\s+Tar twice\s+Paint\s+Oil at \[five \/ six\]\s+Dry\s+Sail/).waitFor();
  }
});

test('who talks about what somebody has deleted is told so', async () => {
  const { page, backend, theo } = await crew();
  await writeAs(backend, theo, () => ({ 'goals/boat/task/deck': null }));
  await page.getByPlaceholder('Tap to add comment').fill('The red one');
  await page.getByPlaceholder('Tap to add comment').press('Enter');
  const question = page.getByRole('dialog', { name: 'Changes were not saved' });
  await question.getByText('Somebody has deleted it.').waitFor();
  await question.getByText('The red one').waitFor();
  expect(await page.getByText('Saved', { exact: true }).count()).toBe(0);
});
