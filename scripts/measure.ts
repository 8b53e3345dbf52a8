import type { CDPSession, Page } from 'playwright-core';

/** From a click until something is on the screen, by the page's own clock. */
export function timed(page: Page, target: string, result: string): Promise<number> {
  return page.evaluate(
    async ([target, result]) => {
      const start = performance.now();
      document.querySelector<HTMLElement>(target)?.click();
      while (!document.querySelector(result)) await new Promise(requestAnimationFrame);
      return performance.now() - start;
    },
    [target, result] as const,
  );
}

/** Records how long each frame takes, until the answer is called for them: asking for frames is work as well. */
export async function recordFrames(page: Page): Promise<() => Promise<number[]>> {
  await page.evaluate(() => {
    const frames: number[] = [];
    let last = performance.now();
    let asked = 0;
    const next = (now: number) => {
      frames.push(now - last);
      last = now;
      asked = requestAnimationFrame(next);
    };
    asked = requestAnimationFrame(next);
    const endFrames = () => {
      cancelAnimationFrame(asked);
      return frames.slice(2);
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
  const all = await frames();
  console.log(`     ${all.length} frames, ${all.filter((ms) => ms > 33.5).length} over 33 ms`);
  return all;
}

export function tell<Name extends string>(results: Record<Name, number>, limits: Record<Name, number>): void {
  for (const [name, limit] of Object.entries<number>(limits)) {
    const ms = Math.round(results[name as Name]);
    console.log(`${ms <= limit ? ' ok ' : 'SLOW'} ${name.padEnd(10)}${ms} ms (at most ${limit})`);
  }
}

const ROUNDS = 3;
/** What the app may take, in times of what a plain page takes. */
const MOST = 1.5;

/**
 * Both take turns: the speed of machines, and of one machine during a day, differs more than what is to be found out.
 * The medians are told.
 */
export async function compare<Name extends string>(
  measureApp: (round: number) => Promise<Record<Name, number>>,
  measurePlain: (round: number) => Promise<Record<Name, number>>,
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
    const verdict = times <= MOST ? ' ok ' : 'SLOW';
    console.log(`${verdict} ${name.padEnd(10)}${Math.round(app)} ms, ${times.toFixed(1)} × ${Math.round(plain)}`);
  }
}

const median = (all: number[]) => all.toSorted((a, b) => a - b)[all.length >> 1] ?? Number.NaN;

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

export const average = (all: number[]) => all.reduce((sum, each) => sum + each, 0) / all.length;
