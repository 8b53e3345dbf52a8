import { numbersFrom } from '../server/testing/randomSteps';
import { dayText, localDay } from '../src/dates/rules/days';
import type { GoalRecord } from '../src/folders/records';
import type { CheckinRecord, RoutineRecord } from '../src/habits/records';
import type { SubTaskRecord, TaskRecord } from '../src/tasks/records';
import type { UserRecord } from '../src/users/records';
import { type Device, openDevice } from './devices';

const DEVICES = {
  page: { who: 'Ann', os: 'web' },
  phone: { who: 'Ann', os: 'ios' },
  theirs: { who: 'Bob', os: 'android' },
  /** Beside the first page, in the same browser. */
  tab: { who: 'Ann', os: 'web' },
} as const;
type Name = keyof typeof DEVICES;
type Person = (typeof DEVICES)[Name]['who'];
const NAMES = Object.keys(DEVICES) as Name[];
const PASSWORD = 'salt and honey';

/** What may become of a request on its way: "late" it arrives when nobody waits for it any more. */
const TROUBLES = ['late', 'lost', 'busy', 'unheard'] as const;
const FOR_VIEWS_ALONE = /getIntelligentSlots$/;

/** Milliseconds, of which each device counts ten for one. Nobody is faster than the first of them. */
const [BETWEEN, PATIENCE, FOR_EVER] = [30, 300, 600_000];

interface Written {
  word: string;
  by: Name;
}

/** All that was done to a task. */
interface Known {
  maker: Name;
  title: string;
  words: Written[];
  comments: Written[];
  /** Of a field that each device has for itself. */
  values: Partial<Record<Name, string>>;
  isTicked: boolean;
  /** Moved or deleted. */
  isTaken: boolean;
  isDeleted: boolean;
}

type Said = [about: string, doing?: Promise<unknown>];

const realFetch = globalThis.fetch;
let worlds = 0;

/**
 * Ann and Bob write in the same folders, on devices that lose their line, or end, at any moment. Once all are online and quiet,
 * each word has to be there once, or among the refused changes of whoever wrote it where it was moved or deleted meanwhile.
 */
