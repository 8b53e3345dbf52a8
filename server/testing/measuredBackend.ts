import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { type BackendProcess, startBackendProcess } from './backendProcess';
import { temporaryFolder } from './temporaryFolder';

export interface MeasuredBackend extends BackendProcess {
  /**
   * For how long `work` kept everybody else waiting, at most: milliseconds of the processor between two turns of the
   * event loop. What else the machine has to do counts little.
   */
  longestTurn(work: () => Promise<void>): Promise<number>;
}

export async function startMeasuredBackend(): Promise<MeasuredBackend> {
  const turns = join(temporaryFolder(), 'turns');
  const meter = new URL('./longTurns.mjs', import.meta.url);
  const settings = { LONG_TURNS: turns, NODE_OPTIONS: `--import ${meter}` };
  const backend = await startBackendProcess(temporaryFolder(), 0, settings);
  return {
    ...backend,
    async longestTurn(work) {
      await pause(50);
      writeFileSync(turns, '');
      await work();
      // The last turn is told by the next one.
      await pause(50);
      return Math.max(0, ...readFileSync(turns, 'utf8').split('\n').map(Number));
    },
  };
}
