import { randomUUID } from 'node:crypto';
import { isByDay } from '@/agenda/rules/openings';
import { DAY, dayInZone, MINUTE, momentInZone } from '@/dates/rules/days';
import { isZone } from '@/users/rules/calendarOf';
import { shownName } from '@/users/rules/shownName';
import type { Plain } from '../access/caller';
import { isMailSubject } from '../access/queueConditions';
import { neighbourhoodOf } from '../networks';
import { readWebAddress } from '../outside/publicFetch';
import { calendarAttachment, type Mail, postMail } from '../queues/mails';
import { shortWords } from '../queues/requestedMails';
import { Refusal } from '../Refusal';
import { mailboxOf, nameFrom, plainAddress } from '../store/address';
import { isProven, VISITOR } from '../store/codes';
import { letOthersIn } from '../store/slices';
import { digestOf } from '../store/tokens';
import { type FunctionCall, forEverybody } from './BackendFunction';
import { bookedTimes, FREE_TIME, hasBooked, keepTime } from './bookedTimes';
import { type BusyTime, busyTimes } from './busyTimes';
import { busyWithTasks } from './busyWithTasks';
import { calendarFile } from './calendarFile';
import { listIn, momentIn } from './requests';

const YEAR = 366 * DAY;
const MINUTES = 30;

/** A person's openings page, for everybody who has its link: first what is taken, then the booking itself. */
export const c_open = forEverybody((request, call) =>
  request.sndRcv ? book(request, call) : readBusyTimes(request, call),
);

async function readBusyTimes({ email, d, timezone }: Plain, call: FunctionCall) {
  const { limits, network, now } = call;
  limits.demand('opening', neighbourhoodOf(network));
  const owner = await findOwner(email, call);
  const reply = { u: owner, es: [] as object[], ts: [], gs: [], gE: [] };
  if (!owner) return reply;

  // What lies behind is nobody's business; a visitor's midnight may be a day ago.
  const start = Math.min(Math.max(momentIn(d) || now(), now() - DAY), now() + YEAR);
  const range = { start, end: start + YEAR };
  const zone = isZone(timezone) ? timezone : owner.timezone;
  const days: BusyTime[] = [];
  for (const time of joined(await takenTimes(owner, range, call), range)) {
    await letOthersIn(call.asker);
    days.push(...cutAtMidnight(time, zone));
  }
  reply.es = days.map((time, at) => ({
    id: `busy_${at}`,
    title: 'Busy',
    startDate: new Date(time.start).toISOString(),
    endDate: new Date(time.end).toISOString(),
    allDay: false,
  }));
  return reply;
}

type Owner = NonNullable<Awaited<ReturnType<typeof findOwner>>>;

async function takenTimes({ id, timezone }: Owner, range: BusyTime, call: FunctionCall): Promise<BusyTime[]> {
  // First, as it asks other services.
  const events = await busyTimes(call, id, range);
  const tasks = await busyWithTasks(call.data, id, timezone, range, call.now());
  return [...events, ...tasks, ...(await bookedTimes(call.data, id, range))];
}

async function findOwner(email: unknown, { accounts, data }: FunctionCall) {
  const account = accounts.find(email);
  // Anybody may have invited anybody, who offers no times by that.
  const user = account?.lastLoginAt ? await data.read(`users/${account.uid}`) : null;
  if (!account || !user) return null;
  return {
    id: account.uid,
    name: shownName(user.name, user) || nameFrom(account.email),
    email: account.email,
    profilePic: user.profilePic ?? null,
    timezone: isZone(user.timezone) ? user.timezone : 'UTC',
  };
}

/** Each minute of the range once: events may lie over each other, and be of any length. */
function joined(times: BusyTime[], range: BusyTime): BusyTime[] {
  const all: BusyTime[] = [];
  for (const { start, end } of times.sort((a, b) => a.start - b.start)) {
    const last = all.at(-1);
    if (last && start <= last.end) last.end = Math.max(last.end, Math.min(end, range.end));
    else all.push({ start: Math.max(start, range.start), end: Math.min(end, range.end) });
  }
  return all;
}

/** The page looks at one day at a time. */
function cutAtMidnight({ start, end }: BusyTime, zone: string): BusyTime[] {
  const midnight = momentInZone(dayInZone(zone)(start) + 1, 0, zone);
  if (end <= midnight) return [{ start, end }];
  return [{ start, end: midnight }, ...cutAtMidnight({ start: midnight, end }, zone)];
}

