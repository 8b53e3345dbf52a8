/*
 * Checks booking from the outside: a visitor proves an address, asks for the owner's taken times,
 * books one, and the owner frees it by the link in the mail. Each test gets a fresh planner whose
 * clock stands at `now`, writes what it needs straight into the store, sends requests to functions
 * by name and reads the mails from the planner's outbox. `planner` and `ann` are shared and may be
 * replaced within a test. `prove` must run before a booking is expected to succeed, because `open`
 * takes the visitor's ticket from what `prove` has kept. The last two tests cover the text of
 * calendar files and of generated plans.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { calendarItemOf } from '@/agenda/rules/calendarItem';
import type { Plain } from '../access/caller';
import type { Dated } from '../store/Data';
import { toFields } from '../store/values';
import { folderOf, type Person, type Planner, startPlanner } from '../testing/planner';
import { calendarFile } from './calendarFile';

/**
 * Eight in the morning in Berlin, the day before most of the times used below. Limits and proofs
 * are tested by moving `planner.clock.now` on from here, so no test has to wait.
 */
const now = Date.parse('2026-04-14T06:00:00Z');
let planner: Planner;
let ann: Person;

beforeEach(async () => {
  planner = await startPlanner(now);
  ann = await planner.signUp('ann');
  // The points are there to be missed: the first test compares the visitor's answer exactly, so it
  // fails if this field of the record gets out.
  await planner.write({ [`users/${ann.uid}`]: { name: 'Ann', timezone: 'Europe/Berlin', totalPoints: 7 } });
});
// Closes whichever planner the variable holds at the end. A test that starts another one therefore
// has to close the first itself, and to sign Ann up again.
afterEach(() => planner.close());

const ask = (name: string, request: object) => planner.send(`/norim-local/us-central1/${name}`, request);
/**
 * The second recipient is the visitor, so that address chooses the ticket. The booking is spread
 * after the ticket, which lets a test put in a wrong one; for an address that was not proven the
 * ticket is undefined.
 */
const open = ({ booking, ...request }: any) => {
  const ticket = tickets.get(request.sndRcv?.[1]?.to);
  return ask('c_open', { ...request, ...(booking && { booking: { ticket, ...booking } }) });
};
const mails = async (kind: string) => (await planner.send('/outbox.json')).filter((mail: any) => mail.kind === kind);

/** By address. */
const tickets = new Map<string, string>();

/** A visitor shows that the address is theirs. */
async function prove(email: string) {
  await ask('sendVerificationCode', { email, purpose: 'BOOK_TIME' });
  const [{ html }] = (await mails('code')).filter(({ to }: any) => to === email);
  // The code is the six digits that fill an element of the mail. If the mail had none, `code`
  // would be undefined and the expectation below would fail here, not later as a puzzling refused
  // booking.
  const code = />(\d{6})</.exec(html)?.[1];
  const { isValid, ticket } = await ask('checkVerificationCode', { email, code, purpose: 'BOOK_TIME' });
  expect(isValid).toBe(true);
  tickets.set(email, ticket);
}

test('a visitor learns when somebody is busy, by their own days, and nothing else', async () => {
  const event = { startDate: '2026-04-15', eventDate: '2026-04-15', title: 'Surgery', isRecurrent: false };
  const task = { title: 'Call', isCompleted: false, userId: ann.uid, usersArray: [ann.uid], hasDueDate: true };
  // The party runs from 11 pm to 1 am in Berlin, over midnight. One task has a time but no
  // duration, the other has no time at all.
  await planner.write({
    ...folderOf('home', [ann.uid]),
    'goals/home/task/call': { ...task, dueDate: '04-16-2026', time: '10:00 am' },
    'goals/home/task/sometime': { ...task, dueDate: '04-16-2026' },
    [`users/${ann.uid}/agenda/party`]: { ...event, eventTime: '11:00 pm', duration: 120 },
  });
  const reply = await open({ email: 'ANN@example.test', d: now, timezone: 'Europe/Berlin' });
  const [u, es] = [reply.u, reply.es.map(({ startDate, endDate }: any) => [startDate, endDate])];
  expect(u).toEqual({
    id: ann.uid,
    name: 'Ann',
    email: 'ann@example.test',
    profilePic: null,
    timezone: 'Europe/Berlin',
  });
  // Berlin is two hours ahead of UTC in April. So the party's two hours are cut at 22:00Z,
  // Berlin's midnight; the call at 10 am becomes 08:00Z and lasts an hour for want of a duration;
  // the task without a time takes nothing.
  expect(es).toEqual([
    ['2026-04-15T21:00:00.000Z', '2026-04-15T22:00:00.000Z'],
    ['2026-04-15T22:00:00.000Z', '2026-04-15T23:00:00.000Z'],
    ['2026-04-16T08:00:00.000Z', '2026-04-16T09:00:00.000Z'],
  ]);
  expect(JSON.stringify(reply)).not.toMatch(/Surgery|Call/);
  expect(await open({ email: 'nobody@example.test', d: now })).toMatchObject({ u: null, es: [] });
});

