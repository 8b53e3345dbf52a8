import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { buildApps, checkNode, installPackages, OFFLINE, ROOT } from './prepare.mjs';

const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

checkNode();
installPackages();
const CHROMIUM = findChromium() ?? installChromium();

step('Check', 'npm', 'run', '--silent', 'check');
const counts = [tests('unit', 'server')];
console.log('\n— Builds');
await buildApps();
counts.push(tests('journey'));
step('Phone builds', 'npm', 'run', '--silent', 'build:phones');
console.log(`\n${counts.reduce((sum, count) => sum + count, 0)} passed, 0 failed`);

function step(title, command, ...words) {
  console.log(`\n— ${title}`);
  const env = { ...process.env, ...OFFLINE, CHROMIUM };
  const { status } = spawnSync(command, words, { cwd: ROOT, stdio: 'inherit', env });
  if (status !== 0) {
    console.error(`\n${title}: failed`);
    process.exit(status ?? 1);
  }
}

function tests(...projects) {
  const report = join(ROOT, 'dist', `tests-${projects[0]}.json`);
  rmSync(report, { force: true });
  const names = projects.flatMap((project) => ['--project', project]);
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  step(`Tests: ${projects.join(', ')}`, 'npx', 'vitest', 'run', ...names, ...reporters);
  return JSON.parse(readFileSync(report, 'utf8')).numPassedTests;
}

function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const folders = (process.env.PATH ?? '').split(':');
  return BROWSERS.flatMap((name) => folders.map((folder) => join(folder, name))).find(existsSync);
}

function installChromium() {
  if (!existsSync('/etc/debian_version') || process.getuid?.() !== 0) {
    console.error('The tests need Chromium. Install it, or name the program: CHROMIUM=/path/to/chromium npm test');
    process.exit(1);
  }
  console.log('Installing Chromium …');
  const quietly = {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  };
  spawnSync('apt-get', ['update', '-qq'], quietly);
  spawnSync('apt-get', ['install', '-y', '-qq', 'chromium'], quietly);
  const installed = findChromium();
  if (installed) return installed;
  console.error('Chromium could not be installed.');
  process.exit(1);
}
