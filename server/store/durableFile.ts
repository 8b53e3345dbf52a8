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

/**
 * Gives the offset after the last byte, or null once `mostBytes` would be passed. Throws what the disk says, or
 * `takeRoom`, which is asked again and again: many large files may arrive at a time.
 */
export async function writeStream(
  file: FileHandle,
  offset: number,
  bytes: Readable,
  { mostBytes, takeRoom }: { mostBytes: number; takeRoom: (bytes: number) => void },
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
      await write(chunk).catch((error) => {
        failure = error;
      });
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
