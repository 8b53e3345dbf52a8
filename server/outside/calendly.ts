import { randomBytes } from 'node:crypto';
import { readMoment } from '@/dates/rules/readMoment';
import type { Person, Plain } from '../access/caller';
import type { Backend } from '../Backend';
import { answerHtml, answerJson, type Call, readBody, readFields } from '../http';
import { inLine } from '../inLine';
import { parsedOrNull } from '../json';
import { customerOf } from '../networks';
import { page } from '../pages/page';
import { Refusal } from '../Refusal';
import { digestOf } from '../store/tokens';
import { passOn } from './passOn';
import { returnPage } from './returnPage';

const SIGN_IN = 'https://auth.calendly.com';
const SERVICE = 'https://api.calendly.com';
const WEEK = 7 * 24 * 60 * 60 * 1000;
const FIRST_BOOKING = Date.UTC(2024, 0, 3, 14);
/** What the service tells to who doesn't say how many. */
const USUAL_BOOKINGS = 20;

const ownAddress = (backend: Pick<Backend, 'settings'>) => `${backend.settings.url}/outside/calendly`;

const sampleGrant = (backend: Backend) => ({
  token_type: 'Bearer',
  access_token: `sample-${randomBytes(16).toString('hex')}`,
  refresh_token: `sample-${randomBytes(16).toString('hex')}`,
  expires_in: 7200,
  owner: `${ownAddress(backend)}/users/sample`,
});

/**
 * Who has renewed a sign-in goes on with it, and nobody else: whoever has once known their password may have copied it from
 * their record, and would read the calendar through an account of their own. So this stays also when their account goes.
 */
const renewalOf = (refreshToken: unknown) => `backend_calendly/${digestOf(String(refreshToken))}`;

/** Each ends the one before, and two at once would lose the link. */
const oneRenewal = <T>(uid: string, work: () => Promise<T>): Promise<T> =>
  inLine(`calendly of ${uid}`, work, { atOnce: 1 });

/** Also where the app never hears of it: the sign-in that it has stored has ended by then. Gives the new one. */
function keepRenewed({ data }: Pick<Backend, 'data'>, uid: string, token: string, reply: string): Promise<Plain> {
  const grant = (parsedOrNull(reply) ?? {}) as Plain;
  return data.change(async (change) => {
    if (!grant.refresh_token) return {};
    change.remove(renewalOf(token));
    change.set(renewalOf(grant.refresh_token), { uid });
    const fields = { calendlyCode: grant.access_token, calendlyUser: grant.owner, calendalyObj: JSON.stringify(grant) };
    // They may have taken the link back meanwhile.
    if (tokenIn(await change.read(integrationsOf(uid))) === token) change.merge(integrationsOf(uid), fields);
    return fields;
  });
}

const integrationsOf = (uid: string) => `users/${uid}/private/integrations`;
const tokenIn = (integrations: Plain | null): unknown =>
  ((parsedOrNull(String(integrations?.calendalyObj)) ?? {}) as Plain).refresh_token;

/** `/outside/calendly`: the service itself, with our id and secret added. */
export async function askCalendly(backend: Backend, call: Call, path: string, { uid }: Person): Promise<void> {
  const { request, response, query, method } = call;
  const { id } = backend.settings.calendly;
  const own = ownAddress(backend);
  if (path === '/oauth/token' && method === 'POST') {
    const form = readFields((await readBody(request, 10_000)).toString());
    if (!id) return answerJson(response, 200, sampleGrant(backend));
    if (form.get('grant_type') !== 'refresh_token') throw new Refusal(400, 'Only a refresh token is taken');
    const token = form.get('refresh_token') ?? '';
    const known = await backend.data.read(renewalOf(token));
    if (known && known.uid !== uid) throw new Refusal(403, 'This sign-in is for somebody else');
    const renewal = { service: SIGN_IN, own, path, method, ...renewalForm(backend, token) };
    return oneRenewal(uid, () =>
      passOn(response, { ...renewal, note: async (reply) => void (await keepRenewed(backend, uid, token, reply)) }),
    );
  }
  const event = /^\/scheduled_events\/([\w-]+)\/invitees$/.exec(path)?.[1];
  if (method !== 'GET' || !(event || path === '/scheduled_events')) throw new Refusal(404, 'Unknown address');
  if (id) {
    const token = String(request.headers['x-calendly-token'] ?? '');
    // Replies named the owner by our own address.
    const question = new URLSearchParams([...query].map(([key, value]) => [key, value.replace(own, SERVICE)]));
    const headers = { authorization: `Bearer ${token}` };
    return passOn(response, { service: SERVICE, own, path: `${path}?${question}`, headers });
  }
  answerJson(response, 200, { collection: event ? [sampleInvitee] : sampleBookings(own, query) });
}

