import { expect, onTestFinished, test } from 'vitest';
import { drag, MOVING, openApp, pause } from './phone';

test('small pieces say what they are, and answer to keys', async () => {
  const { page, close } = await openApp('web', '/gallery?pieces', MOVING);
  onTestFinished(close);
  const day = page.getByRole('button', { name: 'Thursday 12 March, today, events, habits, tasks' });
  await expect.poll(() => day.first().getAttribute('aria-pressed')).toBe('true');

  const tick = page.getByRole('checkbox', { name: 'Order flowers' });
  await tick.press('Space');
  await expect.poll(() => tick.isChecked()).toBe(false);

  await page.getByRole('button', { name: 'Drink a glass of water, 3 of 8' }).press('Enter');
  await page.getByRole('button', { name: 'Drink a glass of water, 4 of 8' }).waitFor();

  await page.getByRole('button', { name: 'Choose', exact: true }).focus();
  await page.keyboard.press('Tab');
  const name = page.getByText('Text', { exact: true });
  await name.waitFor();
  await page.keyboard.press('Escape');
  await name.waitFor({ state: 'detached' });

  const field = page.getByRole('textbox', { name: 'Description' }).first();
  const hidden = () => field.evaluate((box) => box.scrollHeight - box.clientHeight);
  await field.fill('Keep the fish soup. '.repeat(20));
  await expect.poll(hidden).toBe(0);
  await field.fill('Keep it.');
  await expect.poll(async () => (await field.boundingBox())?.height).toBe(56);
});

test('the Tab key goes through a long list in its order, wherever it has been scrolled', async () => {
  const { page, close } = await openApp('web', '/gallery?list', { ...MOVING, viewport: { width: 900, height: 800 } });
  onTestFinished(close);
  await page.getByText('Recipe 1', { exact: true }).waitFor();
  await page.mouse.move(400, 400);
  for (const way of [6000, 6000, -2500]) {
    await page.mouse.wheel(0, way);
    await pause(page, 400);
  }
  const rows = page.getByRole('listitem');
  expect(await rows.count()).toBeLessThan(60);
  const inView = page.getByRole('checkbox').nth(5);
  // In one go: the list still draws rows ahead.
  const name = await inView.evaluate((box: HTMLElement) => {
    box.focus();
    return box.ariaLabel;
  });
  const first = Number(name?.match(/\d+/));
  for (let tab = 0; tab < 6; tab++) await page.keyboard.press('Tab');
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'));
  await expect.poll(focused).toBe(`Recipe ${first + 3} is done`);
});

test('a phone refreshes a list that is pulled down, and offers another try when nothing came', async () => {
  const { page, close } = await openApp('preview', '/gallery?list', MOVING);
  onTestFinished(close);
  await drag(page.getByText('Recipe 2', { exact: true }), 0, 220);
  await page.getByText('Recipes, refreshed 1').waitFor();
  await page.getByRole('button', { name: 'failed' }).click();
  await page.getByRole('alert').getByRole('button', { name: 'Try again' }).click();
  await page.getByText('Recipe 2', { exact: true }).waitFor();
});
