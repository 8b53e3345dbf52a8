import { expect, test } from 'vitest';
import { mayAddEntry } from './gathering';
import { openLimits } from './limits';

test.each([
  ['hundreds of strangers in one network bury no talk in a folder that is open to all', true, 3000],
  ['a large team says as much as it likes', false, 40 * 300],
])('%s', (_, isStranger, most) => {
  const limits = openLimits({ limits: true }, Date.now);
  const say = (person: number) =>
    mayAddEntry(
      limits,
      ['task_comments', 'fair', 'lamps', `${person}`],
      { text: 'Hm' },
      {
        uid: `${person}`,
        network: '192.0.2.7',
        isStranger,
      },
    );
  const said = Array.from({ length: 40 * 300 }, (_, n) => say(n % 40)).filter(Boolean);
  expect(said).toHaveLength(most);
});