export interface Booking {
  start_time: string;
  end_time: string;
}

/** Hours that one booking can take. */
const LONGEST_BOOKING = 12;

/** What somebody has booked with a person, by the sign-in that the app has stored. None if it has ended. */
export async function calendlyBookings(
  backend: Pick<Backend, 'settings' | 'data'>,
  uid: string,
  { calendlyCode, calendlyUser }: Plain,
  { from, to }: { from: string; to: string },
): Promise<Booking[]> {
  if (!calendlyCode || !calendlyUser) return [];
  const question = new URLSearchParams({
    user: String(calendlyUser).replace(ownAddress(backend), SERVICE),
    status: 'active',
    count: '100',
    // One that has begun before may still go on.
    min_start_time: new Date(readMoment(from) - LONGEST_BOOKING * 60 * 60_000).toISOString(),
    max_start_time: to,
  });
  if (!backend.settings.calendly.id) return sampleBookings(ownAddress(backend), question);
  const ask = (code: unknown) =>
    askService(`${SERVICE}/scheduled_events?${question}`, { headers: { authorization: `Bearer ${code}` } });
  let reply = await ask(calendlyCode);
  // It lasts for two hours, and the app renews it only while its person uses that.
  const next = reply.status === 401 && (await renewedFor(backend, uid, calendlyCode));
  if (next) reply = await ask(next);
  return reply.ok ? (((await reply.json()) as { collection?: Booking[] }).collection ?? []) : [];
}

/** Null when it has ended for good. */
const renewedFor = (backend: Pick<Backend, 'settings' | 'data'>, uid: string, ended: unknown): Promise<unknown> =>
  oneRenewal(uid, async () => {
    const integrations = await backend.data.read(integrationsOf(uid));
    // Somebody else may have come at the same moment.
    if (integrations?.calendlyCode !== ended) return integrations?.calendlyCode;
    const token = String(tokenIn(integrations));
    if ((await backend.data.read(renewalOf(token)))?.uid !== uid) return null;
    const reply = await askService(`${SIGN_IN}/oauth/token`, { method: 'POST', ...renewalForm(backend, token) });
    return reply.ok ? (await keepRenewed(backend, uid, token, await reply.text())).calendlyCode : null;
  });

async function askService(address: string, request: RequestInit): Promise<Response> {
  const reply = await fetch(address, { ...request, signal: AbortSignal.timeout(15_000) });
  if (reply.status >= 500 || reply.status === 429) throw new Refusal(503, 'Calendly does not answer');
  return reply;
}

const sampleInvitee = { name: 'Iris Feld', first_name: 'Iris', email: 'iris.feld@example.test' };

/** One each week. */
function sampleBookings(own: string, query: URLSearchParams): Booking[] {
  const time = (name: string, otherwise: number) => readMoment(query.get(name) ?? '') || otherwise;
  const from = time('min_start_time', Date.now());
  const to = time('max_start_time', from + 4 * WEEK);
  const first = FIRST_BOOKING + Math.ceil((from - FIRST_BOOKING) / WEEK) * WEEK;
  const most = Math.min(Number(query.get('count')) || USUAL_BOOKINGS, 100);
  const bookings: (Booking & Plain)[] = [];
  for (let start = first; start <= to && bookings.length < most; start += WEEK) {
    bookings.push({
      uri: `${own}/scheduled_events/sample-${start}`,
      name: 'Getting to know each other',
      status: 'active',
      start_time: new Date(start).toISOString(),
      end_time: new Date(start + 30 * 60_000).toISOString(),
      event_guests: [],
      location: { type: 'custom' },
    });
  }
  return bookings;
}

