import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { channel } from './channel';
import { withPauses } from './withPauses';

beforeEach(() => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
});

test('what is told without end is read at once, then once a second, and never without the last of it', async () => {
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
    await vi.advanceTimersByTimeAsync(10);
  }
  expect(read.mock.calls.length).toBeLessThan(10);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(seen).toBe(told);

  tell();
  tell();
  stop();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(seen).toBe(told - 1);
});

test('what takes long to read is asked for once at a time, and leaves as much time to all else', async () => {
  const news = channel();
  let [underWay, most, count] = [0, 0, 0];
  const read = async () => {
    count++;
    most = Math.max(most, ++underWay);
    await new Promise((done) => setTimeout(done, 5000));
    underWay--;
    if (count === 1) throw new Error('The connection has gone');
  };
  onTestFinished(withPauses(read, news.on));
  for (let times = 0; times < 390; times++) {
    news.tell();
    await vi.advanceTimersByTimeAsync(100);
  }
  expect([most, count]).toEqual([1, 4]);
});

test('what others do is shown again soon after an hour without a connection', async () => {
  const news = channel();
  const read = vi.fn(() => new Promise<void>((done) => setTimeout(done, 3_600_000)));
  onTestFinished(withPauses(read, news.on));
  news.tell();
  news.tell();
  await vi.advanceTimersByTimeAsync(3_600_000 + 10_000);
  expect(read).toHaveBeenCalledTimes(2);
});
