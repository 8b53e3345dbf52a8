import { readFile, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import type { Call } from '../http';
import { visitorOf } from '../networks';
import { letOthersIn, nextTurn } from '../store/slices';
import { untilRead } from '../systemRoom';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.ttf': 'font/ttf',
  '.otf': 'font/otf',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.mp4': 'video/mp4',
};
const PAYS_TO_COMPRESS = /^text\/|json|javascript|svg|wasm|font\/[to]tf|x-icon/;
const LEAST_BYTES_TO_COMPRESS = 1024;
/** Browsers ask for none of the app's files in a form that is so large. */
const LARGE = 1024 * 1024;

/** None of ours is half as long, and to find out where thousands of parts lead keeps others waiting. */
const LONGEST_PATH = 1000;

type Encoding = 'br' | 'gzip';
const compress = {
  // The highest quality would take seconds for the app's script.
  br: (bytes: Buffer) => promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } }),
  gzip: (bytes: Buffer) => promisify(gzip)(bytes),
};

/**
 * Serves the files of one folder, each read and compressed once. All who ask for one get the same bytes: thousands may,
 * and be slow to take them.
 */
export class StaticFiles {
  private held = new Map<string, { tag: string; bytes: Promise<Buffer> }>();

  constructor(private folder: string) {}

  /** Gives false when there is no such file. */
  async send({ request, response }: Call, path: string, extraHeaders = {}): Promise<boolean> {
    const file = this.fileOf(path);
    const facts = file ? await stat(file).catch(() => null) : null;
    if (!file || !facts?.isFile()) return false;

    const type = TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream';
    const encoding =
      facts.size < LEAST_BYTES_TO_COMPRESS || !PAYS_TO_COMPRESS.test(type) ? null : chosen(request.headers);
    const tag = `"${facts.size.toString(36)}-${Math.round(facts.mtimeMs).toString(36)}${encoding ? `-${encoding}` : ''}"`;
    const headers = {
      'content-type': type,
      'cache-control': hasHashedName(path) ? 'public, max-age=31536000, immutable' : 'no-cache',
      etag: tag,
      vary: 'Accept-Encoding, Origin',
      'x-content-type-options': 'nosniff',
      ...extraHeaders,
    };
    if (request.headers['if-none-match'] === tag) {
      response.writeHead(304, headers).end();
      return true;
    }
    const bytes = await this.bytesOf(file, tag, encoding);
    // The system takes over as much of it as it has room for, at once.
    const asker = visitorOf(request);
    await (bytes.length > LARGE ? nextTurn(asker) : letOthersIn(asker));
    await untilRead(request, bytes.length);
    if (response.destroyed) return true;
    response.writeHead(200, {
      ...headers,
      ...(encoding && { 'content-encoding': encoding }),
      'content-length': bytes.length,
    });
    response.end(bytes);
    // Until then nothing is kept for this one that others don't have, too: `keepWithinRoom` must not count it.
    if (!response.destroyed) await new Promise((sent) => response.once('close', sent));
    return true;
  }

  private fileOf(path: string): string | null {
    if (path.length > LONGEST_PATH) return null;
    let name: string;
    try {
      name = decodeURIComponent(path);
    } catch {
      return null;
    }
    const leadsOut = name.split(/[/\\]/).includes('..') || name.includes('\0');
    return leadsOut ? null : join(this.folder, name);
  }

  private async bytesOf(file: string, tag: string, encoding: Encoding | null): Promise<Buffer> {
    // The app's scripts have been compressed as well as can be, soon after they were built.
    const best = `${file}.br`;
    const isReady = encoding === 'br' && !!(await stat(best).catch(() => null));
    const place = `${isReady ? 'ready' : encoding} ${file}`;
    const known = this.held.get(place);
    if (known?.tag === tag) return known.bytes;
    const bytes = isReady ? readFile(best) : readFile(file).then(encoding ? compress[encoding] : undefined);
    bytes.catch(() => this.held.delete(place));
    this.held.set(place, { tag, bytes });
    return bytes;
  }
}

function chosen(headers: NodeJS.Dict<string | string[]>): Encoding | null {
  const accepted = String(headers['accept-encoding'] ?? '');
  return /\bbr\b/.test(accepted) ? 'br' : /\bgzip\b/.test(accepted) ? 'gzip' : null;
}

/** The build names these after their content: "index-0f3c….js", "logo.8a1b….png". */
const hasHashedName = (path: string) => /[.-][0-9a-f]{20,}\.\w+$/.test(path);
