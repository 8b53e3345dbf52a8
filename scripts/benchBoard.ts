/**
 * How fast a project of six columns opens, scrolls and lets its cards be dragged and found, in the browser and with a
 * processor four times slower, as phones have it, beside a plain page of a well-known library for dragging. Needs a built web app. The machine should have nothing else to do.
 * `tsx scripts/benchBoard.ts 1000` takes that many cards a column.
 */
import type { CDPSession, Locator, Page } from 'playwright-core';
import { ownFolder, writeAs } from '../journeys/documents';
import { signUp } from '../journeys/people';
import { middleOf, openApp } from '../journeys/phone';
import { compare, recordFrames, slowDown, timed, workOf } from './measure';
import { openPlainPage } from './plainPage';

const COLUMNS = 6;
const CARDS = Number(process.argv[2]) || 167;

async function main(): Promise<void> {
  const app = await openApp('web', '/', { viewport: { width: 1280, height: 832 } });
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
  );
  await app.close();
}

async function measure(page: Page, session: CDPSession, round: number) {
  let open = 0;
  const opened = await workOf(session, async () => {
    open = await timed(page, '[aria-label^=launch]', `[aria-label="Column ${COLUMNS}"]`);
    await page.waitForTimeout(5000);
  });
  // Each round's card stays where it was dropped.
  const card = page.getByRole('button', { name: `Card 1-${round + 1} with some words of its own` });
  const scrolling = await scroll(page, session, card);
  return { open, opened, scroll: scrolling, ...(await carry(page, session, card)), key: await search(page, session) };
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

/** The 95th of a hundred frames and the work for each, while a card is carried over all columns in view and back. */
async function carry(
  page: Page,
  session: CDPSession,
  card: Locator,
): Promise<Record<'frame' | 'drag' | 'drop', number>> {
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
  const all = (await frames()).sort((a, b) => a - b);
  const drop = await workOf(session, async () => {
    await page.mouse.up();
    await page.waitForTimeout(3000);
  });
  return { frame: all[Math.floor(all.length * 0.95)] ?? 0, drag: work / all.length, drop };
}

/** Work for each letter. */
async function search(page: Page, session: CDPSession): Promise<number> {
  await page.getByRole('button', { name: 'Search', exact: true }).click();
  await page.waitForTimeout(1000);
  const words = 'card 1-12';
  const work = await workOf(session, async () => {
    await page.keyboard.type(words, { delay: 150 });
    await page.waitForTimeout(500);
  });
  return work / words.length;
}

void main();
