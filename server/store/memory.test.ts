import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';

/** A few keep much more than is counted for them, while a company and somebody else ask for little again and again. */
const fill = `
  const { setTimeout: pause } = require('node:timers/promises');
  const { HeldResult } = require('./server/store/HeldResult');
  const outcomes = {};
  const end = performance.now() + 3000;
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

test('once the memory is full who has taken most of it is refused, also while they wait, and nobody else', async () => {
  const program = ['--max-old-space-size=150', '--import', 'tsx', '-e', fill];
  const { stdout } = await promisify(execFile)(process.execPath, program);
  expect(JSON.parse(stdout)).toEqual({
    'eve@there': expect.arrayContaining([503]),
    'colleague@office': ['answered'],
    'ann@home': ['answered'],
    // Whoever follows something would hear of a refusal that they may not read it.
    '@there': ['answered'],
  });
});
