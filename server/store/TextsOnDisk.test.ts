/*
 * Keeps small texts among large ones that are soon let go, and adds up what the open files still
 * take. The files are removed as soon as they are opened, so they can only be found through the
 * descriptors of this process.
 */
import { existsSync, fstatSync, readdirSync, readlinkSync } from 'node:fs';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { TextsOnDisk } from './TextsOnDisk';

const OPEN = '/proc/self/fd';

/** Its files have no names any more. */
function bytesIn(folder: string): number {
  const sizes = readdirSync(OPEN).map((file) => {
    try {
      return readlinkSync(`${OPEN}/${file}`).startsWith(folder) ? fstatSync(Number(file)).size : 0;
    } catch {
      // The one by which they were listed.
      return 0;
    }
  });
  return sizes.reduce((sum, size) => sum + size, 0);
}

// Only Linux tells.
test.runIf(existsSync(OPEN))('a few texts that are needed for long keep no others on the disk', () => {
  const folder = temporaryFolder();
  const texts = new TextsOnDisk(folder);
  const long = 'x'.repeat(4_000_000);
  // Each round writes 36 MB, which is more than `MOST_IN_FILE`, so the next one opens another
  // file. The small texts move there and the former file is closed. If they stayed where they
  // were, five files would hold 180 MB.
  const few = Array.from({ length: 5 }, (_, n) => {
    const stays = texts.keep(`text ${n}`);
    const others = Array.from({ length: 9 }, () => texts.keep(long));
    for (const other of others) other.letGo();
    return stays;
  });
  expect(bytesIn(folder)).toBeLessThan(80_000_000);
  expect(few.map((each) => each.read())).toEqual(few.map((_, n) => `text ${n}`));
  for (const each of few) each.letGo();
  // Letting go of the last text closes the latest file too, and with its descriptor its room on
  // the disk is free.
  expect(bytesIn(folder)).toBe(0);
  expect(texts.size).toBe(0);
});
