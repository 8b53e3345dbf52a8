import type { Locator, Page } from 'playwright-core';

/** As people find them: by their kind and what they are called. */
export const button = (page: Page, name: string | RegExp): Locator => page.getByRole('button', { name, exact: true });
export const box = (page: Page, name: string): Locator => page.getByRole('checkbox', { name, exact: true });
/** Of a project's board. */
export const column = (page: Page, name: string): Locator => page.getByRole('region', { name, exact: true });

/** Answers the question that lies over all else. */
export const confirm = (page: Page, name = 'OK'): Promise<void> =>
  page.getByRole('dialog').last().getByRole('button', { name, exact: true }).click();
