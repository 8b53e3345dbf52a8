import { escapeHtml } from '@/kit/rules/escapeHtml';
import type { Person } from '../access/caller';
import type { Backend } from '../Backend';
import { answerHtml, bearerToken, type Call, type Route } from '../http';
import { inLine } from '../inLine';
import { lineOf } from '../limits';
import { customerOf } from '../networks';
import { askCalendly, showCalendlySignIn } from '../outside/calendly';
import { foreignPictures } from '../outside/foreignPictures';
import { showGoogleConsent } from '../outside/google';
import { findGifs, findImages } from '../outside/pictures';
import { fetchPublicPage, webAddress } from '../outside/publicFetch';
import { relayPushes } from '../outside/push';
import { readList } from '../outside/readList';
import { Refusal } from '../Refusal';

/** On their way at once, of all in a network. */
const MOST_FIGURES = 50;

type Service = (backend: Backend, call: Call, path: string, caller: Person) => void | Promise<void>;

/** Outside services: the app asks the backend, which has the keys; without keys it answers from its own data. */
export function outsideRoute(backend: Backend): Route {
  const showPicture = foreignPictures(backend);
  return async (call) => {
    const { path, method } = call;
    if (path === '/calendly' && method === 'GET') await showCalendlySignIn(backend, call);
    else if (path === '/google' && method === 'GET') await showGoogleConsent(backend, call);
    else if (path === '/outside/bot/api.js') sendBotCheck(backend, call);
    // Browsers ask for pictures without saying who is signed in, and visitors see them, too.
    else if (path === '/outside/picture') await showPicture(call);
    else {
      const [, name, rest = ''] = /^\/outside\/(\w+)(\/.*)?$/.exec(path) ?? [];
      if (!name) return false;
      const service = services.get(name);
      if (!service) throw new Refusal(404, 'Unknown service');
      const caller = backend.callerOf(bearerToken(call.request));
      if (!caller) throw new Refusal(401, 'Sign in first');
      await service(backend, call, rest, caller);
    }
    return true;
  };
}

const services = new Map<string, Service>([
  ['images', findImages],
  ['gifs', findGifs],
  ['calendly', askCalendly],
  ['push', (backend, call, _path, caller) => relayPushes(backend, call, caller)],
  ['link', previewLink],
  ['analytics', collect],
]);

async function previewLink(
  backend: Backend,
  { request, response, query }: Call,
  _path: string,
  caller: Person,
): Promise<void> {
  const { limits, settings } = backend;
  const address = webAddress(query.get('url') ?? '');
  const read = async () => {
    limits.demand('foreignPage', customerOf(request));
    return fetchPublicPage(address.href, customerOf(request));
  };
  // Each may take seconds, and to open a safe connection is work.
  const html =
    settings.links === 'live'
      ? await inLine(`links ${lineOf(backend, caller.uid)}`, read)
      : `<title>${escapeHtml(address.host)}</title>`;
  // It is read as text; opened as a page, it must not act as one of ours.
  response.setHeader('content-security-policy', 'sandbox');
  answerHtml(response, 200, html);
}

async function collect({ settings }: Backend, { request, response }: Call): Promise<void> {
  const events = await readList(request);
  const { url, key } = settings.analytics;
  response.writeHead(204).end();
  if (!url || !key) return;
  const headers = { 'content-type': 'application/json', authorization: `Bearer ${key}` };
  const body = JSON.stringify(events);
  const send = async () => {
    const reply = await fetch(url, { method: 'POST', headers, body, signal: AbortSignal.timeout(15_000) });
    // Its connection would stay open until the memory is tidied.
    await reply.body?.cancel();
  };
  // Figures may get lost; nobody waits for them. Whoever sends thousands while the service is slow opens no connection for each.
  await inLine(`figures of ${customerOf(request)}`, send, { atOnce: MOST_FIGURES }).catch(() => {});
}

function sendBotCheck({ settings }: Backend, { response }: Call): void {
  if (settings.botSiteKey) {
    const question = new URLSearchParams({ render: settings.botSiteKey });
    response.writeHead(302, { location: `https://www.google.com/recaptcha/api.js?${question}` }).end();
    return;
  }
  response
    .writeHead(200, { 'content-type': 'text/javascript; charset=utf-8', 'cache-control': 'no-cache' })
    .end("window.grecaptcha = { ready: (then) => setTimeout(then), execute: async () => 'human' };");
}
