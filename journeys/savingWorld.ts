import { numbersFrom } from '../server/testing/randomSteps';
import type { StoredLists } from '../src/data/records';
import { dayText, localDay } from '../src/dates/rules/days';
import type { GoalMemberRecord, GoalRecord } from '../src/folders/records';
import type { CheckinRecord, RoutineRecord } from '../src/habits/records';
import { checkinOf } from '../src/habits/rules/checkins';
import { browserAttachment } from '../src/media/rules/attachments';
import type { MessageRecord } from '../src/social/records';
import type { NoteRecord, SubTaskRecord, TaskRecord } from '../src/tasks/records';
import type { DailyPointsRecord, UserRecord } from '../src/users/records';
import { makeNode } from '../src/whiteboard/models/makeNode';
import { NODE_TYPES } from '../src/whiteboard/records';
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
const WITH_BOARDS = ['page', 'theirs', 'tab'] as const;
const PASSWORD = 'salt and honey';

/** Each device sets its own. Bob may set none. */
const HABIT_FIELDS: Partial<Record<Name, keyof RoutineRecord>> = { page: 'title', phone: 'unit', tab: 'description' };
/** The same of a folder. */
const FOLDER_FIELDS: Partial<Record<Name, keyof GoalRecord>> = { page: 'title', phone: 'description', tab: 'unit' };

/** What may become of a request on its way: "late" it arrives when nobody waits for it any more. */
const TROUBLES = ['late', 'lost', 'busy', 'unheard'] as const;
const FOR_VIEWS_ALONE = /getIntelligentSlots$/;

/** Milliseconds, of which each device counts ten for one. Nobody is faster than the first of them. */
const [BETWEEN, PATIENCE, FOR_EVER] = [30, 300, 600_000];

interface Written {
  word: string;
  by: Name;
  /** Then it stays away. "perhaps": that was refused, or their device ended meanwhile, and either is right. */
  isRemoved?: boolean | 'perhaps';
}

/** All that was done to a task or note. */
interface Known {
  maker: Name;
  isNote: boolean;
  title: string;
  words: Written[];
  comments: Written[];
  files: Written[];
  /** Of a field that each device has for itself. */
  values: Partial<Record<Name, string>>;
  isTicked: boolean;
  /** Moved or deleted. */
  isTaken: boolean;
  isDeleted: boolean;
  /** Moved or archived meanwhile, or not deleted after all. */
  mayBeBack?: boolean;
}

/** A function is called beside all devices: what one of them begins ends with it. */
type Said = [about: string, doing?: Promise<unknown> | (() => Promise<unknown>)];

const realFetch = globalThis.fetch;
let worlds = 0;

