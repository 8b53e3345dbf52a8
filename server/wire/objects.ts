import type { IncomingMessage } from 'node:http';
import { pipeline } from 'node:stream/promises';
import { mayReadObjectData, mayUpload } from '../access/objects';
import type { Backend } from '../Backend';
import { fileKeyIn } from '../cookies';
import {
  answerHtml,
  answerJson,
  bearerToken,
  type Call,
  countUnread,
  countWaiting,
  isReadAhead,
  mostUnread,
  type Route,
  reachedAt,
  readBody,
  readJson,
} from '../http';
import { inLine } from '../inLine';
import { lineOf } from '../limits';
import { askerOf, customerOf } from '../networks';
import { noteFailure, refusalFor } from '../noteFailure';
import { page } from '../pages/page';
import { Refusal } from '../Refusal';
import { withOpenFile } from '../roomOfConnections';
import { ofFiles } from '../Share';
import { type Arrival, MOST_BYTES_OF_OBJECT, type ObjectFacts, type StoredObject, type Upload } from '../store/objects';
import { Recent } from '../store/Recent';
import { isShowable } from '../store/showable';
import { inPortions, playerOf, untilRead } from '../systemRoom';
import { readParts } from './multipart';
import { readRange } from './range';
import { isShownTo } from './shownObjects';

/**
 * What a file may be called. Browsers take a dozen other types for scripts, which a page runs when they come from its own
 * server. On pages elsewhere a download gets its ending by this.
 */
const NO_SCRIPT =
  /^((image|video|audio|font)\/|text\/(plain|html|csv|markdown|calendar|vcard|rtf|xml)\b|application\/(pdf|json|xml|rtf|msword|zip|epub|vnd)\b)[^,]*$/i;

/**
 * What browsers only show. Pictures that are drawn by a text may hold scripts; in pages they appear all the same. Of
 * several kinds the last one counts.
 */
const SHOWN = /^(image\/(?!svg)|video\/|audio\/|application\/pdf$|text\/plain\b)[^,]*$/i;

/** Bytes. Many a disk holds no more files than one in each 16 KB, and millions of empty ones would be all of them. */
const OF_EACH_FILE = 64 * 1024;

/** Bytes, with what stands around them. The app sends larger files in pieces. */
const MOST_SENT_WHOLE = 300 * 1024;

/** Pictures that were looked at lately. */
const MOST_KNOWN = 10_000;
/** Each takes a megabyte of memory meanwhile, and somebody may ask for thousands. */
const LOOKED_THROUGH = { atOnce: 6, waiting: Number.POSITIVE_INFINITY };

/** For whoever comes by a browser's history, or by an address that somebody has copied from their tab. */
const CLOSED_FILE = page({
  title: 'Open this file in Norim',
  body: `
    <p>You find it where it is attached.</p>
    <p class="actions"><a class="button" href="/">Open Norim</a></p>`,
});