async function book({ sndRcv, booking }: Plain, call: FunctionCall) {
  const { accounts, data, limits, network, now, settings, who } = call;
  const [first, second] = listIn(sndRcv);
  const owner = await findOwner(first?.to, call);
  const address = plainAddress(second?.to);
  const { start, timezone, name, details, link, ticket } = (booking ?? {}) as Plain;
  const visitor = shortWords(shownName(name));
  const subject = `Norim - Calendar invite from ${visitor}`;
  if (!owner) throw new Refusal(400, 'This person has no openings');
  if (!address) throw new Refusal(400, 'Your e-mail address is not valid');
  if (!visitor || !isMailSubject(subject)) throw new Refusal(400, 'Your name is missing, or is none');
  if (typeof start !== 'number' || !(start > now() && start < now() + 2 * YEAR))
    throw new Refusal(400, 'This time has passed, or is too far away');
  if (![owner.timezone, timezone].every((zone) => !isZone(zone) || isByDay(start, zone)))
    throw new Refusal(400, 'It is night for one of you then. Please choose another time');
  const place = typeof link === 'string' && link.length <= 2000 ? readWebAddress(link) : null;
  if (link && !place) throw new Refusal(400, 'The meeting link is no web address');
  // Nobody may have us mail their words to a stranger. The page asks for a code then.
  if (!(await isOwnAddress(address, ticket, call)))
    throw new Refusal(403, 'Please show first that this address is yours');
  const customer = `${neighbourhoodOf(network)} ${owner.id}`;
  const origin = digestOf(customer);
  const kept = { ownerId: owner.id, visitor: address, origin, start, end: start + MINUTES * MINUTE };
  // Their connection may have gone before they heard that the time is theirs.
  if (await hasBooked(data, kept)) return {};
  // The page may have been open for hours, and others may ask without it.
  limits.demand('opening', neighbourhoodOf(network));
  if ((await takenTimes(owner, kept, call)).length) throw new Refusal(400, TAKEN);
  // Only now: where all parents of a class choose at once, most of them find several times taken.
  if (!limits.take('booking', who) || !limits.take('bookingOfVisitor', mailboxOf(address)))
    throw new Refusal(429, FULL_FOR_NOW);
  const isOwnersAddress = accounts.get(owner.id)?.isVerified;
  const mayBook =
    limits.take('bookingWithOwner', customer) &&
    (isOwnersAddress || limits.take('bookingWithUnproven', neighbourhoodOf(network)));
  if (!mayBook) throw new Refusal(429, FULL_FOR_TODAY);

  const about = typeof details === 'string' ? details.trim().slice(0, 5000) : '';
  const guest = { name: visitor, email: address };
  const host = shortWords(owner.name) ?? nameFrom(owner.email);
  const file = calendarFile({
    id: `${randomUUID()}@norim`,
    start,
    minutes: MINUTES,
    title: subject,
    details: about,
    madeAt: now(),
    link: place?.href,
    organizer: guest,
    attendees: [guest, { name: host, email: owner.email }],
  });
  const mailTo = (to: string, zone: string, button: Mail['button']): Mail => ({
    kind: 'booking',
    about: owner.id,
    to,
    subject,
    title: `${visitor} and ${host} meet`,
    lines: [
      timeText(start, zone),
      // Who can't come has no other way to say so.
      `You can write to ${to === owner.email ? `${visitor} at ${address}` : `${host} at ${owner.email}`}.`,
      'The attached file adds the meeting to your calendar.',
    ],
    letter: about ? { from: visitor, text: about } : undefined,
    button,
    reason: `You received this email because ${visitor} booked a time with ${host} in Norim.`,
    attachments: [calendarAttachment(Buffer.from(file).toString('base64'))],
  });
  await data.change(async (change) => {
    const id = await keepTime(change, kept, now());
    // Somebody else was quicker.
    if (!id) throw new Refusal(400, TAKEN);
    const toFree = { text: "Can't make it? Free this time", link: `${settings.url}${FREE_TIME}?booking=${id}` };
    postMail(change, call, mailTo(owner.email, owner.timezone, toFree));
    const toPage = { text: 'Get your own booking page', link: `${settings.url}/download.html` };
    postMail(change, call, mailTo(address, isZone(timezone) ? timezone : owner.timezone, toPage));
  });
  return {};
}

const TAKEN = 'This time is taken by now. Please choose another one.';
const FULL_FOR_NOW = 'Many times were booked from here just now. Please try again in an hour.';
const FULL_FOR_TODAY =
  'Many times were booked from your network today. Please try again tomorrow, or from another one.';

/** The address of their account, or one whose mailed code they have just typed. */
const isOwnAddress = async (address: string, ticket: unknown, { caller, data, now }: FunctionCall): Promise<boolean> =>
  (!!caller?.isVerified && caller.email === address) || isProven(data, { address, asker: VISITOR, ticket, now: now() });

/** "Tuesday, April 14, 2026 at 10:00 AM GMT+2", by the reader's own clock. */
const timeText = (moment: number, timeZone: string) =>
  new Date(moment).toLocaleString('en-US', {
    weekday: 'long',
    year: 'numeric',
    month: 'long',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
    timeZoneName: 'short',
    timeZone,
  });
