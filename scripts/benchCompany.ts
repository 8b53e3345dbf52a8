/**
 * What one person waits must not grow with what others have stored. A company of thirty and a larger one, after some
 * years, are asked what the app asks: `tsx scripts/benchCompany.ts 3000` has two million documents.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startBackendProcess } from '../server/testing/backendProcess';
import type { Filled } from './fillCompany';
import { AT_ONCE_MS, judge, median } from './measure';
import { PlainClient, type Question } from './plainClient';

const FEW = 30;
const MANY = Number(process.argv[2] ?? 300);

const DAY = 24 * 60 * 60 * 1000;
/**
 * Taken once, before the filling starts, so the questions of both companies share the same time
 * bounds.
 */
const NOW = Date.now();

// Exits explicitly, so nothing left open keeps the process alive. Without an argument, exit keeps
// whatever process.exitCode holds; an error thrown on the way gives 1.
main().then(
  () => process.exit(),
  (error) => {
    console.error(error);
    process.exit(1);
  },
);

/**
 * The two companies are measured one after the other, so neither takes processor time from the
 * other. Limits apply to the large one alone; figures of the small one are printed beside them to
 * show the growth.
 */
async function main(): Promise<void> {
  const small = await measure(FEW);
  const large = await measure(MANY);
  console.log(`\n${FEW} → ${MANY} people, ms`);
  for (const [what, figure] of Object.entries(large.waits)) {
    const before = small.waits[what] ?? Number.NaN;
    judge(what, figure <= AT_ONCE_MS, `${before.toFixed(1)} → ${figure.toFixed(1)} (at most ${AT_ONCE_MS})`);
  }
  // Rounded for printing alone, while the limits are held against the exact figures: 500.4 MB
  // prints as 500 and still misses the limit of 500.
  const figures = (name: 'start' | 'memory') => `${Math.round(small[name])} → ${Math.round(large[name])}`;
  judge('start, ms', large.start <= 2000, `${figures('start')} (at most 2000)`);
  judge('memory after all have been at work, MB', large.memory <= 500, `${figures('memory')} (at most 500)`);
}

