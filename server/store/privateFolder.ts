import { accessSync, chmodSync, closeSync, constants, mkdirSync, openSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';

const FOR_OTHERS = 0o077;

/**
 * Makes a folder that no other account of this machine can look into, and the files of databases in it: whoever reads
 * those can sign in as anybody. What an earlier version left open is closed, with the files that SQLite keeps beside
 * them. New ones of these are as closed as their database.
 */
export function openPrivateFolder(folder: string, databases: string[] = []): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  closeForOthers(folder);
  // People may have stored a million files there, and all wait for the start.
  if (!databases.length) return;
  for (const name of databases) closeSync(openSync(join(folder, name), 'a', 0o600));
  // Only what is ours: somebody may keep other things there.
  const isOurs = (name: string) => databases.some((database) => name.startsWith(database));
  for (const name of readdirSync(folder).filter(isOurs)) closeForOthers(join(folder, name));
}

function closeForOthers(path: string): void {
  // Put back from a backup by another account, it would fail later, and at a part only.
  accessSync(path, constants.R_OK | constants.W_OK);
  try {
    const { mode } = statSync(path);
    if (mode & FOR_OTHERS) chmodSync(path, mode & ~FOR_OTHERS);
  } catch (error) {
    // Norim can do its work all the same, for instance in a folder that belongs to another account.
    console.error('Other accounts of this machine may be able to read the data:', (error as Error).message);
  }
}
