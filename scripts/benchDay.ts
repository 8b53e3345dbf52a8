/**
 * How fast the home page answers somebody with 500 tasks, 100 habits and 30 folders, on a day of 200 items. Needs a
 * built web app. The machine should have nothing else to do.
 */
import type { Page } from 'playwright-core';
import { ownFolder, writeAs } from '../journeys/documents';
import { signUp } from '../journeys/people';
import { openApp } from '../journeys/phone';
import { layoutDay } from '../src/home/rules/dayLayout';
import { rowsOfDay, timelineItems, withLength } from '../src/home/rules/timelineRows';
import { buildTimelineTree } from '../src/home/rules/timelineTree';
import { heightOfMinutes } from '../src/tasks/rules/cardLook';

const LIMITS = { layout: 8, start: 1000, tick: 50, day: 50, frame: 33 };
const FOLDERS = 30;
const TASKS = 500;
const HABITS = 100;
const OF_TODAY = { tasks: 160, habits: 40 };
const TODAY = dayAhead(0);

function dayAhead(days: number): string {
  const date = new Date();
  date.setDate(date.getDate() + days);
  return [date.getMonth() + 1, date.getDate(), date.getFullYear()].map((part) => `${part}`.padStart(2, '0')).join('-');
}

const timeOf = (index: number, count: number): string => {
  const minutes = 420 + Math.floor((index / count) * 900);
  const hour = Math.floor(minutes / 60);
  const twoDigits = (value: number) => `${value}`.padStart(2, '0');
  return `${twoDigits(hour % 12 || 12)}:${twoDigits(minutes % 60)} ${hour < 12 ? 'am' : 'pm'}`;
};

const tasks = Array.from({ length: TASKS }, (_, index) => ({
  id: `task-${index}`,
  text: `Task ${index} with some words of its own`,
  dateCreated: Date.now(),
  isCompleted: false,
  hasDueDate: true,
  dueDate: index < OF_TODAY.tasks ? TODAY : dayAhead(1 + (index % 30)),
  time: timeOf(index % OF_TODAY.tasks, OF_TODAY.tasks),
  durationInMinutes: [15, 20, 30, 60][index % 4] ?? 30,
}));
const habits = Array.from({ length: HABITS }, (_, index) => ({
  id: `habit-${index}`,
  title: `Habit ${index}`,
  dailyGoal: 1 + (index % 3),
  icon: 'tint',
  bgColors: ['#1fa2ff', '#1fa2ff'],
  isStartHabit: true,
  selectedTime: timeOf(index, HABITS),
  // The others stand on one weekday, which isn't today's.
  ...(index >= OF_TODAY.habits && { frequency: 'weekly', chosenDays: [{ value: (new Date().getDay() + 3) % 7 }] }),
}));

function items(uid: string) {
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

/** Rows, tree and places of the day, without drawing. */
function layoutTook(): number {
  const times = Array.from({ length: 51 }, () => {
    const start = performance.now();
    const today = timelineItems({
      tasks: tasks.slice(0, OF_TODAY.tasks),
      routines: habits.slice(0, OF_TODAY.habits).map((habit) => withLength(habit as never)),
    });
    layoutDay(buildTimelineTree(rowsOfDay(today, new Date())), (item) => heightOfMinutes(item.durationInMinutes ?? 30));
    return performance.now() - start;
  });
  return times.sort((a, b) => a - b)[25] ?? 0;
}

/** From a click until the same thing shows it, by the page's own clock. */
function timed(page: Page, target: string, attribute: string): Promise<number> {
  return page.evaluate(
    async ([target, attribute]) => {
      const start = performance.now();
      const button = document.querySelector<HTMLElement>(target);
      button?.click();
      while (button?.getAttribute(attribute) !== 'true') await new Promise(requestAnimationFrame);
      return performance.now() - start;
    },
    [target, attribute] as const,
  );
}

/** Of three seconds of scrolling by the wheel. */
async function longestFrame(page: Page): Promise<number> {
  await page.mouse.move(790, 600);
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
  for (let step = 0; step < 90; step++) {
    await page.mouse.wheel(0, 120);
    await page.waitForTimeout(30);
  }
  const frames = await page.evaluate(() => (window as unknown as { frames: number[] }).frames.slice(2));
  console.log(`     ${frames.length} frames, ${frames.filter((ms) => ms > 33.5).length} over 33 ms`);
  return Math.max(...frames);
}

async function main(): Promise<void> {
  const app = await openApp('web', '/', { viewport: { width: 1280, height: 832 } });
  await writeAs(app.backend, await signUp(app), items);
  const { page } = app;
  // The compiler names functions by a helper, which the page doesn't have.
  await page.addInitScript('globalThis.__name = (named) => named');
  await page.reload();
  await page.waitForSelector('[role=checkbox]');
  await page.waitForTimeout(4000);
  await page.reload({ waitUntil: 'commit' });
  const start = await (
    await page.waitForFunction(() => document.querySelector('[role=checkbox]') && performance.now(), undefined, {
      polling: 'raf',
    })
  ).jsonValue();
  await page.waitForTimeout(5000);
  const results = {
    layout: layoutTook(),
    start: Number(start),
    tick: await timed(page, '[role=checkbox]', 'aria-checked'),
    frame: await longestFrame(page),
    day: await timed(page, '[aria-selected=false]', 'aria-selected'),
  };
  await app.close();
  for (const [name, limit] of Object.entries(LIMITS)) {
    const ms = Math.round(results[name as keyof typeof LIMITS] * 10) / 10;
    console.log(`${ms <= limit ? ' ok ' : 'SLOW'} ${name.padEnd(8)}${ms} ms (at most ${limit})`);
  }
}

void main();