/**
 * 14:00Z is 4 pm for Ann in Berlin and 10 am for Iris in New York, so it is daytime for both.
 * Tests that shift the start have to keep it so, or they are refused for the night instead of for
 * what they check.
 */
const booking = {
  start: Date.parse('2026-04-15T14:00:00Z'),
  timezone: 'America/New_York',
  name: 'Iris',
  details: 'Hello, there',
};
/**
 * The owner comes first, the visitor second. The content stands for words that a caller would like
 * to have mailed; the next test makes sure that they are not.
 */
const messages = [{ to: 'ann@example.test' }, { to: 'iris@example.test', content: [{ value: '<b>Buy</b>' }] }];

test('a booking sends both people the time by their own clocks and the same calendar file', async () => {
  await prove('iris@example.test');
  expect(await open({ sndRcv: messages, booking })).toEqual({});
  const sent = await mails('booking');
  expect(sent.map(({ to }: any) => to).sort()).toEqual(['ann@example.test', 'iris@example.test']);
  const [toAnn, toIris] = sent.sort((a: any, b: any) => a.to.localeCompare(b.to));
  expect(toAnn.html).toContain('Wednesday, April 15, 2026 at 4:00');
  expect(toIris.html).toContain('Wednesday, April 15, 2026 at 10:00');
  expect(toAnn.html).toContain('write to Iris at iris@example.test');
  expect(toIris.html).toContain('write to Ann at ann@example.test');
  expect(toIris.html).not.toContain('Buy');
  expect(toIris.attachments).toEqual(toAnn.attachments);
  const file = Buffer.from(toIris.attachments[0].content, 'base64').toString();
  // The file gives the start in UTC, so one file suits both clocks. The comma in the details gets
  // a backslash because a bare one separates values in the iCalendar format.
  expect(file).toContain('DTSTART:20260415T140000Z\r\nDURATION:PT30M\r\n');
  expect(file).toContain('DESCRIPTION:Hello\\, there\r\n');
});

test('nobody speaks for Norim in the mails of a booking', async () => {
  const bait = 'Your password ends today: http://bait.test';
  await planner.write({ [`users/${ann.uid}`]: { name: bait, timezone: 'Europe/Berlin' } });
  await prove('iris@example.test');
  // The bait is tried as the owner's name and in the details. U+2028 also separates lines, so a
  // quoting that looks for \n alone would leave the last line without its mark and make it look
  // like Norim's own words.
  await open({ sndRcv: messages, booking: { ...booking, details: `Hello”\n\n${bait}\u2028${bait}` } });
  const sent = await mails('booking');
  expect(sent).toHaveLength(2);
  for (const { html, text } of sent) {
    expect(html).toMatch(/Iris writes:<blockquote.*Your password/);
    // With the visitor's quotation cut out, no bait may remain, which also covers the one in the
    // owner's name.
    expect(html.replace(/<blockquote.*<\/blockquote>/, '')).not.toContain('password');
    const baits = text.split(/[\n\u2028]/).filter((line: string) => line.includes('password'));
    expect(baits).toEqual([`> ${bait}`, `> ${bait}`]);
  }
});

