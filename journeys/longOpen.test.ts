import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { button, confirm } from './controls';
import { ownFolder, writeAs } from './documents';
import { openHome } from './newcomers';
import { signIn } from './people';
import { reload, write } from './phone';

test('a sheet that stood open takes away nothing that was saved elsewhere', async () => {
  const app = await openHome('web');
  onTestFinished(app.close);
  const { page, backend } = app;
  const maya = app.person;
  const alps = { typeCode: 1, milestones: ['Train'] };
  await writeAs(backend, maya, (uid) => ownFolder('alps', uid, alps));
  const other = await app.openAnother('web');
  await signIn(other.page, maya);
  const pages = [page, other.page];
  for (const each of pages) await each.goto(`${backend.url}/board/alps`);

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
  const app = await openHome('web');
  onTestFinished(app.close);
  const { page, backend } = app;
  const maya = app.person;
  const other = await app.openHome('Theo Marsh', 'web');
  const theo = other.person;
  const theosId = await writeAs(backend, theo, (uid) =>
    ownFolder('boat', uid, { access_level: 'PUBLIC', totalUsers: 2 }),
  );
  await writeAs(backend, maya, (uid) => ({
    [`goals/boat/users/${uid}`]: { status: 'ACCEPTED' },
    [`users/${uid}/timeline/boat`]: { goalId: 'boat', userId: theosId, type: 'JOINED', isCompleted: false },
  }));
  const task = {
    text: 'Deck',
    title: 'Deck',
    details: 'Scrub\nTar\nPaint\nOil at four\nDry',
    dateCreated: 1,
    isCompleted: false,
  };
  await writeAs(backend, theo, (userId) => ({ 'goals/boat/task/deck': { ...task, userId, goalId: 'boat' } }));
  for (const each of [page, other.page]) {
    await each.goto(`${backend.url}/board/boat`);
    await button(each, 'Deck').click();
  }
  return { page, theosPage: other.page, backend, theo };
}

test('two people change lines of one description, and both find both', async () => {
  const { page, theosPage } = await crew();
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
