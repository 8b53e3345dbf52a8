import type { IncomingMessage } from 'node:http';
import type { Caller, Plain } from '../access/caller';
import type { Backend } from '../Backend';
import type { BackendFunction } from '../functions/BackendFunction';
import { functions, services } from '../functions/functions';
import {
  answerJson,
  bearerToken,
  type Call,
  countWaiting,
  holdFor,
  isReadAhead,
  parseBody,
  type Route,
  readBody,
  readJson,
} from '../http';
import { inLine } from '../inLine';
import { JsonAnswer } from '../JsonAnswer';
import { isHarmless, jsonPieces } from '../json';
import { callerKey, lineOf } from '../limits';
import { askerOf, customerOf, networkOf } from '../networks';
import { noteFailure, refusalFor } from '../noteFailure';
import { Refusal } from '../Refusal';
import { DocumentError } from '../store/DocumentError';
import { openLocalData } from '../store/localData';
import { inSlices } from '../store/slices';
import { untilRead } from '../systemRoom';

/** What callables say for an HTTP status; their client makes its error code from it. */
const statusNames: Record<number, string> = {
  400: 'INVALID_ARGUMENT',
  401: 'UNAUTHENTICATED',
  403: 'PERMISSION_DENIED',
  404: 'NOT_FOUND',
  405: 'INVALID_ARGUMENT',
  413: 'INVALID_ARGUMENT',
  429: 'RESOURCE_EXHAUSTED',
  503: 'UNAVAILABLE',
  507: 'RESOURCE_EXHAUSTED',
};

export function functionsRoute(backend: Backend): Route {
  const folder = `/${backend.settings.project}/us-central1/`;
  return async (call) => {
    const service = Object.hasOwn(services, call.path) ? services[call.path] : undefined;
    if (!service && !call.path.startsWith(folder)) return false;
    const name = service ? call.path : call.path.slice(folder.length);
    const isCallable = name.startsWith('WEB_');
    try {
      const found = service ?? (Object.hasOwn(functions, name) ? functions[name] : undefined);
      if (!found) throw new Refusal(404, 'Unknown function');
      const caller = backend.callerOf(bearerToken(call.request));
      // Of all who are signed out in a network those who ask for the same kind of thing stand in one line, as some takes
      // long. They wait for nobody who sends slowly,
      const sent = caller && !isReadAhead(call.request) ? null : await readSent(call, found, caller);
      if (!sent) countWaiting(call);
      const whose = caller ? lineOf(backend, caller.uid) : `${customerOf(call.request)} ${name}`;
      // Some wait for services outside, and nobody's other requests for them.
      await inLine(`functions ${whose}`, async () => {
        // nor for a thousand who have hung up. What people save while they leave a page still counts.
        if ((!caller || found.isRead) && call.response.destroyed) return;
        await serve(backend, found, isCallable, call, sent ?? (await readSent(call, found, caller)));
      });
    } catch (error) {
      const isRefused = error instanceof DocumentError && error.reason === 'INVALID_ARGUMENT';
      const refusal = error instanceof Refusal ? error : isRefused ? new Refusal(400, error.message) : null;
      if (!refusal) noteFailure(name, error);
      const { status, message } = refusal ?? refusalFor(error);
      if (call.response.headersSent) {
        call.response.destroy();
        return true;
      }
      const callableError = { status: statusNames[status] ?? 'INTERNAL', message };
      answerJson(call.response, status, { error: isCallable ? callableError : message });
    }
    return true;
  };
}

async function serve(
  backend: Backend,
  asked: BackendFunction,
  isCallable: boolean,
  call: Call,
  sent: () => Plain,
): Promise<void> {
  const caller = backend.callerOf(bearerToken(call.request));
  const demandSession = caller ? backend.accounts.writerOf(caller.uid).demandSession : undefined;
  const held = holdFor(call.request, {
    demandSession: asked.endsSession ? undefined : demandSession,
    isRead: asked.isRead,
  });
  try {
    const data = openLocalData(backend, held);
    const work = async () => {
      // While it waited for its turn, the owner may have got the account back.
      demandSession?.();
      const request = sent();
      return ask({ ...backend, data }, asked, call, caller, isCallable ? asPlain(request.data) : request);
    };
    const isInTurn = caller && asked.isInTurn;
    const result =
      (await (isInTurn ? inLine(`${call.path} ${lineOf(backend, caller.uid)}`, work, { atOnce: 1 }) : work())) ?? null;
    await untilRead(call.request, held.letters);
    if (asked.isText) call.response.writeHead(200, { 'content-type': 'text/plain; charset=utf-8' }).end(String(result));
    else {
      const pieces = jsonPieces(isCallable ? { result } : result);
      await inSlices(new JsonAnswer(call.response, 200).endWith(pieces), held.asker);
    }
  } finally {
    held.letGo();
  }
}

/** The rows of a full day, or all habits of a person, with much room. */
const MOST_BYTES = 2 * 1024 * 1024;
const MOST_BYTES_OF_PARTS = 10 * 1024 * 1024;

/** An address, a code, the time that is booked. */
const MOST_BYTES_SIGNED_OUT = 64 * 1024;

/** What waits for its person's turn is taken apart only then: many times as much is made of it. */
async function readSent(
  { request, method, query }: Call,
  asked: BackendFunction,
  caller: Caller,
): Promise<() => Plain> {
  if (method === 'GET' && asked.isGet) return () => Object.fromEntries(query);
  if (method !== 'POST') throw new Refusal(405, `${method} is not for this`);
  if (caller && asked.takesParts) {
    const bytes = await readBody(request, MOST_BYTES_OF_PARTS);
    return () => parseBody(request, bytes, Number.POSITIVE_INFINITY);
  }
  const sent = await (caller ? readJson(request, MOST_BYTES) : readSignedOut(request));
  if (!isHarmless(sent)) throw new Refusal(400, 'A field has a name that none can have');
  return () => sent;
}

const readSignedOut = (request: IncomingMessage): Promise<Plain> =>
  readJson(request, MOST_BYTES_SIGNED_OUT).catch((error) => {
    // A phone whose session has ended keeps what it sends, and would give up what is too large.
    throw error instanceof Refusal && error.status === 413 ? new Refusal(401, 'Sign in first') : error;
  });

function ask(backend: Backend, { answer }: BackendFunction, { request, response }: Call, caller: Caller, sent: Plain) {
  const { accounts, data, known, limits, now, settings } = backend;
  return answer(sent, {
    accounts,
    data,
    known,
    limits,
    now,
    settings,
    caller,
    who: callerKey(caller, request),
    network: networkOf(request),
    asker: askerOf(request),
    setCookie: (cookie) => void response.setHeader('set-cookie', cookie),
    // What pages only read from their own address goes without an origin.
    isPage: !!request.headers.origin || !!request.headers['user-agent']?.startsWith('Mozilla/'),
  });
}

const asPlain = (value: unknown): Plain =>
  value && typeof value === 'object' && !Array.isArray(value) ? (value as Plain) : {};