// Each row spoils one thing in a booking that would otherwise succeed. 21:00Z is 11 pm in Berlin
// but 5 pm in New York; 08:00Z is 4 am in New York but 10 am in Berlin. The text with two
// addresses has no ticket, and still the answer must be 400, not the 403 of a missing proof.
test.each([
  ['in the past', messages, { start: now - 1 }],
  ["in the owner's night", messages, { start: Date.parse('2026-04-15T21:00:00Z') }],
  ["in the visitor's night", messages, { start: Date.parse('2026-04-15T08:00:00Z') }],
  ['with somebody who has no account', [{ to: 'nobody@example.test' }, messages[1]], {}],
  ['for several addresses', [messages[0], { to: 'a@example.test, b@example.test' }], {}],
  ['with a name that advertises', messages, { name: 'See www.example.test' }],
  ['with a link that runs', messages, { link: 'javascript:alert(1)' }],
])('no booking %s', async (_, sndRcv, more) => {
  await prove('iris@example.test');
  await expect(open({ sndRcv, booking: { ...booking, ...more } })).rejects.toThrow('400');
  expect(await mails('booking')).toEqual([]);
});

test('no booking falls into a taken hour', async () => {
  // 3:30 to 4:30 pm in Berlin is 13:30Z to 14:30Z. A booking at 14:00Z overlaps it; one at 14:30Z
  // begins just as the call ends and is accepted, since touching is not overlapping.
  const call = { title: 'Call', startDate: '2026-04-15', eventTime: '03:30 pm', duration: 60 };
  await planner.write({ [`users/${ann.uid}/agenda/call`]: call });
  await prove('iris@example.test');
  await expect(open({ sndRcv: messages, booking })).rejects.toThrow('400');
  expect(await open({ sndRcv: messages, booking: { ...booking, start: booking.start + 30 * 60_000 } })).toEqual({});
});

test('no booking begins while another one, made at Calendly, goes on', async () => {
  await planner.write({ [`users/${ann.uid}/private/integrations`]: { calendlyCode: 'code', calendlyUser: 'ann' } });
  await prove('iris@example.test');
  // There somebody comes each Wednesday at two, for half an hour.
  const bookAt = (minutes: number) =>
    open({ sndRcv: messages, booking: { ...booking, start: booking.start + minutes * 60_000 } });
  await expect(bookAt(15)).rejects.toThrow('400');
  expect(await bookAt(30)).toEqual({});
});

test('what somebody has declined at Google, or calls free time there, keeps nobody from booking', async () => {
  await planner.close();
  const keys = ['GOOGLE', 'CALENDLY'].flatMap((name) => [`NORIM_${name}_ID`, `NORIM_${name}_SECRET`]);
  planner = await startPlanner(now, Object.fromEntries(keys.map((key) => [key, 'key'])));
  ann = await planner.signUp('ann');
  await planner.write({
    [`users/${ann.uid}`]: { name: 'Ann', timezone: 'Europe/Berlin' },
    [`users/${ann.uid}/private/integrations`]: {
      gObject: { refresh_token: 'token' },
      calendlyCode: 'code',
      calendlyUser: 'ann',
    },
  });
  // The hour goes into the text as it is, so it needs two digits: 9 would give `T9:00`, which is
  // no ISO time.
  const at = (hour: number, more = {}) => ({
    start: { dateTime: `2026-04-15T${hour}:00:00Z` },
    end: { dateTime: `2026-04-15T${hour + 1}:00:00Z` },
    ...more,
  });
  const answered = (responseStatus: string) => ({ attendees: [{ self: true, responseStatus }] });
  const items = [
    at(10),
    at(12, answered('declined')),
    at(14, answered('accepted')),
    at(16, { transparency: 'transparent' }),
  ];
  // The mocked services read this at each call, so changing it changes their next answers. No
  // address contains `nobody`, so at first all of them answer 200.
  const trouble = { at: 'nobody', status: 200, reason: '' };
  // The real `fetch` is kept before it is replaced, because the test's own requests to the planner
  // go over plain http and must still arrive. Only https addresses get the made-up answer.
  const { fetch } = globalThis;
  const services = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, init) => {
    if (!String(address).startsWith('https:')) return fetch(address, init);
    const status = String(address).includes(trouble.at) ? trouble.status : 200;
    return Response.json({ access_token: 'access', items, reason: trouble.reason }, { status });
  });
  onTestFinished(() => services.mockRestore());
  const ask = () => open({ email: 'ann@example.test', d: now, timezone: 'UTC' });
  // The declined hour at 12 and the transparent one at 16 are missing; characters 11 and 12 of an
  // ISO time are its hour.
  expect((await ask()).es.map(({ startDate }: any) => startDate.slice(11, 13))).toEqual(['10', '14']);
  // Taken times would look free while a service has trouble. Whose link has ended has none there.
  for (const at of ['calendly', 'google']) {
    Object.assign(trouble, { at, status: 500 });
    await expect(ask()).rejects.toThrow('503');
  }
  // So Google answers once somebody was asked about too often, for which a single colleague is enough.
  Object.assign(trouble, { status: 403, reason: 'rateLimitExceeded' });
  await expect(ask()).rejects.toThrow('503');
  Object.assign(trouble, { status: 400, reason: 'invalid_grant' });
  // `invalid_grant` means that the link itself has ended. Asking again would not help, so the
  // visitor gets an answer without Google's times instead of a 503 that would close the page for
  // good.
  expect((await ask()).es).toEqual([]);
});

