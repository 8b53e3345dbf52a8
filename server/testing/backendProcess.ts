import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { backendProgram } from '../../scripts/backendProgram.mjs';

export interface BackendProcess {
  url: string;
  /** Where its mails are, unless a mail server has them. */
  outbox: string;
  pid: number;
  /** SIGKILL gives it no time to end anything. */
  stop(signal?: 'SIGTERM' | 'SIGKILL'): Promise<void>;
}

// So Vitest ends its processes, which would then leave behind what they have started: none says that it exits.
process.once('SIGTERM', () => process.exit());

/** The whole backend as users start it, in a process of its own. `mostFiles`: that it may have open. */
export async function startBackendProcess(
  dataFolder: string,
  port = 0,
  settings: Record<string, string> = {},
  mostFiles?: number,
): Promise<BackendProcess> {
  const program = [process.execPath, ...(await backendProgram())];
  const [command = '', ...words] = mostFiles
    ? ['sh', '-c', `ulimit -n ${mostFiles}; exec "$0" "$@"`, ...program]
    : program;
  const server = spawn(command, words, {
    cwd: join(import.meta.dirname, '../..'),
    env: {
      ...process.env,
      NORIM_PORT: String(port),
      NORIM_DATA: dataFolder,
      NORIM_SEED: 'none',
      NORIM_LIMITS: 'off',
      ...settings,
    },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // A test that ran out of time stops nothing.
  const kill = () => server.kill('SIGKILL');
  process.once('exit', kill);
  server.once('exit', () => process.off('exit', kill));
  return {
    ...(await printedAddresses(server)),
    pid: server.pid as number,
    async stop(signal = 'SIGTERM') {
      const end = once(server, 'exit');
      if (server.exitCode === null && server.signalCode === null && server.kill(signal)) await end;
    },
  };
}

function printedAddresses(server: ChildProcess): Promise<Pick<BackendProcess, 'url' | 'outbox'>> {
  return new Promise((found, fail) => {
    let printed = '';
    server.stdout?.on('data', (part) => {
      printed += part;
      const url = /^http:\S+$/m.exec(printed)?.[0];
      if (url) found({ url, outbox: /mails are at (\S+)/.exec(printed)?.[1] ?? '' });
    });
    server.once('exit', (code) => fail(new Error(`The backend ended with ${code} before it was ready`)));
  });
}
