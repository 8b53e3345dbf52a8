// Plain JavaScript without packages: this runs before anything is installed.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const ROOT = dirname(dirname(fileURLToPath(import.meta.url)));

/** Settings that the app shares with the backend. They are written into the app when it is built. */
const SHARED = ['URL', 'WEB_URL', 'PROJECT', 'BUCKET', 'PLACEHOLDER_DOMAIN', 'PROOF', 'BOT_SITE_KEY'];

const settings = { ...process.env };
for (const name of SHARED) {
  const value = process.env[`NORIM_${name}`];
  if (value) settings[`EXPO_PUBLIC_NORIM_${name}`] ??= value;
}

/** Expo must not ask the internet for anything, nor report home. */
export const OFFLINE = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' };

const BUILDS = {
  'the web app': { script: 'build:web', folder: 'dist/web' },
  'the phone preview': { script: 'build:preview', folder: 'dist/preview' },
};

export function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major > 20 || (major === 20 && minor >= 19)) return;
  console.error(`Norim needs Node 20.19 or later; this is ${process.versions.node}.`);
  process.exit(1);
}

export function installPackages() {
  if (isInstalled()) return;
  console.log('Installing packages (about a minute, once) …');
  const words = ['ci', '--no-audit', '--no-fund', '--loglevel=error'];
  const { status } = spawnSync('npm', words, { cwd: ROOT, stdio: 'inherit' });
  if (status !== 0) process.exit(status ?? 1);
}

/** npm keeps a list of what it installed; it must hold all that the lock file names for this machine. */
function isInstalled() {
  const installed = join(ROOT, 'node_modules', '.package-lock.json');
  if (!existsSync(installed)) return false;
  const read = (path) => JSON.parse(readFileSync(path, 'utf8')).packages;
  const there = read(installed);
  return Object.entries(read(join(ROOT, 'package-lock.json'))).every(
    ([path, { version, optional }]) => !path || optional || there[path]?.version === version,
  );
}

/** Builds what the browser gets, as far as the sources or the settings changed since the last time. */
export async function buildApps() {
  const sources = hashOfSources();
  const appSettings = JSON.stringify(Object.entries(settings).filter(([name]) => name.startsWith('EXPO_PUBLIC_')));
  const stale = Object.entries(BUILDS).flatMap(([name, { script, folder }]) => {
    const mark = join(ROOT, `${folder}.mark`);
    const [oldSources, oldSettings] = existsSync(mark) ? readFileSync(mark, 'utf8').split('\n') : [];
    const isBuilt = existsSync(join(ROOT, folder, 'index.html'));
    if (isBuilt && oldSources === sources && oldSettings === appSettings) return [];
    return [{ name, mark, run: () => run('npm', ['run', '--silent', script]) }];
  });
  if (!stale.length) return;
  mkdirSync(join(ROOT, 'dist'), { recursive: true });
  console.log(`Building ${stale.map(({ name }) => name).join(' and ')} …`);
  await Promise.all(
    stale.map(async ({ name, mark, run }) => {
      const { code, output } = await run();
      if (code !== 0) {
        console.error(`${output}\nBuilding ${name} failed.`);
        process.exit(1);
      }
      writeFileSync(mark, `${sources}\n${appSettings}`);
    }),
  );
}

/** Runs quietly: what it printed matters only when it fails. */
function run(command, words) {
  return new Promise((done) => {
    const child = spawn(command, words, {
      cwd: ROOT,
      env: { ...settings, ...OFFLINE },
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (output += text));
    child.on('close', (code) => done({ code, output }));
  });
}

function hashOfSources() {
  const all = createHash('sha256');
  const add = (path) => {
    if (statSync(path).isDirectory()) {
      for (const name of readdirSync(path).sort()) add(join(path, name));
    } else if (!/\.test\.tsx?$/.test(path)) all.update(path.slice(ROOT.length)).update(readFileSync(path));
  };
  for (const name of [
    'src',
    'assets',
    'public',
    'index.ts',
    'app.json',
    'app.config.js',
    'babel.config.js',
    'metro.config.js',
    'package-lock.json',
  ]) {
    add(join(ROOT, name));
  }
  return all.digest('hex');
}
