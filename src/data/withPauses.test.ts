import { expect, onTestFinished, test, vi } from 'vitest';
import { channel } from './channel';
import { withPauses } from './withPauses';

test('what is told without end is read at once, then once a second, and never without the last of it', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const news = channel();
  let [told, seen] = [0, 0];
  const read = vi.fn(() => {
    seen = told;
  });
  const tell = () => {
    told++;
    news.tell();
  };
  const stop = withPauses(read, news.on);
  tell();
  expect(seen).toBe(1);
  for (let times = 0; times < 500; times++) {
    tell();
    vi.advanceTimersByTime(10);
  }
  expect(read.mock.calls.length).toBeLessThan(10);
  vi.advanceTimersByTime(10_000);
  expect(seen).toBe(told);

  tell();
  tell();
  stop();
  vi.advanceTimersByTime(10_000);
  expect(seen).toBe(told - 1);
});
