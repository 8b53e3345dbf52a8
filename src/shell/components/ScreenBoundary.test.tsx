import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { loadable } from '@/kit/components/loadable';
import { ScreenBoundary } from './ScreenBoundary';

const page = document.body.appendChild(document.createElement('div'));
let root: ReturnType<typeof createRoot>;

// React's own pace is what counts: `act` would hurry it.
beforeEach(() => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false);
  root = createRoot(page);
});
afterEach(() => {
  root.unmount();
  vi.unstubAllGlobals();
});

const shows = (text: string) => vi.waitFor(() => expect(page.textContent).toBe(text), { interval: 5 });

test('a screen whose code is at hand is not held back', async () => {
  const times: number[] = [];
  for (const words of ['here', 'there', 'everywhere']) {
    const Screen = loadable(async () => () => words);
    const start = performance.now();
    root.render(
      <ScreenBoundary key={words} waiting="…">
        <Screen />
      </ScreenBoundary>,
    );
    await shows(words);
    times.push(performance.now() - start);
  }
  // The fastest: other tests run beside this one.
  expect(Math.min(...times)).toBeLessThan(250);
});

test('a screen that could not be loaded is asked for again', async () => {
  let isOffline = true;
  const Screen = loadable(async () => {
    if (isOffline) throw new Error('offline');
    return () => 'here';
  });
  root.render(
    <ScreenBoundary>
      <Screen />
    </ScreenBoundary>,
  );
  const again = await vi.waitFor(() => {
    const button = page.querySelector<HTMLElement>('[role=button]');
    expect(button).not.toBeNull();
    return button;
  });
  isOffline = false;
  again?.click();
  await shows('here');
});
