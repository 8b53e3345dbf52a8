import { expect, test, vi } from 'vitest';
import { state } from '@/store/state';
import { forOnePerson } from './forOnePerson';

test.each([
  ['maya', 1],
  ['theo', 0],
  ['', 0],
])('what maya waits for goes on when "%s" is here by then: %i', async (next, times) => {
  for (const work of [async () => {}, () => Promise.reject(new Error('No room'))]) {
    state.changePerson('maya');
    const goOn = vi.fn();
    forOnePerson(work()).then(goOn, goOn);
    state.changePerson(next);
    await new Promise((later) => setTimeout(later));
    expect(goOn).toHaveBeenCalledTimes(times);
  }
});
