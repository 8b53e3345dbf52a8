/**
 * How fast the list of tasks answers somebody with 1,000 tasks and 200 notes, in the browser and with a processor four
 * times slower, as phones have it. Needs a built web app. The machine should have nothing else to do.
 */
import type { Page } from 'playwright-core';
import { ownFolder, writeAs } from '../journeys/documents';
import { signUp } from '../journeys/people';
import { openApp } from '../journeys/phone';
import { average, framesOfScrolling, recordFrames, scriptOf, slowDown, tell, timed } from './measure';

/** One and a half times what plain pages of well-known list libraries take. `script` is that of each frame. */
const LIMITS = { list: 175, tick: 83, after: 25, frame: 69, script: 21, search: 100 };
const TASKS = 1000;
const NOTES = 200;
const HOUR = 60 * 60 * 1000;

async function main(): Promise<void> {
  const app = await openApp('web', '/', { viewport: { width: 1280, height: 832 } });
  const person = await signUp(app);
  await writeAs(app.backend, person, (uid) => ({ ...ownFolder('errands', uid), ...items(uid) }));
  const { page } = app;
  // The compiler names functions by a helper, which the page doesn't have.
  await page.addInitScript('globalThis.__name = (named) => named');
  await page.goto(`${app.backend.url}/home`);
  await page.getByRole('link', { name: 'Tasks' }).waitFor();
  // Everything has been loaded, as when somebody has looked at the day for a while.
  await page.waitForTimeout(4000);

  const session = await slowDown(page);

  const list = await timed(page, '.frame a[href="/tasks"]', '[role=checkbox]');
  await page.waitForTimeout(2000);

  const framesAfterTick = await recordFrames(page);
  const tick = await timed(page, '[role=checkbox]', '[role=checkbox][aria-checked=true]');
  await page.waitForTimeout(1500);
  const after = average(await framesAfterTick());
  await page.waitForTimeout(3000);

  let frames: number[] = [];
  const script = await scriptOf(session, async () => {
    frames = await framesOfScrolling(page);
  });
  const scrolling = { frame: Math.max(...frames), script: script / frames.length };
  const results = { list, tick, after, ...scrolling, search: await search(page) };
  await app.close();
  tell(results, LIMITS);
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
