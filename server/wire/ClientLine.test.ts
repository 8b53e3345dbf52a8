import { expect, onTestFinished, test, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { ClientLine, SharedText } from './ClientLine';

test('who no longer says what they have read is waited for once, and not before each of the next news', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const send = (_part: Buffer, _options: object, gone?: () => void) => gone?.();
  const line = new ClientLine({ send, ping() {} } as unknown as WebSocket, 'ann@hall', () => {});
  const sendNews = () => line.send(new SharedText(Buffer.alloc(100_000)));
  sendNews();
  line.noteRead('100000');
  for (let news = 0; news < 3; news++) sendNews();
  const waited = line.whenRead();
  expect(waited).toBeDefined();
  await vi.advanceTimersByTimeAsync(5000);
  await waited;
  expect(line.whenRead()).toBeUndefined();
  for (let news = 0; news < 3; news++) sendNews();
  expect(line.whenRead()).toBeDefined();
});
