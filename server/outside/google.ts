import { randomBytes } from 'node:crypto';
import { readMoment } from '@/dates/rules/readMoment';
import type { Plain } from '../access/caller';
import type { Backend } from '../Backend';
import { answerHtml, type Call } from '../http';
import { page } from '../pages/page';
import { Refusal } from '../Refusal';
import type { Change, Find } from '../store/Data';
import { letOthersIn } from '../store/slices';
import { digestOf } from '../store/tokens';
import { returnPage } from './returnPage';

const MINUTES_FOR_CONSENT = 10;
/** Milliseconds. */
const MOST_SILENCE = 15_000;
/** Where an app is. */
const MOST_LETTERS_OF_PLACE = 300;
const CONSENT = 'https://accounts.google.com/o/oauth2/v2/auth';
const TOKENS = 'https://oauth2.googleapis.com/token';
const EVENTS = 'https://www.googleapis.com/calendar/v3/calendars/primary/events';
const RIGHTS = 'https://www.googleapis.com/auth/calendar.events.readonly';

type Context = Pick<Backend, 'data' | 'settings' | 'now'>;

/** `calendar_consents/{digest}`: who may use a secret that travels through the browser, and for what. */
interface Consent {
  uid: string;
  endsAt: number;
  /** Where the app is, if it isn't found by its scheme. */
  returnTo: string | null;
  /** Once the person has agreed. */
  grant?: Plain;
}

/** Where this person allows Norim to read the calendar. */
export async function googleConsentAddress(context: Context, uid: string, returnTo: string | null): Promise<string> {
  const { settings } = context;
  const isPlace = !!returnTo && returnTo.length <= MOST_LETTERS_OF_PLACE;
  const state = await addConsent(context, { uid, returnTo: isPlace ? returnTo : null });
  if (!settings.google.id) return `${settings.url}/google?state=${state}`;
  return `${CONSENT}?${new URLSearchParams({
    client_id: settings.google.id,
    redirect_uri: `${settings.url}/google`,
    response_type: 'code',
    scope: RIGHTS,
    access_type: 'offline',
    prompt: 'consent',
    state,
  })}`;
}

/** Stores the grant behind a code that the consent page gave: once, for the same person. Null if it isn't theirs. */
export function redeemGoogleCode({ data, now }: Context, uid: string, code: string): Promise<Plain | null> {
  return data.change(async (change) => {
    const consent = await takeConsent(change, now(), code, (consent) => consent.uid === uid && !!consent.grant);
    if (!consent?.grant) return null;
    change.merge(`users/${uid}/private/integrations`, { gObject: consent.grant });
    return consent.grant;
  });
}

/** `/google`: the consent page, and where Google itself sends people back to. */
export async function showGoogleConsent(backend: Backend, { response, query }: Call): Promise<void> {
  const { settings } = backend;
  const state = query.get('state') ?? '';
  const isSample = !settings.google.id;
  if (isSample && !query.has('answer')) return answerHtml(response, 200, samplePage(state));
  const consent = await backend.data.change((change) =>
    takeConsent(change, backend.now(), state, ({ grant }) => !grant),
  );
  if (!consent) return answerHtml(response, 400, endedPage);
  const { uid, returnTo } = consent;
  const finish = (question: string) => {
    const result = `${settings.url}/google${question}`;
    answerHtml(response, 200, returnPage(settings, { path: 'GAuthResult', result, returnTo }));
  };
  const googleCode = query.get('code');
  if (isSample ? query.get('answer') !== 'allow' : !googleCode) return finish('');
  const grant = isSample
    ? { refresh_token: `sample-${randomBytes(16).toString('hex')}` }
    : await askTokens(backend, {
        grant_type: 'authorization_code',
        code: googleCode ?? '',
        redirect_uri: `${settings.url}/google`,
      });
  const code = await addConsent(backend, { uid, returnTo, grant });
  finish(`?code=${code}`);
}

export interface GoogleEvent {
  id: string;
  summary?: string;
  description?: string;
  hangoutLink?: string;
  htmlLink?: string;
  organizer?: { email?: string };
  attendees?: { email: string; self?: boolean; responseStatus?: string }[];
  transparency?: 'opaque' | 'transparent';
  start: { dateTime?: string; date?: string };
  end: { dateTime?: string; date?: string };
}

interface EventQuery {
  /** ISO times. */
  from: string;
  to: string;
  limit: number;
  /** For who may only know when somebody is busy. */
  isForTimes?: boolean;
}

const TIMES = 'start,end';
/** With whether they take the person's time. */
const TAKEN_TIMES = `${TIMES},transparency,attendees(self,responseStatus)`;
/**
 * Google sends nothing else. A few events that repeat make thousands, each with as many words, guests and notes of programs as
 * there may be: some such calendars at once would fill the memory.
 */
const ALL = `id,summary,description,hangoutLink,htmlLink,organizer/email,attendees/email,${TIMES}`;

