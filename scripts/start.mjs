import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { buildApps, buildPreview, buildWebApp, checkNode, installPackages, ROOT } from './prepare.mjs';

checkNode();
installPackages();
if (process.argv.includes('--only-build')) {
  await buildApps();
  process.exit();
}
if (!(await buildWebApp())) process.exit(1);

const server = spawn(process.execPath, ['--import', 'tsx', join(ROOT, 'server', 'main.ts')], {
  cwd: ROOT,
  stdio: 'inherit',
});
// Ctrl+C reaches the server by itself; a plain kill must be passed on.
process.on('SIGINT', () => {});
process.on('SIGTERM', () => server.kill('SIGTERM'));
server.on('exit', (code) => process.exit(code ?? 1));

// People can begin meanwhile.
await buildPreview();
