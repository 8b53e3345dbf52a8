import type { IncomingMessage, ServerResponse } from 'node:http';
import { MINUTE } from '@/dates/rules/days';
import { asksOnly } from './boundConnections';
import { inLine, takePiece } from './inLine';
import { JsonAnswer } from './JsonAnswer';
import { parseSent, TooLargeJson } from './json';
import { askerOf, customerOf, hasPerson, isFromLoopback } from './networks';
import { noteFailure, refusalFor } from './noteFailure';
import { Pieces } from './Pieces';
import { Refusal } from './Refusal';
import { type ofFiles, Share } from './Share';
import type { Settings } from './settings';
import { HeldResult } from './store/HeldResult';
import { LARGE, restOf } from './store/rests';
import { begin, nextRound, nextTurn } from './store/slices';
import { untilShortAreRead } from './systemRoom';

export interface Call {
  request: IncomingMessage;
  response: ServerResponse;
  method: string;
  /** As it came, still percent-encoded, without the query: take it apart first, decode the parts afterwards. */
  path: string;
  query: URLSearchParams;
}

/** Serves a call, or gives false to pass it on to the next one. */
export type Route = (call: Call) => boolean | Promise<boolean>;

/** What renews a session, signs somebody in or opens a channel. */
const SHORT = 8 * 1024;
/** A phone that has lost its connection in the middle of a request says nothing more, and others wait behind it. */
const MOST_SILENCE = 30_000;

/**
 * What was sent for each call. It stays in memory until that is answered, which may take minutes: whoever sends much that
 * waits, or is long at work, would fill it.
 */
const sent = new WeakMap<IncomingMessage, Share>();

const noRoom = () => new Refusal(503, 'Too much arrives at once. Please try again');

/**
 * Bytes of a request or of a file that are in memory as long as nobody reads them. From and to a proxy on this machine the system
 * takes over megabytes: some fifty fill what a small machine has for all connections, and everybody waits.
 */
const MOST_TO_PROXY = 4 * 1024 * 1024;
export const mostUnread = (request: IncomingMessage): number => (isFromLoopback(request) ? MOST_TO_PROXY : 128 * 1024);

/** For what is read only when its sender's turn has come. */
export function countWaiting({ request, response }: Call): void {
  const share = new Share(askerOf(request), () => void request.socket.resetAndDestroy());
  sent.set(request, share);
  response.once('close', () => share.hold(0));
  const { 'transfer-encoding': isEndless, 'content-length': length = 0 } = request.headers;
  if (share.hold(Math.min(isEndless ? Number.POSITIVE_INFINITY : Number(length), mostUnread(request)))) return;
  share.hold(0);
  throw noRoom();
}

/** Once the call is answered. */
export const letGoOfSent = (request: IncomingMessage): void => void sent.get(request)?.hold(0);

interface Wanted {
  /** Throws once its asker's session has ended, also while it waits for its turn. */
  demandSession?(): unknown;
  /** It changes nothing, so that nobody needs it once its asker has hung up. */
  isRead?: boolean;
}

/** For what is found for a call. What has given way to others is looked for no longer. */
export const holdFor = (request: IncomingMessage, { demandSession, isRead }: Wanted = {}): HeldResult =>
  new HeldResult(askerOf(request), () => {
    if (sent.get(request)?.hasGivenWay) throw noRoom();
    if (isRead && request.socket.destroyed) throw new Refusal(400, 'Nobody waits for the answer any more');
    demandSession?.();
  });

/** Whoever has to rest for minutes would fill the memory with what they send meanwhile, and leave behind when they hang up. */
export const beginCall = (asker: string, letters: number): Promise<void> =>
  restOf(asker, letters) ? inLine(`rest ${asker}`, () => begin(asker, letters)) : begin(asker, letters);

export async function readBody(request: IncomingMessage, mostBytes = 10 * 1024 * 1024): Promise<Buffer> {
  const { bytes, isWhole } = await readStart(request, mostBytes);
  if (!isWhole) throw new Refusal(413, 'The request is too large');
  return bytes;
}

/**
 * It is read before it stands in its person's line: a phone may lose its connection in the middle of several, and their other
 * devices would wait until it counts as gone.
 */
export const isReadAhead = ({ headers }: IncomingMessage, mostBytes = LARGE): boolean =>
  Number(headers['content-length']) <= mostBytes;

/** Bytes. More of it would fill the system's memory while it waits there for its sender's turn, so it is read before. */
const FEW = 1000;
export const bringsMuch = (request: IncomingMessage): boolean =>
  // Whatever it says: who reads no answer would be sent thousands without waiting for their turn.
  !asksOnly(request) && (!!request.headers['transfer-encoding'] || Number(request.headers['content-length']) > FEW);

