import { constants } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { Readable } from 'node:stream';

/** Makes or changes a file. When it ends, the change survives the machine's sudden end. */
export async function writeDurably(path: string, write: (file: FileHandle) => Promise<unknown>): Promise<void> {
  const file = await open(path, constants.O_RDWR | constants.O_CREAT, 0o600);
  try {
    await write(file);
    await file.sync();
  } finally {
    await file.close();
  }
  const folder = await open(dirname(path), 'r');
  await folder.sync().finally(() => folder.close());
}

/** Gives the offset after the last byte, or null once `mostBytes` would be passed. */
export async function writeStream(
  file: FileHandle,
  offset: number,
  bytes: Readable,
  mostBytes: number,
): Promise<number | null> {
  let position = offset;
  for await (const chunk of bytes) {
    // Read to its end even then: leaving early would cut the connection before the refusal is heard.
    if (position + chunk.length <= mostBytes) await file.write(chunk, 0, chunk.length, position);
    position += chunk.length;
  }
  return position <= mostBytes ? position : null;
}
