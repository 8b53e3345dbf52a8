import { setFlagsFromString } from 'node:v8';
import { startBackend } from './app';
import { boundLog } from './boundLog';
import { openMoreDoors } from './moreDoors';
import { readSettings, SettingFault } from './settings';
import { longestWork } from './store/rests';
import { endStandstills } from './store/standstills';

// When thousands come at once, Node would let four times as much pile up as is in use before it clears away the rest.
setFlagsFromString('--heap-growing-percent=50');

async function main(): Promise<void> {
  const settings = readSettings();
  if (process.argv.includes('--only-settings')) return;
  boundLog(console);
  // Its disk may be full, or whoever read it gone: Node would end this process at the second line that it can't write.
  for (const log of [process.stdout, process.stderr]) log.on('error', () => {});
  const running = await startBackend(settings);
  const closeDoors = openMoreDoors(running.server);
  // Without a starter nobody would begin it anew.
  if (process.connected) endStandstills(settings.dataFolder, longestWork());

  let isStopping = false;
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.on(signal, () => {
      // Somebody is impatient. SIGTERM comes twice from systemd, which tells each process, and the first one passes it on.
      if (isStopping && signal === 'SIGINT') process.exit(1);
      if (isStopping) return;
      isStopping = true;
      closeDoors();
      void running.close().then(() => process.exit(0));
    });
  }

  // Whoever signs up is asked for a code, and without a mail server there is no mailbox where it could arrive.
  const mails = settings.smtpUrl ? '' : `\nIts mails are at ${running.outbox}`;
  // The address stands alone on its line, and all is said at once: tests and scripts read it, and may stop us right then.
  console.log(`Norim runs at\n${running.url}${mails}`);
  tellStarter();
  setInterval(tellStarter, 1000).unref();
}

/** They start this process anew when they hear nothing for long. */
function tellStarter(): void {
  if (process.connected) process.send?.('at work', undefined, undefined, () => {});
}

const DAMAGED = 'This data is damaged, as when it was copied while Norim ran. Put back another backup: see the README';

const hints: Record<string, string> = {
  EADDRINUSE: 'This port is taken. Is Norim running already? If not, choose another: NORIM_PORT=9200',
  SQLITE_FULL: 'The disk is full. Norim starts once there is some room on it.',
  SQLITE_CORRUPT: DAMAGED,
  SQLITE_NOTADB: DAMAGED,
  SQLITE_IOERR_SHORT_READ: DAMAGED,
  SQLITE_BUSY: 'Another Norim is at work on this data. Stop it, or use another folder: NORIM_DATA=./other',
};

/** The system says what is wrong, but not which setting leads there. */
function explain({ code = '', message, syscall = '', path }: NodeJS.ErrnoException): string | undefined {
  if (hints[code]) return hints[code];
  if (['listen', 'getaddrinfo'].includes(syscall))
    return `Norim can't listen where NORIM_HOST and NORIM_PORT say: ${message}`;
  if (path) return `Norim can't use its data, which must belong to the account that runs it (NORIM_DATA): ${message}`;
}

main().catch((error) => {
  console.error(error instanceof SettingFault ? error.message : (explain(error) ?? error));
  process.exit(1);
});
