import { join } from 'node:path';
import { build } from 'esbuild';
import type { Page } from 'playwright-core';

const STYLES = `
  body { font: 14px sans-serif; margin: 8px }
  .strip { display: flex; gap: 12px; overflow-x: auto }
  .column { width: 300px; flex: none; background: #eee; border-radius: 12px; padding: 8px }
  .card { background: #fff; border-radius: 10px; padding: 10px; margin-bottom: 8px; box-shadow: 0 1px 3px #0003;
    display: flex; flex-wrap: wrap; gap: 8px }
  .cover { height: 20px; width: 100% }`;

/** Shows a page of `plainPages`, which is made of well-known libraries and nothing else. */
export async function openPlainPage(page: Page, name: string, count: number): Promise<void> {
  const { outputFiles } = await build({
    entryPoints: [join(import.meta.dirname, `plainPages/${name}.tsx`)],
    bundle: true,
    minify: true,
    write: false,
    jsx: 'automatic',
    define: { 'process.env.NODE_ENV': '"production"', COUNT: `${count}` },
  });
  await page.goto('about:blank');
  await page.setContent(`<!doctype html><style>${STYLES}</style><body></body>`);
  await page.addScriptTag({ content: outputFiles[0]?.text ?? '' });
}