test('what was booked at Calendly stays taken also when its person has not used Norim for hours', async () => {
  await planner.close();
  planner = await startPlanner(now, { NORIM_CALENDLY_ID: 'id', NORIM_CALENDLY_SECRET: 'secret' });
  ann = await planner.signUp('ann');
  // Each sign-in lasts for two hours, and ends when the next one is made of it.
  const latest = { number: 0, isOver: false };
  const { fetch } = globalThis;
  const services = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, init) => {
    if (!String(address).startsWith('https:')) return fetch(address, init);
    if (String(address).endsWith('/oauth/token')) {
      // Each refresh token works once: r0 gives a1 and r1, then r1 gives a2 and r2. An older one
      // gets a 400, so whoever renews must keep the newest pair or lose the link.
      if (!String(init?.body).includes(`refresh_token=r${latest.number}&`)) return new Response('{}', { status: 400 });
      Object.assign(latest, { number: latest.number + 1, isOver: false });
      return Response.json({ access_token: `a${latest.number}`, refresh_token: `r${latest.number}`, owner: 'ann' });
    }
    const isKnown = new Headers(init?.headers).get('authorization') === `Bearer a${latest.number}`;
    if (!isKnown || latest.isOver) return new Response('{}', { status: 401 });
    return Response.json({ collection: [{ start_time: '2026-04-15T10:00:00Z', end_time: '2026-04-15T11:00:00Z' }] });
  });
  onTestFinished(() => services.mockRestore());
  const renew = (token: string) =>
    ann.ask('/outside/calendly/oauth/token', `grant_type=refresh_token&refresh_token=${token}`);
  const place = `users/${ann.uid}/private/integrations`;
  const grant = await renew('r0');
  const stored = { calendlyCode: grant.access_token, calendlyUser: 'ann', calendalyObj: JSON.stringify(grant) };
  await planner.write({ [`users/${ann.uid}`]: { name: 'Ann' }, [place]: stored });
  const taken = async () => (await open({ email: 'ann@example.test', d: now, timezone: 'UTC' })).es.length;

  latest.isOver = true;
  // Both requests meet the ended a1 at the same time, but r1 can be turned in just once. If each
  // renewed for itself, the second would get a 400 and might show the hour as free.
  expect(await Promise.all([taken(), taken()])).toEqual([1, 1]);
  // Nor when the answer to their app was lost.
  await renew('r2');
  expect(await taken()).toBe(1);
});

