import { randomUUID } from 'node:crypto';
import { closeSync, openSync, readSync, rmSync, writeSync } from 'node:fs';
import { join } from 'node:path';

/** Bytes. A file goes once nothing in it is needed any more. */
const MOST_IN_FILE = 32 * 1024 * 1024;
/**
 * With less of it the rest moves to the latest file. A search may go on for an hour, and keep a few words in each of thousands:
 * somebody who changes long records meanwhile would fill the disk with what nobody needs.
 */
const LEAST_NEEDED = 1 / 2;

interface OpenFile {
  descriptor: number;
  size: number;
  needed: Set<Place>;
  /** Bytes of these. */
  neededSize: number;
}

interface Place {
  file: OpenFile;
  start: number;
  length: number;
}

export interface KeptText {
  read(): string;
  letGo(): void;
}

/** Texts that somebody needs for some moments, and too many for the memory. No file outlives the process. */
export class TextsOnDisk {
  private latest: OpenFile | undefined;
  size = 0;

  constructor(private readonly folder: string) {}

  keep(text: string): KeptText {
    const place = this.write(Buffer.from(text));
    this.size += place.length;
    return {
      read: () => bytesAt(place).toString(),
      letGo: () => {
        this.size -= place.length;
        leave(place.file, place);
        this.tidy(place.file);
      },
    };
  }

  /** `place`: where they lay until now. */
  private write(bytes: Buffer, place?: Place): Place {
    const file = this.latest && this.latest.size < MOST_IN_FILE ? this.latest : this.open();
    const { length } = bytes;
    const start = file.size;
    if (writeSync(file.descriptor, bytes, 0, length, start) < length) throw new Error('A text has no room on the disk');
    file.size += length;
    file.neededSize += length;
    const next = Object.assign(place ?? {}, { file, start, length });
    file.needed.add(next);
    return next;
  }

  private tidy(file: OpenFile): void {
    if (file !== this.latest && file.neededSize < LEAST_NEEDED * file.size) this.moveFrom(file);
    if (file.needed.size) return;
    if (this.latest === file) this.latest = undefined;
    closeSync(file.descriptor);
  }

  private moveFrom(file: OpenFile): void {
    try {
      for (const place of file.needed) {
        this.write(bytesAt(place), place);
        leave(file, place);
      }
    } catch {
      // The disk may be full. They stay where they are.
    }
  }

  private open(): OpenFile {
    const path = join(this.folder, `searched-${randomUUID()}`);
    const descriptor = openSync(path, 'w+', 0o600);
    rmSync(path);
    const former = this.latest;
    const file: OpenFile = { descriptor, size: 0, needed: new Set(), neededSize: 0 };
    this.latest = file;
    if (former) this.tidy(former);
    return file;
  }
}

function leave(file: OpenFile, place: Place): void {
  file.needed.delete(place);
  file.neededSize -= place.length;
}

function bytesAt({ file, start, length }: Place): Buffer {
  const bytes = Buffer.allocUnsafe(length);
  readSync(file.descriptor, bytes, 0, length, start);
  return bytes;
}
