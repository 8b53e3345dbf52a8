import type { Locator, Page } from 'playwright-core';

/** As people find them: by their kind and what they are called. */
export const button = (page: Page, name: string | RegExp): Locator => page.getByRole('button', { name, exact: true });
export const box = (page: Page, name: string): Locator => page.getByRole('checkbox', { name, exact: true });
/** Of a project's board. */
export const column = (page: Page, name: string): Locator => page.getByRole('region', { name, exact: true });

/** Answers the question that lies over all else. */
export const confirm = (page: Page, name = 'OK'): Promise<void> =>
  page.getByRole('dialog').last().getByRole('button', { name, exact: true }).click();

/** From the menu of the page or the record that was opened last. */
export async function choose(page: Page, action: string): Promise<void> {
  await button(page, 'More').last().click();
  await page.getByRole('dialog').getByRole('button', { name: action, exact: true }).click();
}

/** To whoever is being talked to. */
export async function say(page: Page, text: string): Promise<void> {
  await page.getByLabel('Type something...').fill(text);
  await button(page, 'Send message').click();
}