/** Single events, repeated ones once for each time, by their beginning. None without a stored `gObject`. */
export async function googleEvents(
  context: Context,
  gObject: unknown,
  query: EventQuery,
  signal = AbortSignal.timeout(MOST_SILENCE),
): Promise<GoogleEvent[]> {
  const token = String((gObject as Plain | null | undefined)?.refresh_token ?? '');
  if (!token) return [];
  if (!context.settings.google.id) return sampleEvents(query);
  const { access_token } = await askTokens(context, { grant_type: 'refresh_token', refresh_token: token }, signal);
  const question = new URLSearchParams({
    timeMin: query.from,
    timeMax: query.to,
    maxResults: String(query.limit),
    singleEvents: 'true',
    orderBy: 'startTime',
    fields: `items(${query.isForTimes ? TAKEN_TIMES : ALL})`,
    // Of many guests it then names the person alone.
    ...(query.isForTimes && { maxAttendees: '1' }),
  });
  const headers = { authorization: `Bearer ${access_token}` };
  const reply = await fetch(`${EVENTS}?${question}`, { headers, signal });
  if (!reply.ok) throw await refusalOf(reply, 'Google Calendar does not answer');
  const text = await reply.text();
  // It may be long, and a dozen may come at the same moment.
  await letOthersIn(context.data.asker);
  return (JSON.parse(text) as { items?: GoogleEvent[] }).items ?? [];
}

/** 502: it will say the same again, as to who has taken the sign-in back. Of who has asked too often it says 403 as well. */
async function refusalOf(reply: Response, words: string): Promise<Refusal> {
  const { status } = reply;
  const mayAnswerLater = status >= 500 || status === 429 || /rateLimit|quota/i.test(await reply.text());
  return new Refusal(mayAnswerLater ? 503 : 502, words);
}

async function askTokens(
  { settings }: Context,
  fields: Record<string, string>,
  signal = AbortSignal.timeout(MOST_SILENCE),
): Promise<Plain> {
  const { id, secret } = settings.google;
  const body = new URLSearchParams({ ...fields, client_id: id, client_secret: secret });
  const reply = await fetch(TOKENS, { method: 'POST', body, signal });
  if (!reply.ok) throw await refusalOf(reply, 'Google did not accept the sign-in');
  return (await reply.json()) as Plain;
}

const pathOf = (secret: string) => `calendar_consents/${digestOf(secret)}`;

async function addConsent({ data, now }: Context, consent: Omit<Consent, 'endsAt'>): Promise<string> {
  const secret = randomBytes(24).toString('hex');
  const endsAt = now() + MINUTES_FOR_CONSENT * 60_000;
  await data.change(async (change) => {
    await removeEnded(change, now());
    change.set(pathOf(secret), { ...consent, endsAt });
  });
  return secret;
}

/** One each time that another begins: two of those that earlier versions took are too much for one change. */
async function removeEnded(change: Change, now: number): Promise<void> {
  const where: Find['where'] = [['endsAt', '<', now]];
  const [ended] = await change.find({ collection: 'calendar_consents', where, limit: 1, pick: () => ({}) });
  if (ended) change.remove(ended.path);
}

/** Gives it once. One that `isFitting` turns down stays for whom it belongs to. */
async function takeConsent(
  change: Change,
  now: number,
  secret: string,
  isFitting: (consent: Consent) => boolean,
): Promise<Consent | null> {
  const consent = (await change.read(pathOf(secret))) as Consent | null;
  if (!consent || consent.endsAt < now || !isFitting(consent)) return null;
  change.remove(pathOf(secret));
  return consent;
}

const DAY = 24 * 60 * 60 * 1000;
/** By days from Monday, hour (UTC) and minutes. */
const SAMPLES = [
  { day: 0, hour: 9, minutes: 30, summary: 'Weekly planning' },
  { day: 2, hour: 12, minutes: 60, summary: 'Lunch with Theo' },
  { day: 4, hour: 15, minutes: 45, summary: 'Review and coffee' },
];
const A_MONDAY = Date.UTC(2024, 0, 1);

function sampleEvents({ from, to, limit }: EventQuery): GoogleEvent[] {
  const [first, last] = [readMoment(from), readMoment(to)];
  const events: GoogleEvent[] = [];
  const firstWeek = A_MONDAY + Math.floor((first - A_MONDAY) / (7 * DAY)) * 7 * DAY;
  for (let week = firstWeek; week <= last && events.length < limit; week += 7 * DAY) {
    for (const { day, hour, minutes, summary } of SAMPLES) {
      const start = week + day * DAY + hour * 60 * 60_000;
      if (start < first || start > last || events.length >= limit) continue;
      events.push({
        id: `sample_${start}`,
        summary,
        start: { dateTime: new Date(start).toISOString() },
        end: { dateTime: new Date(start + minutes * 60_000).toISOString() },
      });
    }
  }
  return events;
}

const endedPage = page({
  title: 'Please begin again',
  body: '<p>This sign-in has ended. Go back to Norim and press “Connect” once more.</p>',
});

const samplePage = (state: string) =>
  page({
    title: 'Connect Google Calendar',
    body: `
      <p>Norim would like to see the events of your Google Calendar, to show them in your day.</p>
      <p class="soft">This Norim has no Google account of its own, so you get three sample events a week.</p>
      <form action="/google" class="actions">
        <input type="hidden" name="state" value="${state.replace(/\W/g, '')}">
        <button class="button" name="answer" value="allow">Allow</button>
        <button class="button quiet" name="answer" value="cancel">Cancel</button>
      </form>`,
  });
