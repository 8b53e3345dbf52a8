import { existsSync, mkdirSync, renameSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { ROOT, readMadeList } from './prepare.mjs';

const PROGRAM = join(ROOT, 'dist/backend.mjs');
const SOURCES = join(ROOT, 'dist/backend.json');

/** Packages of the older kind ask for Node's modules by it. */
const REQUIRE = `import { createRequire as requireFor } from 'node:module'; const require = requireFor(import.meta.url);`;

let bundling = null;

/**
 * The backend as one file, but for its languages: it starts four times as fast as from its sources. Answers with what
 * Node needs to run it, and makes it anew only after a change.
 */
export async function backendProgram() {
  if (!isFresh()) {
    // Two at once would end each other's compiler, and wait for ever.
    bundling ??= bundle().finally(() => {
      bundling = null;
    });
    await bundling;
  }
  return ['--enable-source-maps', PROGRAM];
}

function isFresh() {
  const names = readMadeList(SOURCES);
  if (!names || !existsSync(PROGRAM)) return false;
  const made = statSync(SOURCES).mtimeMs;
  return names.every((name) => (statSync(join(ROOT, name), { throwIfNoEntry: false })?.mtimeMs ?? made) < made);
}

async function bundle() {
  // Not before the packages are there.
  const { build, stop } = await import('esbuild');
  const begun = new Date();
  const { metafile, outputFiles } = await build({
    absWorkingDir: ROOT,
    entryPoints: { backend: 'server/main.ts' },
    outdir: 'dist',
    outExtension: { '.js': '.mjs' },
    bundle: true,
    // Languages come when somebody speaks them. Beside the program, as `keepPlace` expects.
    splitting: true,
    chunkNames: 'backend-[name]-[hash]',
    // The others are quicker to read in here: together they took a quarter of the start.
    external: ['libsql', 'nodemailer'],
    banner: { js: REQUIRE },
    platform: 'node',
    format: 'esm',
    target: 'node20',
    sourcemap: true,
    // Node reads a source where it needs it; all of them in one took a third of the start.
    sourcesContent: false,
    metafile: true,
    write: false,
    plugins: [{ name: 'places of files', setup: ({ onLoad }) => onLoad({ filter: /\/server\/.*\.ts$/ }, keepPlace) }],
  });
  // Its process would stay as long as the backend runs.
  await stop();
  mkdirSync(join(ROOT, 'dist'), { recursive: true });
  const write = (path, contents) => {
    // Whole at once: others may be starting it, or make it at the same time, and the power may fail.
    writeFileSync(`${path}.${process.pid}`, contents, { flush: true });
    renameSync(`${path}.${process.pid}`, path);
  };
  for (const { path, contents } of outputFiles) write(path, contents);
  write(SOURCES, JSON.stringify(Object.keys(metafile.inputs)));
  // What changes meanwhile is newer.
  utimesSync(SOURCES, begun, begun);
}

/** What a file looks for beside itself is still found from there. */
async function keepPlace({ path }) {
  const source = await readFile(path, 'utf8');
  const place = JSON.stringify(`../${relative(ROOT, path)}`);
  const url = `new URL(${place}, import.meta.url)`;
  const contents = source
    .replaceAll('import.meta.url', `${url}.href`)
    .replaceAll('import.meta.dirname', `decodeURIComponent(new URL('.', ${url}).pathname)`);
  return { contents, loader: 'ts' };
}
