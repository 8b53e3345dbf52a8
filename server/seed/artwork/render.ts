/** Draws the seed's pictures anew: `npx tsx server/seed/artwork/render.ts [part of a name]`. Needs Chromium. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { breathingSun, nightLake, slowWaves } from '@/habits/rules/timerScenes';
import { drawings } from './drawings';

const folder = join(import.meta.dirname, '../assets');
const wanted = process.argv[2] ?? '';
mkdirSync(folder, { recursive: true });

/**
 * From the app's own rules, not from the animations of the seed.
 */
const scenes = { timer_sun: breathingSun(), timer_waves: slowWaves(), timer_night: nightLake() };

/** The first moment of an animation, as small as the timer's chooser shows it. */
const stillOf = (tab: Page, animation: object): Promise<string> =>
  tab.evaluate((animationData) => {
    // Runs inside the page, so it can use nothing from this module but the animation handed over.
    const container = document.createElement('div');
    document.body.append(container);
    const rendererSettings = { preserveAspectRatio: 'xMidYMid slice' };
    // biome-ignore lint/suspicious/noExplicitAny: the player's own script has put it there
    const { lottie } = globalThis as any;
    lottie.loadAnimation({ container, animationData, autoplay: false, rendererSettings });
    const svg = container.querySelector('svg');
    // The picture's size is later read from these attributes.
    svg?.setAttribute('width', '200');
    svg?.setAttribute('height', '300');
    return svg ? new XMLSerializer().serializeToString(svg) : '';
  }, animation);

async function render(): Promise<void> {
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: ['--no-sandbox'],
  });
  const tab = await browser.newPage();
  // Must come before the first still, which looks for the player among the page's globals.
  await tab.addScriptTag({
    path: join(import.meta.dirname, '../../../node_modules/lottie-web/build/player/lottie_light.js'),
  });
  // All start at once in one tab; each looks only into its own container, so they don't mix.
  const stills = Object.entries(scenes).map(async ([name, scene]) => [name, await stillOf(tab, scene)] as const);
  for (const [name, svg] of [...Object.entries(drawings()), ...(await Promise.all(stills))]) {
    // Any part of a name will do: night takes the background, the wallpaper and the timer's scene.
    if (!name.includes(wanted)) continue;
    const base64 = await tab.evaluate(async (source) => {
      const image = new Image();
      // Unescaped, the # of the first colour would end the address and cut off the drawing.
      image.src = `data:image/svg+xml;utf8,${encodeURIComponent(source)}`;
      // Without waiting, the canvas could be drawn on before there is a picture.
      await image.decode();
      const canvas = Object.assign(document.createElement('canvas'), { width: image.width, height: image.height });
      canvas.getContext('2d')?.drawImage(image, 0, 0);
      // Only what follows the comma is base64.
      return canvas.toDataURL('image/webp', 0.86).split(',')[1] ?? '';
    }, svg);
    writeFileSync(join(folder, `${name}.webp`), Buffer.from(base64, 'base64'));
  }
  await browser.close();
}

void render();
