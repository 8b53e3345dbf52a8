/**
 * How a whiteboard moves, in the browser and with a slowed processor, as phones have it. Needs a built web app. The
 * machine should have nothing else to do. `tsx scripts/benchWhiteboard.ts larger` takes another of the cases below.
 */
import type { Page } from 'playwright-core';
import { storedBoard } from '../journeys/boards';
import { ownFolder, writeAs } from '../journeys/documents';
import { signUp } from '../journeys/people';
import { MOVING, openApp } from '../journeys/phone';
import type { WhiteboardConnection, WhiteboardNode } from '../src/whiteboard/records';
import { endOf } from '../src/whiteboard/rules/connections';
import { average, judge, median, recordFrames, slowDown, tell } from './measure';

/** At most one and a half times what the best known whiteboards take. */
const LIMITS = {
  'panning, average frame, ms': 25,
  'panning, longest frame, ms': 135,
  'zooming, average frame, ms': 25,
  'carrying one, average frame, ms': 25,
  'longest frame after its drop, ms': 150,
  'carrying fifty, average frame, ms': 25,
  'longest frame after their drop, ms': 270,
};
/**
 * How much slower the processor is, how many nodes there are, and how much longer frames may take then. Others see a
 * drop once all of the board has reached them: it is stored as one text.
 */
const CASES = {
  usual: { slowness: 4, count: 1000, times: 1, seenMs: 200 },
  slower: { slowness: 6, count: 1000, times: 1.5, seenMs: 300 },
  larger: { slowness: 4, count: 10_000, times: 3, seenMs: 1000 },
};
const CASE = CASES[(process.argv[2] ?? 'usual') as keyof typeof CASES];
const APART = 220;
const SCALE = 0.4;
/** A little left of the node that is moved until another window shows it. */
const EDGE = [3 * APART + 21, APART + 39 + 75] as const;

async function main(): Promise<void> {
  const app = await openApp('web', '/', { ...MOVING, viewport: { width: 1440, height: 900 } });
  const person = await signUp(app);
  await writeAs(app.backend, person, (uid) => ownFolder('board', uid, { typeCode: 2, title: 'A large board' }));
  const stored = await storedBoard(app.backend, person, 'board');
  const nodes = Array.from({ length: CASE.count }, (_, index) => makeNode(index));
  await stored.write(
    nodes,
    Array.from({ length: 0.3 * CASE.count }, (_, index) => makeArrow(nodes, index)),
  );
  await stored.close();

  const { page, context } = app;
  // The compiler names functions by a helper, which the page doesn't have.
  await context.addInitScript('globalThis.__name = (named) => named');
  const other = await context.newPage();
  await open(other, app.backend.url);
  await page.bringToFront();
  await open(page, app.backend.url);
  await slowDown(page, CASE.slowness);

  const pan = await framesOf(page, () => turnWheel(page, { deltaX: 20, deltaY: 10 }));
  const zoom = await framesOf(page, () => turnWheel(page, { deltaY: 0.6, ctrlKey: true }));
  const seen = await timeUntilSeen(page, other);
  const one = await carry(page, 5 * APART + 100, 2 * APART + 100);
  const fifty = await carryFifty(page);
  await app.close();
  tell(
    {
      'panning, average frame, ms': average(pan),
      'panning, longest frame, ms': Math.max(...pan),
      'zooming, average frame, ms': average(zoom),
      'carrying one, average frame, ms': average(one.moving),
      'longest frame after its drop, ms': Math.max(...one.dropping),
      'carrying fifty, average frame, ms': average(fifty.moving),
      'longest frame after their drop, ms': Math.max(...fifty.dropping),
    },
    Object.fromEntries(Object.entries(LIMITS).map(([name, ms]) => [name, Math.round(ms * CASE.times)])),
  );
  judge('a drop until others see it, ms', seen <= CASE.seenMs, `${seen} (at most ${CASE.seenMs})`);
  // The client that stored the board leaves timers behind.
  process.exit();
}

function makeNode(index: number): WhiteboardNode {
  const isGeometry = index % 4 === 0;
  return {
    id: `UNKNOWN-${index}`,
    type: isGeometry ? 13 : 4,
    isGeometry,
    ...(isGeometry && { radius: 75 }),
    x: (index % 40) * APART + ((index * 37) % 40),
    y: Math.floor(index / 40) * APART + ((index * 53) % 40),
    width: 150,
    height: 150,
    fill: ['#FFB800', '#ffffff', '#7cc4ff', '#ff9d9d', '#a8e6a1'][index % 5],
    text: `Idea ${index}: a short note about the trip, who brings what, and where we meet on Saturday`,
    use3dStyle: true,
  };
}

