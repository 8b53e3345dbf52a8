import type { CDPSession, Page } from 'playwright-core';

/** From a click until something has been painted, by the page's own clock. */
export function timed(page: Page, target: string, result: string): Promise<number> {
  return timeFrom(page, 'click', result, () =>
    page.evaluate((target) => document.querySelector<HTMLElement>(target)?.click(), target),
  );
}

/** The same from a key. */
export const timedKey = (page: Page, key: string, result: string): Promise<number> =>
  timeFrom(page, 'keydown', result, () => page.keyboard.press(key));

async function timeFrom(page: Page, event: string, result: string, act: () => Promise<void>): Promise<number> {
  const watch = await page.evaluateHandle(
    ([event, result]) => {
      const watching = async () => {
        const start = await new Promise<number>((begin) =>
          addEventListener(event, () => begin(performance.now()), { capture: true, once: true }),
        );
        do await new Promise(requestAnimationFrame);
        while (!document.querySelector(result));
        // That frame has yet to be laid out and painted.
        await scheduler.postTask(() => {}, { priority: 'user-blocking' });
        return performance.now() - start;
      };
      return { took: watching() };
    },
    [event, result] as const,
  );
  await act();
  return watch.evaluate(({ took }) => took);
}

/** The longest while in which the page would have answered nobody. */
export async function longestStop(page: Page, act: () => Promise<unknown>): Promise<number> {
  const watch = await page.evaluateHandle(() => {
    const seen = { last: performance.now(), longest: 0, timer: 0 };
    seen.timer = window.setInterval(() => {
      const now = performance.now();
      Object.assign(seen, { last: now, longest: Math.max(seen.longest, now - seen.last) });
    });
    return seen;
  });
  await act();
  return watch.evaluate(({ timer, longest }) => {
    clearInterval(timer);
    return longest;
  });
}

/** Records how long each frame takes, until the answer is called for them: asking for frames is work as well. */
export async function recordFrames(page: Page): Promise<() => Promise<number[]>> {
  await page.evaluate(async () => {
    const frames: number[] = [];
    // A page that stood still takes a while to get going.
    await new Promise(requestAnimationFrame);
    let last = await new Promise(requestAnimationFrame);
    let asked = 0;
    const next = (now: number) => {
      frames.push(now - last);
      last = now;
      asked = requestAnimationFrame(next);
    };
    asked = requestAnimationFrame(next);
    const endFrames = () => {
      cancelAnimationFrame(asked);
      return frames;
    };
    Object.assign(window, { endFrames });
  });
  return () => page.evaluate(() => (window as unknown as { endFrames: () => number[] }).endFrames());
}

/** Of three seconds of scrolling the middle of the page by the wheel. */
export async function framesOfScrolling(page: Page): Promise<number[]> {
  await page.mouse.move(790, 600);
  const frames = await recordFrames(page);
  for (let step = 0; step < 90; step++) {
    await page.mouse.wheel(0, 120);
    await page.waitForTimeout(30);
  }
  return frames();
}

/** One line for each figure. If one is more than it may be, the run fails in the end. Null: it has no limit. */
export function judge(name: string, isMet: boolean | null, figures: string): void {
  if (isMet === false) process.exitCode = 1;
  console.log(`${isMet === null ? '    ' : isMet ? ' ok ' : 'MORE'} ${name.padEnd(48)}${figures}`);
}

export function tell<Name extends string>(results: Record<Name, number>, limits: Record<Name, number>): void {
  for (const [name, limit] of Object.entries<number>(limits)) {
    const figure = Math.round(results[name as Name]);
    judge(name, figure <= limit, `${figure} (at most ${limit})`);
  }
}

const ROUNDS = 5;
/** What the app may take, in times of what a plain page takes. */
const MOST = 1.5;

/**
 * Both take turns: the speed of machines, and of one machine during a day, differs more than what is to be found out.
 * The medians are told. What is within its `ownLimits` passes, whatever the plain page takes.
 */
export async function compare<Name extends string>(
  measureApp: (round: number) => Promise<Record<Name, number>>,
  measurePlain: (round: number) => Promise<Record<Name, number>>,
  ownLimits: Partial<Record<NoInfer<Name>, number>>,
): Promise<void> {
  const ours: Record<Name, number>[] = [];
  const theirs: Record<Name, number>[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    ours.push(await measureApp(round));
    theirs.push(await measurePlain(round));
  }
  for (const name of Object.keys(ours[0] ?? {}) as Name[]) {
    const [app, plain] = [ours, theirs].map((all) => median(all.map((each) => each[name]))) as [number, number];
    const times = app / plain;
    const limit = ownLimits[name];
    const figures = `${app.toFixed(1)}, ${times.toFixed(1)} × ${plain.toFixed(1)}${limit ? ` (or at most ${limit})` : ''}`;
    judge(name, times <= MOST || app <= (limit ?? 0), figures);
  }
}

/** Three frames: nobody tells an answer within them from one within a single frame. */
export const AT_ONCE_MS = 50;

export const median = (all: number[]) => all.toSorted((a, b) => a - b)[all.length >> 1] ?? Number.NaN;

/** Phones are about four times slower than the machines of those who write for them. */
export async function slowDown(page: Page, times = 4): Promise<CDPSession> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: times });
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  return session;
}

/** What the page itself worked during something, in ms: other programs on the machine don't count. */
export const workOf = (session: CDPSession, act: () => Promise<unknown>) => partOf(session, 'TaskDuration', act);

/** The same, of scripts alone. */
export const scriptOf = (session: CDPSession, act: () => Promise<unknown>) => partOf(session, 'ScriptDuration', act);

async function partOf(session: CDPSession, part: string, act: () => Promise<unknown>): Promise<number> {
  const worked = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return 1000 * (metrics.find(({ name }) => name === part)?.value ?? 0);
  };
  const before = await worked();
  await act();
  return (await worked()) - before;
}

/** What scripts hold on to, in MB. */
export async function memoryOf(session: CDPSession): Promise<number> {
  await session.send('HeapProfiler.collectGarbage');
  return (await session.send('Runtime.getHeapUsage')).usedSize / 1e6;
}

export const average = (all: number[]) => all.reduce((sum, each) => sum + each, 0) / all.length;
