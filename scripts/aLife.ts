/** What the screens are seen with: the days of Maya, who opens a café with her friends. */
import type { Page } from 'playwright-core';
import { storedBoard } from '../journeys/boards';
import { ownFolder, writeAs } from '../journeys/documents';
import { mailTo, type Person } from '../journeys/people';
import type { OpenApp } from '../journeys/phone';
import type { WhiteboardNode } from '../src/whiteboard/records';

type Backend = OpenApp['backend'];
type Documents = ReturnType<Parameters<typeof writeAs>[2]>;

const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

/** Somewhere it is early afternoon, with a past and a future on the same day. */
const OFFSET = ((13 - new Date().getUTCHours() + 36) % 24) - 12;
export const ZONE = `Etc/GMT${OFFSET > 0 ? '-' : '+'}${Math.abs(OFFSET)}`;

const twoDigits = (number: number) => `${number}`.padStart(2, '0');
/** There, as the parts of a UTC date. */
const dateIn = (days: number) => new Date(Date.now() + OFFSET * HOUR + days * DAY);
const dayIn = (days: number) => {
  const date = dateIn(days);
  return [date.getUTCMonth() + 1, date.getUTCDate(), date.getUTCFullYear()].map(twoDigits).join('-');
};
const momentAt = (days: number, hours: number) => {
  const date = dateIn(days);
  return Date.UTC(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate()) + (hours - OFFSET) * HOUR;
};

const pictureOf = ({ url }: Backend, name: string) => `${url}/v0/b/norim-local/o/${name}?alt=media&token=open`;

/** One of the example people: the link of a reset mail opens their account. */
async function become(backend: Backend, name: string): Promise<Person> {
  const email = `${name}@norim.test`;
  const password = 'salt and honey';
  const ask = (verb: string, body: object) =>
    fetch(`${backend.url}/identitytoolkit.googleapis.com/v1/accounts:${verb}?key=local`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    });
  await ask('sendOobCode', { requestType: 'PASSWORD_RESET', email });
  const oobCode = /oobCode=([\w-]+)/.exec(await mailTo(backend, email, 'reset'))?.[1];
  await ask('resetPassword', { oobCode, newPassword: password });
  return { name, email, password };
}

export type Hero = Person & { uid: string };

/** Of somebody new, or else of the example person. */
export async function beginALife(backend: Backend, newcomer?: Person): Promise<Hero> {
  const [maya, theo, aiko] = [
    newcomer ?? (await become(backend, 'maya')),
    await become(backend, 'theo'),
    await become(backend, 'aiko'),
  ];
  const theosId = await writeAs(backend, theo, () => ({}));
  const aikosId = await writeAs(backend, aiko, () => ({}));
  const friends = { theo: theosId, aiko: aikosId };
  const mayasId = await writeAs(backend, maya, (uid) => folders(backend, uid));
  for (const [friend, id] of [
    [theo, theosId],
    [aiko, aikosId],
  ] as const) {
    await writeAs(backend, maya, (uid) => ({
      [`goals/cafe/users/${id}`]: { status: 'PENDING', id, invitedBy: uid },
    }));
    await writeAs(backend, friend, () => ({
      [`goals/cafe/users/${id}`]: { status: 'ACCEPTED', id },
      [`users/${id}/timeline/cafe`]: { goalId: 'cafe', userId: mayasId, type: 'JOINED', isCompleted: false },
    }));
  }
  await writeAs(backend, maya, (uid) => items(backend, uid, friends));
  await writeAs(backend, theo, (uid) => messages(uid, mayasId, 'theo'));
  await writeAs(backend, aiko, (uid) => messages(uid, mayasId, 'aiko'));
  const board = await storedBoard(backend, maya, 'plan');
  await board.write(NODES);
  await board.close();
  return { ...maya, uid: mayasId };
}

const COLUMNS = [
  ['Ideas', '#4ab6d9'],
  ['Doing', '#E5A433'],
  ['Done', '#93B535'],
].map(([title = '', color = ''], index) => ({ id: index + 1, title, text: title, color }));

const LABELS = [
  ['Kitchen', '#33b864'],
  ['Design', '#8c6bc8'],
  ['Waiting', '#e5a433'],
].map(([text = '', color = ''], index) => ({ id: `label${index}`, text, title: text, color }));

