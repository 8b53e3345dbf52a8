import { expect } from 'vitest';
import { KINDS } from '@/data/records';
import { DAY, dayText } from '@/dates/rules/days';
import { documentTable, type Rights } from '../access/documentTable';
import { functions as known, services } from '../functions/functions';
import {
  backend,
  commit,
  functions,
  headers,
  makeFolder,
  me,
  moveOn,
  nobodyWaitsWhile,
  sync,
  write,
} from '../testing/heavyRequests';

const FOLDER = 'kinds';
const today = dayText(Math.floor(Date.now() / DAY));

/** Letters that some kind or other takes at most, with room for the rest of the record. */
const SIZES = [1_900_000, 298_000, 198_000, 98_000, 48_000, 18_000, 1000];

/** With all that one kind or other asks for. */
function recordWith(letters: number): object {
  const people = ['userId', 'ownerId', 'createdBy', 'ranBy', 'fromUserId', 'toUserId'].map((field) => [field, me()]);
  return {
    ...Object.fromEntries(people),
    admins: [me()],
    goalId: FOLDER,
    status: 'OWNER',
    text: 'Run',
    title: 'Run',
    isRead: false,
    isCompleted: false,
    trigger: { property: {} },
    action: { typeCode: 'Archive Task' },
    humanReadableString: 'when …',
    task: {},
    at: Date.now(),
    paths: [`goals/${FOLDER}/task/t`],
    ...{ template: 'ACCOUNT_DELETED', email: 'ann@norim.test', subject: 'Hello' },
    filler: 'x'.repeat(letters),
  };
}

/** Only who looks after the catalogues writes these, and talks between two have no room for anything else. */
const isForAnybody = ([kind, { create }]: [string, Rights]) => !!create && !/template|categories|thread/.test(kind);

async function storeLargest(): Promise<number> {
  await makeFolder(FOLDER);
  const ids: Record<string, string | undefined> = {
    u: me(),
    g: FOLDER,
    team: `${me()}_${me()}`,
    c: `${me()}_0`,
    day: today,
  };
  for (const [kind] of Object.entries(documentTable).filter(isForAnybody)) {
    const path = kind.replace(/\{(\w+)\}/g, (_, name) => ids[name] ?? name);
    let status = 0;
    for (const size of SIZES) {
      if (status === 200) break;
      moveOn();
      // Until when something counts as deleted only the backend says.
      const fields = kind.startsWith('offline_sync') ? { filler: 'x'.repeat(size) } : recordWith(size);
      status = await commit([write(path, fields)]);
    }
    expect([kind, status]).toEqual([kind, 200]);
  }
  return 200;
}

/** With what one function or other looks at. */
async function callWithLargest(path: string): Promise<number> {
  const [start, end] = [Date.now() - 300 * DAY, Date.now()];
  const names = { userId: me(), uid: me(), email: 'ann@norim.test', goalId: FOLDER, bd: FOLDER, routineId: 'r' };
  const choice = { start, end, minTime: start, maxTime: end, isTasks: true, getRoutinesToo: true };
  const mail = { template: 'ACCOUNT_DELETED', subject: 'Hello', purpose: 'PROVE_EMAIL' };
  const request = { ...names, ...choice, ...mail, filler: 'x'.repeat(1_900_000) };
  const body = JSON.stringify(path.includes('/WEB_') ? { data: request } : request);
  const answer = await fetch(backend.url + path, { method: 'POST', headers, body });
  await answer.text();
  return answer.status;
}

async function syncLargest(): Promise<number> {
  for (const [kind, { jobType: type }] of Object.entries(KINDS)) {
    const ids = { id: `OFFLINE_${kind}${crypto.randomUUID()}`, timestamp: Date.now() };
    const { status } = await sync({ type, item: { ...recordWith(1_890_000), ...ids } });
    expect(status).toBe(200);
  }
  return 200;
}

const paths = [...Object.keys(known).map((name) => functions + name), ...Object.keys(services)];
/** It takes short texts alone. */
const statusOf = (path: string) => (path.endsWith('norimGenerateAI') ? 400 : 200);

type Request = Parameters<typeof nobodyWaitsWhile>[0][number];

nobodyWaitsWhile([
  ['stores the largest record of each kind', 200, storeLargest],
  ...paths.map((path): Request => [`asks ${path} about these`, statusOf(path), () => callWithLargest(path)]),
  ['has changed as large ones of each kind offline', 200, syncLargest],
]);
