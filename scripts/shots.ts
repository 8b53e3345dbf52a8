/**
 * Pictures of the app's screens in the folder `shots`, for looking at them:
 * `npm run shots` takes all, `npm run shots home sign` those whose names hold one of the words, and
 * `npm run shots readme` the README's own picture.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserContextOptions, Page } from 'playwright-core';
import { openSettings, openTasks, passIntroduction, signIn } from '../journeys/people';
import { MOVING, type OpenApp, openApp } from '../journeys/phone';
import { beginALife, furnish, type Hero, ZONE } from './aLife';

interface Shot {
  name: string;
  build: 'web' | 'preview';
  path?: string;
  isSignedOut?: boolean;
  /** What a person does first to see it. */
  reach?(page: Page): Promise<unknown>;
}

/**
 * A string matches any part of a button's name, whatever its case, and the first match is taken; a
 * pattern such as /^Menu/ ties it to the beginning.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();
/**
 * The whole text must match here, and the last match in document order is pressed, so an earlier
 * one of the same wording is passed over.
 */
const words = (page: Page, text: string) => page.getByText(text, { exact: true }).last().click();

const openEmail = async (page: Page) => {
  await passIntroduction(page);
  await page.getByRole('button', { name: 'Login', exact: true }).first().click();
};
/**
 * Gives back a step instead of taking it, so the list of shots can name it and `take` runs it
 * later with its own page.
 */
const fromMenu = (name: RegExp) => async (page: Page) => {
  await press(page, /^Menu/);
  await press(page, name);
};
const inSettings = (name: string | RegExp) => async (page: Page) => {
  await openSettings(page);
  await page.getByText(name).last().click();
};
const folder = (name: RegExp, then?: (page: Page) => Promise<unknown>) => async (page: Page) => {
  await press(page, 'Folders');
  await press(page, name);
  await page.waitForTimeout(1500);
  await then?.(page);
};
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();
const newFolder = async (page: Page) => {
  await press(page, 'Folders');
  await button(page, 'New Folder');
};
const shelf = (name: string) => async (page: Page) => {
  await openTasks(page);
  await press(page, 'Tasks');
  await words(page, name);
};
const newItem = (kind: string) => async (page: Page) => {
  // Without `exact`, 'Add' would match any button with these letters in its name, such as '+ Add
  // Teammate'.
  await page.getByRole('button', { name: 'Add', exact: true }).first().click();
  if (kind === 'Task') return;
  await press(page, 'Create Task');
  await words(page, kind);
};
const tab = (name: string) => (page: Page) => page.getByRole('radio', { name }).first().click();

/**
 * Web shots begin at an address of their own; those of the phone all begin at '/', where `take`
 * puts them, and get on by pressing.
 */
const web = (name: string, path: string, reach?: Shot['reach']): Shot => ({ name, build: 'web', path, reach });
const phone = (name: string, reach?: Shot['reach']): Shot => ({ name, build: 'preview', reach });