/**
 * Ann and Bob write in the same folders, on devices that lose their line, or end, at any moment. Once all are online and quiet,
 * each word has to be there once, or among the refused changes of whoever wrote it where it was moved or deleted meanwhile,
 * or Bob was out of the folder.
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
      if (trouble === 'late') wasLate = true;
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

  const addressOf = (who: Person) => `${who}${world}@harbour.test`.toLowerCase();

  localStorage.clear();
  const uids = {} as Record<Person, string>;
  for (const name of NAMES) {
    const { who } = DEVICES[name];
    const email = addressOf(who);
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
  const folder = { userId: Ann, access_level: 'PRIVATE', isSharedByLink: true, totalUsers: 2, totalTasks: 0 };
  const ownRecords = (id: string): [string, object][] => [
    [`goals/${id}`, { ...folder, title: id }],
    [`goals/${id}/users/${Ann}`, { status: 'OWNER' }],
    [`users/${Ann}/timeline/${id}`, { ...entry, goalId: id, type: 'PRIVATE' }],
  ];
  await write('page', folders.flatMap(ownRecords));
  const joining = (id: string): [string, object][] => [
    [`goals/${id}/users/${Bob}`, { status: 'ACCEPTED' }],
    [`users/${Bob}/timeline/${id}`, { ...entry, goalId: id, type: 'JOINED' }],
  ];
  await write('theirs', folders.flatMap(joining));
  /** Where Bob was put out. */
  const closed = new Set<string>();
  /** Whether he could join them all. */
  const letIn = async () => {
    const joined: unknown[] = [];
    for (const id of closed) {
      const folder = { id, title: id, userId: Ann, access_level: 'PRIVATE' } as GoalRecord;
      const invite = () =>
        on('page', ({ models }) => models.GoalModel.invite({ id: Bob, name: 'Bob' } as UserRecord, folder));
      // Refused where he was never put out, as without a line.
      await invite().catch(() => {});
      joined.push(await on('theirs', ({ models }) => models.GoalModel.join(folder)));
    }
    await on('theirs', ({ store }) => store.reload());
    return joined.every(Boolean);
  };
  const habit = { id: 'walk', goalId: folders[0], title: 'Walk', dailyGoal: 1000, userId: Ann } as RoutineRecord;
  await write('page', [[`goals/${habit.goalId}/routine/walk`, habit]]);
  await onAll(({ store }) => store.reload());

  let known: Record<string, Known> = {};
  const counted = { Ann: 0, Bob: 0 };
  const categories: Record<Person, string[]> = { Ann: [], Bob: [] };
  const dayNotes: Record<Person, Written[]> = { Ann: [], Bob: [] };
  /** By folder. */
  const said: Written[] = [];
  const labels: Written[] = [];
  const columns: Written[] = [];
  const habits: Written[] = [];
  const ownFolders: Written[] = [];
  const reminders: Written[] = [];
  const drawings: string[] = [];
  const erased = new Set<unknown>();
  const boards: Partial<Record<Name, ReturnType<Device['openBoard']>>> = {};
  const habitFields: Partial<Record<Name, string>> = {};
  const folderFields: Partial<Record<Name, string>> = {};
  const milestones: Record<Person, string[]> = { Ann: [], Bob: [] };
  let wasPutOut = false;
  /** A request that arrives after all may bring back what was deleted by the next one. */
  let wasLate = false;
  const ended = new Set<Device>();
  let words = 0;
  const newWord = () => `w${++words}`;
  let below = numbersFrom(0);
  const oneOf = <T>(list: readonly T[]) => list[below(list.length)] as T;
  const underWay: Promise<unknown>[] = [];

  const oneFolder = ({ store }: Device, besides = '') =>
    oneOf(store.get().goals.filter(({ id }) => folders.includes(id) && id !== besides));
  const add = (device: Device, maker: Name): Said => {
    const { DiaryModel, TaskModel } = device.models;
    const [key, word] = [`t${++words}`, newWord()];
    const isNote = below(3) === 0;
    const about = { maker, isNote, title: `${key} ${word}`, comments: [], files: [], values: {}, isTaken: false };
    known[key] = { ...about, words: [{ word, by: maker }], isTicked: false, isDeleted: false };
    const folder = oneFolder(device);
    const body = `milk bread\n${word} eggs\n\nsalt`;
    const doing = isNote
      ? DiaryModel.onSaveNewDiaryGlobal({ folder, note: { text: `${key}\n${body}` } })
      : TaskModel.onSaveNewTaskGlobal({ folder, task: { text: about.title, details: body }, awardPoints: false });
    return [`${isNote ? 'note' : 'task'} ${key} in ${folder.id}`, doing];
  };
  type Shown = { device: Device; task: TaskRecord; about: Known; by: Name };
  /** With a task that the device shows. */
  const change =
    (work: (shown: Shown) => Said, itemsOf = ({ store }: Device) => store.get().tasks) =>
    (device: Device, by: Name): Said => {
      const task = oneOf(itemsOf(device).filter((each) => known[keyOf(each)]));
      if (!task) return add(device, by);
      const [said, doing] = work({ device, task, about: known[keyOf(task)] as Known, by });
      return [`${keyOf(task)}: ${said}`, doing];
    };
  const changeAny = (work: (shown: Shown) => Said) => change(work, ({ store }) => itemsIn(store.get()));
  const edit = ({ store }: Device, opened: TaskRecord, fields: object) =>
    store.edit({ kind: 'task', opened, item: { ...opened, ...fields }, how: 'edited' });

  const remove = async (written: Written, doing: Promise<unknown>): Promise<void> => {
    written.isRemoved = 'perhaps';
    if (await doing) written.isRemoved = true;
  };
  const ownOf = (list: Written[], name: Name, text = '') =>
    list.find(({ word, by, isRemoved }) => text.includes(word) && DEVICES[by].who === DEVICES[name].who && !isRemoved);

  /** How often each comes, and what it is. */
  const STEPS: Record<string, [often: number, step: (device: Device, name: Name) => Said]> = {
    adds: [3, add],
    writes: [
      6,
      changeAny(({ device, task, about, by }) => {
        const word = newWord();
        about.words.push({ word, by });
        if (!about.isNote) return [word, edit(device, task, { details: withWord(task.details ?? '', word, below) })];
        const [key, ...lines] = (task.text ?? '').split('\n');
        const note = { text: `${key}\n${withWord(lines.join('\n'), word, below)}` };
        const folder = device.store.get().goals.find(({ id }) => id === task.goalId) as GoalRecord;
        return [word, device.models.DiaryModel.onSaveNewDiaryGlobal({ folder, note, stored: task })];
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
    'removes a step': [
      1,
      change(({ device, task, about }) => {
        const step = oneOf(task.subTasks ?? []);
        const written = about.words.find(({ word, isRemoved }) => word === step?.id && !isRemoved);
        if (!step || !written) return ['none'];
        const subTasks = (task.subTasks ?? []).filter((each) => each !== step);
        return [written.word, remove(written, device.models.TaskModel.onSaveSubTasks(task, subTasks))];
      }),
    ],
    'attaches a file': [
      2,
      change(({ device, task, about, by }) => {
        const word = newWord();
        const attach = async () => {
          device.sim.files.nextPick(new File([word], `${word}.txt`, { type: 'text/plain' }));
          const picked = await device.MediaModel.pickFile('document', true);
          const stored = picked && (await device.MediaModel.storeFile(picked, 'document', true));
          log.push(`  ${by} has ${stored?.url ?? 'no'} ${word}`);
          if (!stored || ended.has(device)) return;
          about.files.push({ word, by });
          await edit(device, task, {
            filesArray: [...(task.filesArray ?? []), browserAttachment(stored, 'text/plain')],
          });
        };
        return [word, attach()];
      }),
    ],
    'takes a file away': [
      1,
      change(({ device, task, about }) => {
        const file = oneOf(task.filesArray ?? []);
        const written = about.files.find(({ word, isRemoved }) => file?.name.startsWith(`${word}.`) && !isRemoved);
        if (!file || !written) return ['none'];
        const filesArray = (task.filesArray ?? []).filter((each) => each !== file);
        return [written.word, remove(written, edit(device, task, { filesArray }))];
      }),
    ],
    'makes a habit': [
      1,
      ({ models, store }, by) => {
        const folder = store.get().goals.find(({ id }) => id === habit.goalId);
        if (!folder) return ['nowhere'];
        const word = newWord();
        habits.push({ word, by });
        return [word, models.RoutineModel.onSaveNewRoutine(folder, { title: word } as RoutineRecord)];
      },
    ],
    'removes a habit': [
      1,
      ({ models, store }, by) => {
        const shown = oneOf(store.get().routines.filter(({ title }) => ownOf(habits, by, title)));
        const written = ownOf(habits, by, shown?.title);
        if (!shown || !written) return ['none'];
        return [written.word, remove(written, models.RoutineModel.removeHabit(shown))];
      },
    ],
    'makes a folder with a task': [
      1,
      ({ models }, by) => {
        const [word, inside] = [newWord(), newWord()];
        const written = [word, inside].map((each): Written => ({ word: each, by }));
        ownFolders.push(...written);
        const make = async () => {
          const fill = (folder: GoalRecord) =>
            models.TaskModel.onSaveNewTaskGlobal({ folder, task: { text: inside }, awardPoints: false });
          const folder = await models.GoalModel.createGoalFromGoalWizard(
            { title: word, access_level: 'PRIVATE' },
            fill,
          );
          if (!folder) log.push(`  ${word} isn't made`);
          // The form still has it.
          if (!folder) for (const each of written) each.isRemoved = true;
        };
        return [`${word}, ${inside}`, make()];
      },
    ],
    'deletes a folder': [
      1,
      ({ models, store }, by) => {
        const shown = oneOf(store.get().goals.filter(({ title }) => ownOf(ownFolders, by, title)));
        const at = ownFolders.findIndex(({ word }) => word === shown?.title);
        const [written, inside] = ownFolders.slice(at);
        if (!shown || !written || !inside) return ['none'];
        const doing = models.GoalModel.onDeleteGoal(shown);
        return [written.word, Promise.all([remove(written, doing), remove(inside, doing)])];
      },
    ],
    'sets a reminder': [
      1,
      ({ store }, by) => {
        const word = newWord();
        reminders.push({ word, by });
        const item = { id: word, goalId: habit.goalId, reminderText: word, hasReminder: false };
        return [word, store.save({ kind: 'reminder', item, how: 'made' })];
      },
    ],
    'removes a reminder': [
      1,
      ({ store }, by) => {
        const shown = oneOf(store.get().reminders.filter(({ reminderText }) => ownOf(reminders, by, reminderText)));
        const written = ownOf(reminders, by, shown?.reminderText);
        if (!shown || !written) return ['none'];
        return [written.word, remove(written, store.save({ kind: 'reminder', item: shown, how: 'removed' }))];
      },
    ],
    'removes a label': [
      1,
      (device) => {
        const folder = oneFolder(device);
        const label = oneOf(folder.labelsArray ?? []);
        const written = labels.find(({ word, isRemoved }) => word === label?.id && !isRemoved);
        if (!label || !written) return ['none'];
        const labelsArray = folder.labelsArray?.filter((each) => each !== label);
        return [written.word, remove(written, device.models.GoalModel.saveFolder(folder, { labelsArray }))];
      },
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
      changeAny(({ device, task, about }) => {
        const { DiaryModel, TaskModel } = device.models;
        const folder = oneFolder(device, task.goalId);
        if (!folder) return ['nowhere'];
        about.isTaken = true;
        about.mayBeBack = true;
        const doing = about.isNote
          ? DiaryModel.onSaveNewDiaryGlobal({ folder, note: task, stored: task })
          : TaskModel.onSaveNewTaskGlobal({ folder, task, stored: task, awardPoints: false });
        return [`to ${folder.id}`, doing];
      }),
    ],
    deletes: [
      1,
      changeAny(({ device: { models }, task, about }) => {
        about.isTaken = true;
        about.isDeleted = true;
        const { DiaryModel, TaskModel } = models;
        const doing = about.isNote ? DiaryModel.onDeleteDiaryGlobal(task) : TaskModel.onDeleteTaskGlobal(task);
        const see = async () => {
          if (!(await doing)) about.mayBeBack = true;
        };
        return ['gone', see()];
      }),
    ],
    archives: [
      1,
      change(({ device: { models }, task, about }) => {
        about.mayBeBack = true;
        return [`in ${task.goalId}`, models.TaskModel.onArchiveTask(task)];
      }),
    ],
    'brings back from the archive': [
      1,
      (device) => {
        const [{ TaskModel }, { id }] = [device.models, oneFolder(device)];
        const bringBack = async () => {
          const [task] = (await TaskModel.getArchivedTasks(id)).items;
          if (task) log.push(`  That is ${keyOf(task)}`);
          return task && TaskModel.onUnarchiveTask(task);
        };
        return [`a task of ${id}`, bringBack()];
      },
    ],
    'puts into a column': [
      2,
      change(({ device, task }) => {
        const folder = device.store.get().goals.find(({ id }) => id === task.goalId);
        const column = oneOf(folder?.columns ?? []);
        if (!folder || !column) return ['that is not there'];
        return [`${column.title}`, device.models.KanbanModel.sendCard(folder, task, { columnId: column.id })];
      }),
    ],
    'sets a field of the folder': [
      1,
      ({ models, store }, name) => {
        const shown = store.get().goals.find(({ id }) => id === habit.goalId);
        const field = FOLDER_FIELDS[name];
        if (!shown || !field) return ["isn't its own"];
        const value = newWord();
        folderFields[name] = value;
        return [`${field} ${value}`, models.GoalModel.saveFolder(shown, { [field]: value })];
      },
    ],
    'reaches a milestone': [
      1,
      ({ models }, name) => {
        const word = newWord();
        milestones[DEVICES[name].who].push(word);
        return [word, models.GoalModel.saveMilestone(habit.goalId, word, true)];
      },
    ],
    draws: [
      3,
      (device, by) => {
        const word = newWord();
        const draw = async () => {
          boards[by] ??= device.openBoard(habit.goalId);
          const { editor } = await boards[by];
          drawings.push(word);
          log.push(`  ${by} has drawn ${word}`);
          editor.add(makeNode({ type: NODE_TYPES.STICKY_NOTE, text: word }), { x: 0, y: 0 });
        };
        return by === 'phone' ? ['nothing'] : [word, draw()];
      },
    ],
    'moves or erases a drawing': [
      2,
      (_, by) => {
        const work = async () => {
          const { editor } = (await boards[by]) ?? {};
          const node = oneOf(editor?.store.board.nodes ?? []);
          if (!editor || !node?.text) return;
          if (below(2)) {
            log.push(`  ${by} moves ${node.text}`);
            return editor.drop({ ids: new Set([node.id]), offset: { x: 5, y: 5 }, pointer: { x: 0, y: 0 } });
          }
          log.push(`  ${by} erases ${node.text}`);
          erased.add(node.text);
          editor.select(node.id);
          editor.remove();
        };
        return ['', work()];
      },
    ],
    'closes the whiteboard': [
      1,
      (_, by) => {
        const board = boards[by];
        delete boards[by];
        return ['', board?.then(({ close }) => close())];
      },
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
    'writes of its day': [
      2,
      ({ models, store }, name) => {
        const word = newWord();
        dayNotes[DEVICES[name].who].push({ word, by: name });
        const now = checkinOf(store.get().routineCheckins, habit.id, new Date())?.note ?? '';
        return [word, models.RoutineModel.saveDayNote(habit, new Date(), withWord(now, word, below), now)];
      },
    ],
    'sets a field of the habit': [
      1,
      ({ models, store }, name) => {
        const shown = store.get().routines.find(({ id }) => id === habit.id);
        const field = HABIT_FIELDS[name];
        if (!shown || !field) return ["isn't its own"];
        const value = newWord();
        habitFields[name] = value;
        return [`${field} ${value}`, models.RoutineModel.editHabit(shown, { [field]: value })];
      },
    ],
    'says in a chat': [
      2,
      (device, by) => {
        const [word, folder] = [newWord(), oneFolder(device)];
        said.push({ word, by });
        const message = { id: word, text: word, sentAt: Date.now(), userId: uids[DEVICES[by].who] };
        const item = device.bundleOf({ kind: 'folder', folder }, message);
        return [`of ${folder.id} ${word}`, device.store.save({ kind: 'bundle', item, how: 'made' })];
      },
    ],
    'adds a label': [
      1,
      (device, by) => {
        const [id, folder] = [newWord(), oneFolder(device)];
        labels.push({ word: id, by });
        const labelsArray = [...(folder.labelsArray ?? []), { id, text: id, color: '#ea8655' }];
        return [`in ${folder.id} ${id}`, device.models.GoalModel.saveFolder(folder, { labelsArray })];
      },
    ],
    'adds a column': [
      1,
      (device, by) => {
        const [title, folder] = [newWord(), oneFolder(device)];
        columns.push({ word: title, by });
        const all = [...(folder.columns ?? []), { id: words, title }];
        return [`in ${folder.id} ${title}`, device.models.GoalModel.saveFolder(folder, { columns: all })];
      },
    ],
    'puts Bob out': [
      1,
      (device, name) => {
        const folder = oneFolder(device);
        if (DEVICES[name].who !== 'Ann' || folder.id === habit.goalId) return ["isn't its owner"];
        wasPutOut = true;
        closed.add(folder.id);
        return [`of ${folder.id}`, device.models.GoalModel.removeUserFromBoard(folder, Bob)];
      },
    ],
    'is lent to Bob': [1, (_, name) => [name, DEVICES[name].os === 'web' ? lend : undefined]],
    'lets Bob in again': [1, () => ['', letIn]],
    'finds the backend started again': [1, () => ['', restartBackend]],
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
        delete boards[name];
        ended.add(device);
        return [isLeft ? 'as it was left' : 'without a word', () => device.kill().then(() => open(name))];
      },
    ],
    'hears that late requests arrive': [2, () => ['', arrive()]],
  };
  /** Ann closes her tabs, and has them again once he has written something. */
  const lend = async () => {
    for (const name of ['page', 'tab'] as const) {
      delete boards[name];
      ended.add(devices[name]);
      await devices[name].kill();
    }
    await open('page');
    // It opens as it was left.
    devices.page.sim.network.online();
    for (const who of ['Bob', 'Ann'] as const) {
      await on('page', async ({ models: { UserModel }, store }) => {
        while (!store.userId) await pause(BETWEEN);
        await UserModel.signOut();
        await UserModel.signIn(addressOf(who), PASSWORD);
        while (store.userId !== uids[who] || !store.get().goals.length) await pause(BETWEEN);
      });
      if (who === 'Ann') continue;
      const [about, doing] = on('page', (device) => STEPS.writes?.[1](device, 'page')) ?? [''];
      log.push(`  He writes ${about}`);
      // Nobody else sends it from there.
      await doing;
    }
    await open('tab');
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
    // Before, somebody may still put him out at the same moment.
    while (closed.size) {
      if (await letIn()) closed.clear();
      await becomeQuiet();
    }
    const harm: string[] = [];
    const expectSame = (what: string, now: unknown, wanted: unknown) => {
      if (inOrder(now) !== inOrder(wanted)) harm.push(`${what}: ${inOrder(now)} and not ${inOrder(wanted)}`);
    };

    const all = await on('page', async ({ models, readCollection, readDocuments }) => {
      const records = await readDocuments<GoalRecord>(folders.map((id) => `goals/${id}`));
      const readFolder = async (goalId: string) => {
        const [archived, tasks, notes, messages] = await Promise.all([
          models.TaskModel.getArchivedTasks(goalId).then(({ items }) => items),
          readCollection<TaskRecord>(`goals/${goalId}/task`),
          readCollection<NoteRecord>(`goals/${goalId}/diary`),
          readCollection<MessageRecord>(`goals/${goalId}/messages`),
        ]);
        const {
          totalTasks,
          totalNotes,
          totalComments,
          labelsArray = [],
          columns = [],
        } = records.get(`goals/${goalId}`) ?? {};
        expectSame(
          `What ${goalId} counts`,
          [totalTasks, totalNotes ?? 0, totalComments ?? 0],
          [tasks.length, notes.length, messages.length],
        );
        const items = [...tasks, ...notes, ...archived].map((item) => ({ ...item, goalId }));
        return { items, messages, labels: labelsArray, columns };
      };
      return Promise.all(folders.map(readFolder));
    });
    const stored = all.flatMap(({ items }) => items).filter((item) => known[keyOf(item)]);
    const refused = Object.fromEntries(
      await onAll(async ({ refusedChanges }, name) => {
        await refusedChanges.load();
        return [name, JSON.stringify(refusedChanges.get())];
      }),
    );
    /** By Bob, who may have written in Ann's browser as well. */
    const mayBeRefused = (by: Name) => wasPutOut && by !== 'phone';
    const find = (where: string, text: string, written: Written[], isTaken = false) => {
      for (const { word, by, isRemoved } of written) {
        const times = text.split(new RegExp(`\\b${word}\\b`)).length - 1;
        if (isRemoved === true && times && !wasLate && !isTaken) harm.push(`${word} of ${by} is back in ${where}`);
        if (isRemoved) continue;
        const isKept = (isTaken || mayBeRefused(by)) && refused[by]?.includes(word);
        if (times !== 1 && !(isKept && !times)) harm.push(`${word} of ${by} is ${times} times in ${where}`);
      }
    };
    for (const [key, about] of Object.entries(known)) {
      const { maker, title, isNote, comments, values, isTicked, isTaken, isDeleted } = about;
      const [task, ...more] = stored.filter((each) => keyOf(each) === key);
      if (more.length) harm.push(`${key} is there ${more.length + 1} times`);
      if (!task && !isDeleted && !refused[maker]?.includes(key)) harm.push(`${key} is lost`);
      if (!task) continue;
      if (isDeleted && !about.mayBeBack && !wasPutOut) harm.push(`${key} is back`);
      const { text, details, subTasks = [], itemCustomValuesObject = {}, isCompleted = false } = task as TaskRecord;
      find(
        key,
        isNote ? (text ?? '') : [details, ...subTasks.map((each) => each.text)].join('\n'),
        about.words,
        isTaken,
      );
      const files = ((task as TaskRecord).filesArray ?? []).map(({ name }) => name);
      find(`the files of ${key}`, files.join('\n'), about.files, isTaken);
      const talk = await on('page', ({ models }) => models.TaskModel.getTaskComments(task));
      find(key, talk.map((each) => each.text).join('\n'), comments, isTaken);
      if (isNote || isTaken || wasPutOut) continue;
      expectSame(key, [text, itemCustomValuesObject, isCompleted], [title, values, isTicked]);
    }
    const inAll = (words: (folder: (typeof all)[number]) => unknown[]) => all.flatMap(words).join('\n');
    find(
      'the chats',
      inAll(({ messages }) => messages.map(({ text }) => text)),
      said,
    );
    find(
      'the labels',
      inAll(({ labels }) => labels.map(({ text }) => text)),
      labels,
    );
    find(
      'the columns',
      inAll(({ columns }) => columns.map(({ title }) => title)),
      columns,
    );

    const textsOn = async (name: Name) => {
      boards[name] ??= on(name, (device) => device.openBoard(habit.goalId));
      return (await boards[name]).editor.store.board.nodes.map(({ text }) => text).sort();
    };
    /** What somebody else was moving may have stayed. */
    const findDrawings = async () => {
      const shown = await Promise.all(WITH_BOARDS.map(textsOn));
      const wanted = [...drawings.filter((word) => !erased.has(word) || shown[0]?.includes(word))].sort();
      return { shown, isWhole: shown.every((texts) => inOrder(texts) === inOrder(wanted)) };
    };
    let found = await findDrawings();
    for (let tries = 0; tries < 50 && !found.isWhole; tries++) {
      await pause(PATIENCE);
      found = await findDrawings();
    }
    if (!found.isWhole) harm.push(`Of ${drawings} the whiteboards show ${JSON.stringify(found.shown)}`);

    const day = dayText(localDay(Date.now()));
    for (const [name, who] of [['page', 'Ann'] as const, ['theirs', 'Bob'] as const]) {
      const [person, walks] = [
        `users/${uids[who]}`,
        `goals/${habit.goalId}/routine/walk/users/${uids[who]}/checkins/${day}`,
      ];
      const found = await on(name, ({ readDocuments }) => readDocuments<UserRecord & CheckinRecord>([person, walks]));
      expectSame(`Walks of ${who}`, found.get(walks)?.total ?? 0, counted[who]);
      find(`the day of ${who}`, found.get(walks)?.note ?? '', dayNotes[who]);
      const days = await on(name, ({ readCollection }) => readCollection<DailyPointsRecord>(`${person}/actions`));
      const points = days.reduce((sum, { totalPoints = 0 }) => sum + totalPoints, 0);
      expectSame(`Points of ${who}`, found.get(person)?.totalPoints ?? 0, points);
      const place = `goals/${habit.goalId}/users/${uids[who]}`;
      const membership = await on(name, ({ readDocuments }) => readDocuments<GoalMemberRecord>([place]));
      const reached = membership.get(place)?.completedMilestones ?? [];
      expectSame(`Milestones of ${who}`, reached.toSorted(), milestones[who].toSorted());
      const ids = (found.get(person)?.categories ?? []).map(({ id }) => String(id));
      expectSame(`Categories of ${who}`, ids.sort(), categories[who].sort());
    }

    const walk = await on('page', ({ readDocuments }) =>
      readDocuments<RoutineRecord>([`goals/${habit.goalId}/routine/walk`]),
    );
    const now = [...walk.values()][0];
    for (const [name, field] of Object.entries(HABIT_FIELDS))
      expectSame(`The habit's ${field}`, now?.[field], habitFields[name as Name] ?? habit[field]);
    const home = await on('page', ({ models }) => models.GoalModel.getSingleGoal(habit.goalId));
    for (const [name, field] of Object.entries(FOLDER_FIELDS))
      if (folderFields[name as Name]) expectSame(`The folder's ${field}`, home?.[field], folderFields[name as Name]);

    await onAll(({ store }, name) => {
      const { routines, goals, tasks, reminders: rings } = store.get();
      const isTheirs = ({ by }: Written) => DEVICES[by].who === DEVICES[name].who;
      const inLines = (texts: unknown[]) => texts.join('\n');
      const shown = [...goals.map(({ title }) => title), ...tasks.map(({ text }) => text)];
      find(`the habits on the ${name}`, inLines(routines.map(({ title }) => title)), habits.filter(isTheirs));
      find(`the folders on the ${name}`, inLines(shown), ownFolders.filter(isTheirs));
      find(`the reminders on the ${name}`, inLines(rings.map((each) => each.reminderText)), reminders.filter(isTheirs));
    });

    /** Of notes only the person's own are always at hand. */
    const seen = (items: readonly TaskRecord[], uid: string) =>
      items
        .filter((item) => known[keyOf(item)] && !item.isCompleted && !item.dateArchived)
        .filter((item) => !known[keyOf(item)]?.isNote || item.userId === uid)
        .map(({ id, goalId, text, details, itemCustomValuesObject }) => [
          id,
          goalId,
          text,
          details,
          itemCustomValuesObject,
        ])
        .map(inOrder)
        .sort();
    await onAll(({ store }, name) => {
      const uid = uids[DEVICES[name].who];
      expectSame(`What the ${name} shows`, seen(itemsIn(store.get()), uid), seen(stored as TaskRecord[], uid));
    });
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
      for (const written of [said, labels, columns, habits, ownFolders, reminders, ...Object.values(dayNotes)])
        written.length = 0;
      wasPutOut = false;
      wasLate = false;
      log = [];
    },

    async take(number: number): Promise<void> {
      below = numbersFrom(number);
      const name = oneOf(NAMES);
      // Just opened, it shows nothing yet that somebody could write in.
      if (!oneFolder(devices[name])) return;
      let what = oneOf(drawn);
      if (what === 'adds' && Object.keys(known).length >= most) what = 'writes';
      const step = STEPS[what]?.[1];
      const [about, doing] = on(name, (device) => step?.(device, name)) ?? [''];
      log.push(`The ${name} ${what} ${about}`);
      const done = Promise.resolve(typeof doing === 'function' ? doing() : doing).catch((error) =>
        log.push(`  That fails: ${error}`),
      );
      underWay.push(done);
      if (/^(ends|finds|is lent)/.test(what)) await done;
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

/** Notes have fewer fields. */
const itemsIn = ({ tasks, notes }: Pick<StoredLists, 'tasks' | 'notes'>) => [...tasks, ...(notes as TaskRecord[])];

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
