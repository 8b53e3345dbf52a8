/*
 * Runs a small server program in a process of its own, as it is meant to be killed, and compares
 * what it printed before that. The runs share one folder, through which a later process learns for
 * whom earlier ones had to end.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';

/** Begins what Eve asks for first, then what Ann does, and says for whom it could. */
const program = (folder: string) => `
  const { countTime, longestWork } = require('./server/store/rests');
  const { begin } = require('./server/store/slices');
  const { endStandstills } = require('./server/store/standstills');
  endStandstills(${JSON.stringify(folder)}, longestWork() / 4);
  (async () => {
    for (const asker of ['eve@192.0.2.1', 'eve@192.0.2.2', 'ann@192.0.2.1'])
      await begin(asker, 0).then(() => console.log(asker), () => {});
    // Nobody is ended for what takes long in turns.
    for (let i = 0; i < 2; i++) {
      const stop = countTime('ann@192.0.2.1');
      for (const end = Date.now() + 1200; Date.now() < end; );
      stop();
    }
    console.log('working');
    countTime('eve@192.0.2.1');
    for (;;);
  })();
`;

async function run(folder: string) {
  const root = join(import.meta.dirname, '../..');
  const words = ['--import', 'tsx', '-e', program(folder)];
  const running = spawn(process.execPath, words, { cwd: root, stdio: ['ignore', 'pipe', 'ignore'] });
  let said = '';
  running.stdout.on('data', (part) => {
    said += part;
  });
  // 'close' comes once the output has been read to its end, so no line is missed. The exit code is
  // left out, as a signal ended it.
  const [, signal] = await once(running, 'close');
  return { signal, said: said.trim().split('\n') };
}

test('a process that stands still for somebody ends soon, and the next one begins nothing for them for a while', async () => {
  const folder = temporaryFolder();
  const others = ['ann@192.0.2.1', 'working'];
  const all = ['eve@192.0.2.1', 'eve@192.0.2.2', ...others];
  // The first time may have met somebody who was only served while the memory was full.
  for (const said of [all, all, others]) expect(await run(folder)).toEqual({ signal: 'SIGKILL', said });
});
