import { expect, onTestFinished, test, vi } from 'vitest';
import { inPeace } from './inPeace';

test('a page that has slept for hours shows soon again what others draw', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const draw = vi.fn();
  const tell = inPeace(draw);
  vi.spyOn(performance, 'now')
    .mockReturnValueOnce(0)
    .mockReturnValueOnce(8 * 3_600_000);
  tell();
  await vi.advanceTimersByTimeAsync(1000);
  tell();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(draw).toHaveBeenCalledTimes(2);
});
