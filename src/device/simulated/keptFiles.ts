import type { Uri } from '../types';

export interface KeptFiles {
  /** Files of earlier visits are there from then on. */
  ready: Promise<void>;
  get(uri: Uri): Blob | undefined;
  set(uri: Uri, file: Blob): void;
  clear(): void;
}

const STORE = 'files';

/** Files in memory, so that views get their addresses at once, with a copy in the browser that survives reloads. */
export function keptFiles(database: string): KeptFiles {
  const files = new Map<Uri, Blob>();
  const opened = open(database);

  const write = (work: (store: IDBObjectStore) => void) =>
    void opened.then((kept) => kept && work(kept.transaction(STORE, 'readwrite').objectStore(STORE)));

  const load = async () => {
    const kept = await opened;
    if (!kept) return;
    await new Promise<void>((done) => {
      const cursor = kept.transaction(STORE).objectStore(STORE).openCursor();
      cursor.onerror = () => done();
      cursor.onsuccess = () => {
        if (!cursor.result) return done();
        const uri = String(cursor.result.key);
        if (!files.has(uri)) files.set(uri, cursor.result.value);
        cursor.result.continue();
      };
    });
  };

  return {
    ready: load(),
    get: (uri) => files.get(uri),
    set: (uri, file) => {
      files.set(uri, file);
      write((store) => store.put(file, uri));
    },
    clear: () => {
      files.clear();
      write((store) => store.clear());
    },
  };
}

/** Null where there is no such store: in tests, and in private windows of some browsers. */
function open(name: string): Promise<IDBDatabase | null> {
  if (typeof indexedDB === 'undefined') return Promise.resolve(null);
  return new Promise((done) => {
    const request = indexedDB.open(name);
    request.onupgradeneeded = () => request.result.createObjectStore(STORE);
    request.onsuccess = () => done(request.result);
    request.onerror = () => done(null);
  });
}
