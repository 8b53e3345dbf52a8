import { expect, onTestFinished, test } from 'vitest';
import { openHome } from './newcomers';
import { openAccount, waitForHome } from './people';

test.each(['web', 'preview'] as const)('tell others about oneself: %s', async (build) => {
  const app = await openHome(build);
  onTestFinished(app.close);
  const { page } = app;
  await openAccount(page);
  await page.getByRole('button', { name: 'Profile' }).click();

  const edit = async (what: string) => {
    await page.getByRole('button', { name: 'Edit', exact: true }).click();
    await page.getByRole('button', { name: what, exact: true }).click();
  };
  await edit('Name');
  await page.getByPlaceholder('What is your name?').fill('   ');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Required').waitFor();
  await page.getByPlaceholder('What is your name?').fill(' Maya L. ');
  await page.getByRole('button', { name: 'Save' }).click();
  await edit('About me');
  await page.getByPlaceholder('Tell others about yourself...').fill('I bake bread.');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('I bake bread.').last().waitFor();

  const chooser = page.waitForEvent('filechooser');
  await edit('Profile picture');
  await (await chooser).setFiles('assets/logo.svg');
  const picture = page.locator('img[src*="800__800__"]').last();
  // A drawing becomes a photo: nobody is shown what could stop their page.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1024);
  const another = page.waitForEvent('filechooser');
  await edit('Profile picture');
  const buffer = Buffer.from('/wpBQCQIBAEAPABLGIsVgF3U/wAYkq6aQAI=', 'base64');
  await (await another).setFiles({ name: 'bread.jxl', mimeType: 'image/jxl', buffer });
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(8);

  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('heading', { name: 'Settings' }).waitFor();
  await page.goto(app.backend.url + (build === 'web' ? '/home' : '/phone'));
  await waitForHome(page);
  await openAccount(page);
  await page.getByRole('button', { name: 'Profile' }).click();
  await page.getByText('I bake bread.').waitFor();
  await page.getByRole('heading', { name: 'Maya L.' }).waitFor();
});
