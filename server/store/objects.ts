import { randomUUID } from 'node:crypto';
import { close, createReadStream, openSync, read, rmSync } from 'node:fs';
import { type FileHandle, open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { promisify } from 'node:util';
import { chunkArrayIntoSmallerChunks } from '@/data/rules/lists';
import { takePiece } from '../inLine';
import { noteFailure } from '../noteFailure';
import { Refusal } from '../Refusal';
import type { Settings } from '../settings';
import type { Writer } from './Data';
import type { Database } from './database';
import { writeDurably, writeStream } from './durableFile';
import { hidePlace } from './hidePlace';
import { openPrivateFolder } from './privateFolder';

export interface ObjectFacts {
  name: string;
  type: string;
  cache: string;
}

export interface StoredObject extends ObjectFacts {
  uploader: string;
  size: number;
  /** Whoever has it may read the object; addresses in records hold it, so it stays for good. */
  token: string;
  createdAt: number;
  updatedAt: number;
  /** Raised each time the object is replaced. */
  generation: number;
}

export interface Upload extends ObjectFacts {
  id: string;
  uploader: string;
  /** What is safely stored so far. */
  received: number;
  isFinished: boolean;
}

/** Where bytes come from, and what is asked before they are taken, or take the place of others. */
export interface Arrival extends Pick<Writer, 'demandSession'> {
  asker: string;
  takeRoom(bytes: number): void;
}

type Storing = Partial<Arrival> & { token?: string };

export interface Objects {
  /** What people had stored by then is shown on: their browsers didn't make photos of drawings yet. */
  lastDrawing: number;
  get(name: string): StoredObject | null;
  /** Where the app reads it, without signing in. */
  address(object: StoredObject): string;
  /** For whole small files. The token is drawn at random unless it is given. */
  put(facts: ObjectFacts, uploader: string, bytes: Uint8Array, how?: Storing): Promise<StoredObject>;
  /** `end` is included. `network`: of who asked for it. */
  read(name: string, start?: number, end?: number, network?: string): Readable | null;

  /** In some old files, the first ones behind `after`. Gives the last of them, or null when there are no more. */
  hidePlaces(after: string): Promise<string | null>;
  /** Some of them, behind `after`: others wait while they are read, and somebody may have a million. */
  uploadedBy(uploader: string, after?: string): string[];
  /** Somebody may have thousands. */
  remove(names: string[]): Promise<void>;

  begin(facts: ObjectFacts, uploader: string, asker?: string): Promise<Upload>;
  upload(id: string): Upload | null;
  /** Bytes may be sent again from any earlier offset. Gives null when the offset or the size is wrong. */
  append(id: string, offset: number, bytes: Readable, how: Arrival): Promise<Upload | null>;
  finish(id: string, how: Arrival): Promise<StoredObject | null>;
}

export const MOST_BYTES_OF_OBJECT = 100 * 1024 * 1024;
const DAYS_TO_GO_ON = 7;
const DAY = 24 * 60 * 60 * 1000;
/** In one write: others wait for it. */
const MOST_REMOVED = 50;
const MOST_LISTED = 10_000;

const readPiece = promisify(read);

/** Hundreds of files that are taken as quickly as they come would leave little time to others, and to their files least. */
const readingFor = (network: string) => ({
  close,
  read(fd: number, bytes: Buffer, at: number, size: number, place: number | null, tell: Told) {
    const piece = takePiece(network, () => readPiece(fd, bytes, at, size, place));
    piece.then(({ bytesRead }) => tell(null, bytesRead, bytes), tell);
  },
});
type Told = (error: Error | null, bytesRead?: number, bytes?: Buffer) => void;

/** Names stay in the database. Files have names of their own, so no object's name can lead anywhere. */
export function openObjects(
  database: Database,
  folder: string,
  settings: Pick<Settings, 'url' | 'bucket'>,
  now: () => number,
): Objects {
  openPrivateFolder(folder);
  const { sql } = database;
  sql.exec(`
    CREATE TABLE IF NOT EXISTS objects (name TEXT PRIMARY KEY, type TEXT NOT NULL, cache TEXT NOT NULL,
      uploader TEXT NOT NULL, size INTEGER NOT NULL, token TEXT NOT NULL, createdAt INTEGER NOT NULL,
      updatedAt INTEGER NOT NULL, generation INTEGER NOT NULL, file TEXT NOT NULL);
    CREATE TABLE IF NOT EXISTS uploads (id TEXT PRIMARY KEY, name TEXT NOT NULL, type TEXT NOT NULL, cache TEXT NOT NULL,
      uploader TEXT NOT NULL, received INTEGER NOT NULL, isFinished INTEGER NOT NULL, beganAt INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS objectsByUploader ON objects (uploader, name);
    CREATE TABLE IF NOT EXISTS lastDrawing AS SELECT COALESCE(max(updatedAt), 0) AS at FROM objects;`);
  const select = sql.prepare('SELECT * FROM objects WHERE name = ?');
  const insert = sql.prepare(`
    INSERT OR REPLACE INTO objects (name, type, cache, uploader, size, file, token, createdAt, updatedAt, generation)
    VALUES (@name, @type, @cache, @uploader, @size, @file, @token, @createdAt, @updatedAt, @generation)`);
  const selectPictures = sql.prepare('SELECT name, file FROM objects WHERE name > ? ORDER BY name LIMIT ?');
  const selectUploaded = sql
    .prepare('SELECT name FROM objects WHERE uploader = ? AND name > ? ORDER BY name LIMIT ?')
    .raw();
  const removeOne = sql.prepare('DELETE FROM objects WHERE name = ?');
  const selectUpload = sql.prepare('SELECT * FROM uploads WHERE id = ?');
  const insertUpload = sql.prepare(`
    INSERT INTO uploads (id, name, type, cache, uploader, received, isFinished, beganAt)
    VALUES (?, ?, ?, ?, ?, 0, 0, ?)`);
  const noteReceived = sql.prepare('UPDATE uploads SET received = ? WHERE id = ?');
  const endUpload = sql.prepare('UPDATE uploads SET isFinished = 1 WHERE id = ?');
  const removeUpload = sql.prepare('DELETE FROM uploads WHERE id = ?');
  /** As they came. */
  const selectFirstUploads = sql.prepare('SELECT id, beganAt FROM uploads ORDER BY rowid LIMIT ?');
  const pathOf = (file: string) => join(folder, file);
  const row = (name: string) => (select.get(name) as (StoredObject & { file: string }) | undefined) ?? null;
  /** What a file of this uploader takes the place of. */
  const replaceable = (name: string, uploader: string) => {
    const old = row(name);
    if (old && old.uploader !== uploader) throw new Refusal(403, 'Permission denied');
    return old;
  };
  const running = new Map<string, { bytes?: Readable; isDone: Promise<unknown> }>();

  /**
   * One write of an upload at a time. What still arrives on an earlier connection is left: the client sends the same bytes
   * anew, or has ended the upload, and a picture must stay as it was when it was looked at.
   */
  const inTurn = async <T>(id: string, write: () => Promise<T>, bytes?: Readable): Promise<T> => {
    while (running.has(id)) {
      const earlier = running.get(id);
      earlier?.bytes?.destroy();
      await earlier?.isDone;
    }
    const done = write().finally(() => running.delete(id));
    running.set(id, { bytes, isDone: done.catch(() => {}) });
    return done;
  };

  const upload = (id: string): Upload | null => {
    const found = selectUpload.get(id) as (Omit<Upload, 'isFinished'> & { isFinished: number }) | undefined;
    return found ? { ...found, isFinished: !!found.isFinished } : null;
  };

  /** Within a write. The file is complete on the disk; from here on the object is what it holds. */
  const replace = (
    { name, type, cache }: ObjectFacts,
    uploader: string,
    { file, size }: { file: string; size: number },
    { token, demandSession }: Storing,
  ): StoredObject => {
    // While they waited for their turn to write, the owner may have got the account back, or another taken the name.
    demandSession?.();
    const old = replaceable(name, uploader);
    const next = {
      name,
      type,
      cache,
      uploader,
      size,
      file,
      token: token ?? old?.token ?? randomUUID(),
      createdAt: old?.createdAt ?? now(),
      updatedAt: now(),
      generation: (old?.generation ?? 0) + 1,
    };
    insert.run(next);
    endUpload.run(file);
    if (old) database.afterWrite(() => rmSync(pathOf(old.file), { force: true }));
    return next;
  };

  /** In its turn: once the clock is set right, one that somebody is just ending may look as old. */
  const forget = async (id: string) => {
    if (!upload(id)?.isFinished) await rm(pathOf(id), { force: true });
    await database.writeSoon(() => removeUpload.run(id));
  };

  let nextSweep = 0;
  /** Uploads that nobody has ended, and what is known of the others. */
  const sweep = async () => {
    if (now() < nextSweep) return;
    nextSweep = now() + DAY;
    for (;;) {
      const first = selectFirstUploads.all(MOST_REMOVED) as { id: string; beganAt: number }[];
      const old = first.filter(({ beganAt }) => beganAt < now() - DAYS_TO_GO_ON * DAY);
      if (!old.length) return;
      await Promise.all(old.map(({ id }) => inTurn(id, () => forget(id))));
    }
  };
  const sweepSoon = () => void sweep().catch((error) => noteFailure('Removing old uploads', error));
  sweepSoon();

  const finishing = new Map<string, Promise<StoredObject | null>>();
  const finish = async (id: string, how: Arrival): Promise<StoredObject | null> => {
    const found = upload(id);
    if (!found) return null;
    // To look through a long file takes a while, and what is refused could be ended again and again.
    const old = replaceable(found.name, found.uploader);
    if (found.isFinished) return old;
    const write = async (handle: FileHandle) => {
      await handle.truncate(found.received);
      await hidePlace(handle, how.asker);
    };
    await writeDurably(pathOf(id), write, how.asker);
    return database.writeSoon(() => replace(found, found.uploader, { file: id, size: found.received }, how), how.asker);
  };

  return {
    lastDrawing: (sql.prepare('SELECT at FROM lastDrawing').get() as { at: number }).at,
    get: row,
    address: ({ name, token }) =>
      `${settings.url}/v0/b/${settings.bucket}/o/${encodeURIComponent(name)}?alt=media&token=${token}`,
    async put(facts, uploader, bytes, how = {}) {
      const file = randomUUID();
      const write = async (handle: FileHandle) => {
        await handle.writeFile(bytes);
        await hidePlace(handle, how.asker);
      };
      try {
        await writeDurably(pathOf(file), write, how.asker);
        return await database.writeSoon(() => replace(facts, uploader, { file, size: bytes.length }, how), how.asker);
      } catch (error) {
        if (row(facts.name)?.file !== file) rmSync(pathOf(file), { force: true });
        throw error;
      }
    },
    read(name, start, end, network) {
      const found = row(name);
      if (!found) return null;
      // Open at once: the file stays readable when the object is replaced a moment later.
      const fd = openSync(pathOf(found.file), 'r');
      return createReadStream('', { fd, start, end, fs: network ? readingFor(network) : undefined });
    },

    async hidePlaces(after) {
      const some = selectPictures.all(after, MOST_REMOVED) as { name: string; file: string }[];
      for (const { file } of some) {
        // It may have been replaced or removed meanwhile.
        const handle = await open(pathOf(file), 'r+').catch(() => null);
        if (!handle) continue;
        // One that can't be read keeps no other from it.
        await hidePlace(handle).catch((error) => noteFailure('Reading an old file', error));
        await handle.close();
      }
      return some.at(-1)?.name ?? null;
    },
    uploadedBy: (uploader, after = '') =>
      (selectUploaded.all(uploader, after, MOST_LISTED) as [string][]).map(([name]) => name),
    async remove(names) {
      for (const some of chunkArrayIntoSmallerChunks(names, MOST_REMOVED)) {
        // First: if the process ends meanwhile, the next one finds by these names what is left.
        for (const name of some) {
          const file = row(name)?.file;
          if (file) await rm(pathOf(file), { force: true });
        }
        await database.writeSoon(() => {
          for (const name of some) removeOne.run(name);
        });
      }
    },

    async begin({ name, type, cache }, uploader, asker) {
      sweepSoon();
      const id = randomUUID();
      await database.writeSoon(() => insertUpload.run(id, name, type, cache, uploader, now()), asker);
      return { id, name, type, cache, uploader, received: 0, isFinished: false };
    },
    upload,
    append: (id, offset, bytes, { asker, takeRoom }) =>
      inTurn(
        id,
        async () => {
          const found = upload(id);
          if (found?.isFinished) return found;
          if (!found || offset > found.received) return null;
          let received: number | null = null;
          const write = async (file: FileHandle) => {
            received = await writeStream(file, offset, bytes, { mostBytes: MOST_BYTES_OF_OBJECT, asker, takeRoom });
          };
          await writeDurably(pathOf(id), write, asker);
          if (received === null) return null;
          await database.writeSoon(() => noteReceived.run(received, id), asker);
          return { ...found, received };
        },
        bytes,
      ),
    async finish(id, how) {
      // Asked a thousand times at once, as a lost connection or somebody bored may do, it is looked through once.
      const going = finishing.get(id) ?? inTurn(id, () => finish(id, how)).finally(() => finishing.delete(id));
      finishing.set(id, going);
      return going;
    },
  };
}