function makeArrow(nodes: WhiteboardNode[], index: number): WhiteboardConnection {
  const [from, to] = [nodes[index * 3], nodes[index * 3 + (index % 2 ? 1 : 40)]] as [WhiteboardNode, WhiteboardNode];
  const look = { strokeWidth: 1, curvePower: 0.1, pointerAtEnding: true };
  return { id: `ARROW_${from.id}_${to.id}_0_`, from: endOf(from), to: endOf(to), ...look };
}

async function open(page: Page, address: string): Promise<void> {
  await page.goto(`${address}/board/board`);
  await page.locator('#stage-parent canvas').first().waitFor();
  await page.waitForTimeout(2000);
}

async function framesOf(page: Page, act: () => Promise<unknown>): Promise<number[]> {
  const frames = await recordFrames(page);
  await act();
  const all = await frames();
  await page.waitForTimeout(1000);
  return all;
}

/** There and back, one turn each frame. */
const turnWheel = (page: Page, turn: { deltaX?: number; deltaY: number; ctrlKey?: boolean }, count = 240) =>
  page.evaluate(
    async ({ count, turn }) => {
      const board = document.getElementById('stage-parent');
      for (let index = 0; index < count; index++) {
        const way = index < count / 2 || count === 1 ? 1 : -1;
        const change = { deltaX: (turn.deltaX ?? 0) * way, deltaY: turn.deltaY * way, ctrlKey: turn.ctrlKey };
        const place = { clientX: 0, clientY: 0, bubbles: true, cancelable: true };
        board?.dispatchEvent(new WheelEvent('wheel', { ...change, ...place }));
        await new Promise(requestAnimationFrame);
      }
    },
    { count, turn },
  );

/** From letting go of a node until another window shows it there: the saving counts, too. */
async function timeUntilSeen(page: Page, other: Page): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < 9; round++) {
    const seen = other.evaluate(async ([left, top]) => {
      const tiles = [...document.querySelectorAll<HTMLCanvasElement>('#stage-parent canvas')];
      const copy = Object.assign(document.createElement('canvas'), { width: 120, height: 1 }).getContext('2d');
      // Across the edge that moves.
      const look = () => {
        for (const tile of tiles) {
          const { x, y, bottom } = tile.getBoundingClientRect();
          if (y <= top && top < bottom) copy?.drawImage(tile, x - left, y - top);
        }
        return `${copy?.getImageData(0, 0, 120, 1).data}`;
      };
      const before = look();
      // No frames come to a window in the background.
      while (look() === before) await new Promise((later) => setTimeout(later, 4));
      return Date.now();
    }, EDGE);
    const [x, y] = [3 * APART + 31 + 75 + 10 * round, APART + 39 + 75];
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.mouse.move(x + 10, y, { steps: 3 });
    const start = Date.now();
    await page.mouse.up();
    times.push((await seen) - start);
    await page.waitForTimeout(500);
  }
  return median(times);
}

/** Caught by the band, then dragged by one of them, with their arrows. */
async function carryFifty(page: Page) {
  await page.mouse.click(1430, 400);
  await turnWheel(page, { deltaY: 100 * (1 - SCALE), ctrlKey: true }, 1);
  await page.waitForTimeout(1500);
  await page.mouse.move((9 * APART - 10) * SCALE, 110);
  await page.mouse.down();
  await page.mouse.move(1430, 640, { steps: 5 });
  await page.mouse.up();
  await page.getByRole('button', { name: 'Group' }).waitFor();
  return carry(page, (11 * APART + 80) * SCALE, (3 * APART + 80) * SCALE);
}

/** The frames while what lies there is carried, and those after its drop. */
async function carry(page: Page, x: number, y: number) {
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 10, y, { steps: 3 });
  const moving = await framesOf(page, async () => {
    for (let step = 0; step < 200; step++) await page.mouse.move(x - step, y + 40 * Math.sin(step / 9));
  });
  const dropping = await framesOf(page, async () => {
    await page.mouse.up();
    await page.waitForTimeout(1500);
  });
  return { moving, dropping };
}

void main();
