/**
 * How fast the home page answers somebody with 500 tasks, 100 habits, 200 events and 30 folders, on a day of 200 items.
 * Needs the built apps. The machine should have nothing else to do.
 */
import type { Page } from 'playwright-core';
import { ownFolder, writeAs } from '../journeys/documents';
import { signIn, signUp } from '../journeys/people';
import { MOVING, openApp } from '../journeys/phone';
import { framesOfScrolling, judge, tell, timed } from './measure';

/**
 * The names must match those of the results in main, where both are handed to tell.
 */
const LIMITS = {
  'start, ms': 1000,
  'tick until it is seen, ms': 50,
  'another day, ms': 50,
  'scrolling, longest frame, ms': 33,
};
/** Percent, after an hour of looking at the clock. */
const MAY_GROW = 10;

const FOLDERS = 30;
/**
 * Today's shares of tasks, habits and events add up to the day's 200 items: 140 + 40 + 20. The
 * rest are stored too, but fall on other days.
 */
const TASKS = { all: 500, today: 140 };
const HABITS = { all: 100, today: 40 };
const EVENTS = { all: 200, today: 20 };
const MINUTE = 60_000;

async function main(): Promise<void> {
  // Browsers know the events that a phone has left for them.
  const app = await openApp('preview', '/', MOVING);
  // Start times cross into the page as milliseconds and become Date objects there.
  await app.page.evaluate((events) => {
    sim.calendar.access = 'granted';
    sim.calendar.events = events.map(({ start, ...event }) => ({ ...event, start: new Date(start) }));
  }, events());
  const person = await signUp(app);
  await writeAs(app.backend, person, items);
  await app.page.waitForTimeout(3000);

  const { page } = await app.openAnother('web', '/', { viewport: { width: 1280, height: 832 } });
  await signIn(page, person);
  // The compiler names functions by a helper, which the page doesn't have.
  await page.addInitScript('globalThis.__name = (named) => named');
  // An init script takes effect with the next navigation, so the reload below both applies it and
  // begins the measured start.
  await page.waitForTimeout(4000);
  // Returns once the navigation is committed; the default would wait for the load event, and the
  // polling below would begin too late.
  await page.reload({ waitUntil: 'commit' });
  // Gives nothing until a checkbox exists, then the page's own clock, which counts from the start
  // of the navigation. The way between test and page therefore adds nothing, and polling by frame
  // makes it exact to about one frame.
  const isThere = () => document.querySelector('[role=checkbox]') && performance.now();
  const start = Number(await (await page.waitForFunction(isThere, undefined, { polling: 'raf' })).jsonValue());
  await page.waitForTimeout(5000);
  // Awaited from top to bottom: the tick and the scrolling come before the last entry moves to
  // another day. Its :not keeps a pressed button for today from counting as the new day.
  const results = {
    'start, ms': start,
    'tick until it is seen, ms': await timed(page, '[role=checkbox]', '[role=checkbox][aria-checked=true]'),
    'scrolling, longest frame, ms': Math.max(...(await framesOfScrolling(page))),
    'another day, ms': await timed(page, '[aria-pressed=false]', '[aria-pressed=true]:not([aria-label*=today])'),
  };
  tell(results, LIMITS);
  // Comes after the timings because it replaces the page's clock and reloads.
  const growth = await growthInAnHour(page);
  await app.close();
  judge('more memory after an hour, %', growth <= MAY_GROW, `${growth.toFixed(1)} (at most ${MAY_GROW})`);
}

/**
 * Local date as MM-DD-YYYY. setDate rolls over the end of a month: three days after 30 January
 * gives 02-02.
 */
function dayAhead(days: number): string {
  const date = new Date();
  date.setDate(date.getDate() + days);
  return [date.getMonth() + 1, date.getDate(), date.getFullYear()].map((part) => `${part}`.padStart(2, '0')).join('-');
}

/** Spread from seven in the morning to ten in the evening. */
const minuteOf = (index: number, count: number): number => 420 + Math.floor(((index % count) / count) * 900);