const SHOTS: Shot[] = [
  { ...web('register', '/register'), isSignedOut: true },
  { ...web('sign-in', '/login'), isSignedOut: true },
  { ...web('new-password', '/forgotPassword'), isSignedOut: true },
  { ...web('booking', '/calendar/maya@norim.test'), isSignedOut: true },
  { ...phone('introduction'), isSignedOut: true },
  { ...phone('entry', passIntroduction), isSignedOut: true },
  { ...phone('entry-sign-in', openEmail), isSignedOut: true },

  web('home', '/home'),
  web('look-ahead', '/home', (page) => press(page, 'Today')),
  web('add-task', '/home', (page) => page.getByRole('button', { name: 'Add', exact: true }).last().click()),
  web('task', '/home', (page) => press(page, 'Write the menu for the terrace')),
  web('event', '/home', (page) => press(page, 'Lunch with Theo')),
  web('folders', '/folders'),
  web('public-folders', '/folders', (page) => page.getByRole('radio', { name: 'Public' }).click()),
  web('project', '/board/cafe'),
  web('project-automations', '/board/automations/cafe'),
  web('folder', '/board/home'),
  web('folder-details', '/board/BoardInfo/cafe'),
  web('folder-chat', '/board/boardMessages/cafe'),
  web('goal', '/board/alps'),
  web('goal-empty', '/board/sabbatical'),
  web('whiteboard', '/board/plan'),
  web('tasks', '/tasks'),
  web('notes', '/tasks', async (page) => {
    await press(page, 'Tasks');
    await words(page, 'Notes');
  }),
  web('habits', '/routines/own'),
  web('habit-library', '/RoutineTemplatesListScreen'),
  web('new-folder-kind', '/NewBoardStep0'),
  web('new-folder', '/newFolder'),
  web('new-goal', '/NewGoalStep1'),
  web('workspaces', '/ManageWorkspaceScreen'),
  web('profile', '/ProfileScreen'),
  web('post', '/PostDetails/first_ten'),
  web('activity', '/activity'),
  web('activity-community', '/activity', tab('Community')),
  web('activity-messages', '/activity', tab('Messages')),
  web('team', '/team'),
  web('settings', '/settings'),
  web('settings-categories', '/ManageCategoriesScreen'),
  web('settings-integrations', '/IntegrationsScreen'),

  phone('home'),
  phone('menu', (page) => press(page, /^Menu/)),
  phone('look-ahead', (page) => press(page, 'Today')),
  phone('add-task', newItem('Task')),
  phone('add-event', newItem('Event')),
  phone('add-habit', newItem('Habit')),
  phone('task', (page) => press(page, 'Write the menu for the terrace')),
  phone('event', (page) => press(page, 'Lunch with Theo')),
  phone('folders', (page) => press(page, 'Folders')),
  phone('project', folder(/^Opening/)),
  phone('folder', folder(/^Home/)),
  phone('goal', folder(/^Walk/)),
  phone('goal-empty', folder(/^Save/)),
  phone('whiteboard', folder(/^Kitchen/)),
  phone('new-folder', newFolder),
  phone('new-goal', async (page) => {
    await newFolder(page);
    await button(page, 'Goals, projects, whiteboards and templates');
    await page.waitForTimeout(1000);
    await button(page, 'Goal Folder');
    // Waits for the next step to appear, since the button pressed after it bears the same name as
    // the one before: without this the first could be pressed again.
    await page.getByText('Or choose from').waitFor();
    await button(page, 'Goal Folder');
  }),
  phone('tasks', openTasks),
  phone('notes', shelf('Notes')),
  phone('habits', shelf('Habits')),
  phone('stats', fromMenu(/^Stats/)),
  phone('stats-below', async (page) => {
    await fromMenu(/^Stats/)(page);
    // A wheel turns what lies under the pointer, so the pointer goes there first.
    await page.getByText('Tasks Insights').hover();
    await page.mouse.wheel(0, 900);
  }),
  phone('assistant', fromMenu(/assistant/)),
  phone('team', fromMenu(/^Team/)),
  phone('activity', fromMenu(/^Notifications/)),
  phone('activity-community', async (page) => {
    await fromMenu(/^Notifications/)(page);
    await tab('Community')(page);
  }),
  phone('settings', openSettings),
  phone('settings-looks', inSettings('Display & Theme')),
  phone('settings-reminders', inSettings(/^Smart Reminders/)),
  phone('settings-categories', inSettings('Manage Categories')),
  phone('settings-integrations', inSettings('Integrations')),
  phone('settings-calendar', inSettings('Calendar Settings')),
  phone('settings-account', inSettings('Account Information')),
  phone('profile', async (page) => {
    await inSettings('Account Information')(page);
    await press(page, 'Profile');
  }),
];

const size = (width: number, height: number) => ({ viewport: { width, height } });
/**
 * The query goes with the first opening and with each later address, or `take` would drop it at
 * its first `goto`.
 */
const TABLET = { ...size(820, 1180), query: '?tablet=1' };

interface Look extends BrowserContextOptions {
  build: Shot['build'];
  isDark?: boolean;
  isImmersive?: boolean;
  query?: string;
}

/**
 * The key ends each file's name and counts for the words asked for: 'sign' finds
 * `sign-in-web-wide`, and 'phone-dark' all phone pictures in the dark.
 */
const LOOKS: Record<string, Look> = {
  // The web app is always light.
  'web-wide': { build: 'web', ...size(1280, 800) },
  'web-middle': { build: 'web', ...size(820, 1180) },
  'web-narrow': { build: 'web', ...size(390, 844) },
  'phone-light': { build: 'preview' },
  'phone-dark': { build: 'preview', isDark: true },
  'phone-immersive': { build: 'preview', isImmersive: true },
  'tablet-light': { build: 'preview', ...TABLET },
  'tablet-dark': { build: 'preview', isDark: true, ...TABLET },
};

/** Pages open side by side. */
const AT_ONCE = 4;
/**
 * How long one action may wait for its element. A shot whose way is blocked costs this much, then
 * is pictured as it stands.
 */
const PATIENCE_MS = 20_000;
const ROOT = join(import.meta.dirname, '..');
const FOLDER = join(ROOT, 'shots');
/** So long the day greets, before it says its name. */
const HELLO_MS = 7000;
const MORNING = 130;

/**
 * Sets up one backend and one person, lets her phone run first, then has several takers work
 * through the looks. The order matters: what the phone and the invitation leave in the backend is
 * there before the first of these pictures.
 */
