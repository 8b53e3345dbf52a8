/**
 * How fast the list of tasks answers somebody with 1,000 tasks and 200 notes, in the browser and with a processor four
 * times slower, as phones have it, beside a plain page of a well-known list library. Needs a built web app. The machine
 * should have nothing else to do.
 */
import type { CDPSession, Page } from 'playwright-core';
import { ownFolder, writeAs } from '../journeys/documents';
import { signUp } from '../journeys/people';
import { MOVING, openApp } from '../journeys/phone';
import {
  AT_ONCE_MS,
  average,
  compare,
  framesOfScrolling,
  recordFrames,
  scriptOf,
  slowDown,
  timed,
  timedKey,
} from './measure';
import { openPlainPage } from './plainPage';

const TASKS = 1000;
const NOTES = 200;
const TICKS = 3;
const OPEN_BOX = '[role=checkbox][aria-checked=false]';
const HOUR = 60 * 60 * 1000;

async function main(): Promise<void> {
  const app = await openApp('web', '/', { ...MOVING, viewport: { width: 1280, height: 832 } });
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
    {
      'tick until it is seen, ms': AT_ONCE_MS,
      // Letters come first.
      '… until its tasks are seen, ms': 3 * AT_ONCE_MS,
    },
  );
  await app.close();
}

async function measure(page: Page, session: CDPSession, opener: string) {
  const list = await timed(page, opener, '[role=checkbox]');
  await page.waitForTimeout(2000);

  const ticks: number[] = [];
  const afterTicks: number[] = [];
  for (let count = 0; count < TICKS; count++) {
    const frames = await recordFrames(page);
    const box = `[role=checkbox][aria-label="${await page.locator(OPEN_BOX).first().getAttribute('aria-label')}"]`;
    ticks.push(await timed(page, box, `${box}[aria-checked=true]`));
    await page.waitForTimeout(1500);
    afterTicks.push(...(await frames()));
    await page.waitForTimeout(2000);
  }

  let frames: number[] = [];
  const scripts = await scriptOf(session, async () => {
    frames = await framesOfScrolling(page);
  });
  return {
    'opened, ms': list,
    'tick until it is seen, ms': average(ticks),
    'frames after a tick, ms': average(afterTicks),
    'scrolling, longest frame, ms': Math.max(...frames),
    'scrolling, script for each frame, ms': scripts / frames.length,
    'letter in the search until it is seen, ms': await search(page, (typed) => `input[value$="${typed}"]`),
    '… until its tasks are seen, ms': await search(page, onlyFound),
  };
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

/** What each letter takes out of view, and what it leaves or brings. */
const FOUND: Record<string, [gone: number, there: number]> = { 4: [17, 41], 43: [41, 43], 437: [43, 437] };

function onlyFound(typed: string): string {
  const [gone, there] = FOUND[typed] ?? [];
  return `body:not(:has([aria-label^="Task ${gone} "])) [aria-label^="Task ${there} "]`;
}

/** Of letters that each find other tasks, until the page has this for what has been typed. */
async function search(page: Page, shown: (typed: string) => string): Promise<number> {
  await page.getByPlaceholder('Search...').fill('task ');
  await page.mouse.wheel(0, -100_000);
  const times: number[] = [];
  for (const typed of Object.keys(FOUND)) {
    await page.waitForTimeout(1000);
    times.push(await timedKey(page, typed.slice(-1), shown(typed)));
  }
  return average(times);
}

void main();