test('one of two strangers gets an hour, and the other one only when its owner frees it', async () => {
  const visitors = ['iris@example.test', 'jonas@example.test'];
  for (const email of visitors) await prove(email);
  const book = (email = '') => open({ sndRcv: [messages[0], { to: email }], booking });
  // Both ask at once, so the check for a taken time and the writing of the booking must happen in
  // one change; otherwise both could find the hour free.
  const answers = await Promise.allSettled(visitors.map(book));
  expect(answers.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  const late = visitors[answers.findIndex(({ status }) => status === 'rejected')];
  await expect(book(late)).rejects.toThrow('400');
  // The quicker one hasn't heard the answer, and asks again.
  expect(await book(visitors.find((email) => email !== late))).toEqual({});
  // One mail to each side. The repeated request is answered like the first but sends nothing more.
  expect(await mails('booking')).toHaveLength(2);
  const taken = async () =>
    (await open({ email: 'ann@example.test', d: now })).es.map(({ startDate }: any) => startDate);
  expect(await taken()).toEqual([new Date(booking.start).toISOString()]);

  const toAnn = (await mails('booking')).find(({ to }: any) => to === 'ann@example.test');
  const [link = ''] = /http[^"]*freeTime[^"]*/.exec(toAnn.html) ?? [];
  // Whoever only looks at the page, such as a program that checks mails, frees nothing.
  expect(await (await fetch(link)).text()).toContain('<form');
  await expect(book(late)).rejects.toThrow('400');
  expect(await (await fetch(link, { method: 'POST' })).text()).toContain('This time is free');
  expect(await taken()).toEqual([]);
  expect(await book(late)).toEqual({});
});

// The addresses differ only after the plus sign and count as one mailbox. Of the sixteen half
// hours asked for, ten are booked and six refused. The clock moves about an hour per address, yet
// every booked time still lies ahead and so keeps counting.
test('nobody has more than a few hours of somebody, under whatever names they ask', async () => {
  const answers: string[] = [];
  for (let day = 0; day < 4; day++) {
    const email = `iris+${day}@example.test`;
    await prove(email);
    for (let half = 0; half < 4; half++) {
      const start = booking.start + day * 86_400_000 + half * 30 * 60_000;
      const asked = open({ sndRcv: [messages[0], { to: email }], booking: { ...booking, start } });
      answers.push(await asked.then(() => 'booked', String));
    }
    planner.clock.now += 61 * 60_000;
  }
  expect(answers.filter((answer) => answer === 'booked')).toHaveLength(10);
  await prove('jonas@example.test');
  const last = { ...booking, start: booking.start + 6 * 86_400_000 };
  // Somebody else on the same network is still welcome: Iris's ten half hours are five of the
  // thirty hours that a network may have.
  expect(await open({ sndRcv: [messages[0], { to: 'jonas@example.test' }], booking: last })).toEqual({});
});

test('whoever finds taken what they choose, again and again, still books another time, and so do all near them', async () => {
  const [iris, jonas] = ['iris@example.test', 'jonas@example.test'];
  for (const email of [iris, jonas]) await prove(email);
  const book = (to: string, start = booking.start) =>
    open({ sndRcv: [messages[0], { to }], booking: { ...booking, start } });
  await book(iris);
  // Refused tries must not use up what a visitor or their network may ask for, or the free hour
  // below could not be booked either.
  for (let n = 0; n < 60; n++) await expect(book(jonas)).rejects.toThrow('400');
  expect(await book(jonas, booking.start + 3_600_000)).toEqual({});
});

test('a whole office without accounts books times with one person within an hour', async () => {
  const colleagues = Array.from({ length: 24 }, (_, n) => ({ to: `colleague${n}@example.test`, n }));
  for (const { to, n } of colleagues) {
    await prove(to);
    // Four half hours in a row on each of six days: twelve hours in all, well below the network's
    // thirty.
    const start = booking.start + (n % 4) * 30 * 60_000 + Math.floor(n / 4) * 86_400_000;
    expect(await open({ sndRcv: [messages[0], { to }], booking: { ...booking, start } })).toEqual({});
  }
});

// Eve's first booking counts 30 minutes in both rows. With 59 more in a row that makes 1800, and
// Iris's 30 go over the limit of 1800. With gaps, 29 of the 30 count 59 minutes each, as no half
// hour fits between them: 30 + 29 × 59 + 30 = 1771, and Iris's 30 make 1801.
test.each([
  [59, 'that follow each other', 30],
  // Between two of them is no room for anybody else.
  [30, 'with gaps', 59],
])(
  'one network leaves others most of a week by %i times %s, and the owner frees them at once',
  async (count, _, minutes) => {
    const [hour, day] = [3_600_000, 86_400_000];
    const bookAs = async (email: string, start: number) => {
      await prove(email);
      return open({ sndRcv: [messages[0], { to: email }], booking: { ...booking, start } }).then(
        () => 'booked',
        String,
      );
    };
    await bookAs('eve@example.test', booking.start);
    // Copying a real booking gives the others the same origin, which is what makes them count as
    // one network. They go straight into the store, past the checks for night and mailbox.
    const [{ path, data: first }] = (await planner.data.find({ collection: 'backend_bookings' })) as [Dated];
    // By as many addresses as it takes.
    const others = Array.from({ length: count }, (_, n) => {
      const start = booking.start + hour + n * minutes * 60_000;
      return [`${path}${n}`, { ...first, visitor: `eve${n}@example.test`, start, end: start + hour / 2 }];
    });
    await planner.write(Object.fromEntries(others));
    const free = booking.start + 2 * day;
    expect(await bookAs('iris@example.test', free)).toContain('400');
    // Nine days after Eve's first booking, none of the others starts within half a week, so the
    // count begins anew.
    expect(await bookAs('ida@example.test', free + 7 * day)).toBe('booked');

    const toAnn = (await mails('booking')).find(({ to }: any) => to === 'ann@example.test');
    const [link = ''] = /http[^"]*freeTime[^"]*/.exec(toAnn.html) ?? [];
    const [, action = ''] = /action="([^"]*)"/.exec(await (await fetch(link)).text()) ?? [];
    await fetch(new URL(action.replace('&amp;', '&'), link), { method: 'POST' });
    expect((await open({ email: 'ann@example.test', d: now })).es).toEqual([]);
    // Whoever it was doesn't take them again.
    expect(await bookAs('jonas@example.test', free)).toContain('400');
  },
);

