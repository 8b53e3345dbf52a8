import type { Uri } from '../types';

export interface KeptFiles {
  /** Files of earlier visits are there from then on. */
  ready: Promise<void>;
  get(uri: Uri): Blob | undefined;
  set(uri: Uri, file: Blob): void;
  clear(): void;
}

/** What is kept are answers to requests, so each file gets an address of this page's host. */
const FOLDER = '/kept/';
const addressOf = (uri: Uri) => FOLDER + encodeURIComponent(uri);
const uriOf = (address: string) => decodeURIComponent(address.slice(address.indexOf(FOLDER) + FOLDER.length));

/**
 * Files in memory, so that views get their addresses at once, with a copy in the browser that survives reloads. Not in
 * IndexedDB: WebKit keeps the pages that were left, and lets the next one wait for what these hold open there.
 *
 * What isn't `isWanted` any more goes when the page is opened.
 */
export function keptFiles(name: string, isWanted: (uri: Uri) => boolean): KeptFiles {
  const files = new Map<Uri, Blob>();
  // There is none in tests, nor where a page came by plain HTTP from another machine.
  const opened = typeof caches === 'undefined' ? Promise.resolve(null) : caches.open(name).catch(() => null);

  const load = async () => {
    const kept = await opened;
    const requests = (await kept?.keys()) ?? [];
    const read = async (request: Request) => {
      const uri = uriOf(request.url);
      if (!isWanted(uri)) return void (await kept?.delete(request));
      const answer = await kept?.match(request);
      if (answer && !files.has(uri)) files.set(uri, await answer.blob());
    };
    await Promise.all(requests.map(read));
  };
  const ready = load().catch(() => {});

  // One after the other, or a file that is cleared might come back.
  let last: Promise<unknown> = ready;
  const write = (work: (kept: Cache) => Promise<unknown>) => {
    last = last
      .then(() => opened)
      .then((kept) => kept && work(kept))
      // On a full disk it lasts until the page is left.
      .catch(() => {});
  };

  return {
    ready,
    get: (uri) => files.get(uri),
    set: (uri, file) => {
      files.set(uri, file);
      write((kept) => kept.put(addressOf(uri), new Response(file)));
    },
    clear: () => {
      files.clear();
      write(async (kept) => Promise.all((await kept.keys()).map((request) => kept.delete(request))));
    },
  };
}
