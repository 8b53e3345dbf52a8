import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll } from 'vitest';

const folders: string[] = [];

/** It goes when all tests of the file are over and have ended their backends. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'norim-'));
  folders.push(folder);
  return folder;
}

afterAll(() => {
  for (const folder of folders) rmSync(folder, { recursive: true, force: true });
});