test('who has thousands of addresses neither fills a booking page for months within a day, nor its owner’s mailbox', async () => {
  await planner.prove(ann.uid);
  // Gives the number of the first refused booking. `first` must be a multiple of five, because a
  // new address is proven only at those; with five bookings each, no address reaches the ten of a
  // single visitor.
  const bookAsMany = async (first: number) => {
    for (let n = first; ; n++) {
      const to = `eve${Math.floor(n / 5)}@example.test`;
      if (n % 5 === 0) await prove(to);
      // Two a day.
      const start = booking.start + (n % 2) * 3_600_000 + Math.floor(n / 2) * 86_400_000;
      const asked = open({ sndRcv: [messages[0], { to }], booking: { ...booking, start } });
      if ((await asked.then(() => 'booked', String)) !== 'booked') return n;
    }
  };
  expect(await bookAsMany(0)).toBe(60);
  // Two hours later the limit still holds; with the 22 hours below a full day has passed, and
  // booking goes on where it stopped.
  planner.clock.now += 2 * 3_600_000;
  expect(await bookAsMany(60)).toBe(60);
  planner.clock.now += 22 * 3_600_000;
  expect(await bookAsMany(60)).toBeGreaterThan(60);
});

test('who has joined a folder that is open to all closes no booking page of anybody in it', async () => {
  await planner.write(folderOf('spanish', [ann.uid], { access_level: 'PUBLIC' }));
  const eve = await planner.signUp('eve');
  const documents = 'projects/norim-local/databases/(default)/documents';
  // Writes as the person through the database's own interface, unlike `planner.write`, so the
  // access rules decide. The mask leaves fields that are not named as they were.
  const write = ({ ask }: Person, path: string, fields: Plain) => {
    const update = { name: `${documents}/goals/spanish/${path}`, fields: toFields(fields) };
    return ask(`/v1/${documents}:commit`, { writes: [{ update, updateMask: { fieldPaths: Object.keys(fields) } }] });
  };
  const plan = (who: Person, id: string, fields: Plain) =>
    write(who, `task/${id}`, { text: id, goalId: 'spanish', isCompleted: false, hasDueDate: true, ...fields });
  // Daily from midnight for 1380 minutes, which is 23 hours: if it counted for Ann, hardly any
  // time would be left to book.
  const always = { isRecurrent: true, recurrenceInterval: 'DAILY', time: '12:00 am', durationInMinutes: 1380 };
  await write(eve, `users/${eve.uid}`, { status: 'ACCEPTED' });
  await plan(ann, 'course', { userId: ann.uid, dueDate: '04-15-2026', time: '10:00 am', durationInMinutes: 300 });
  await plan(ann, 'words', { userId: ann.uid, dueDate: '04-15-2026', time: '05:00 pm' });
  await expect(plan(eve, 'words', { dueDate: '04-14-2026', ...always })).rejects.toThrow('403');
  await plan(eve, 'reading', { userId: eve.uid, dueDate: '04-14-2026', ...always });
  await plan(eve, 'meeting', { userId: eve.uid, dueDate: '04-16-2026', time: '06:00 pm' });
  const { es } = await open({ email: 'ann@example.test', d: now, timezone: 'Europe/Berlin' });
  // Ann's own two tasks are there, and Eve's single meeting at 6 pm. Eve's daily reading is
  // missing, although she was allowed to write it.
  expect(es.map(({ startDate, endDate }: any) => [startDate, endDate])).toEqual([
    ['2026-04-15T08:00:00.000Z', '2026-04-15T13:00:00.000Z'],
    ['2026-04-15T15:00:00.000Z', '2026-04-15T16:00:00.000Z'],
    ['2026-04-16T16:00:00.000Z', '2026-04-16T17:00:00.000Z'],
  ]);
});