/** Storage: `/v0/b/{bucket}/o` takes uploads, `/v0/b/{bucket}/o/{name}` gives data and bytes. */
export function objectsRoute(backend: Backend): Route {
  const { accounts, objects, room, settings } = backend;
  const callerOf = ({ request }: Call) => backend.callerOf(bearerToken(request));
  const showable = new Recent<Promise<boolean>>(MOST_KNOWN, () => 1);

  return async (call) => {
    const [, bucket, name] = /^\/v0\/b\/([^/]+)\/o(?:\/([^/]*))?$/.exec(call.path) ?? [];
    if (!bucket) return false;
    if (decode(bucket) !== settings.bucket) throw new Refusal(404, 'No such bucket');
    if (name) await serveObject(call, decode(name));
    else if (call.method === 'POST') await takeUpload(call).catch(tellOfFullDisk);
    else throw new Refusal(405, 'Objects are not listed');
    return true;
  };

  function mayReadData(call: Call, name: string, object: StoredObject | null): Promise<boolean> {
    const uploader = object?.uploader ?? null;
    const isShown = (uid: string) => isShownTo(uid, name, backend, askerOf(call.request));
    return mayReadObjectData(callerOf(call), { name, uploader, isShownTo: isShown });
  }

  async function serveObject(call: Call, name: string): Promise<void> {
    if (call.method !== 'GET' && call.method !== 'HEAD') throw new Refusal(403, 'Objects are kept');
    const object = objects.get(name);
    const hasToken = !!object && (call.query.get('token') ?? fileKeyIn(call.request)) === object.token;
    if (!hasToken && !(await mayReadData(call, name, object))) {
      if (call.request.headers['sec-fetch-dest'] === 'document') return answerHtml(call.response, 403, CLOSED_FILE);
      throw new Refusal(403, 'Permission denied');
    }
    if (!object) throw new Refusal(404, 'No such object');
    if (call.query.get('alt') === 'media') await sendBytes(call, object);
    else answerJson(call.response, 200, factsOf(object));
  }

  /** A picture can be made so that it takes a hundred looks into its file, and a page asks for it again and again. */
  function isKnownShowable(object: StoredObject, network: string): Promise<boolean> {
    // Who deletes an account frees the names of its files, and the next one there begins anew.
    const file = `${object.name} ${object.generation} ${object.updatedAt}`;
    // Who asks elsewhere waits for none of what stands in this line.
    const asked = `${file} for ${network}`;
    const known = showable.get(file) ?? showable.get(asked);
    if (known) return known;
    const look = async () => showable.get(file) ?? isShowable(object, objects, network);
    const isShown = inLine(`pictures for ${network}`, look, LOOKED_THROUGH);
    showable.set(asked, isShown);
    const keep = () => void showable.set(file, isShown);
    isShown.then(keep, () => {}).finally(() => showable.delete(asked));
    return isShown;
  }

  async function sendBytes({ request, response, method, query }: Call, object: StoredObject): Promise<void> {
    // Whoever asks for the file itself gets it.
    if (isToShow(request) && !(await isKnownShowable(object, customerOf(request))))
      throw new Refusal(415, 'The picture is too large to be shown');
    const tag = `"${object.generation}-${object.updatedAt}"`;
    const headers = {
      'content-type': NO_SCRIPT.test(object.type) ? object.type : 'application/octet-stream',
      // By an address without the key a browser would show its copy also to whoever uses it next.
      'cache-control': query.has('token') ? object.cache || 'private, max-age=3600' : 'no-store',
      'accept-ranges': 'bytes',
      etag: tag,
      // Without it a picture cached for the page would be refused to a canvas.
      vary: 'Origin, Sec-Fetch-Dest',
      // An uploaded page must not run as one of the app's own.
      ...(!SHOWN.test(object.type) && { 'content-disposition': 'attachment' }),
      'x-content-type-options': 'nosniff',
      'content-security-policy': 'sandbox',
    };
    if (request.headers['if-none-match'] === tag) return void response.writeHead(304, headers).end();

    const condition = request.headers['if-range'];
    const range = !condition || condition === tag ? readRange(request.headers.range, object.size) : null;
    if (range === 'outside') {
      response.writeHead(416, { ...headers, 'content-range': `bytes */${object.size}` }).end();
      return;
    }
    // Pages ask for pictures without saying whose they are. These wait for none of the scripts that others there load slowly.
    await untilRead(request, object.size, range ? playerOf(request) : `files ${askerOf(request)}`);
    // Whoever asked may have gone: nobody would close the file.
    if (response.destroyed) return;
    const { start, end } = range ?? { start: 0, end: object.size - 1 };
    const bytes = method === 'HEAD' || !object.size ? null : objects.read(object.name, start, end, customerOf(request));
    response.writeHead(range ? 206 : 200, {
      ...headers,
      'content-length': end - start + 1,
      ...(range && { 'content-range': `bytes ${start}-${end}/${object.size}` }),
    });
    if (!bytes) return void response.end();
    // A company may open a page with pictures at once. Who goes on reading, however slowly, keeps no memory for long.
    const noteUnread = countUnread(response, ofFiles);
    // It pauses after each piece, also where the line takes all of that in the next moment.
    const notePause = () => noteUnread(response.writableLength && mostUnread(request));
    bytes.on('pause', () => process.nextTick(notePause));
    response.on('drain', () => noteUnread(0));
    // A reader who leaves early, as players do, is no failure.
    await withOpenFile(request, () => pipeline(bytes, inPortions(request), response)).catch(() => response.destroy());
  }

  async function takeUpload(call: Call): Promise<void> {
    const { request, response, query } = call;
    const caller = callerOf(call);
    if (!caller) throw new Refusal(401, 'Sign in first');
    const network = customerOf(request);
    room.demand(network, 'files');
    const takeRoom = (bytes: number) => {
      room.demand(network, 'files');
      room.note(network, 'files', bytes);
    };
    const arrival = { asker: askerOf(request), takeRoom, demandSession: accounts.writerOf(caller.uid).demandSession };

    const id = query.get('upload_id');
    if (id) {
      const upload = objects.upload(id);
      if (!upload || upload.uploader !== caller.uid) throw new Refusal(404, 'No such upload');
      return continueUpload(call, upload, arrival);
    }

    const name = query.get('name') ?? '';
    if (!mayUpload(caller, name, objects.get(name)?.uploader ?? null)) throw new Refusal(403, 'Permission denied');
    room.note(network, 'files', OF_EACH_FILE);
    if (request.headers['x-goog-upload-command'] === 'start') {
      const size = Number(request.headers['x-goog-upload-header-content-length'] ?? 0);
      if (size > MOST_BYTES_OF_OBJECT) throw new Refusal(413, 'A file holds at most 100 MB');
      const { id } = await objects.begin(readFacts(name, await readJson(request)), caller.uid, arrival.asker);
      const { protocol, host } = reachedAt(request, settings);
      response.setHeader('x-goog-upload-url', `${protocol}//${host}${call.path}?upload_id=${id}`);
      response.writeHead(200, { 'x-goog-upload-status': 'active' }).end();
      return;
    }
    const small = isReadAhead(request, MOST_SENT_WHOLE) ? await readBody(request) : null;
    if (!small) countWaiting(call);
    // Hundreds at once fill the memory, and each step of others' files waits for all of theirs.
    await inLine(`files ${lineOf(backend, caller.uid)}`, async () => {
      const parts = readParts(request.headers['content-type'], small ?? (await readBody(request)));
      if (!parts) throw new Refusal(400, 'The upload is not as announced');
      takeRoom(parts.bytes.length);
      const object = await objects.put(readFacts(name, parts.data), caller.uid, parts.bytes, arrival);
      answerJson(response, 200, factsOf(object));
    });
  }

  async function continueUpload({ request, response }: Call, upload: Upload, arrival: Arrival): Promise<void> {
    const commands = String(request.headers['x-goog-upload-command'] ?? '').split(/,\s*/);
    if (commands.includes('upload') && !upload.isFinished) {
      const offset = Number(request.headers['x-goog-upload-offset'] ?? NaN);
      if (!Number.isSafeInteger(offset) || offset < 0) throw new Refusal(400, 'The offset is missing');
      const append = () => objects.append(upload.id, offset, request, arrival);
      const received = await withOpenFile(request, append).catch((error) => {
        // The client has gone, or sends the same bytes on a new connection.
        if (request.destroyed && !request.complete) return undefined;
        throw error;
      });
      if (received === undefined) return void response.destroy();
      if (!received) throw new Refusal(400, 'These bytes continue nothing that was received, or are too many');
    }
    if (commands.includes('finalize')) {
      const object = await withOpenFile(request, () => objects.finish(upload.id, arrival));
      if (!object) throw new Refusal(404, 'No such upload');
      response.setHeader('x-goog-upload-status', 'final');
      return answerJson(response, 200, factsOf(object));
    }
    const now = objects.upload(upload.id) ?? upload;
    response
      .writeHead(200, {
        'x-goog-upload-status': now.isFinished ? 'final' : 'active',
        'x-goog-upload-size-received': now.received,
      })
      .end();
  }

  function factsOf(object: StoredObject): Record<string, string> {
    return {
      bucket: settings.bucket,
      name: object.name,
      size: String(object.size),
      contentType: object.type,
      ...(object.cache && { cacheControl: object.cache }),
      downloadTokens: object.token,
      timeCreated: new Date(object.createdAt).toISOString(),
      updated: new Date(object.updatedAt).toISOString(),
      generation: String(object.generation),
      metageneration: '1',
    };
  }
}

/** On any other answer the client would send all of the file again and again. */
function tellOfFullDisk(error: unknown): never {
  if (error instanceof Refusal || refusalFor(error).status !== 507) throw error;
  noteFailure('Taking a file', error);
  throw new Refusal(402, 'This server has no room for more files');
}

function readFacts(name: string, data: Record<string, unknown>): ObjectFacts {
  const read = (value: unknown, otherwise: string) => {
    if (value === undefined || value === null || value === '') return otherwise;
    // Both become headers later.
    if (typeof value !== 'string' || !/^[\x20-\x7e]{1,200}$/.test(value)) throw new Refusal(400, 'Bad file data');
    return value;
  };
  return { name, type: read(data.contentType, 'application/octet-stream'), cache: read(data.cacheControl, '') };
}

function decode(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    throw new Refusal(400, 'The address is badly encoded');
  }
}

/** Phones, and browsers without HTTPS, tell it only by what they would like best. */
function isToShow({ headers }: IncomingMessage): boolean {
  const use = headers['sec-fetch-dest'];
  return use ? use === 'image' : /^image\//.test(headers.accept ?? '');
}
