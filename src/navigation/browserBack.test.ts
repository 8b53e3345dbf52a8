import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { guardBrowserBack, hearBrowserBack } from './browserBack';

hearBrowserBack();
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** The browser is at the entry before when it tells. */
function pressBack(): void {
  history.replaceState({ idx: 1, key: 'folders' }, '');
  window.dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
}

test.each([
  ['stays on it with its address, also if the words are saved in that moment', () => {}, [[1]]],
  ['stays on another one that opens in that moment', () => history.replaceState({ idx: 1, key: 'hike' }, ''), []],
])('who goes back from a page with words %s', (_, meanwhile, steps) => {
  const go = vi.spyOn(history, 'go').mockImplementation(() => {});
  history.replaceState({ idx: 2, key: 'words' }, '');
  const stop = guardBrowserBack(() => true);
  pressBack();
  meanwhile();
  stop();
  vi.runAllTimers();
  expect(go.mock.calls).toEqual(steps);
  go.mockRestore();
});