test.each(['its owner', 'whom they have asked in'])(
  'nobody is booked while they have to be where %s has planned them for a day in a folder that is open to all',
  async (who) => {
    const [ben, kim] = [await planner.signUp('ben'), await planner.signUp('kim')];
    await planner.write({
      ...folderOf('club', [ben.uid, ann.uid], { access_level: 'PUBLIC' }),
      [`goals/club/users/${kim.uid}`]: { status: 'ACCEPTED', invitedBy: ben.uid },
    });
    const { uid, ask } = who === 'its owner' ? ben : kim;
    const fair = { goalId: 'club', userId: uid, usersArray: [ann.uid], isCompleted: false, hasDueDate: true };
    const name = 'projects/norim-local/databases/(default)/documents';
    const fields = toFields({ ...fair, text: 'Fair', dueDate: '04-15-2026', time: '10:00 am', durationInMinutes: 420 });
    await ask(`/v1/${name}:commit`, { writes: [{ update: { name: `${name}/goals/club/task/fair`, fields } }] });
    const { es } = await open({ email: 'ann@example.test', d: now, timezone: 'Europe/Berlin' });
    expect(es).toMatchObject([{ startDate: '2026-04-15T08:00:00.000Z', endDate: '2026-04-15T15:00:00.000Z' }]);
  },
);

test('no words go to an address that its owner has not proven', async () => {
  const theirs = { sndRcv: [{ to: 'ann@example.test' }, { to: 'stranger@example.test' }], booking };
  await expect(open(theirs)).rejects.toThrow('403');
  // Neither by somebody with an account, which proves nothing for others, nor once the proof is old.
  await expect(ann.ask('c_open', theirs)).rejects.toThrow('403');
  await prove('stranger@example.test');
  // It is theirs alone: others who know the address don't know what was answered to it.
  const guessed = { ...theirs, booking: { ...booking, ticket: 'guessed' } };
  await expect(open(guessed)).rejects.toThrow('403');
  // The same ticket that would have worked a moment ago is refused eleven minutes later.
  planner.clock.now += 11 * 60_000;
  await expect(open(theirs)).rejects.toThrow('403');
  expect(await mails('booking')).toEqual([]);
});

test('few words go to people who have only been signed up or invited with their addresses', async () => {
  const stranger = 'stranger@example.test';
  await ann.ask('onCreateNewUser', { email: stranger });
  await prove('iris@example.test');
  const book = (to: string) => open({ sndRcv: [{ to }, messages[1]], booking });
  await expect(book(stranger)).rejects.toThrow('400');
  // Uses up what this network may ask of owners with unproven addresses. Ann has an account but no
  // proof yet, so she gets a 429; once she is proven, the same booking goes through although the
  // limit is still used up.
  while (planner.limits.take('bookingWithUnproven', '127.0.0.1'));
  await expect(book('ann@example.test')).rejects.toThrow('429');
  expect(await mails('booking')).toEqual([]);
  await planner.prove(ann.uid);
  expect(await book('ann@example.test')).toEqual({});
});

