import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { appendFileSync, cpSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from './testing/temporaryFolder';

const REPOSITORY = join(import.meta.dirname, '..');

/** In place of the real one, which takes minutes: it ends when it is told to, and the page is one of the sources. */
const BUILD = `
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
while (!existsSync('may-build')) await new Promise((done) => setTimeout(done, 20));
const folder = process.argv.at(-1);
mkdirSync(folder + '/_expo/static/js/web', { recursive: true });
writeFileSync(folder + '/index.html', readFileSync('src/app.ts'));
`;

const SAY_MUCH = `
import { renameSync, writeFileSync } from 'node:fs';
writeFileSync('next', String(process.pid));
renameSync('next', 'process');
setInterval(() => console.error('at work'), 100).unref();
`;

/** What "npm start" needs. */
function repository(): string {
  const folder = temporaryFolder();
  const scripts = Object.fromEntries(
    ['web', 'preview'].map((name) => [`build:${name}`, `node build.mjs --output-dir dist/${name}`]),
  );
  const files = {
    'package.json': JSON.stringify({ scripts }),
    'package-lock.json': JSON.stringify({ packages: {} }),
    'build.mjs': BUILD,
  };
  for (const [name, text] of Object.entries(files)) writeFileSync(join(folder, name), text);
  for (const name of ['index.ts', 'app.json', 'babel.config.js', 'metro.config.js'])
    writeFileSync(join(folder, name), '');
  for (const name of ['assets', 'public']) mkdirSync(join(folder, name));
  for (const name of ['scripts', 'server', 'src', 'tsconfig.json'])
    cpSync(join(REPOSITORY, name), join(folder, name), { recursive: true });
  symlinkSync(join(REPOSITORY, 'node_modules'), join(folder, 'node_modules'));
  return folder;
}

test('a new version is built while people go on with the one before', async () => {
  const folder = repository();
  const write = (name: string, text: string) => writeFileSync(join(folder, name), text);
  let running: ChildProcess | undefined;
  const start = async (settings = {}) => {
    const env = { ...process.env, NORIM_PORT: '0', NORIM_SEED: 'none', ...settings };
    running = spawn(process.execPath, ['scripts/start.mjs'], { cwd: folder, env, stdio: ['ignore', 'pipe', 'pipe'] });
    let said = '';
    for (const stream of [running.stdout, running.stderr]) stream?.on('data', (text) => (said += text));
    let isOver = false;
    running.once('close', () => {
      isOver = true;
    });
    const address = () => said.match(/^http:\S+$/gm)?.at(-1);
    await expect.poll(() => isOver || !!address(), { timeout: 60_000 }).toBe(true);
    return { said: () => said, page: async () => (await fetch(`${address()}/`)).text() };
  };
  const stop = async () => {
    if (running?.exitCode === null && running.kill()) await once(running, 'exit');
  };
  onTestFinished(stop);

  write('src/app.ts', 'first');
  // Before anything is built, which nobody allows yet.
  expect((await start({ NORIM_URL: 'norim.test' })).said()).toMatch(/^NORIM_URL is/);

  write('may-build', '');
  expect(await (await start()).page()).toBe('first');
  await stop();

  // What a power failure leaves of the newest files.
  write('dist/backend.json', '');
  appendFileSync(join(folder, 'server/main.ts'), SAY_MUCH);
  write('src/app.ts', 'second');
  rmSync(join(folder, 'may-build'));
  const updated = await start({ NORIM_URL: 'https://norim.test' });
  expect(await updated.page()).toBe('first');
  write('may-build', '');
  await expect.poll(updated.page, { timeout: 20_000 }).toBe('second');

  const processNow = () => Number(readFileSync(join(folder, 'process'), 'utf8'));
  const restart = async () => {
    const last = processNow();
    process.kill(last, 'SIGKILL');
    await expect.poll(processNow, { timeout: 20_000 }).not.toBe(last);
  };
  await restart();
  await expect.poll(() => updated.page().catch(String), { timeout: 20_000 }).toBe('second');

  // As when its terminal is closed, or the disk with its log full.
  for (const log of [running?.stdout, running?.stderr]) log?.destroy();
  await restart();
  await restart();
  const last = processNow();
  await new Promise((done) => setTimeout(done, 1000));
  expect(processNow()).toBe(last);
  await stop();

  rmSync(join(folder, 'assets'), { recursive: true });
  const unbuilt = await start();
  await expect.poll(unbuilt.said, { timeout: 20_000 }).toContain('no such file');
  await restart();
});
