import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { guardBrowserBack, hearBrowserBack } from './browserBack';

hearBrowserBack();
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** The browser is at the other entry when it tells. */
function goTo(idx: number): void {
  history.replaceState({ idx, key: 'folders' }, '');
  window.dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
}

test.each([
  [
    'back from a page with words stays on it with its address, also if they are saved in that moment',
    1,
    () => {},
    [[1]],
  ],
  ['forward from there does so, too', 3, () => {}, [[-1]]],
  ['back stays on another page that opens in that moment', 1, () => history.replaceState({ key: 'hike' }, ''), []],
])('who goes %s', (_, idx, meanwhile, steps) => {
  const go = vi.spyOn(history, 'go').mockImplementation(() => {});
  history.replaceState({ idx: 2, key: 'words' }, '');
  const stop = guardBrowserBack(() => true);
  goTo(idx);
  meanwhile();
  stop();
  vi.runAllTimers();
  expect(go.mock.calls).toEqual(steps);
  go.mockRestore();
});
