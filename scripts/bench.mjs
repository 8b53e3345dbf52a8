/*
 * Runs the chosen benchmarks as child processes, one by one, and exits with 1 if any of them
 * fails. Words on the command line choose them by name; without words, all run. Node, the packages
 * and the apps are made ready before the first.
 */
import { spawnSync } from 'node:child_process';
import { buildApps, checkNode, installPackages, ROOT } from './prepare.mjs';

/** One after the other: each needs the whole machine. */
const BENCHES = {
  backend: ['benchBackend.ts'],
  company: ['benchCompany.ts'],
  pictures: ['benchPictures.ts'],
  'first load': ['firstLoad.ts', ...process.argv.filter((word) => word === '--keep')],
  day: ['benchDay.ts'],
  'list of tasks': ['benchTasks.ts'],
  'board of 1,000 cards': ['benchBoard.ts', '167'],
  'board of 10,000 cards': ['benchBoard.ts', '1667'],
  whiteboard: ['benchWhiteboard.ts'],
  'slower whiteboard': ['benchWhiteboard.ts', 'slower'],
  'larger whiteboard': ['benchWhiteboard.ts', 'larger'],
};

const words = process.argv.slice(2).filter((word) => !word.startsWith('--'));
/**
 * Each word must be a whole word of the name: `board` finds the two boards but not `whiteboard`.
 */
const wanted = Object.entries(BENCHES).filter(([name]) => words.every((word) => name.split(' ').includes(word)));
if (!wanted.length) {
  console.error(`There are these: ${Object.keys(BENCHES).join('; ')}.`);
  process.exit(1);
}

checkNode();
installPackages();
await buildApps();
const missed = [];
for (const [name, [script, ...more]] of wanted) {
  console.log(`\n— ${name}`);
  const command = ['--import', 'tsx', `scripts/${script}`, ...more];
  // A script ended by a signal has the status null, so it counts as missed too.
  if (spawnSync(process.execPath, command, { cwd: ROOT, stdio: 'inherit' }).status !== 0) missed.push(name);
}
if (missed.length) {
  console.error(`\nBeyond their limits: ${missed.join('; ')}`);
  process.exit(1);
}
