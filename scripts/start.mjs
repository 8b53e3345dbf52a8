import { spawnSync } from 'node:child_process';
import { constants } from 'node:os';
import { backendProgram } from './backendProgram.mjs';
import { keepRunning } from './keepRunning.mjs';
import { buildApps, buildPreview, buildWebApp, checkNode, hasWebApp, installPackages, ROOT } from './prepare.mjs';

let server;
const stop = () => (server ? server.stop('SIGTERM') : process.exit(143));
// A plain kill must be passed on, also to a build.
process.on('SIGTERM', stop);
// To "npm start" it ends npm and its shell, which tell nobody. Whoever starts this without npm may leave it alone.
const parent = process.ppid;
if (process.env.npm_lifecycle_event) setInterval(() => process.ppid !== parent && stop(), 500).unref();

// As the server does: the log may lie on a full disk, or its terminal be closed.
for (const log of [process.stdout, process.stderr]) log.on('error', () => {});

checkNode();
installPackages();
if (process.argv.includes('--only-build')) {
  await buildApps();
  process.exit();
}
const program = await backendProgram();
if (!hasWebApp()) {
  // A wrong one is told before what takes minutes.
  const { status } = spawnSync(process.execPath, [...program, '--only-settings'], { stdio: 'inherit' });
  if (status !== 0 || !(await buildWebApp())) process.exit(1);
}

server = keepRunning(program, { cwd: ROOT }, (code) => process.exit(code));
// Ctrl+C reaches the server by itself.
process.on('SIGINT', () => server.stop());

// People can begin meanwhile, or go on with the version before. This process must keep its priority for a server anew.
const { PRIORITY_BELOW_NORMAL } = constants.priority;
try {
  if (await buildWebApp(PRIORITY_BELOW_NORMAL)) await buildPreview(PRIORITY_BELOW_NORMAL);
} catch (error) {
  // As on a full disk. The server needs this process.
  console.error('Building failed:', error);
}
