/** How 200 pictures scroll, as large as phones store them. Busy processors make late frames of their own. */
import type { Page } from 'playwright-core';
import { MOVING, openApp } from '../journeys/phone';

const COUNT = 200;
const ADDRESS = '/v0/b/norim-local/o';
/**
 * Four digits complete the last group. An empty string gives the prefix that the uploads extend,
 * and {n} leaves a placeholder in the gallery's address.
 */
const name = (n: string) => `800__800__00000000-0000-4000-8000-00000000${n}`;

void main().then(() => process.exit());

async function main(): Promise<void> {
  const app = await openApp('web', '/download.html', MOVING, { NORIM_SEED: 'none' });
  // Playwright sends the function to the page as text, so it can't reach this module's constants
  // and gets them as its argument.
  await app.page.evaluate(drawAndUpload, { count: COUNT, address: ADDRESS, name: name('') });
  const address = encodeURIComponent(`${app.backend.url}${ADDRESS}/${name('{n}')}?alt=media`);
  for (const build of ['web', 'preview'] as const) {
    const { page, close } = await app.openAnother(build, `/gallery?pictures=${address}&count=${COUNT}`);
    await page.locator('img').first().waitFor();
    await page.waitForTimeout(1500);
    const frames = await scrollThrough(page);
    const late = frames.times.filter((time) => time > 33);
    const longest = Math.max(...frames.times);
    console.log(
      `${build}: ${frames.times.length} frames, ${late.length} over 33 ms, longest ${longest.toFixed(1)} ms; ` +
        `${frames.seen} pictures seen, moved by loading: ${frames.moved.toFixed(4)}`,
    );
    // Closed before the next build opens, so the two don't compete for the processor.
    await close();
  }
  await app.close();
}

/** In the page, which can draw: photos with so much detail that each takes some 400 kB. */
async function drawAndUpload({ count, address, name }: { count: number; address: string; name: string }) {
  const signUp = await fetch('/identitytoolkit.googleapis.com/v1/accounts:signUp?key=local', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ email: 'bench@norim.test', password: 'bench-password', returnSecureToken: true }),
  });
  const { idToken } = await signUp.json();
  const canvas = Object.assign(document.createElement('canvas'), { width: 1280, height: 960 });
  const pen = canvas.getContext('2d') as CanvasRenderingContext2D;
  for (let n = 0; n < count; n++) {
    // Colours and places follow from n and i alone, so the drawing repeats from run to run: for n
    // = 1 and i = 1 the rectangle lies at 478, 89.
    for (let i = 0; i < 9000; i++) {
      pen.fillStyle = `hsl(${(n * 37 + i / 90) % 360} ${40 + (i % 50)}% ${20 + ((i * 7) % 60)}%)`;
      pen.fillRect((i * 7919 * (n + 1)) % 1280, (i * 104729) % 960, 5 + (i % 60), 5 + (i % 40));
    }
    const photo = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.8));
    const facts = JSON.stringify({ contentType: 'image/jpeg', cacheControl: 'no-store' });
    // A multipart body written by hand: the facts as JSON, then the picture's bytes. The boundary
    // x must match the header below, and the empty line ends a part's headers even where there are
    // none.
    const parts = [
      '--x\r\ncontent-type: application/json\r\n\r\n',
      facts,
      '\r\n--x\r\n\r\n',
      photo ?? '',
      '\r\n--x--\r\n',
    ];
    await fetch(`${address}?name=${name}${String(n).padStart(4, '0')}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${idToken}`, 'content-type': 'multipart/related; boundary=x' },
      body: new Blob(parts),
    });
  }
}

async function scrollThrough(page: Page) {
  return page.evaluate(async () => {
    let moved = 0;
    const watch = new PerformanceObserver((list) => {
      for (const entry of list.getEntries()) moved += (entry as PerformanceEntry & { value: number }).value;
    });
    // Shifts from before this call aren't reported, so the first loading of the page stays out of
    // the sum.
    watch.observe({ type: 'layout-shift' });
    // Takes the first div with over 1000 pixels to scroll. If there is none, the loop is skipped
    // and no frames are returned.
    const list = [...document.querySelectorAll('div')].find((each) => each.scrollHeight > each.clientHeight + 1000);
    const seen = new Set<string>();
    const times: number[] = [];
    let last = performance.now();
    // The height is read anew at each step, as it may change while pictures load.
    while (list && list.scrollTop + list.clientHeight < list.scrollHeight - 5) {
      list.scrollTop += 40;
      await new Promise(requestAnimationFrame);
      const now = performance.now();
      times.push(now - last);
      last = now;
      // Looked at every tenth frame to disturb the timing less. A failed picture is complete too,
      // but has no natural width; the set counts an address once, however often it comes into
      // view.
      if (times.length % 10 === 0) {
        for (const image of document.images) if (image.complete && image.naturalWidth) seen.add(image.src);
      }
    }
    watch.disconnect();
    return { times, moved, seen: seen.size };
  });
}
