import { setImmediate as later } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { state } from '@/store/state';
import { saveEach } from './saveEach';
import { untilAllStored } from './underWay';

test('of thousands of records few are under way at a time, all are waited for, and a refusal keeps none from being saved', async () => {
  const items = Array.from({ length: 2050 }, (_, at) => at);
  const run = async (refused: number) => {
    let [underWay, most, saved] = [0, 0, 0];
    const saving = saveEach(items, async (item) => {
      most = Math.max(most, ++underWay);
      await later();
      underWay--;
      saved++;
      return item !== refused;
    });
    await untilAllStored();
    return { most, saved, areSaved: await saving };
  };
  expect(await run(-1)).toEqual({ areSaved: true, most: 100, saved: 2050 });
  expect(await run(250)).toEqual({ areSaved: false, most: 100, saved: 2050 });
});

test('of what somebody saves nothing more begins once they have signed out', async () => {
  onTestFinished(state.reset);
  const items = Array.from({ length: 300 }, (_, at) => at);
  const saved: number[] = [];
  const areSaved = await saveEach(items, async (item) => {
    if (item === 150) state.changePerson('ben');
    return saved.push(item);
  });
  expect([areSaved, saved.length]).toEqual([false, 200]);
});