export async function startSavingWorld(restartBackend: () => Promise<void>) {
  const world = ++worlds;
  const folders = ['home', 'boat', 'shed'].map((name) => `${name}${world}`);
  const devices = {} as Record<Name, Device>;
  const on = <T>(name: Name, work: (device: Device) => T): T => devices[name].run(() => work(devices[name]));
  const onAll = <T>(work: (device: Device, name: Name) => T) =>
    Promise.all(NAMES.map((name) => on(name, (device) => work(device, name))));

  let log: string[] = [];
  const late: (() => Promise<unknown>)[] = [];
  const troubles: Partial<Record<Name, (typeof TROUBLES)[number][]>> = {};
  const lineOf =
    (name: Name): typeof fetch =>
    async (input, init) => {
      if (FOR_VIEWS_ALONE.test(String(input))) return Response.json({ data: [] });
      if (!String(input).includes('/offline-sync/')) return realFetch(input, init);
      const { storedJobs } = JSON.parse(String(init?.body));
      const trouble = troubles[name]?.shift();
      log.push(`  ${name} sends ${storedJobs.map(inWords).join(', ')}${trouble ? `: ${trouble}` : ''}`);
      const send = async (options = init) => {
        const answer = await realFetch(input, options);
        return new Response(await answer.text(), answer);
      };
      if (trouble === 'late') late.push(() => send({ ...init, signal: null }));
      const answer = trouble === 'late' ? null : await send();
      if (!answer || trouble === 'lost') throw new TypeError('Failed to fetch');
      if (trouble === 'busy') return new Response('', { status: 503 });
      if (trouble === 'unheard') return new Promise(() => {});
      const { rejected = [] } = await answer.clone().json();
      for (const { job, reason } of rejected) log.push(`  ${name} is refused ${inWords(storedJobs[job])}: ${reason}`);
      return answer;
    };
  const open = async (name: Name) => {
    devices[name] = await openDevice(DEVICES[name].os, lineOf(name));
  };

  localStorage.clear();
  const uids = {} as Record<Person, string>;
  for (const name of NAMES) {
    const { who } = DEVICES[name];
    const email = `${who}${world}@harbour.test`.toLowerCase();
    await open(name);
    await on(name, async ({ models: { UserModel }, store }) => {
      if (name === 'tab') while (!store.userId) await pause(BETWEEN);
      else if (uids[who]) await UserModel.signIn(email, PASSWORD);
      else {
        const account = await UserModel.performSignup(email, PASSWORD, who);
        uids[who] = 'uid' in account ? account.uid : '';
      }
    });
  }
  const { Ann, Bob } = uids;
  const write = (name: Name, records: [path: string, fields: object][]) =>
    on(name, async ({ firestore }) => {
      const batch = firestore().batch();
      for (const [path, fields] of records) batch.set(firestore().doc(path), fields);
      await batch.commit();
    });
  const entry = { userId: Ann, isCompleted: false };
  const folder = { userId: Ann, access_level: 'PUBLIC', totalUsers: 2, totalTasks: 0 };
  const ownRecords = (id: string): [string, object][] => [
    [`goals/${id}`, { ...folder, title: id }],
    [`goals/${id}/users/${Ann}`, { status: 'OWNER' }],
    [`users/${Ann}/timeline/${id}`, { ...entry, goalId: id, type: 'PUBLIC' }],
  ];
  await write('page', folders.flatMap(ownRecords));
  const joining = (id: string): [string, object][] => [
    [`goals/${id}/users/${Bob}`, { status: 'ACCEPTED' }],
    [`users/${Bob}/timeline/${id}`, { ...entry, goalId: id, type: 'JOINED' }],
  ];
  await write('theirs', folders.flatMap(joining));
  const habit = { id: 'walk', goalId: folders[0], title: 'Walk', dailyGoal: 1000, userId: Ann } as RoutineRecord;
  await write('page', [[`goals/${habit.goalId}/routine/walk`, habit]]);
  await onAll(({ store }) => store.reload());

  let known: Record<string, Known> = {};
  const counted = { Ann: 0, Bob: 0 };
  const categories: Record<Person, string[]> = { Ann: [], Bob: [] };
  let words = 0;
  const newWord = () => `w${++words}`;
  let below = numbersFrom(0);
  const oneOf = <T>(list: readonly T[]) => list[below(list.length)] as T;
  const underWay: Promise<unknown>[] = [];

  const add = ({ models, store }: Device, maker: Name): Said => {
    const [key, word] = [`t${++words}`, newWord()];
    const about = { maker, title: `${key} ${word}`, comments: [], values: {}, isTaken: false };
    known[key] = { ...about, words: [{ word, by: maker }], isTicked: false, isDeleted: false };
    const id = oneOf(folders);
    const folder = store.get().goals.find((each) => each.id === id) as GoalRecord;
    const task = { text: about.title, details: `milk bread\n${word} eggs\n\nsalt` };
    return [`${key} in ${id}`, models.TaskModel.onSaveNewTaskGlobal({ folder, task, awardPoints: false })];
  };
  /** With a task that the device shows. */
  const change =
    (work: (shown: { device: Device; task: TaskRecord; about: Known; by: Name }) => Said) =>
    (device: Device, by: Name): Said => {
      const task = oneOf(device.store.get().tasks.filter((each) => known[keyOf(each)]));
      if (!task) return add(device, by);
      const [said, doing] = work({ device, task, about: known[keyOf(task)] as Known, by });
      return [`${keyOf(task)}: ${said}`, doing];
    };
  const edit = ({ store }: Device, opened: TaskRecord, fields: object) =>
    store.edit({ kind: 'task', opened, item: { ...opened, ...fields }, how: 'edited' });

  /** How often each comes, and what it is. */
  const STEPS: Record<string, [often: number, step: (device: Device, name: Name) => Said]> = {
    adds: [3, add],
    writes: [
      6,
      change(({ device, task, about, by }) => {
        const word = newWord();
        about.words.push({ word, by });
        return [word, edit(device, task, { details: withWord(task.details ?? '', word, below) })];
      }),
    ],
    'adds a step': [
      3,
      change(({ device, task, about, by }) => {
        const word = newWord();
        about.words.push({ word, by });
        const subTasks = [...(task.subTasks ?? []), { id: word, text: word }] as SubTaskRecord[];
        return [word, device.models.TaskModel.onSaveSubTasks(task, subTasks)];
      }),
    ],
    'sets its field': [
      3,
      change(({ device, task, about: { values }, by }) => {
        const value = newWord();
        values[by] = value;
        return [value, edit(device, task, { itemCustomValuesObject: { ...task.itemCustomValuesObject, [by]: value } })];
      }),
    ],
    renames: [
      2,
      change(({ device, task, about, by }) => {
        if (about.maker !== by) return ["of others isn't its own"];
        about.title = `${keyOf(task)} ${newWord()}`;
        return [about.title, edit(device, task, { text: about.title })];
      }),
    ],
    says: [
      2,
      change(({ device, task, about, by }) => {
        const word = newWord();
        about.comments.push({ word, by });
        return [word, device.models.TaskModel.addTaskComment(task, word)];
      }),
    ],
    ticks: [
      1,
      change(({ device, task, about }) => {
        about.isTicked = true;
        return ['done', device.models.TaskModel.onToggleTaskCompletionBox({ task, isCompleted: true })];
      }),
    ],
    moves: [
      2,
      change(({ device: { models, store }, task, about }) => {
        about.isTaken = true;
        const id = oneOf(folders.filter((each) => each !== task.goalId));
        const folder = store.get().goals.find((each) => each.id === id) as GoalRecord;
        return [`to ${id}`, models.TaskModel.onSaveNewTaskGlobal({ folder, task, stored: task, awardPoints: false })];
      }),
    ],
    deletes: [
      1,
      change(({ device, task, about }) => {
        about.isTaken = true;
        about.isDeleted = true;
        return ['gone', device.models.TaskModel.onDeleteTaskGlobal(task)];
      }),
    ],
    counts: [
      2,
      ({ models }, name) => {
        counted[DEVICES[name].who]++;
        return ['a walk', models.RoutineModel.checkIn({ habit, day: new Date() })];
      },
    ],
    'adds a category': [
      1,
      ({ store }, name) => {
        const id = newWord();
        categories[DEVICES[name].who].push(id);
        const all = [...(store.currentUser.categories ?? []), { id, text: id, color: '#ea8655' }];
        return [id, store.updateUserCategories(all)];
      },
    ],
    'loses its line': [2, ({ sim }) => [`${sim.network.offline() ?? ''}`]],
    'has a line': [3, ({ sim }) => [`${sim.network.online() ?? ''}`]],
    'will meet trouble': [
      4,
      (_, name) => {
        const some = Array.from({ length: 1 + below(3) }, () => oneOf(TROUBLES));
        troubles[name] = [...(troubles[name] ?? []), ...some];
        return [some.join(', ')];
      },
    ],
    'is looked away from': [
      1,
      () => {
        for (const isHidden of [true, false]) turnPage('visibilitychange', isHidden);
        return ['for a moment'];
      },
    ],
    'ends and is opened again': [
      2,
      (device, name) => {
        const isLeft = DEVICES[name].os === 'web' && below(2) === 0;
        if (isLeft) for (const event of ['visibilitychange', 'pagehide']) turnPage(event, true);
        return [isLeft ? 'as it was left' : 'without a word', device.kill().then(() => open(name))];
      },
    ],
    'hears that late requests arrive': [2, () => ['', arrive()]],
  };
  const arrive = () => Promise.all(late.splice(0).map((send) => send().catch(() => {})));
  let drawn: string[] = [];
  let most = 1;

  async function becomeQuiet(): Promise<void> {
    for (const name of NAMES) delete troubles[name];
    await arrive();
    await onAll(({ sim }) => sim.network.online());
    await Promise.race([Promise.all(underWay.splice(0)), pause(PATIENCE * 10)]);
    do {
      await pause(PATIENCE);
      await onAll(({ store }) => store.reload());
    } while ((await onAll(({ isBusy }) => isBusy())).includes(true));
    await onAll(({ store }) => store.reload());
  }

  async function findHarm(): Promise<string[]> {
    await becomeQuiet();
    const harm: string[] = [];
    const expectSame = (what: string, now: unknown, wanted: unknown) => {
      if (inOrder(now) !== inOrder(wanted)) harm.push(`${what}: ${inOrder(now)} and not ${inOrder(wanted)}`);
    };

    const stored = await on('page', async ({ readCollection, readDocuments }) => {
      const records = await readDocuments<GoalRecord>(folders.map((id) => `goals/${id}`));
      const tasksIn = async (goalId: string) => {
        const tasks = await readCollection<TaskRecord>(`goals/${goalId}/task`);
        expectSame(`Tasks that ${goalId} counts`, records.get(`goals/${goalId}`)?.totalTasks, tasks.length);
        return tasks.map((task) => ({ ...task, goalId }));
      };
      return (await Promise.all(folders.map(tasksIn))).flat().filter((task) => known[keyOf(task)]);
    });
    const refused = Object.fromEntries(
      await onAll(async ({ refusedChanges }, name) => {
        await refusedChanges.load();
        return [name, JSON.stringify(refusedChanges.get())];
      }),
    );
    for (const [key, { maker, title, words, comments, values, isTicked, isTaken, isDeleted }] of Object.entries(
      known,
    )) {
      const [task, ...more] = stored.filter((each) => keyOf(each) === key);
      if (more.length) harm.push(`${key} is there ${more.length + 1} times`);
      if (!task && !isDeleted && !refused[maker]?.includes(key)) harm.push(`${key} is lost`);
      if (!task) continue;
      const find = (text: string, written: Written[]) => {
        for (const { word, by } of written) {
          const times = text.split(new RegExp(`\\b${word}\\b`)).length - 1;
          const isKept = isTaken && refused[by]?.includes(word);
          if (times !== 1 && !(isKept && !times)) harm.push(`${word} of ${by} is ${times} times in ${key}`);
        }
      };
      find([task.details, ...(task.subTasks ?? []).map(({ text }) => text)].join('\n'), words);
      const said = await on('page', ({ models }) => models.TaskModel.getTaskComments(task));
      find(said.map(({ text }) => text).join('\n'), comments);
      if (isTaken) continue;
      const { text, itemCustomValuesObject = {}, isCompleted = false } = task;
      expectSame(key, [text, itemCustomValuesObject, isCompleted], [title, values, isTicked]);
    }

    const day = dayText(localDay(Date.now()));
    for (const [name, who] of [['page', 'Ann'] as const, ['theirs', 'Bob'] as const]) {
      const [person, walks] = [
        `users/${uids[who]}`,
        `goals/${habit.goalId}/routine/walk/users/${uids[who]}/checkins/${day}`,
      ];
      const found = await on(name, ({ readDocuments }) => readDocuments<UserRecord & CheckinRecord>([person, walks]));
      expectSame(`Walks of ${who}`, found.get(walks)?.total ?? 0, counted[who]);
      const ids = (found.get(person)?.categories ?? []).map(({ id }) => String(id));
      expectSame(`Categories of ${who}`, ids.sort(), categories[who].sort());
    }

    const seen = (tasks: readonly TaskRecord[]) =>
      tasks
        .filter((task) => known[keyOf(task)] && !task.isCompleted)
        .map(({ id, goalId, text, details, itemCustomValuesObject }) => [
          id,
          goalId,
          text,
          details,
          itemCustomValuesObject,
        ])
        .map(inOrder)
        .sort();
    await onAll(({ store }, name) => expectSame(`What the ${name} shows`, seen(store.get().tasks), seen(stored)));
    return harm;
  }

  return {
    /** Each walk leaves out half of what could happen: the rest meets more often. */
    begin(theme: number): void {
      below = numbersFrom(theme);
      const some = Object.entries(STEPS).filter(([name]) => name === 'adds' || name === 'writes' || below(2));
      drawn = some.flatMap(([name, [often]]) => Array<string>(often).fill(name));
      most = 1 + below(4);
      known = {};
      log = [];
    },

    async take(number: number): Promise<void> {
      below = numbersFrom(number);
      if (below(500) === 0) {
        log.push('The backend is started again');
        return restartBackend();
      }
      const name = oneOf(NAMES);
      // Just opened, it shows nothing yet that somebody could write in.
      if (!devices[name].store.get().goals.length) return;
      let what = oneOf(drawn);
      if (what === 'adds' && Object.keys(known).length >= most) what = 'writes';
      const step = STEPS[what]?.[1];
      const [about, doing] = on(name, (device) => step?.(device, name)) ?? [''];
      log.push(`The ${name} ${what} ${about}`);
      const done = Promise.resolve(doing).catch((error) => log.push(`  That fails: ${error}`));
      underWay.push(done);
      if (what.startsWith('ends')) await done;
      else if (below(2)) await Promise.race([done, pause(PATIENCE)]);
      await pause(BETWEEN);
    },

    /** With all that has led there. */
    async account(): Promise<string | null> {
      const harm = await Promise.race([findHarm(), pause(FOR_EVER).then(() => ['It never becomes quiet'])]);
      return harm.length ? [...log, ...harm].join('\n') : null;
    },

    close: () => onAll(({ kill }) => kill()),
  };
}

