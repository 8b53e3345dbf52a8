/**
 * How fast a project of six columns opens and lets its cards be dragged, in the browser. Needs a built web app. The
 * machine should have nothing else to do. `tsx scripts/benchBoard.ts 300` takes that many cards a column.
 */
import type { Page } from 'playwright-core';
import { ownFolder, writeAs } from '../journeys/documents';
import { signUp } from '../journeys/people';
import { middleOf, openApp } from '../journeys/phone';
import { recordFrames, tell, timed } from './measure';

const LIMITS = { open: 500, frame: 17 };
const COLUMNS = 6;
const CARDS = Number(process.argv[2]) || 50;

async function main(): Promise<void> {
  const app = await openApp('web', '/', { viewport: { width: 1280, height: 832 } });
  const person = await signUp(app);
  await writeAs(app.backend, person, project);
  const { page } = app;
  // The compiler names functions by a helper, which the page doesn't have.
  await page.addInitScript('globalThis.__name = (named) => named');
  await page.goto(`${app.backend.url}/folders`);
  await page.getByRole('button', { name: /^launch/ }).waitFor();
  await page.waitForTimeout(4000);

  const results = {
    open: await timed(page, '[role=button][aria-label^=launch]', `[aria-label="Column ${COLUMNS}"] [role=checkbox]`),
    frame: await slowFrame(page),
  };
  await app.close();
  tell(results, LIMITS);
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

/** The 95th of a hundred frames, while a card is carried over all columns in view and back. */
async function slowFrame(page: Page): Promise<number> {
  await page.waitForTimeout(2000);
  const { x, y } = await middleOf(page.getByRole('button', { name: 'Card 1-2 with some words of its own' }));
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 20, y, { steps: 3 });
  const frames = await recordFrames(page);
  for (let step = 0; step < 240; step++) {
    const way = 1 - Math.abs(1 - step / 120);
    await page.mouse.move(x + 20 + way * 800, y + 150 * Math.sin(step / 9));
    await page.waitForTimeout(8);
  }
  const all = (await frames()).sort((a, b) => a - b);
  await page.mouse.up();
  console.log(`     ${all.length} frames, the longest ${Math.round(all.at(-1) ?? 0)} ms`);
  return all[Math.floor(all.length * 0.95)] ?? 0;
}

void main();