async function measure(count: number) {
  const folder = mkdtempSync(join(tmpdir(), 'norim-company-'));
  try {
    // The filling runs as a process of its own, and execFileSync waits for its end, so it has
    // exited before the backend first opens the folder.
    const filling = ['--import', 'tsx', join(import.meta.dirname, 'fillCompany.ts'), folder, String(count)];
    // The people come back as JSON on standard output. Node's default buffer of 1 MiB could be too
    // small for a large company, and execFileSync throws when it overflows.
    const printed = execFileSync(process.execPath, filling, { encoding: 'utf8', maxBuffer: 1e8 });
    // On a busy machine the store tells before that how far its index is.
    const people: Filled[] = JSON.parse(printed.trimEnd().split('\n').at(-1) ?? '');
    // The first start looks for what earlier versions left, and for pictures at another address.
    const startAgain = () => startBackendProcess(folder, 0, { NORIM_URL: 'http://127.0.0.1:9099' });
    // Started and fully stopped before the clock begins, so the time below is that of a second
    // start on the same folder.
    await (await startAgain()).stop();
    const begin = performance.now();
    const backend = await startAgain();
    const start = performance.now() - begin;
    const clients = people.map(({ uid, token }) => new PlainClient(backend.url, uid, token));
    // The order matters: waits are taken while the other clients are still quiet, then everybody
    // asks, and memory is read last, while the process still runs and has its entry in /proc.
    const waits = await waitsOf(clients);
    await allAtWork(clients);
    const memory = memoryOf(backend.pid);
    await backend.stop();
    return { start, memory, waits };
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** Several people one after the other, as the first question of somebody takes longest. */
async function waitsOf(clients: PlainClient[]): Promise<Record<string, number>> {
  // Times by name of the question; nine rounds leave nine times under each.
  const times = new Map<string, number[]>();
  const time = async (what: string, work: () => Promise<unknown>) => {
    const begin = performance.now();
    await work();
    times.set(what, [...(times.get(what) ?? []), performance.now() - begin]);
  };
  // Nine people spread evenly over the company: of 30, those at 0, 3, 6, 10, 13, 16, 20, 23 and
  // 26. With fewer than nine, some would be asked twice, and their later answers could be quicker.
  for (let i = 0; i < 9; i++) {
    const index = Math.floor((i * clients.length) / 9);
    const client = clients[index] as PlainClient;
    for (const [what, question] of Object.entries(questionsOf(clients, index)))
      await time(what, () => client.find(question));
    // Goes through the same timer as the questions, so it becomes a row of the report and is held
    // to the same limit.
    await time('a write', () => client.write([{ id: 'new', number: i }]));
  }
  // The median keeps one slow answer out of nine from deciding the figure.
  return Object.fromEntries([...times].map(([what, all]) => [what, median(all)]));
}

/**
 * Twenty workers share one counter. Nothing is awaited between reading and raising it, so no two
 * take the same person: the first twenty take 0 to 19, and whoever finishes first takes 20. A
 * failed question rejects the whole run.
 */
async function allAtWork(clients: PlainClient[]): Promise<void> {
  let next = 0;
  const work = async () => {
    for (let index = next++; index < clients.length; index = next++)
      for (const question of Object.values(questionsOf(clients, index))) await clients[index]?.find(question);
  };
  await Promise.all(Array.from({ length: 20 }, work));
}

/**
 * The keys become the rows of the report and are how main pairs the small company's figures with
 * the large one's, so they must not depend on the person or the company's size.
 */
function questionsOf(clients: PlainClient[], index: number): Record<string, Question> {
  const me = clients[index]?.uid ?? '';
  const folder = `goals/${me}0`;
  // The next person in the list, with the last one paired with the first. In a company of one,
  // this would be the same person.
  const other = clients[(index + 1) % clients.length]?.uid ?? '';
  const isOpen = ['isCompleted', '==', false] as const;
  const newest = (field: string) => ({ orderBy: [field, 'desc'] as const, limit: 20 });
  // The bound lies a day ahead, so documents dated while the filling was running, after NOW was
  // taken, still fall below it.
  const untilNow = (field: string) => [field, '<=', NOW + DAY] as const;
  return {
    'own tasks': {
      collection: 'task',
      isGroup: true,
      where: [
        ['userId', '==', me],
        ['usersArray', 'array-contains', me],
        isOpen,
        ['hasDueDate', '==', true],
        ['dueDate', '>', '0'],
      ],
    },
    'own notes': { collection: 'diary', isGroup: true, where: [['userId', '==', me]] },
    'entries of folders': { collection: `users/${me}/timeline`, where: [['type', '>', 'GOALMATES'], isOpen] },
    'tasks of a folder': { collection: `${folder}/task`, where: [isOpen], ...newest('dateCreated') },
    'all tasks of a folder': { collection: `${folder}/task` },
    'folders for all': {
      collection: 'goals',
      where: [
        isOpen,
        ['access_level', '==', 'PUBLIC'],
        ['isMarkedCompletedByOwner', '==', false],
        untilNow('lastUpdated'),
      ],
      ...newest('lastUpdated'),
    },
    'own open folders': {
      collection: 'goals',
      where: [
        ['userId', '==', me],
        ['access_level', '==', 'PUBLIC'],
      ],
    },
    'the team': { collection: 'users', where: [['teamIds', 'array-contains', me]] },
    'its links': { collection: 'teams', where: [['ownerId', '==', me]] },
    'leader board': {
      collection: 'users',
      where: [['lastUpdatedPoints', '>', NOW - DAY]],
      orderBy: ['lastUpdatedPoints', 'desc'],
      limit: 6,
    },
    'newest posts': { collection: 'posts', where: [untilNow('dateCreated')], ...newest('dateCreated') },
    'posts of a kind': {
      collection: 'posts',
      where: [['categoryId', '==', 'kind3'], untilNow('dateCreated')],
      ...newest('dateCreated'),
    },
    "somebody's posts": {
      collection: 'posts',
      where: [['userId', '==', other], ['isIncognito', '==', false], untilNow('dateCreated')],
      ...newest('dateCreated'),
    },
    threads: {
      collection: 'message_threads',
      where: [
        ['users_array', 'array-contains', me],
        ['hasComments', '==', true],
      ],
      ...newest('lastUpdated'),
    },
    'thread with somebody': {
      collection: 'message_threads',
      where: [
        ['users_array', 'array-contains', me],
        [me, '==', true],
        [other, '==', true],
        ['totalUsers', '==', 2],
      ],
      limit: 1,
    },
    'long chat': {
      collection: 'posts/famous/messages',
      ...newest('dateCreated'),
    },
    'unread news': {
      collection: `users/${me}/notifications`,
      where: [['isRead', '==', false]],
      ...newest('dateCreated'),
    },
    'archived tasks': { collection: 'archived_tasks', where: [['archivedByUserId', '==', me]], limit: 200 },
    events: { collection: `users/${me}/agenda` },
  };
}

/**
 * Resident memory as Linux reports it, in kB, turned into MB: 204800 becomes 200. It needs /proc.
 * Without a VmRSS line the result is NaN, which fails the comparison with the limit instead of
 * passing it.
 */
function memoryOf(pid: number): number {
  const status = readFileSync(join('/proc', String(pid), 'status'), 'utf8');
  return Number(/VmRSS:\s+(\d+)/.exec(status)?.[1]) / 1024;
}
