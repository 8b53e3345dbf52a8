/** Draws what phones show of the app before it runs, from its logo: `npx tsx scripts/appPictures.ts`. Needs Chromium. */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';

const FOLDER = 'assets/app';
const SIZE = 1024;
const logo = readFileSync('assets/logo.svg', 'utf8');
const [disc = '', blue = ''] = /<circle[^>]*fill="(.*?)"\/>/.exec(logo) ?? [];
const shapes = logo.replace(/<\/?svg.*?>/g, '').replace(disc, '');
/** Phones colour it themselves, by how opaque it is: the sun stands behind the folder. */
const inWhite = shapes.replace('fill="#FFC04A"', 'fill="#fff" opacity=".6"');

/** The logo's own units, around its middle: iPhones round the corners, Android cuts out a circle or less. */
const PICTURES = {
  icon: { box: '4 2 62 62', content: `<rect width="100" height="100" fill="${blue}"/>${shapes}` },
  front: { box: '-13.500 -15.500 97 97', content: shapes },
  outline: { box: '-13.500 -15.500 97 97', content: inWhite },
  notice: { box: '9 7 52 52', content: inWhite },
  start: { box: '0 0 70 70', content: disc + shapes },
};

async function draw(): Promise<void> {
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: ['--no-sandbox'],
  });
  const tab = await browser.newPage({ viewport: { width: SIZE, height: SIZE } });
  mkdirSync(FOLDER, { recursive: true });
  for (const [name, { box, content }] of Object.entries(PICTURES)) {
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${SIZE}" height="${SIZE}" viewBox="${box}">${content}</svg>`;
    await tab.setContent(`<style>body { margin: 0 }</style>${svg}`);
    writeFileSync(join(FOLDER, `${name}.png`), await tab.screenshot({ omitBackground: true }));
  }
  await browser.close();
}

void draw();
