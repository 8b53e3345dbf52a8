import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { buildApps, buildPreview, buildWebApp, checkNode, installPackages, ROOT } from './prepare.mjs';

let server;
// A plain kill must be passed on, also to a build.
process.on('SIGTERM', () => (server ? server.kill('SIGTERM') : process.exit(143)));

checkNode();
installPackages();
if (process.argv.includes('--only-build')) {
  await buildApps();
  process.exit();
}
if (!(await buildWebApp())) process.exit(1);

server = spawn(process.execPath, ['--import', 'tsx', join(ROOT, 'server', 'main.ts')], {
  cwd: ROOT,
  stdio: 'inherit',
});
// Ctrl+C reaches the server by itself.
process.on('SIGINT', () => {});
server.on('exit', (code) => process.exit(code ?? 1));

// People can begin meanwhile.
await buildPreview();