/** Of a body that is too large, what came before the limit. The rest is read too, or the answer might not be heard. */
export async function readStart(
  request: IncomingMessage,
  mostBytes: number,
): Promise<{ bytes: Buffer; isWhole: boolean }> {
  let pieces = new Pieces();
  let size = 0;
  let hasRoom = true;
  letGoOfSent(request);
  const share = new Share(askerOf(request), () => {
    // Whoever sent it may have to rest for minutes.
    pieces = new Pieces();
    request.socket.destroy();
  });
  sent.set(request, share);
  request.socket.setTimeout(MOST_SILENCE);
  try {
    for await (const chunk of request) {
      size += chunk.length;
      if (!hasRoom || size > mostBytes) {
        await nextTurn(askerOf(request));
        continue;
      }
      pieces.add(chunk);
      hasRoom = share.hold(size);
      if (size > LARGE) await takePiece(customerOf(request), nextRound);
      if (hasRoom) continue;
      pieces = new Pieces();
      share.hold(0);
    }
  } catch {
    throw new Refusal(400, 'The request broke off');
  } finally {
    request.socket.setTimeout(0);
  }
  if (bringsMuch(request)) await untilShortAreRead(request);
  // Whoever hasn't said yet who they are waits neither for thousands of long requests nor for all pages of a company.
  const asker = size > SHORT || hasPerson(request) ? askerOf(request) : `short ${customerOf(request)}`;
  // To take one apart is work, and many may lack nothing but a last letter, which all get at the same moment.
  await beginCall(asker, size);
  if (!hasRoom || share.hasGivenWay) throw noRoom();
  return { bytes: pieces.joined(), isWhole: size <= mostBytes };
}

/**
 * Reads to its end what nobody wants, or the answer might not be heard. It takes turns, as hundreds may send without end: to read
 * that as quickly as it comes would leave others half of the time. A little comes at once: proxies end the connection as soon as they
 * have the answer, which shows only behind it, and thousands that have long gone would fill the memory.
 */
export async function passOver(request: IncomingMessage): Promise<void> {
  if (request.complete) return void request.resume();
  let passed = 0;
  for await (const piece of request) {
    passed += piece.length;
    if (passed > LARGE) await nextTurn(askerOf(request));
  }
}

/**
 * Proxies send what one person asks on the connection on which another has asked before. Where the rest of a request is still to come
 * when it is answered, the next one would wait until that is passed over, in its sender's turn: so nothing more is taken there.
 */
export function endBehindRest({ request, response }: Pick<Call, 'request' | 'response'>): void {
  const { socket } = request;
  const writeHead = response.writeHead.bind(response) as (...head: unknown[]) => ServerResponse;
  response.writeHead = (...head: unknown[]) => {
    if (!request.complete && response.shouldKeepAlive) {
      response.shouldKeepAlive = false;
      const destroySoon = socket.destroySoon.bind(socket);
      socket.destroySoon = () => {
        if (request.complete || request.destroyed) return destroySoon();
        // Closed before all has come, the answer might not be heard.
        socket.end();
        // Also where nobody reads the rest any more, as memory is full: thousands would stay open for an hour.
        request.once('close', destroySoon);
      };
    }
    return writeHead(...head);
  };
}

/** Far more than any address or form of ours has. */
const MOST_FIELDS = 100;

/** Thousands of empty ones fit into an address, and to take them apart would keep all others waiting. */
export const readFields = (text = ''): URLSearchParams => new URLSearchParams(text.split('&', MOST_FIELDS).join('&'));

export function parseJson(text: string, mostLevels?: number, noteRoom?: (letters: number) => void): unknown {
  try {
    return parseSent(text, mostLevels, noteRoom);
  } catch (error) {
    if (error instanceof TooLargeJson) throw new Refusal(413, error.message);
    throw new Refusal(400, 'The body is not JSON');
  }
}

/** An object, or a refusal. No body at all is an empty one. */
export async function readJson(
  request: IncomingMessage,
  mostBytes?: number,
  mostLevels?: number,
): Promise<Record<string, unknown>> {
  return parseBody(request, await readBody(request, mostBytes), mostLevels);
}

export function parseBody(request: IncomingMessage, bytes: Buffer, mostLevels?: number): Record<string, unknown> {
  const share = sent.get(request);
  if (share?.hasGivenWay) throw noRoom();
  let room = 0;
  const value = parseJson(bytes.toString('utf8') || '{}', mostLevels, (letters) => {
    room = letters;
  });
  // What has waited until its sender hung up would count for ever.
  const isThere = !request.socket.destroyed;
  if (isThere && !share?.hold(Math.max(bytes.length, room))) throw noRoom();
  if (!value || typeof value !== 'object' || Array.isArray(value)) throw new Refusal(400, 'The body is not an object');
  return value as Record<string, unknown>;
}

export function answerJson(response: ServerResponse, status: number, value: unknown): void {
  // Before anything is sent: it may fail, and then there is another answer.
  const text = JSON.stringify(value);
  new JsonAnswer(response, status).end(text);
}

/** For what a route threw. A refusal is an answer; anything else is a fault of ours, and logged. */
export function answerFailure({ response, method, path }: Call, error: unknown): void {
  if (!(error instanceof Refusal)) noteFailure(`${method} ${path}`, error);
  const { status, message } = error instanceof Refusal ? error : refusalFor(error);
  if (response.headersSent) response.destroy();
  else answerJson(response, status, { error: message });
}