function folders(backend: Backend, uid: string): Documents {
  const common = { dateCreated: Date.now() - 30 * DAY, lastUpdated: Date.now() - HOUR };
  const picture = (name: string) => ({ fixedGoalBackground: pictureOf(backend, name) });
  return {
    ...ownFolder('cafe', uid, {
      ...common,
      title: 'Opening of the little café by the harbour',
      typeCode: 3,
      columns: COLUMNS,
      labelsArray: LABELS,
      totalUsers: 3,
      totalTasks: 9,
    }),
    ...ownFolder('home', uid, { ...common, title: 'Home', ...picture('background_paper'), totalTasks: 4 }),
    ...ownFolder('alps', uid, {
      ...common,
      title: 'Walk across the Alps',
      description: 'Three weeks, two friends, one tent.',
      typeCode: 1,
      ...picture('background_mountains'),
      hasDeadLine: true,
      deadLineDate: momentAt(60, 12),
      milestones: ['Three days with a full pack', 'Book the huts', 'Break in the boots'],
      isQuantifiable: true,
      endGoal: 300,
      unit: 'km',
    }),
    ...ownFolder('sabbatical', uid, { ...common, title: 'Save for a sabbatical', typeCode: 1 }),
    ...ownFolder('plan', uid, { ...common, title: 'Kitchen plan', typeCode: 2 }),
    ...ownFolder('notes', uid, { ...common, title: 'Reading and everything I still want to write down somewhere' }),
  };
}

type Friends = Record<'theo' | 'aiko', string>;

function items(backend: Backend, uid: string, { theo, aiko }: Friends): Documents {
  const dayOf = (days: number, time: string | null, durationInMinutes: number) => ({
    dueDate: dayIn(days),
    dueDateTimestamp: momentAt(days, 12),
    hasDueDate: true,
    time,
    durationInMinutes,
    duration: { minutes: durationInMinutes },
  });
  const done = { isCompleted: true, lastUpdate: momentAt(0, 12), updateByUserId: uid };
  const tasks: [folder: string, text: string, more: object][] = [
    ['home', 'Bring back the library books', { ...dayOf(0, '08:30 am', 30), ...done }],
    ['cafe', 'Photograph the dishes', { ...dayOf(0, '11:30 am', 30), ...done, columnId: 3 }],
    ['cafe', 'Order flowers for Friday', { ...dayOf(0, '03:00 pm', 30), columnId: 2 }],
    ['cafe', 'Write the menu for the terrace', { ...dayOf(0, '05:30 pm', 60), columnId: 2, usersArray: [uid, theo] }],
    ['home', 'Water the tomatoes', { ...dayOf(0, null, 0), ...done }],
    ['home', 'Descale the kettle', { ...dayOf(1, '09:00 am', 15) }],
    ['home', 'Renew the passport', { ...dayOf(-2, null, 0), chosenTaskPriority: { id: 'HIGH', title: 'High' } }],
    [
      'cafe',
      'Ask the baker whether the sourdough can be delivered before seven in the morning',
      { columnId: 1, labelsArray: LABELS.slice(0, 2), usersArray: [uid, aiko], ...dayOf(2, '10:00 am', 30) },
    ],
    ['cafe', 'Name for the soup', { columnId: 1 }],
    ['cafe', 'Paint the sign', { columnId: 1, cover: '#E5A433', usersArray: [theo, aiko] }],
    ['cafe', 'Licence for tables on the pavement', { columnId: 2, labelsArray: LABELS.slice(2), ...dayOf(1, null, 0) }],
    ['cafe', 'Taste eleven coffees', { columnId: 3, ...done }],
    ['cafe', 'Find twelve chairs', { columnId: 3, ...done, cover: null }],
    ['sabbatical', 'Ask how long one may be away', {}],
    ['alps', 'Weigh the tent', dayOf(4, '06:00 pm', 30)],
  ];
  const notes: [text: string, more?: object][] = [
    ['Paint in the hall: “Morning fog”, 2.5 litres, from the shop behind the station.'],
    ['What Grandmother told about the summer house:\nThe well behind the shed was dug by her father in 1938. They…'],
    ['Wi-Fi for guests: harbour-guest'],
    ['Ideas for a story about a lighthouse keeper', { imageUrl: pictureOf(backend, 'picture_books') }],
    ['Sentences to keep: “It is a strange thing to come home.”'],
  ];
  const habits: [title: string, time: string | null, goal: number, icon: string, color: string, done: number][] = [
    ['Stretch by the window', '07:30 am', 1, 'pray', '#33b864', 1],
    ['Drink a glass of water', '02:15 pm', 8, 'tint', '#1fa2ff', 5],
    ['Read twenty pages', '09:30 pm', 1, 'book', '#8c6bc8', 0],
  ];
  // All at one moment: the newest come first, and phones draw no more of them than can be seen.
  const dateCreated = Date.now() - 5 * DAY;
  const common = (goalId: string) => ({ goalId, userId: uid, dateCreated });
  const documents: Documents = {};
  for (const [index, [folder, text, more]] of tasks.entries())
    documents[`goals/${folder}/task/task${index}`] = {
      ...common(folder),
      text,
      title: text,
      isCompleted: false,
      position: index,
      ...more,
    };
  for (const [index, [text, more]] of notes.entries())
    documents[`goals/notes/diary/note${index}`] = { ...common('notes'), text, title: text, filesArray: [], ...more };
  for (const [index, [title, selectedTime, dailyGoal, icon, color, total]] of habits.entries()) {
    const id = `habit${index}`;
    const path = `goals/home/routine/${id}`;
    documents[path] = {
      ...common('home'),
      title,
      selectedTime,
      dailyGoal,
      icon,
      bgColors: [color, color],
      isStartHabit: true,
    };
    for (let daysAgo = 0; daysAgo < 9; daysAgo++) {
      const day = dayIn(-daysAgo);
      if (daysAgo ? (daysAgo + index) % 4 === 0 : !total) continue;
      documents[`${path}/users/${uid}/checkins/${day}`] = {
        total: daysAgo ? dailyGoal : total,
        formatedDate: day,
        monthYear: `${day.slice(0, 2)}-${day.slice(6)}`,
        userId: uid,
        routineId: id,
        goalId: 'home',
      };
    }
  }
  for (const [index, picture] of ['picture_hiking', 'picture_hut', 'picture_camping', 'picture_mountains'].entries())
    documents[`goals/alps/images/${index}`] = {
      url: pictureOf(backend, picture),
      type: 'image',
      userId: uid,
      dateCreated: Date.now() - index * HOUR,
    };
  return documents;
}

