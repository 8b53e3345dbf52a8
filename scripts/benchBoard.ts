/**
 * How fast a project of six columns opens, scrolls and lets its cards be dragged and found, in the browser and with a
 * processor four times slower, as phones have it, beside a plain page of a well-known library for dragging. Needs a
 * built web app. The machine should have nothing else to do. `tsx scripts/benchBoard.ts 1667` takes that many cards a
 * column.
 */
import type { CDPSession, Locator, Page } from 'playwright-core';
import { ownFolder, writeAs } from '../journeys/documents';
import { signUp } from '../journeys/people';
import { MOVING, middleOf, openApp } from '../journeys/phone';
import {
  AT_ONCE_MS,
  average,
  compare,
  longestStop,
  memoryOf,
  recordFrames,
  slowDown,
  timed,
  timedKey,
  workOf,
} from './measure';
import { openPlainPage } from './plainPage';

const COLUMNS = 6;
const CARDS = Number(process.argv[2]) || 167;
/** For what a plain page does without: it reads and saves nothing, and has no clients of a backend. */
const LIMITS = {
  'longest stop while it is read, ms': 150,
  // A plain page's lies anywhere between 0.3 and 1.5.
  'memory of scripts for it, MB': 1.5,
  'memory of all scripts, MB': 18,
  'letter in the search until it is seen, ms': AT_ONCE_MS,
};
const MANY = 500;
const LIMITS_OF_MANY = {
  // Half of it is the browser's keeping the answer for those who watch it.
  'longest stop while it is read, ms': 800,
  'memory of all scripts, MB': 24,
  'longest stop after a drop, ms': 150,
  'letter in the search until it is seen, ms': 2 * AT_ONCE_MS,
};
const FOUND = ':is(dialog, [role=dialog]) [aria-label]';

async function main(): Promise<void> {
  const app = await openApp('web', '/', { ...MOVING, viewport: { width: 1280, height: 832 } });
  const person = await signUp(app);
  await writeAs(app.backend, person, project);
  const { page } = app;
  const plain = await app.context.newPage();
  // The compiler names functions by a helper, which the pages don't have.
  await app.context.addInitScript('globalThis.__name = (named) => named');
  const session = await slowDown(page);
  const plainSession = await slowDown(plain);
  await compare(
    async (round) => {
      await page.bringToFront();
      await page.goto(`${app.backend.url}/folders`);
      await page.getByRole('button', { name: /^launch/ }).waitFor();
      await page.waitForTimeout(8000);
      return measure(page, session, round);
    },
    async (round) => {
      await plain.bringToFront();
      await openPlainPage(plain, 'board', CARDS);
      return measure(plain, plainSession, round);
    },
    CARDS > MANY ? LIMITS_OF_MANY : LIMITS,
  );
  await app.close();
}

async function measure(page: Page, session: CDPSession, round: number) {
  const memory = await memoryOf(session);
  const opened = await timed(page, '[aria-label^=launch]', '[aria-label^="Card 3-"]');
  const reading = await longestStop(page, () => page.waitForTimeout(5000));
  const memoryAfter = await memoryOf(session);
  // Each round's card stays where it was dropped.
  const card = page.getByRole('button', { name: `Card 1-${round + 1} with some words of its own` });
  return {
    'opened, ms': opened,
    'longest stop while it is read, ms': reading,
    'memory of scripts for it, MB': memoryAfter - memory,
    'memory of all scripts, MB': memoryAfter,
    'scrolling, work for each frame, ms': await scroll(page, session, card),
    ...(await carry(page, session, card)),
    'letter in the search until it is seen, ms': await search(page),
  };
}

function project(uid: string): ReturnType<typeof ownFolder> {
  const columns = Array.from({ length: COLUMNS }, (_, index) => ({ id: index + 1, title: `Column ${index + 1}` }));
  const tasks = columns.flatMap(({ id }) =>
    Array.from({ length: CARDS }, (_, position) => [
      `goals/launch/task/${id}-${position}`,
      {
        text: `Card ${id}-${position} with some words of its own`,
        goalId: 'launch',
        userId: uid,
        columnId: id,
        position,
        isCompleted: id === COLUMNS,
        dateCreated: position,
        durationInMinutes: [null, 20, 60, 120][position % 4],
        cover: position % 7 ? null : '#47738f',
      },
    ]),
  );
  return { ...ownFolder('launch', uid, { typeCode: 3, columns }), ...Object.fromEntries(tasks) };
}

/** Work for each frame while a column scrolls. */
async function scroll(page: Page, session: CDPSession, card: Locator): Promise<number> {
  const { x, y } = await middleOf(card);
  await page.mouse.move(x, y);
  const frames = await recordFrames(page);
  const work = await workOf(session, async () => {
    for (let step = 0; step < 100; step++) {
      await page.mouse.wheel(0, step < 50 ? 100 : -100);
      await page.waitForTimeout(16);
    }
  });
  const { length } = await frames();
  await page.waitForTimeout(1000);
  return work / length;
}

/** Over all columns in view, and half the way back. */
async function carry(page: Page, session: CDPSession, card: Locator) {
  const { x, y } = await middleOf(card);
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 20, y, { steps: 3 });
  // With a button down, the test's own mouse would let scripts run in the page before and after each move.
  const moveTo = (x: number, y: number) =>
    session.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y, button: 'left', buttons: 1 });
  const frames = await recordFrames(page);
  const work = await workOf(session, async () => {
    for (let step = 0; step < 180; step++) {
      const way = 1 - Math.abs(1 - step / 120);
      await moveTo(x + 20 + way * 800, y + 150 * Math.sin(step / 9));
      await page.waitForTimeout(8);
    }
  });
  const all = await frames();
  const drop = await longestStop(page, async () => {
    await page.mouse.up();
    await page.waitForTimeout(3000);
  });
  return {
    'carrying, average frame, ms': average(all),
    'carrying, work for each frame, ms': work / all.length,
    'longest stop after a drop, ms': drop,
  };
}

/** Of the letters that find other cards than the one before. */
async function search(page: Page): Promise<number> {
  await page.getByRole('button', { name: 'Search', exact: true }).click();
  await page.waitForTimeout(1000);
  await page.keyboard.type('card 5', { delay: 300 });
  const times: number[] = [];
  for (const [key, first] of [
    ['-', '5-0'],
    ['1', '5-1'],
    ['2', '5-12'],
    ['3', '5-123'],
  ] as const) {
    await page.waitForTimeout(500);
    times.push(await timedKey(page, key, `${FOUND}:first-child[aria-label^="Card ${first} "]`));
  }
  return average(times);
}

void main();
