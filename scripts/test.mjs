import { execFile, spawn } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join, relative } from 'node:path';
import { promisify } from 'node:util';
import { buildApps, buildPhones, checkNode, installPackages, OFFLINE, ROOT } from './prepare.mjs';

/** The first draws nothing for a window that nobody sees, and so takes half the processor's time. */
const BROWSERS = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
/** What journeys/otherBrowsers.ts starts, and the packages that have it. */
const OTHERS = {
  'firefox-esr': 'firefox-esr',
  WebKitWebDriver: 'webkit2gtk-driver',
  'xvfb-run': 'xvfb xauth',
  'dbus-run-session': 'dbus-daemon',
};

/** Not by npx, which wouldn't stop it. */
const VITEST = join(ROOT, 'node_modules/vitest/vitest.mjs');

/** They fill all processors. More of them would be no quicker, and late for what a person expects within a minute. */
const WORKERS = `--maxWorkers=${availableParallelism()}`;

checkNode();
// Meanwhile, as only journeys need them.
const browsers = installBrowsers();
installPackages();

const notes = [];
// Each leaves a part of the machine idle. Only journeys need what is built.
console.log('\n— Check and builds, meanwhile');
const [files] = await Promise.all([tests('rules', 'unit', 'server'), build(), check()]);
files.push(...(await tests('journey')));
for (const note of notes) console.log(`\nFAILED AT FIRST, passed when run again alone: ${note}`);
for (const title of files.flatMap((file) => titles(file, 'skipped'))) console.log(`\nLEFT OUT: ${title}`);
console.log(`\n${files.flatMap((file) => titles(file, 'passed')).length} passed, 0 failed`);

/** What it finds is told at the end, or it would be lost among the tests. */
async function check() {
  await promisify(execFile)('npm', ['run', '--silent', 'check'], { cwd: ROOT }).catch(({ stdout, stderr }) => {
    console.error(stdout + stderr);
    fail('Check');
  });
}

async function build() {
  await buildApps();
  await browsers;
  const [isBuilt] = await Promise.all([
    buildPhones(),
    run('First people', process.execPath, '--import', 'tsx', 'journeys/makeNewcomers.ts'),
  ]);
  if (!isBuilt) fail('Builds');
}

/** Answers with the command's exit code. */
function run(title, command, ...words) {
  console.log(`\n— ${title}`);
  const env = { ...process.env, ...OFFLINE, CHROMIUM: findChromium() };
  const child = spawn(command, words, { cwd: ROOT, stdio: 'inherit', env });
  const stop = () => child.kill();
  process.on('exit', stop);
  return new Promise((done) => {
    child.on('close', (code) => {
      process.off('exit', stop);
      done(code);
    });
  });
}

function fail(title) {
  console.error(`\n${title}: failed`);
  process.exit(1);
}

/**
 * A busy machine may upset a test; a fault fails it each time. So what failed runs once more when the rest is through:
 * whole files, as journeys of one file build on each other.
 */
async function tests(...projects) {
  const title = `Tests: ${projects.join(', ')}`;
  const files = await runFiles(title, projects, WORKERS);
  const failed = files.filter(hasFailed);
  if (!failed.length) return files;
  const names = failed.map(({ name }) => relative(ROOT, name));
  const again = await runFiles(`${title}, what failed again`, projects, '--no-file-parallelism', '--bail=1', ...names);
  if (again.some(hasFailed)) fail(title);
  notes.push(...failed.map((file, index) => [names[index], ...titles(file, 'failed')].join('\n  ')));
  return [...files.filter((file) => !hasFailed(file)), ...again];
}

/** Answers what became of each file. */
async function runFiles(title, projects, ...words) {
  const report = join(ROOT, 'dist', `tests-${projects[0]}.json`);
  rmSync(report, { force: true });
  const names = projects.flatMap((project) => ['--project', project]);
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  const status = await run(title, process.execPath, VITEST, 'run', ...names, ...reporters, ...words);
  const files = existsSync(report) ? JSON.parse(readFileSync(report, 'utf8')).testResults : [];
  // Something else than a test.
  if (status !== 0 && !files.some(hasFailed)) fail(title);
  return files;
}

function hasFailed({ status }) {
  return status === 'failed';
}

function titles({ assertionResults }, wanted) {
  return assertionResults.filter(({ status }) => status === wanted).map(({ title }) => title);
}

function findChromium() {
  return process.env.CHROMIUM || find(...BROWSERS);
}

function find(...programs) {
  const folders = (process.env.PATH ?? '').split(':');
  return programs.flatMap((name) => folders.map((folder) => join(folder, name))).find(existsSync);
}

function mayInstall() {
  return existsSync('/etc/debian_version') && process.getuid?.() === 0;
}

/** Without Firefox and Safari's engine their journeys are left out, and the end of the test says so. */
async function installBrowsers() {
  const others = Object.keys(OTHERS).filter((program) => !find(program));
  if (mayInstall() && (others.length || !findChromium())) {
    console.log('Installing browsers, meanwhile …');
    await apt('update');
    // One by one: where a system doesn't know the first, it has the others.
    for (const name of ['chromium-headless-shell', 'chromium']) if (!findChromium()) await apt('install', name);
    for (const name of others.flatMap((program) => OTHERS[program].split(' '))) await apt('install', name);
  }
  if (findChromium()) return;
  console.error('The tests need Chromium. Install it, or name the program: CHROMIUM=/path/to/chromium npm test');
  process.exit(1);
}

function apt(command, ...names) {
  const child = spawn('apt-get', [command, '-y', '-qq', ...names], {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
  return new Promise((done) => {
    child.on('close', done);
  });
}
