import { setTimeout as pause } from 'node:timers/promises';
import type { Database } from './database';

/** So many times as long as each part takes. */
const PAUSES = 3;

/**
 * For what nobody waits for, and may go on for hours. Somebody who stores a photo waits for the disk dozens of times, and one of these
 * writes would come in between each time. `part`: gives whether there is more.
 */
export async function writeInParts(
  { writeSoon }: Pick<Database, 'writeSoon'>,
  part: () => boolean,
  asker?: string,
): Promise<void> {
  for (let start = performance.now(); await writeSoon(part, asker); start = performance.now())
    await pause(PAUSES * (performance.now() - start));
}
