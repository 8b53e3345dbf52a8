/**
 * Pictures of the app's screens in the folder `shots`, for looking at them:
 * `npm run shots` takes all, `npm run shots home sign` those whose names hold one of the words, and
 * `npm run shots readme` the README's own picture.
 */
import { copyFileSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserContextOptions, Page } from 'playwright-core';
import { ownFolder, writeAs } from '../journeys/documents';
import { openSettings, passIntroduction, signUp } from '../journeys/people';
import { openApp } from '../journeys/phone';

interface Shot {
  name: string;
  build: 'web' | 'preview';
  path?: string;
  isSignedOut?: boolean;
  /** What a person does first to see it. */
  reach?(page: Page): Promise<unknown>;
}

const openEmail = async (page: Page) => {
  await passIntroduction(page);
  await page.getByRole('button', { name: 'Login', exact: true }).first().click();
};

const SHOTS: Shot[] = [
  { name: 'register', build: 'web', path: '/register', isSignedOut: true },
  { name: 'sign-in', build: 'web', path: '/login', isSignedOut: true },
  { name: 'introduction', build: 'preview', isSignedOut: true },
  { name: 'entry', build: 'preview', isSignedOut: true, reach: passIntroduction },
  { name: 'entry-sign-in', build: 'preview', isSignedOut: true, reach: openEmail },
  { name: 'settings', build: 'web', path: '/settings' },
  { name: 'settings', build: 'preview', reach: openSettings },
  { name: 'home', build: 'web', path: '/home' },
  { name: 'home', build: 'preview' },
  { name: 'folders', build: 'web', path: '/folders' },
  { name: 'tasks', build: 'web', path: '/tasks' },
];

const DESKTOP = { viewport: { width: 1440, height: 900 } };
const NARROW = { viewport: { width: 390, height: 844 } };
const LIGHT = { colorScheme: 'light' } as const;
const DARK = { colorScheme: 'dark' } as const;

const LOOKS = {
  // The web app is always light.
  web: { wide: { ...DESKTOP, ...LIGHT }, narrow: { ...NARROW, ...LIGHT } },
  preview: { light: LIGHT, dark: DARK },
} satisfies Record<string, Record<string, BrowserContextOptions>>;

const ROOT = join(import.meta.dirname, '..');
const FOLDER = join(ROOT, 'shots');
/** What the README shows. */
const README_SHOT = 'home';

async function main(): Promise<void> {
  const isForReadme = process.argv[2] === 'readme';
  const words = isForReadme ? [README_SHOT] : process.argv.slice(2);
  const wanted = SHOTS.filter(({ name }) => !words.length || words.some((word) => name.includes(word)));
  mkdirSync(FOLDER, { recursive: true });
  const app = await openApp('web', '/', {}, { NORIM_SEED: 'all' });
  for (const build of ['web', 'preview'] as const) {
    for (const [look, options] of Object.entries<BrowserContextOptions>(LOOKS[build])) {
      const shots = wanted.filter((shot) => shot.build === build);
      for (const isSignedOut of [true, false]) {
        const group = shots.filter((shot) => !!shot.isSignedOut === isSignedOut);
        if (!group.length) continue;
        const device = await app.openAnother(build, '/', options);
        if (build === 'preview') await chooseTheme(device.page, look === 'dark');
        if (!isSignedOut) await writeAs(app.backend, await signUp(device), aDay);
        for (const shot of group) await take(device.page, shot, `${shot.name}-${build}-${look}.png`);
        await device.close();
      }
    }
  }
  await app.close();
  if (isForReadme) copyFileSync(join(FOLDER, `${README_SHOT}-web-wide.png`), join(ROOT, 'docs', 'norim.png'));
}

/** Something to do today, from morning to evening. */
function aDay(uid: string): ReturnType<typeof ownFolder> {
  const folder = `cafe-${uid}`;
  const now = new Date();
  const dueDate = [now.getMonth() + 1, now.getDate(), now.getFullYear()]
    .map((part) => `${part}`.padStart(2, '0'))
    .join('-');
  const common = { goalId: folder, userId: uid, dateCreated: Date.now() - 60 * 60 * 1000 };
  const tasks = [
    ['Photograph the dishes', '09:45 am', 60],
    ['Order flowers for Friday', '11:30 am', 45],
    ['Call the landlord', '03:00 pm', 30],
    ['Write the menu for the terrace', '04:30 pm', 90],
  ].map(([text = '', time = '', durationInMinutes = 0], index) => [
    `goals/${folder}/task/${index}`,
    { ...common, text, title: text, time, durationInMinutes, dueDate, hasDueDate: true, isCompleted: false },
  ]);
  const habits = [
    ['Stretch by the window', '08:00 am', 1, 'pray', '#33b864'],
    ['Drink a glass of water', '02:00 pm', 8, 'tint', '#1fa2ff'],
  ].map(([title = '', selectedTime = '', dailyGoal = 1, icon = '', color = ''], index) => [
    `goals/${folder}/routine/${index}`,
    { ...common, title, selectedTime, dailyGoal, icon, bgColors: [color, color], isStartHabit: true },
  ]);
  return {
    ...ownFolder(folder, uid, { title: 'Café', totalRoutines: 2 }),
    ...Object.fromEntries([...tasks, ...habits]),
  };
}

/** Phones begin in dark, whatever the system's choice; the theme is a setting of the app. */
async function chooseTheme(page: Page, isDark: boolean): Promise<void> {
  await page.evaluate((value) => sim.device.store.set('isDarkMode', value), String(isDark));
  await page.reload();
}

async function take(page: Page, { path = '/', build, reach }: Shot, file: string): Promise<void> {
  const base = new URL(page.url()).origin + (build === 'preview' ? '/phone' : '');
  await page.goto(base + path);
  await page.waitForTimeout(2500);
  await reach?.(page);
  await page.waitForTimeout(700);
  await page.screenshot({ path: join(FOLDER, file) });
  console.log(`shots/${file}`);
}

void main();
