import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { openApp, pause } from './phone';

/** The colours of all that the page shows, each with its place. */
const paint = (page: Page) =>
  page.evaluate(() => {
    // These play on by themselves.
    const isAnimation = (element: Element) => !!element.closest('svg[preserveAspectRatio]');
    // Long lists go on drawing rows ahead, as far as there is time.
    const isLongList = (element: Element) =>
      !!element.closest('[role=radiogroup]')?.querySelector('[role=radio][aria-label=car]');
    return [...document.querySelectorAll('#root *')]
      .filter((element) => !isAnimation(element) && !isLongList(element))
      .map((element) => {
        const { color, fill, backgroundColor, backgroundImage, borderColor, boxShadow } = getComputedStyle(element);
        // The clock goes on between two looks.
        const words = element.children.length ? '' : element.textContent?.replace(/\d\d:\d\d/, '');
        return [element.tagName, words, color, fill, backgroundColor, backgroundImage, borderColor, boxShadow].join(
          ' ',
        );
      });
  });

/** Once all has been loaded and has stopped moving. */
async function settled(page: Page): Promise<string[]> {
  await page.getByRole('radio', { name: 'car', exact: true }).waitFor();
  for (let last = await paint(page); ; ) {
    await pause(page, 1000);
    const now = await paint(page);
    if (now.join() === last.join()) return now;
    last = now;
  }
}

test('an open screen that turns from dark to light looks as if it had been opened in light', async () => {
  const app = await openApp('preview', '/gallery');
  onTestFinished(app.close);
  const { page } = app;
  const dark = await settled(page);
  await page.getByRole('button', { name: 'Dark', exact: true }).press('Enter');
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  const turned = await settled(page);

  await page.evaluate(() => sim.device.store.set('isDarkMode', 'false'));
  await page.reload();
  const opened = await settled(page);
  expect(opened).not.toEqual(dark);
  expect(turned).toEqual(opened);
});
