import type { Page } from 'playwright-core';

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

/** Records how long each frame takes; call the answer for those until then. */
export async function recordFrames(page: Page): Promise<() => Promise<number[]>> {
  await page.evaluate(() => {
    const frames: number[] = [];
    Object.assign(window, { frames });
    let last = performance.now();
    const next = (now: number) => {
      frames.push(now - last);
      last = now;
      requestAnimationFrame(next);
    };
    requestAnimationFrame(next);
  });
  return () => page.evaluate(() => (window as unknown as { frames: number[] }).frames.slice(2));
}

export function tell<Name extends string>(results: Record<Name, number>, limits: Record<Name, number>): void {
  for (const [name, limit] of Object.entries<number>(limits)) {
    const ms = Math.round(results[name as Name]);
    console.log(`${ms <= limit ? ' ok ' : 'SLOW'} ${name.padEnd(8)}${ms} ms (at most ${limit})`);
  }
}
