import { spawn, spawnSync } from 'node:child_process';
import { constants, setPriority } from 'node:os';
import { backendProgram } from './backendProgram.mjs';
import { buildApps, buildPreview, buildWebApp, checkNode, hasWebApp, installPackages, ROOT } from './prepare.mjs';

let server;
const stop = () => (server ? server.kill('SIGTERM') : process.exit(143));
// A plain kill must be passed on, also to a build.
process.on('SIGTERM', stop);
// To "npm start" it ends npm and its shell, which tell nobody. Whoever starts this without npm may leave it alone.
const parent = process.ppid;
if (process.env.npm_lifecycle_event) setInterval(() => process.ppid !== parent && stop(), 500).unref();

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

server = spawn(process.execPath, program, { cwd: ROOT, stdio: 'inherit' });
// Ctrl+C reaches the server by itself.
process.on('SIGINT', () => {});
server.on('exit', (code) => process.exit(code ?? 1));

// People can begin meanwhile, or go on with the version before, and come first.
setPriority(constants.priority.PRIORITY_BELOW_NORMAL);
if (await buildWebApp()) await buildPreview();