/** Whoever asks for much and doesn't read it loses the connection when there is no room for more of that. */
export function keepWithinRoom(response: ServerResponse): void {
  if (response.destroyed || !response.writableLength) return;
  countUnread(response)(response.writableLength);
}

/** Gives what is told how much is kept until the client has read it. */
export function countUnread(response: ServerResponse, room?: typeof ofFiles): (size: number) => void {
  // Answers that stand behind others have no connection yet, and would keep what they hold until they do.
  // Without a reset the system goes on keeping what it has taken over of them.
  const hangUp = () => void response.req.socket.resetAndDestroy();
  const share = new Share(askerOf(response.req), hangUp, room);
  response.once('close', () => share.hold(0));
  return (size) => {
    // What reads a file is told of its end after others, and pauses once more.
    if (!response.destroyed && !share.hold(size)) hangUp();
  };
}

export function answerHtml(response: ServerResponse, status: number, html: string): void {
  const headers = { 'content-type': 'text/html; charset=utf-8', 'x-content-type-options': 'nosniff' };
  response.writeHead(status, headers).end(html);
}

export function bearerToken(request: IncomingMessage): string | undefined {
  return /^(?:Bearer|Firebase) (.+)$/i.exec(request.headers.authorization ?? '')?.[1];
}

/** Programs send no origin; pages must be the app's own. */
export function isAllowedOrigin(origin: string | undefined, settings: Settings, host: string | undefined): boolean {
  if (!origin) return true;
  if (origin === `http://${host}` || origin === `https://${host}`) return isOwnHost(host, settings);
  if ([settings.url, settings.webUrl, ...settings.origins].some((own) => new URL(own).origin === origin)) return true;
  return isLoopbackPage(origin);
}

/**
 * Where the client reaches this backend. Many a proxy names only the address where it found us itself. So does a page
 * that was opened on this machine, but it also came from there.
 */
export function reachedAt({ headers }: IncomingMessage, settings: Settings): { protocol: string; host: string } {
  const { host = '', origin } = headers;
  const known = new URL(settings.url);
  const isByProxy = isLoopbackName(nameOf(host)) && !isLoopbackName(known.hostname) && origin !== `http://${host}`;
  if (isByProxy) return known;
  const others = settings.origins.map((address) => new URL(address));
  return [known, ...others].find((own) => own.host === host) ?? { protocol: 'http:', host };
}

/** A page opened under a foreign name that leads here is not ours, even though its origin equals the host. */
function isOwnHost(host: string | undefined, settings: Settings): boolean {
  const name = nameOf(host ?? '');
  const own = [settings.url, settings.webUrl, ...settings.origins];
  return isLoopbackName(name) || own.some((address) => new URL(address).hostname === name);
}

const nameOf = (host: string) => host.replace(/:\d+$/, '');

const isLoopbackName = (name: string) => /^(localhost|127\.0\.0\.1|\[::1\]|[\w-]+\.localhost)$/i.test(name);

/**
 * The app served under another local name, or by a development server, which takes any port that is free. Compared as browsers
 * write it: to read a name of thousands of foreign letters takes milliseconds, and anybody may send one with each request.
 */
const isLoopbackPage = (origin: string): boolean =>
  isLoopbackName(nameOf(/^[\w+.-]+:\/\/(.*)$/.exec(origin)?.[1] ?? ''));

let tellAgain = 0;

/** Whoever hasn't named an address sees Norim there, and can't do anything. Each page asks for much. */
function noteRefusedPage(origin: string): void {
  if (performance.now() < tellAgain) return;
  tellAgain = performance.now() + MINUTE;
  const page = JSON.stringify(origin.slice(0, 300));
  console.warn(`Refused a page of ${page}. If people open Norim there, name it in NORIM_URL or NORIM_ORIGINS`);
}

/** Gives false when the call has been answered: a preliminary question, or a foreign page. */
export function passesOrigin({ request, response, method }: Call, settings: Settings): boolean {
  const { origin, host } = request.headers;
  if (!isAllowedOrigin(origin, settings, host)) {
    noteRefusedPage(`${origin}`);
    // Whoever starts Norim may have forgotten its address. The sign-in client takes words for the end of the session.
    response.writeHead(403).end();
    return false;
  }
  if (origin) {
    response.setHeader('access-control-allow-origin', origin);
    response.setHeader('access-control-allow-credentials', 'true');
    response.setHeader('vary', 'Origin');
    response.setHeader(
      'access-control-expose-headers',
      'Date, X-Goog-Upload-Status, X-Goog-Upload-URL, X-Goog-Upload-Size-Received, Content-Range, Accept-Ranges',
    );
  }
  if (method !== 'OPTIONS') return true;
  response
    .writeHead(204, {
      'access-control-allow-methods': 'GET, POST, PATCH, PUT, DELETE',
      'access-control-allow-headers': request.headers['access-control-request-headers'] ?? '',
      'access-control-max-age': '7200',
    })
    .end();
  return false;
}
