// Plain JavaScript without packages: this runs before anything is installed.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { getPriority, setPriority } from 'node:os';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';

export const ROOT = dirname(dirname(fileURLToPath(import.meta.url)));

/** Settings that the app shares with the backend. They are written into the app when it is built. */
const SHARED = ['WEB_URL', 'PROJECT', 'BUCKET', 'PLACEHOLDER_DOMAIN', 'PROOF', 'BOT_SITE_KEY'];

// A page asks the address that it comes from, so that Norim can move to another without a new build.
if (process.env.NORIM_WEB_URL) SHARED.push('URL');

const settings = { ...process.env };
for (const name of SHARED) {
  const value = process.env[`NORIM_${name}`];
  if (value) settings[`EXPO_PUBLIC_NORIM_${name}`] ??= value;
}

/** Expo must not ask the internet for anything, nor report home. */
export const OFFLINE = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' };

/** Each build, and whether it passes over a file: each takes its own forms of some. */
const BUILDS = {
  'the web app': {
    script: 'build:web',
    folder: 'dist/web',
    passesOver: (path) => /\.(native|preview)\.\w+$/.test(path),
  },
  'the phone preview': {
    script: 'build:preview',
    folder: 'dist/preview',
    // A form of its own may be made of the browser's.
    passesOver: (path) =>
      /\.web\.\w+$/.test(path) &&
      !['ts', 'tsx'].some((type) => existsSync(path.replace(/web\.\w+$/, `preview.${type}`))),
  },
  // Readable, for the journeys on phones: whoever builds an app for a store makes its own.
  'the phone apps': {
    script: 'build:phones',
    folder: 'dist/phones',
    passesOver: (path) => /\.(web|preview)\.\w+$/.test(path),
  },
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
  const words = ['ci', '--no-audit', '--no-fund', '--no-update-notifier', '--loglevel=error'];
  const { status } = spawnSync('npm', words, { cwd: ROOT, stdio: 'inherit' });
  if (status !== 0) process.exit(status ?? 1);
}

/** npm keeps a list of what it installed; it must hold all that the lock file names for this machine. */
function isInstalled() {
  const there = readMadeList(join(ROOT, 'node_modules', '.package-lock.json'))?.packages;
  const { packages } = JSON.parse(readFileSync(join(ROOT, 'package-lock.json'), 'utf8'));
  return (
    !!there &&
    Object.entries(packages).every(
      ([path, { version, optional }]) => !path || optional || there[path]?.version === version,
    )
  );
}

/** Null if there is none, or an empty one: a power failure leaves that of what was written in the last half minute. */
export function readMadeList(path) {
  const text = existsSync(path) && readFileSync(path, 'utf8');
  return text ? JSON.parse(text) : null;
}

/** All of it, one after the other: the second takes over what the first has translated. */
export async function buildApps() {
  if (!(await buildWebApp()) || !(await buildPreview())) process.exit(1);
}

/** As with the preview: people who are using what is there come first, if a lower priority says so. */
export const buildWebApp = (priority) => build('the web app', priority);

export const buildPhones = () => build('the phone apps');

export async function buildPreview(priority) {
  const isBuilt = await build('the phone preview', priority);
  await compressScripts('the web app');
  if (isBuilt) await compressScripts('the phone preview');
  return isBuilt;
}

/** Whether there is one to be served while the next is built: of any version, but made with today's settings. */
export function hasWebApp() {
  const { folder } = BUILDS['the web app'];
  return existsSync(join(ROOT, folder, 'index.html')) && readMark(folder).endsWith(`\n${appSettings()}`);
}

const appSettings = () => JSON.stringify(Object.entries(settings).filter(([name]) => name.startsWith('EXPO_PUBLIC_')));

/** What a build was made of. */
function readMark(folder) {
  const mark = join(ROOT, `${folder}.mark`);
  return existsSync(mark) ? readFileSync(mark, 'utf8') : '';
}

/** Unless neither sources nor settings have changed since the last time. False: it failed. */
async function build(name, priority) {
  const { script, folder, passesOver } = BUILDS[name];
  const made = `${hashOfSources(passesOver)}\n${appSettings()}`;
  const [built, next, last] = ['', '.new', '.old'].map((ending) => join(ROOT, folder + ending));
  if (existsSync(join(built, 'index.html')) && readMark(folder) === made) return true;
  mkdirSync(join(ROOT, 'dist'), { recursive: true });
  const remove = (path) => rmSync(path, { recursive: true, force: true });
  remove(next);
  console.log(`Building ${name} …`);
  // Beside the one that people may be using.
  const { code, output } = await run(script, (command) => command.replace(folder, `${folder}.new`), priority);
  if (code !== 0) {
    // The system ends what takes too much, and says so elsewhere.
    const why =
      code === null ? ': something ended it, as the system does where memory is missing (see the README)' : '';
    console.error(`${output}\nBuilding ${name} failed${why}.`);
    return false;
  }
  // If this is stopped half-way, nothing must count as built. Pages that are open still ask for the last one's files.
  remove(`${built}.mark`);
  remove(last);
  if (existsSync(built)) renameSync(built, last);
  renameSync(next, built);
  writeFileSync(`${built}.mark`, made);
  return true;
}

/** As small as can be, once for all: the backend has no time for it, and compresses quickly what isn't there. */
async function compressScripts(name) {
  const folder = join(ROOT, BUILDS[name].folder, '_expo/static/js/web');
  const files = readdirSync(folder);
  const compress = async (name) => {
    const small = await promisify(brotliCompress)(readFileSync(join(folder, name)));
    // Whole at once: the backend may be reading. And nobody would make it anew if the power failed and left it empty.
    writeFileSync(join(folder, `${name}.new`), small, { flush: true });
    renameSync(join(folder, `${name}.new`), join(folder, `${name}.br`));
  };
  await Promise.all(files.filter((name) => name.endsWith('.js') && !files.includes(`${name}.br`)).map(compress));
}

/**
 * Runs a script of the package quietly: what it printed matters only when it fails. Not by npm, and stopped by force:
 * a build that went on alone would write over the next one's.
 */
function run(script, change, priority) {
  const { scripts } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'));
  const PATH = join(ROOT, 'node_modules/.bin') + delimiter + process.env.PATH;
  return new Promise((done) => {
    // In the shell's place, so that stopping reaches it.
    const child = spawn(`exec env ${change(scripts[script])}`, {
      shell: true,
      cwd: ROOT,
      env: { ...settings, ...OFFLINE, PATH },
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    // A higher one than this process has is allowed to root alone.
    if (priority > getPriority()) setPriority(child.pid, priority);
    const stop = () => child.kill('SIGKILL');
    process.on('exit', stop);
    let output = '';
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (output += text));
    child.on('close', (code) => {
      process.off('exit', stop);
      done({ code, output });
    });
  });
}

function hashOfSources(passesOver) {
  const all = createHash('sha256');
  const add = (path) => {
    if (statSync(path).isDirectory()) {
      for (const name of readdirSync(path).sort()) add(join(path, name));
    } else if (!/\.test\.tsx?$/.test(path) && !passesOver(path))
      all.update(path.slice(ROOT.length)).update(readFileSync(path));
  };
  for (const name of [
    'src',
    'assets',
    'public',
    'index.ts',
    'app.json',
    'babel.config.js',
    'metro.config.js',
    'package-lock.json',
  ]) {
    add(join(ROOT, name));
  }
  return all.digest('hex');
}
