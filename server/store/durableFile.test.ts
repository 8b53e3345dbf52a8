/*
 * Replaces the disk's sync by a timer that counts how many run at once. One network saves many
 * files, then another saves a single one, which must not wait for all of the first.
 */
import { type FileHandle, open } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as after } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { writeDurably } from './durableFile';

test.each([
  ['hundreds of files', 300, 1, 200],
  ['dozens of large files', 60, 30, 10],
])(
  '%s that a slow disk has to save take one thread, and keep nobody else from theirs',
  async (_, count, takes, mostBefore) => {
    const folder = temporaryFolder();
    const any = await open(join(folder, 'any'), 'w');
    let [running, most] = [0, 0];
    // On the prototype, so that the handles `writeDurably` opens itself, of files and folders, are
    // slowed too.
    const sync = vi.spyOn(Object.getPrototypeOf(any) as FileHandle, 'sync').mockImplementation(async () => {
      running += 1;
      most = Math.max(most, running);
      await after(takes);
      running -= 1;
    });
    const ended: string[] = [];
    const save = async (name: string, network: string) => {
      await writeDurably(join(folder, name), (file) => file.write(name), network);
      ended.push(network);
    };
    const many = Array.from({ length: count }, (_, i) => save(`file${i}`, 'one'));
    await expect.poll(() => ended.length).toBeGreaterThan(0);
    const before = ended.length;
    await save('last', 'other');
    // Counts the last file too. At 30 milliseconds a batch ends with its second file, as 60 is
    // past the limit of 50.
    expect(ended.length - before).toBeLessThan(mostBefore);
    await Promise.all(many);
    expect(most).toBe(1);
    sync.mockRestore();
    await any.close();
  },
);