async function main(): Promise<void> {
  const wanted = process.argv.slice(2);
  mkdirSync(FOLDER, { recursive: true });
  const app = await openApp('web', '/', MOVING, { NORIM_SEED: 'all', NORIM_LIMITS: 'off' });
  try {
    const maya = await beginALife(app.backend);
    // Her phone tells browsers what is in its calendar.
    const phone = await openAs(app, maya, { build: 'preview', isDark: true });
    await phone.page.waitForTimeout(HELLO_MS);
    // Awaited here, or `finally` would close the app while the picture is still being made.
    if (wanted[0] === 'readme') return await paintReadme(app, maya, phone.page);
    await inviteToTeam(phone.page, 'theo@norim.test');
    await phone.close();
    const isWanted = (text: string) => !wanted.length || wanted.some((word) => text.includes(word));
    const looks = Object.entries(LOOKS);
    const takeAll = async () => {
      // The takers share this one list. `shift` takes a look out before anything is awaited, so
      // none is taken twice: four of the eight begin at once, and whoever is through first takes
      // the fifth, `phone-dark`.
      for (let next = looks.shift(); next; next = looks.shift()) {
        const [look, options] = next;
        const shots = SHOTS.filter(({ name, build }) => build === options.build && isWanted(`${name}-${look}`));
        // Signed out and signed in each get a context of their own, as the shots of a group share
        // one page and what it remembers.
        for (const isSignedOut of [true, false]) {
          const group = shots.filter((shot) => !!shot.isSignedOut === isSignedOut);
          if (!group.length) continue;
          const device = await openAs(app, isSignedOut ? null : maya, options);
          for (const shot of group) await take(device.page, shot, look, options);
          await device.close();
        }
      }
    };
    await Promise.all(Array.from({ length: AT_ONCE }, takeAll));
  } finally {
    await app.close();
  }
}

async function inviteToTeam(page: Page, email: string): Promise<void> {
  await fromMenu(/^Team/)(page);
  await press(page, '+ Add Teammate');
  await page.getByPlaceholder('Enter their email here...').fill(email);
  await press(page, 'Send invite');
  // What was typed is the field's value and not text, so this waits until the page itself lists
  // the address, before the caller closes it.
  await page.getByText(email).waitFor();
}

/** The same day in a browser and, before it, on a phone. */
async function paintReadme(app: OpenApp, maya: Hero, phone: Page): Promise<void> {
  const desk = await openAs(app, maya, { build: 'web', ...size(1280, 800) });
  await desk.page.waitForTimeout(HELLO_MS);
  const [browser, pocket] = await Promise.all(
    [desk.page, phone].map(async (page) => {
      // What is done by now stands above the present.
      await page.getByText('Lunch with Theo').hover();
      // Negative is upwards; the hover has both brought the entry into view and put the pointer
      // over what scrolls.
      await page.mouse.wheel(0, -MORNING);
      await page.waitForTimeout(1000);
      return (await page.screenshot()).toString('base64');
    }),
  );
  // Room for both: a browser picture 1280 wide at 40 ends at 1320, and the phone, 310 with two
  // borders of 9, begins at 1560 − 40 − 328 = 1192, so it covers 128 of the other's right side.
  const { page } = await app.openAnother('web', '/', size(1560, 900));
  await page.setContent(`
    <style>
      body { margin: 0 }
      img { position: absolute; box-shadow: 0 8px 24px #181c2e24, 0 24px 60px #181c2e2e }
    </style>
    <img src="data:image/png;base64,${browser}" style="left: 40px; top: 30px; border-radius: 16px">
    <img src="data:image/png;base64,${pocket}"
      style="right: 40px; bottom: 40px; width: 310px; border: 9px solid #0c0e12; border-radius: 42px">`);
  // Nothing paints a background, so around the pictures and under their shadows the file stays
  // transparent.
  await page.screenshot({ path: join(ROOT, 'docs', 'norim.png'), omitBackground: true });
}

/**
 * Opens a context, prepares it and signs in, in this order; with null for the person it stays
 * signed out. `isDark` and `isImmersive` count only for the preview.
 */
async function openAs(app: OpenApp, person: Hero | null, { build, isDark, isImmersive, query = '', ...options }: Look) {
  const device = await app.openAnother(build, `/${query}`, { timezoneId: ZONE, ...options });
  const { page } = device;
  if (build === 'preview') {
    // The page has already been opened by now, so the reload after this lets the app begin again
    // with what was just set.
    await furnish(page, app.backend, person?.uid, { isDark, isImmersive });
    await page.reload();
  }
  if (person) await signIn(page, person);
  // Set last, so this limit doesn't hold for the sign-in.
  device.context.setDefaultTimeout(PATIENCE_MS);
  return device;
}

/**
 * Each shot loads its address anew, so it doesn't depend on where the one before ended. For
 * example, `home` in `tablet-dark` goes to `/phone/?tablet=1` and becomes `home-tablet-dark.png`.
 * A step that fails is told and the picture is taken all the same, so one blocked way doesn't stop
 * the others.
 */
async function take(page: Page, { name, path = '/', build, reach }: Shot, look: string, { query = '' }: Look) {
  const base = new URL(page.url()).origin + (build === 'preview' ? '/phone' : '');
  const file = `${name}-${look}.png`;
  try {
    await page.goto(base + path + query);
    await page.waitForTimeout(2500);
    await reach?.(page);
    await page.waitForTimeout(1200);
  } catch (error) {
    // The picture shows what is in the way.
    console.error(`${file}: ${String(error).split('\n')[0]}`);
  }
  await page.screenshot({ path: join(FOLDER, file) });
  console.log(`shots/${file}`);
}

// The client would go on renewing its sign-in.
void main().then(() => process.exit());
