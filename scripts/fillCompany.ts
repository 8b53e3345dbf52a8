/**
 * Writes what a company has after some years, and prints who belongs to it. Straight into the store, as a request for
 * each document would take hours; and in a process of its own, as the backend waits until this one has let go of it.
 */
import { readSettings } from '../server/settings';
import { openAccounts } from '../server/store/accounts';
import { openDatabase } from '../server/store/database';
import { openDocuments } from '../server/store/documents';
import { toFields } from '../server/store/values';
import type { Write } from '../server/store/writes';

export interface Filled {
  uid: string;
  token: string;
}

type Documents = Record<string, Record<string, unknown>>;

const FOLDERS = 10;
const TASKS = 30;
const NOW = Date.now();
const NOTES = 'What was agreed on, who else has to know of it, and where the papers are. '.repeat(4);

const [folder = '', count] = process.argv.slice(2);
void fill(folder, Number(count)).then((people) => console.log(JSON.stringify(people)));

async function fill(folder: string, count: number): Promise<Filled[]> {
  const database = openDatabase(folder);
  database.sql.exec('PRAGMA synchronous = OFF; PRAGMA cache_size = -500000');
  const documents = openDocuments(database, Date.now);
  // In the order of their names, SQLite adds them ten times as fast.
  const uids = Array.from({ length: count }, (_, n) => `person${String(n).padStart(6, '0')}`);
  let writes: Write[] = [];
  const store = (all: Documents) => {
    for (const [path, plain] of Object.entries(all)) writes.push({ kind: 'set', path, fields: toFields(plain) });
    if (writes.length < 1000) return;
    documents.commit(writes);
    writes = [];
  };
  for (const n of uids.keys()) store(lifeOf(uids, n));
  documents.commit(writes);
  const accounts = openAccounts(database, readSettings(), Date.now);
  const insert = database.sql.prepare("INSERT INTO accounts VALUES (?, ?, '', NULL, 1, 0, 0, 0, NULL)");
  for (const uid of uids) insert.run(uid, `${uid}@norim.test`);
  const begun = uids.map((uid) => accounts.sessions.begin({ uid, tokenRound: 0 }));
  const people = (await Promise.all(begun)).flatMap((session) =>
    session ? { uid: session.uid, token: session.idToken } : [],
  );
  database.close();
  return people;
}

function lifeOf(uids: string[], n: number): Documents {
  const [uid = '', mate = ''] = [uids[n], uids[(n + 1) % uids.length]];
  /** All different, in no order. */
  const moment = (i: number) => NOW - ((n * 7919 + i * 104_729) % 1_000_003) * 60_000;
  const common = (i: number) => ({ userId: uid, dateCreated: moment(i), lastUpdated: moment(i + 1) });
  const all: Documents = {
    [`users/${uid}`]: { name: `Person ${n}`, about: NOTES, teamIds: [mate], lastUpdatedPoints: moment(0) },
    [`teams/${uid}_${mate}`]: { ownerId: uid, userId: mate },
    [`message_threads/${uid}_${mate}`]: {
      ...common(0),
      users_array: [uid, mate],
      [uid]: true,
      [mate]: true,
      totalUsers: 2,
      hasComments: true,
    },
  };
  const some = (howMany: number, path: string, fieldsOf: (i: number) => object) => {
    for (let i = 0; i < howMany; i++) all[`${path}${i}`] = { ...common(i), ...fieldsOf(i) };
  };
  for (let f = 0; f < FOLDERS; f++) {
    const goalId = `${uid}${f}`;
    const folder = `goals/${goalId}`;
    const isOpenToAll = f === 1 && n % 5 === 0;
    all[folder] = {
      ...common(f),
      title: `Folder ${f}`,
      description: NOTES,
      access_level: isOpenToAll ? 'PUBLIC' : 'PRIVATE',
      isCompleted: false,
      isMarkedCompletedByOwner: false,
      totalTasks: TASKS,
    };
    all[`${folder}/users/${uid}`] = { id: uid, status: 'OWNER' };
    all[`users/${uid}/timeline/${goalId}`] = { ...common(f), goalId, type: 'PRIVATE', isCompleted: false };
    some(TASKS, `${folder}/task/task`, (i) => ({
      goalId,
      text: `Task ${i}`,
      title: `Task ${i}`,
      notes: NOTES,
      usersArray: [uid],
      position: i,
      columnId: i % 3,
      isCompleted: i % 3 > 0,
      hasDueDate: true,
      dueDate: `0${1 + (i % 9)}-11-2026`,
      time: '08:30 am',
      filesArray: [],
    }));
    some(6, `${folder}/diary/note`, () => ({ goalId, text: NOTES, title: 'Note', filesArray: [] }));
  }
  for (let h = 0; h < 3; h++)
    some(30, `goals/${uid}0/routine/habit${h}/users/${uid}/checkins/day`, () => ({ total: 1, monthYear: '11-2026' }));
  some(80, `users/${uid}/notifications/news`, (i) => ({ text: NOTES, type: 'TASK_UPDATE', isRead: i > 5 }));
  some(60, `users/${uid}/agenda/event`, (i) => ({ title: `Event ${i}`, notes: NOTES }));
  some(20, `archived_tasks/${uid}`, () => ({ goalId: `${uid}0`, archivedByUserId: uid, text: NOTES }));
  some(10, `posts/${uid}`, (i) => ({ text: NOTES, categoryId: `kind${i}`, isIncognito: i === 0 }));
  some(10, `posts/famous/messages/${uid}`, () => ({ text: NOTES }));
  return all;
}