const pause = (time: number) => new Promise<void>((next) => setTimeout(next, time));

const keyOf = ({ text }: Partial<TaskRecord>): string => /^t\d+/.exec(text ?? '')?.[0] ?? '';

const inOrder = (value: unknown): string =>
  JSON.stringify(value, (_, each) =>
    each && typeof each === 'object' && !Array.isArray(each) ? Object.entries(each).sort() : (each ?? ''),
  );

interface Sent {
  item: Record<string, unknown>;
  movedFrom?: object;
  isUpdate?: boolean;
  isDelete?: boolean;
  isComplete?: boolean;
}

function inWords({ item, movedFrom, isUpdate, isDelete, isComplete }: Sent): string {
  const how = (movedFrom && 'moved') || (isUpdate && 'edited') || (isDelete && 'deleted') || (isComplete && 'ticked');
  const { text, details, id, taskId, routineId, goalId } = item;
  return `${how || 'new'} ${text ?? routineId} (${taskId ?? id} in ${goalId}) ${JSON.stringify(details ?? '')}`;
}

/** In a line of its own, or within one. */
function withWord(text: string, word: string, below: (limit: number) => number): string {
  const lines = text.split('\n');
  const at = below(lines.length + 1);
  const words = lines[at]?.split(' ');
  if (!words || below(2)) return lines.toSpliced(at, 0, `${word} new`).join('\n');
  return lines.with(at, words.toSpliced(below(words.length + 1), 0, word).join(' ')).join('\n');
}

function turnPage(type: string, isHidden: boolean): void {
  Object.defineProperty(document, 'hidden', { configurable: true, value: isHidden });
  (type === 'pagehide' ? window : document).dispatchEvent(new Event(type, { bubbles: true }));
  Reflect.deleteProperty(document, 'hidden');
}
