/**
 * How fast the list of tasks answers somebody with 1,000 tasks and 200 notes, in the browser and with a processor four
 * times slower, as phones have it, beside a plain page of a well-known list library. Needs a built web app. The machine should have nothing else to do.
 */
import type { CDPSession, Page } from 'playwright-core';
import { ownFolder, writeAs } from '../journeys/documents';
import { signUp } from '../journeys/people';
import { openApp } from '../journeys/phone';
import { average, compare, framesOfScrolling, recordFrames, scriptOf, slowDown, timed } from './measure';
import { openPlainPage } from './plainPage';

const TASKS = 1000;
const NOTES = 200;
const HOUR = 60 * 60 * 1000;

async function main(): Promise<void> {
  const app = await openApp('web', '/', { viewport: { width: 1280, height: 832 } });
  const person = await signUp(app);
  await writeAs(app.backend, person, (uid) => ({ ...ownFolder('errands', uid), ...items(uid) }));
  const { page } = app;
  const plain = await app.context.newPage();
  // The compiler names functions by a helper, which the pages don't have.
  await app.context.addInitScript('globalThis.__name = (named) => named');
  const session = await slowDown(page);
  const plainSession = await slowDown(plain);
  await compare(
    async () => {
      await page.bringToFront();
      await page.goto(`${app.backend.url}/home`);
      await page.getByRole('link', { name: 'Tasks' }).waitFor();
      // Everything has been loaded, as when somebody has looked at the day for a while.
      await page.waitForTimeout(8000);
      return measure(page, session, '.frame a[href="/tasks"]');
    },
    async () => {
      await plain.bringToFront();
      await openPlainPage(plain, 'list', TASKS);
      return measure(plain, plainSession, '[aria-label=Tasks]');
    },
  );
  await app.close();
}

/** `script` is that of each frame while the list scrolls, `frame` the longest of those. */
async function measure(page: Page, session: CDPSession, opener: string) {
  const list = await timed(page, opener, '[role=checkbox]');
  await page.waitForTimeout(2000);

  const framesAfterTick = await recordFrames(page);
  const tick = await timed(page, '[role=checkbox]', '[role=checkbox][aria-checked=true]');
  await page.waitForTimeout(1500);
  const after = average(await framesAfterTick());
  await page.waitForTimeout(3000);

  let frames: number[] = [];
  const scripts = await scriptOf(session, async () => {
    frames = await framesOfScrolling(page);
  });
  return { list, tick, after, frame: Math.max(...frames), script: scripts / frames.length, search: await search(page) };
}

function items(uid: string) {
  const common = { goalId: 'errands', userId: uid, isCompleted: false };
  const tasks = Array.from({ length: TASKS }, (_, index) => [
    `goals/errands/task/${index}`,
    {
      ...common,
      text: `Task ${index} with some words of its own`,
      dateCreated: Date.now() - index * HOUR,
      durationInMinutes: [null, 20, 60, 120][index % 4],
      cover: index % 7 ? null : '#47738f',
      subTasks: index % 3 ? [] : [{ id: '1', text: 'First' }],
    },
  ]);
  const notes = Array.from({ length: NOTES }, (_, index) => [
    `goals/errands/diary/${index}`,
    { ...common, text: `Note ${index}`, dateCreated: Date.now() - index * HOUR },
  ]);
  return Object.fromEntries([...tasks, ...notes]);
}

/** From the last letter until the list shows only what was meant. */
async function search(page: Page): Promise<number> {
  await page.waitForTimeout(1500);
  const field = page.getByPlaceholder('Search...');
  await field.fill('task 43');
  await page.waitForTimeout(1500);
  await page.evaluate(() => {
    const found = () => document.querySelector('[role=checkbox]')?.getAttribute('aria-label')?.startsWith('Task 437');
    const begin = () => {
      const start = performance.now();
      const look = () => {
        if (found()) Object.assign(window, { searchTook: performance.now() - start });
        else requestAnimationFrame(look);
      };
      look();
    };
    addEventListener('keydown', begin, { capture: true, once: true });
  });
  await field.press('7');
  await page.waitForFunction(() => 'searchTook' in window);
  return page.evaluate(() => (window as unknown as { searchTook: number }).searchTook);
}

void main();
