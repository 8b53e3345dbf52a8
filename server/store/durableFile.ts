import { constants } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { Readable } from 'node:stream';
import { takePiece } from '../inLine';
import { FairLine, NOBODYS, networkOfAsker } from './FairLine';
import { nextTurn } from './slices';

interface Unsaved {
  file: FileHandle;
  folder: string;
  done(): void;
  fail(error: unknown): void;
}

/**
 * Files whose bytes are to be safe. A slow disk takes long for each, in one of the four threads that also read all files:
 * anybody may send a thousand tiny ones at once, and no page would open.
 */
const unsaved = new FairLine<Unsaved>();
let isSaving = false;
/** Those who wait for them then go on together, and share a write of the database. */
const MOST_TOGETHER = 20;
/** Else a single small file would wait for forty large ones of others. */
const MOST_MILLISECONDS = 50;

async function saveAll(): Promise<void> {
  isSaving = true;
  while (!unsaved.isEmpty) {
    const some: Unsaved[] = [];
    const end = performance.now() + MOST_MILLISECONDS;
    while (!unsaved.isEmpty && some.length < MOST_TOGETHER && performance.now() < end) {
      const next = unsaved.next() as Unsaved;
      some.push(next);
      await next.file.sync().catch(next.fail);
    }
    const folders = new Set(some.map(({ folder }) => folder));
    for (const folder of folders)
      await saveFolder(folder).catch((error) => {
        for (const { fail } of some) fail(error);
      });
    for (const { done } of some) done();
  }
  isSaving = false;
}

async function saveFolder(path: string): Promise<void> {
  const folder = await open(path, 'r');
  await folder.sync().finally(() => folder.close());
}

/**
 * Makes or changes a file. When it ends, the change survives the machine's sudden end. `asker`: for whom.
 */
export async function writeDurably(
  path: string,
  write: (file: FileHandle) => Promise<unknown>,
  asker = NOBODYS,
): Promise<void> {
  const file = await open(path, constants.O_RDWR | constants.O_CREAT, 0o600);
  try {
    await write(file);
    await new Promise<void>((done, fail) => {
      unsaved.add(asker, { file, folder: dirname(path), done, fail });
      if (!isSaving) void saveAll();
    });
  } finally {
    await file.close();
  }
}

/**
 * Gives the offset after the last byte, or null once `mostBytes` would be passed. Throws what the disk says, or
 * `takeRoom`, which is asked again and again: many large files may arrive at a time.
 */
export async function writeStream(
  file: FileHandle,
  offset: number,
  bytes: Readable,
  { mostBytes, asker, takeRoom }: { mostBytes: number; asker: string; takeRoom: (bytes: number) => void },
): Promise<number | null> {
  let position = offset;
  let failure: unknown;
  const write = async (chunk: Buffer) => {
    takeRoom(chunk.length);
    await writeAll(file, chunk, position);
  };
  for await (const chunk of bytes) {
    // Read to its end even then: leaving early would cut the connection before the refusal is heard.
    if (!failure && position + chunk.length <= mostBytes)
      await takePiece(networkOfAsker(asker), () => write(chunk)).catch((error) => {
        failure = error;
      });
    else await nextTurn(asker);
    position += chunk.length;
  }
  if (failure) throw failure;
  return position <= mostBytes ? position : null;
}

/** A disk that is nearly full takes a part, and fails at the next one. */
async function writeAll(file: FileHandle, bytes: Buffer, position: number): Promise<void> {
  for (let written = 0; written < bytes.length; )
    written += (await file.write(bytes, written, bytes.length - written, position + written)).bytesWritten;
}