/**
 * Twelve-hour time with two digits. Index 70 of 140 is minute 870, so 02:30 pm; index 15 of 40 is
 * minute 757, where 12 % 12 is 0 and the fallback makes it 12:37 pm.
 */
function timeOf(index: number, count: number): string {
  const minutes = minuteOf(index, count);
  const hour = Math.floor(minutes / 60);
  const twoDigits = (value: number) => `${value}`.padStart(2, '0');
  return `${twoDigits(hour % 12 || 12)}:${twoDigits(minutes % 60)} ${hour < 12 ? 'am' : 'pm'}`;
}

function events() {
  return Array.from({ length: EVENTS.all }, (_, index) => {
    // Later events go round the next seven days: index 20 lands seven days ahead, index 21 one day
    // ahead.
    const ahead = index < EVENTS.today ? 0 : 1 + (index % 7);
    // Hours beyond 24 roll into later days by the local calendar, so this stays midnight even when
    // the clocks change in between.
    const midnight = new Date().setHours(24 * ahead, 0, 0, 0);
    const start = midnight + minuteOf(index, EVENTS.today) * MINUTE;
    const plain = { notes: '', allDay: false, calendarId: 'calendar-1' };
    return { ...plain, id: `event-${index}`, title: `Event ${index}`, start, minutes: 30 + (index % 4) * 30 };
  });
}

function items(uid: string) {
  const tasks = Array.from({ length: TASKS.all }, (_, index) => ({
    id: `task-${index}`,
    text: `Task ${index} with some words of its own`,
    dateCreated: Date.now(),
    isCompleted: false,
    hasDueDate: true,
    dueDate: dayAhead(index < TASKS.today ? 0 : 1 + (index % 30)),
    time: timeOf(index, TASKS.today),
    durationInMinutes: [15, 20, 30, 60][index % 4] ?? 30,
  }));
  // Habits from index 40 on are weekly, three weekdays after today: on a Friday, (5 + 3) % 7 gives
  // 1, Monday.
  const habits = Array.from({ length: HABITS.all }, (_, index) => ({
    id: `habit-${index}`,
    title: `Habit ${index}`,
    dailyGoal: 1 + (index % 3),
    icon: 'tint',
    bgColors: ['#1fa2ff', '#1fa2ff'],
    isStartHabit: true,
    selectedTime: timeOf(index, HABITS.today),
    // The others stand on one weekday, which isn't today's.
    ...(index >= HABITS.today && { frequency: 'weekly', chosenDays: [{ value: (new Date().getDay() + 3) % 7 }] }),
  }));
  // Deals items out to the folders in turn: task-31 becomes goals/folder-1/task/task-31.
  const inFolder = (kind: string) => (item: { id: string }, index: number) => {
    const goalId = `folder-${index % FOLDERS}`;
    return [`goals/${goalId}/${kind}/${item.id}`, { ...item, goalId, userId: uid }];
  };
  const folders = Array.from({ length: FOLDERS }, (_, index) =>
    ownFolder(`folder-${index}`, uid, { totalRoutines: 4 }),
  );
  return {
    ...Object.assign({}, ...folders),
    ...Object.fromEntries([...tasks.map(inFolder('task')), ...habits.map(inFolder('routine'))]),
  };
}

async function growthInAnHour(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  // Garbage is collected first, so the figure is what the page still holds on to.
  const used = async () => {
    await session.send('HeapProfiler.collectGarbage');
    return (await session.send('Runtime.getHeapUsage')).usedSize;
  };
  // Installed before the reload, so the page sets its timers on the simulated clock from the
  // beginning.
  await page.clock.install();
  await page.reload();
  await page.locator('[role=checkbox]').first().waitFor();
  // Each jump wakes what waits once: a page that is only looked at, refresh by refresh.
  const pass = async (minutes: number) => {
    // Six jumps of ten seconds a minute, so an hour is 360 jumps.
    for (let refresh = 0; refresh < minutes * 6; refresh++) await page.clock.fastForward(MINUTE / 6);
  };
  // Two minutes pass before the first figure, so what the page builds up at the beginning doesn't
  // count as growth.
  await pass(2);
  const before = await used();
  await pass(60);
  return ((await used()) / before - 1) * 100;
}

void main();