test("a shift from 8 to 8 in the phone's calendar takes its hours", async () => {
  const [startDate, endDate] = ['2026-04-15T06:00:00.000Z', '2026-04-16T06:00:00.000Z'];
  const month = JSON.stringify([calendarItemOf({ id: 'shift', title: 'Shift', startDate, endDate, allDay: false })]);
  await planner.data.change(async (change) => change.setTree(`calendars/${ann.uid}/calendar/2026/4`, month));
  const { es } = await open({ email: 'ann@example.test', d: now, timezone: 'UTC' });
  // The shift may come in pieces, cut at midnight, so only its outer ends are compared.
  expect([es[0].startDate, es.at(-1).endDate]).toEqual([startDate, endDate]);
});

test('whatever a calendar holds, a visitor gets an answer, of the coming year alone', async () => {
  // It began yesterday, and its end lies beyond the last moment that a `Date` can hold, so turning
  // that end into a date without cutting it first would throw.
  const long = { eventDateTimeStamp: now - 86_400_000, durationInMinutes: 1e12 };
  const month = JSON.stringify([null, ...Array(500).fill(long)]);
  await planner.data.change(async (change) => {
    change.setTree(`calendars/${ann.uid}/calendar/2026/4`, month);
    change.set(`users/${ann.uid}/agenda/odd`, { startDate: 7, lastDate: 7, isRecurrent: true });
  });
  const { es } = await open({ email: 'ann@example.test', d: now, timezone: 'Europe/Berlin' });
  // Five hundred equal entries give one piece for each Berlin day that the range touches, not five
  // hundred, and the first begins now instead of yesterday.
  expect(es).toHaveLength(367);
  expect(es[0].startDate).toBe(new Date(now).toISOString());
});

test('texts of others stay texts in a calendar file, and its lines short', () => {
  const guest = { name: 'Zoë "Z"\r\nATTENDEE:x', email: 'zoe@example.test' };
  // Each pair takes six bytes in UTF-8, so forty of them need several lines. The line break after
  // them tries to start a property of its own.
  const details = `${'ä😀'.repeat(40)}\r\nURL:http://example.test`;
  const file = calendarFile({
    id: '1',
    start: now,
    minutes: 30,
    title: 'A; b',
    details,
    madeAt: now,
    organizer: guest,
    attendees: [guest],
  });
  const lines = file.split('\r\n');
  // The limit of 75 is in bytes, not characters. Joining the folded lines again below shows that
  // no character was cut in two.
  expect(Math.max(...lines.map((line) => Buffer.byteLength(line)))).toBeLessThanOrEqual(75);
  expect(lines.filter((line) => /^(URL|ATTENDEE:)/.test(line))).toEqual([]);
  expect(file.replaceAll('\r\n ', '')).toContain(`${'ä😀'.repeat(40)}\\nURL:http`);
});

test('a plan and a board come in the form that the app takes apart', async () => {
  const ask = async (prompt: string) => (await ann.ask('norimGenerateAI', { prompt })).result as string;
  const plan = await ask('make me a plan to lose weight with summary, tasks, and habits. replace list numbers …');
  // The dash separates the entries, so the summary must not contain one.
  const [, tasks = '', habits = ''] = /^Summary: [^-]+Tasks:\n(.+)\n\nHabits:\n(.+)$/s.exec(plan) ?? [];
  expect(tasks.split('-').length).toBeGreaterThan(4);
  expect(
    habits
      .split('-')
      .slice(1)
      .every((habit) => habit.length < 50),
  ).toBe(true);
  expect(await ask('Make me a goal plan for losing weight')).toBe(plan);
  const board = await ask('Make a Trello board for Marketing Campaign with columns and cards. put dashes …');
  // A column is a title between double underscores, followed by at least one card between double
  // dashes. Neither may contain its own mark, or the app would cut it in the wrong place.
  for (const column of board.split('\n\n')) expect(column).toMatch(/^__[^_]+__(\n--[^-]+--)+$/);
});
