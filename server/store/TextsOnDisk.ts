import { randomUUID } from 'node:crypto';
import { closeSync, openSync, readSync, rmSync, writeSync } from 'node:fs';
import { join } from 'node:path';

/** Bytes. A file goes once nothing in it is needed any more. */
const MOST_IN_FILE = 32 * 1024 * 1024;

interface OpenFile {
  descriptor: number;
  size: number;
  needed: number;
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
    const file = this.latest && this.latest.size < MOST_IN_FILE ? this.latest : this.open();
    const bytes = Buffer.from(text);
    const { length } = bytes;
    const start = file.size;
    if (writeSync(file.descriptor, bytes, 0, length, start) < length) throw new Error('A text has no room on the disk');
    file.size += length;
    file.needed += 1;
    this.size += length;
    return {
      read() {
        const read = Buffer.allocUnsafe(length);
        readSync(file.descriptor, read, 0, length, start);
        return read.toString();
      },
      letGo: () => {
        this.size -= length;
        file.needed -= 1;
        if (file.needed) return;
        if (this.latest === file) this.latest = undefined;
        closeSync(file.descriptor);
      },
    };
  }

  private open(): OpenFile {
    const path = join(this.folder, `searched-${randomUUID()}`);
    const descriptor = openSync(path, 'w+', 0o600);
    rmSync(path);
    this.latest = { descriptor, size: 0, needed: 0 };
    return this.latest;
  }
}