/** `/calendly`: where people allow Norim to see their bookings. */
export async function showCalendlySignIn(backend: Backend, { request, response, query }: Call): Promise<void> {
  const { limits, settings } = backend;
  const { id } = settings.calendly;
  const returnAddress = `${settings.url}/calendly`;
  const named = query.get('returnTo');
  const finish = (result: string, returnTo: string | null) =>
    answerHtml(response, 200, returnPage(settings, { path: 'authResult', result, returnTo }));
  if (!id) {
    if (query.has('connect')) return finish(JSON.stringify(sampleGrant(backend)), named);
    return answerHtml(response, 200, samplePage(named ?? ''));
  }
  // The same browser must begin and end the sign-in, else a foreign link could connect a foreign calendar.
  const [, begun, returnTo = ''] = /(?:^|; )calendly=(\w+)\.([\w-]*)/.exec(request.headers.cookie ?? '') ?? [];
  const code = query.get('code');
  const isAnswer = !!begun && begun === query.get('state');
  // Cancelled there: asked once more, nobody could leave that page.
  if (isAnswer && query.has('error'))
    return finish(JSON.stringify({ isCancelled: true }), String(Buffer.from(returnTo, 'base64url')));
  if (code && isAnswer) {
    limits.demand('calendlySignIn', customerOf(request));
    const body = new URLSearchParams({ grant_type: 'authorization_code', code, redirect_uri: returnAddress });
    // Each opens a safe connection, and anybody may make up such answers.
    const grant = await inLine(`calendly ${customerOf(request)}`, async () => {
      const signal = AbortSignal.timeout(15_000);
      const reply = await fetch(`${SIGN_IN}/oauth/token`, { method: 'POST', ...signedForm(backend, body), signal });
      if (!reply.ok) throw new Refusal(502, 'Calendly did not accept the sign-in');
      return (await reply.text()).replaceAll(SERVICE, ownAddress(backend));
    });
    return finish(grant, String(Buffer.from(returnTo, 'base64url')));
  }
  const state = randomBytes(16).toString('hex');
  const question = new URLSearchParams({ client_id: id, response_type: 'code', redirect_uri: returnAddress, state });
  response
    .writeHead(302, {
      location: `${SIGN_IN}/oauth/authorize?${question}`,
      'set-cookie': `calendly=${state}.${Buffer.from(named ?? '').toString('base64url')}; Path=/calendly; Max-Age=600; HttpOnly; SameSite=Lax`,
    })
    .end();
}

const renewalForm = (backend: Pick<Backend, 'settings'>, token: string) =>
  signedForm(backend, new URLSearchParams({ grant_type: 'refresh_token', refresh_token: token }));

function signedForm(
  backend: Pick<Backend, 'settings'>,
  form: URLSearchParams,
): { headers: Record<string, string>; body: string } {
  const { id, secret } = backend.settings.calendly;
  form.set('client_id', id);
  form.set('client_secret', secret);
  return {
    headers: {
      'content-type': 'application/x-www-form-urlencoded',
      authorization: `Basic ${Buffer.from(`${id}:${secret}`).toString('base64')}`,
    },
    body: form.toString(),
  };
}

const samplePage = (returnTo: string) =>
  page({
    title: 'Connect Calendly',
    body: `
    <p>Norim shows your Calendly bookings in your day and keeps their times free.</p>
    <p class="soft">This Norim has no Calendly account of its own, so you get a sample booking each week.</p>
    <p class="actions"><a class="button" href="/calendly?connect&amp;${new URLSearchParams({ returnTo })}">Connect</a></p>`,
  });
