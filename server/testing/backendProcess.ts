import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

export interface BackendProcess {
  url: string;
  pid: number;
  /** SIGKILL gives it no time to end anything. */
  stop(signal?: 'SIGTERM' | 'SIGKILL'): Promise<void>;
}

/** The whole backend as users start it, in a process of its own. */
export async function startBackendProcess(dataFolder: string, port = 0): Promise<BackendProcess> {
  const main = join(import.meta.dirname, '../main.ts');
  const settings = { NORIM_PORT: String(port), NORIM_DATA: dataFolder, NORIM_SEED: 'none', NORIM_LIMITS: 'off' };
  const env = { ...process.env, ...settings };
  const child = spawn(process.execPath, ['--import', 'tsx', main], { env, stdio: ['ignore', 'pipe', 'inherit'] });
  const url = await printedAddress(child);
  return {
    url,
    pid: child.pid as number,
    async stop(signal = 'SIGTERM') {
      const end = once(child, 'exit');
      child.kill(signal);
      await end;
    },
  };
}

function printedAddress(child: ChildProcess): Promise<string> {
  let output = '';
  return new Promise((done, fail) => {
    child.once('exit', () => fail(new Error('The backend did not start')));
    child.stdout?.on('data', (text) => {
      output += text;
      const url = /^http\S+$/m.exec(output)?.[0];
      if (url) done(url);
    });
  });
}
