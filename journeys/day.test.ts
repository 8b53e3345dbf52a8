import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { box } from './controls';
import { ownFolder, writeAs } from './documents';
import { openHome } from './newcomers';
import { openTasks } from './people';
import { dayText, hide, pause, reload } from './phone';

const MINUTE = 60_000;

async function addTask(page: Page, title: string) {
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('textbox', { name: 'Title' }).fill(title);
  await sheet.getByRole('button', { name: 'Save', exact: true }).click();
}

test.each(['web', 'preview'] as const)('a task is planned, stands on the day, and is ticked off: %s', async (build) => {
  const app = await openHome(build);
  onTestFinished(app.close);
  const { page, backend } = app;
  const maya = app.person;
  await page.getByText(/to plan your day|to get started/).waitFor();

  await addTask(page, 'Order flowers');
  await box(page, 'Order flowers').click();
  await expect.poll(() => box(page, 'Order flowers').getAttribute('aria-checked')).toBe('true');
  await page.getByText('100% Done').waitFor();

  // What was written down a while ago earns points.
  const today = dayText();
  await writeAs(backend, maya, (uid) => ({
    ...ownFolder('cafe', uid),
    'goals/cafe/task/landlord': {
      text: 'Call the landlord',
      title: 'Call the landlord',
      goalId: 'cafe',
      userId: uid,
      isCompleted: false,
      hasDueDate: true,
      dueDate: today,
      time: '03:00 pm',
      durationInMinutes: 30,
      dateCreated: Date.now() - 10 * MINUTE,
    },
  }));
  await reload(page);
  await box(page, 'Call the landlord').click();
  await page.getByText('+2', { exact: true }).first().waitFor();

  // A finished day still shows what was done.
  await page.reload();
  await expect.poll(() => box(page, 'Call the landlord').getAttribute('aria-checked')).toBe('true');
  await box(page, 'Order flowers').waitFor();
});

test('a day that is finished on another page is celebrated, once, when it is in view again', async () => {
  const due = { hasDueDate: true, dueDate: dayText() };
  const task = { text: 'Call the landlord', goalId: 'cafe', isCompleted: false, ...due };
  const { page, close } = await openHome('preview', '/', {
    before: (backend, maya) =>
      writeAs(backend, maya, (uid) => ({
        ...ownFolder('cafe', uid),
        'goals/cafe/task/landlord': { ...task, userId: uid, dateCreated: Date.now() },
      })),
  });
  onTestFinished(close);
  await box(page, task.text).waitFor();
  await openTasks(page);
  await box(page, task.text).last().click();
  await pause(page, 1500);
  expect(await page.getByRole('dialog').count()).toBe(0);

  await page.getByRole('button', { name: 'Back' }).click();
  for (const title of ['Congratulations', 'Good Job!']) {
    const party = page.getByRole('dialog', { name: title });
    await party.getByRole('button', { name: 'OK' }).click();
    await party.waitFor({ state: 'detached' });
  }
  await page.reload();
  await page.getByText('100% Done').waitFor();
  await pause(page, 1500);
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('of a very full day only a part is drawn, and all of it can be reached', async () => {
  const tasks = Array.from({ length: 160 }, (_, index) => {
    const hour = Math.floor(index / 8);
    const time = `${`${hour % 12 || 12}`.padStart(2, '0')}:${`${(index % 8) * 7}`.padStart(2, '0')} ${hour < 12 ? 'am' : 'pm'}`;
    const due = { hasDueDate: true, dueDate: dayText(), time, durationInMinutes: 30 };
    return { text: `Box ${index}`, goalId: 'cafe', isCompleted: false, dateCreated: 1, ...due };
  });
  const { page, close } = await openHome('web', '/', {
    before: (backend, maya) =>
      writeAs(backend, maya, (uid) => ({
        ...ownFolder('cafe', uid),
        ...Object.fromEntries(tasks.map((task, index) => [`goals/cafe/task/${index}`, { ...task, userId: uid }])),
      })),
  });
  onTestFinished(close);
  await page.getByRole('checkbox').first().waitFor();
  expect(await page.getByRole('checkbox').count()).toBeLessThan(120);
  await page.mouse.move(640, 500);
  for (const [name, way] of [
    ['Box 0', -2000],
    ['Box 159', 2000],
  ] as const) {
    await expect
      .poll(async () => {
        await page.mouse.wheel(0, way);
        return box(page, name).isVisible();
      })
      .toBe(true);
  }
});

test('after a night the phone shows the new day, and yesterday is one tap away', async () => {
  const app = await openHome('preview');
  onTestFinished(app.close);
  const { page } = app;
  const shown = () => page.locator('[aria-pressed=true]').getAttribute('aria-label');
  const before = await shown();
  await page.evaluate(() => {
    sim.app.leave();
    sim.clock.moveTo(new Date(Date.now() + 24 * 60 * 60 * 1000));
    sim.app.comeBack();
  });
  await expect.poll(shown).not.toBe(before);
  await expect.poll(shown).toContain('today');
  await page.getByRole('heading', { name: 'Today', exact: true }).waitFor();
  await page.getByRole('button', { name: before?.split(',')[0] }).click();
  await page.getByRole('heading', { name: 'Yesterday' }).waitFor();
});

test('what was planned in another tab is there when one comes back, whatever page is open', async () => {
  const app = await openHome('web');
  onTestFinished(app.close);
  const { page, context, backend } = app;
  await openTasks(page);
  await hide(page, true);
  const other = await context.newPage();
  await other.goto(`${backend.url}/home`);
  await addTask(other, 'Order flowers');
  await other.getByText('Saved', { exact: true }).waitFor();
  await pause(page, 3000);
  await hide(page, false);
  await box(page, 'Order flowers').waitFor();
  await page.getByRole('link', { name: 'Today' }).click();
  await box(page, 'Order flowers').waitFor();
});
