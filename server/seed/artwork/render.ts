/** Draws the seed's pictures anew: `npx tsx server/seed/artwork/render.ts [part of a name]`. Needs Chromium. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { drawings } from './drawings';

const folder = join(import.meta.dirname, '../assets');
const wanted = process.argv[2] ?? '';
mkdirSync(folder, { recursive: true });

async function render(): Promise<void> {
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: ['--no-sandbox'],
  });
  const tab = await browser.newPage();
  for (const [name, svg] of Object.entries(drawings())) {
    if (!name.includes(wanted)) continue;
    const base64 = await tab.evaluate(async (source) => {
      const image = new Image();
      image.src = `data:image/svg+xml;utf8,${encodeURIComponent(source)}`;
      await image.decode();
      const canvas = Object.assign(document.createElement('canvas'), { width: image.width, height: image.height });
      canvas.getContext('2d')?.drawImage(image, 0, 0);
      return canvas.toDataURL('image/webp', 0.86).split(',')[1] ?? '';
    }, svg);
    writeFileSync(join(folder, `${name}.webp`), Buffer.from(base64, 'base64'));
  }
  await browser.close();
}

void render();