function messages(uid: string, to: string, name: 'theo' | 'aiko'): Documents {
  const words = { theo: 'The oven arrives on Tuesday!', aiko: 'I can paint the sign on Sunday.' }[name];
  const age = { theo: 2, aiko: 1 }[name] * HOUR;
  const dateCreated = Date.now() - age;
  return {
    [`goals/cafe/messages/${name}`]: { text: words, userId: uid, dateCreated, isSystem: false },
    [`users/${to}/notifications/${name}`]: {
      text: name === 'theo' ? 'Has joined your goal: Opening of the little café' : 'Added you to task: Paint the sign',
      userId: uid,
      goalId: 'cafe',
      dateCreated,
      type: name === 'theo' ? 'JOINED_GOAL' : 'TASK_UPDATE',
      isRead: false,
    },
  };
}

const note = (id: string, x: number, y: number, fill: string, text: string): WhiteboardNode => ({
  id,
  type: 4,
  x,
  y,
  width: 150,
  height: 150,
  fill,
  text,
});
const NODES: WhiteboardNode[] = [
  note('a', 120, 220, '#FFB800', 'Oven'),
  note('b', 320, 220, '#33b864', 'Table for six'),
  note('c', 120, 420, '#1fa2ff', 'Sink below the window'),
  { id: 'd', type: 13, x: 560, y: 300, width: 140, height: 140, fill: '#ffffff', text: 'Till' },
];

/** What her phone's calendar holds, with the pictures that only our own copies know. Browsers see it once the phone has been open. */
const eventsOf = (backend: Backend, userId?: string) =>
  (
    [
      ['Taste the bread with Aiko', 0, 16, 60, '#e5734a', 'person_aiko'],
      ['Lunch with Theo', 0, 12.5, 75, '#8c6bc8', 'person_theo'],
      ['Evening at school', 1, 18, 90, '#e5734a', null],
      ['Dentist', 2, 9, 45, '#1fa2ff', null],
      ['Concert in the town hall', 3, 19.5, 120, '#8c6bc8', null],
    ] as const
  ).map(([title, days, hours, minutes, color, picture], index) => {
    const id = `event-${index}`;
    const copy = { id, userId, phoneEventIds: [id], imageUrl: picture && pictureOf(backend, picture) };
    return { id, title, notes: `||${color}`, start: momentAt(days, hours), minutes, copy };
  });

interface PhoneLook {
  isDark?: boolean;
  isImmersive?: boolean;
}

/** Her phone, or a new one, before the app is loaded again: its calendar, its look, and nobody shows her around. */
export async function furnish(page: Page, backend: Backend, userId?: string, look: PhoneLook = {}): Promise<void> {
  await page.evaluate(
    ({ events, isDark, isImmersive }) => {
      const { store } = sim.device;
      // Phones begin in dark, whatever the system's choice; the theme is a setting of the app.
      store.set('isDarkMode', String(!!isDark));
      store.set('SHOW_WALKTHROUGH', 'TRUE');
      if (isImmersive) store.set('IMMERSIVE', 'IMMERSIVE');
      sim.calendar.access = 'granted';
      sim.calendar.events = events.map(({ copy, start, ...event }) => {
        store.set(`EVENT_${event.id}`, JSON.stringify(copy));
        return { ...event, allDay: false, start: new Date(start) };
      });
    },
    { events: eventsOf(backend, userId), ...look },
  );
}
