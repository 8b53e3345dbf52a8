import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { test } from 'vitest';

/** A few keep much more than is counted for them, while a company and somebody else ask for little again and again. */
const fill = `
  const { setTimeout: pause } = require('node:timers/promises');
  const { HeldResult } = require('./server/store/HeldResult');
  const outcomes = {};
  // On a busy machine it takes long until the memory is full.
  let end = performance.now() + 60_000;
  async function ask(who, size, begin = 0) {
    await pause(begin);
    while (performance.now() < end) {
      const outcome = await new HeldResult(who)
        .find(function* () {
          const kept = [];
          for (let n = 0; n < 100 && performance.now() < end; n++) {
            kept.push(Array.from({ length: size }, () => ({})));
            yield 1;
          }
          return kept.length ? [] : null;
        })
        .then(() => 'answered', ({ status }) => status);
      if (outcome !== 'answered') end = Math.min(end, performance.now() + 1000);
      (outcomes[who.replace(/\\d+/, '')] ??= new Set()).add(outcome);
      await pause(10);
    }
  }
  Promise.all([
    ...Array.from({ length: 30 }, (_, n) => ask('eve' + n + '@there', 10_000, 10 * n)),
    ...Array.from({ length: 100 }, (_, n) => ask('colleague' + n + '@office', 20, n)),
    ask('ann@home', 100),
    ask('@there', 100),
  ]).then(() => console.log(JSON.stringify(outcomes, (_, value) => (value instanceof Set ? [...value].sort() : value))));
`;

/** Somebody has left much unread for long, and somebody else asks for little again and again. */
const leave = `
  const { setTimeout: pause } = require('node:timers/promises');
  const { keepFor } = require('./server/store/memory');
  const { countTime } = require('./server/store/rests');
  const ended = new Set();
  const left = [];
  gc();
  while (process.memoryUsage().heapUsed < 135e6) left.push(new Array(125_000).fill(0.5));
  keepFor('eve@there', () => ended.add('eve'), () => 1e6 * left.length);
  keepFor('ann@home', () => ended.add('ann'));
  (async () => {
    for (let n = 0; n < 100; n++) {
      const stop = countTime('ann@home');
      Array.from({ length: 20_000 }, () => ({}));
      stop();
      await pause(1);
    }
    for (let n = 0; n < 2; n++) {
      gc();
      await pause(100);
    }
    console.log([...ended].join());
  })();
`;

/** What is kept to be quick takes much more than is counted for it, and something else is known nowhere else. */
const cache = `
  const { setTimeout: pause } = require('node:timers/promises');
  const { Recent } = require('./server/store/Recent');
  const { KnownStates } = require('./server/store/KnownStates');
  const { StoredDocument } = require('./server/store/StoredDocument');
  const recent = new Recent(1000, () => 1);
  const path = 'goals/home/diary/n';
  const [before, after] = ['Tea', 'Tea, milk'].map(
    (text, n) => new StoredDocument(path, JSON.stringify({ text: { stringValue: text } }), 1, n + 1, 'ben'),
  );
  const look = () => ({ userId: 'ann' });
  const onCommit = (tell) => tell([{ path, before, after }]);
  const known = new KnownStates({ version: 1, get: () => after, look, onCommit });
  (async () => {
    for (let n = 0; n < 300; n++) {
      recent.set('task ' + n, new Array(125_000).fill(0.5));
      await pause(1);
    }
    console.log(known.of(path, 'ann', Date.now()).text);
  })();
`;

/** Colleagues have read much, and keep little. */
const office = `
  const { setTimeout: pause } = require('node:timers/promises');
  const { keepFor } = require('./server/store/memory');
  const { Recent } = require('./server/store/Recent');
  const recent = new Recent(400, () => 1);
  let ended = 0;
  for (let n = 0; n < 100; n++) keepFor('colleague' + n + '@office', () => ended++);
  gc();
  for (let n = 0; process.memoryUsage().heapUsed < 135e6; n++) recent.set('task ' + n, new Array(125_000).fill(0.5));
  (async () => {
    for (let n = 0; n < 2; n++) {
      gc();
      await pause(100);
    }
    console.log(ended);
  })();
`;

const outputOf = async (program: string, megabytes = 150) => {
  const options = [`--max-old-space-size=${megabytes}`, '--expose-gc', '--import', 'tsx', '-e', program];
  const { stdout } = await promisify(execFile)(process.execPath, options);
  return stdout.trim();
};

test.concurrent('what somebody has left unread for long ends before others who only ask again and again', async ({
  expect,
}) => {
  expect(await outputOf(leave)).toBe('eve');
});

test.concurrent('once the memory is full what can be found anew is forgotten, and nothing else', async ({ expect }) => {
  expect(await outputOf(cache)).toBe('Tea');
});

test.concurrent('nothing ends for a company where that is enough', async ({ expect }) => {
  expect(await outputOf(office)).toBe('0');
});

test.concurrent('once the memory is full who has taken most of it is refused, also while they wait, and nobody else', async ({
  expect,
}) => {
  // With less, they would fill the last of it while the engine looks for what is still needed.
  expect(JSON.parse(await outputOf(fill, 300))).toEqual({
    'eve@there': expect.arrayContaining([503]),
    'colleague@office': ['answered'],
    'ann@home': ['answered'],
    // Whoever follows something would hear of a refusal that they may not read it.
    '@there': ['answered'],
  });
});
