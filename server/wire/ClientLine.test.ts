/*
 * Checks how long the next news waits for a client to read the last, with a fake socket and fake
 * time. The client's side is played by calling noteRead with the byte counts that the line's pings
 * carry.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { ClientLine, SharedText } from './ClientLine';

const send = (_part: Buffer, _options: object, gone?: () => void) => gone?.();

test('who no longer says what they have read is waited for once, and not before each of the next news', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());

  const line = new ClientLine({ send, ping() {} } as unknown as WebSocket, 'ann@hall', () => {});
  const sendNews = () => line.send(new SharedText(Buffer.alloc(100_000)));
  sendNews();
  // Whoever has never answered isn't waited for, so one answer has to come first. Three more news
  // then leave 300,000 bytes unread, above the limit of 262,144.
  line.noteRead('100000');
  for (let news = 0; news < 3; news++) sendNews();
  const waited = line.whenRead(() => true);
  expect(waited).toBeDefined();
  await vi.advanceTimersByTimeAsync(5000);
  await waited;
  // After 5 seconds all that was sent counts as read, so only the next 300,000 bytes make it wait
  // again.
  expect(line.whenRead(() => true)).toBeUndefined();
  for (let news = 0; news < 3; news++) sendNews();
  expect(line.whenRead(() => true)).toBeDefined();
});

test.each([
  [10, 10],
  [30, 300],
])('on a line for %s kilobytes a second news of %s stay few seconds behind', async (speed, size) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const asked: number[] = [];
  const ping = (text: string) => asked.push(Number(text));
  const socket = { send, ping, readyState: 1, OPEN: 1 };
  const line = new ClientLine(socket as unknown as WebSocket, 'ann@hall', () => {});
  let [sent, read] = [0, 0];
  const sendNews = (kilobytes: number) => {
    line.send(new SharedText(Buffer.alloc(1000 * kilobytes)));
    sent += 1000 * kilobytes;
  };
  // Ten times a second the client reads a tenth of its speed and answers the pings it has got to.
  setInterval(() => {
    read = Math.min(read + 100 * speed, sent);
    while (asked[0] && asked[0] <= read) line.noteRead(`${asked.shift()}`);
  }, 100);
  sendNews(100);
  await vi.advanceTimersByTimeAsync(30_000);
  const tellAll = async () => {
    for (;;) {
      await line.whenRead(() => false);
      sendNews(size);
      await new Promise((goOn) => setTimeout(goOn, 100));
    }
  };
  void tellAll();
  await vi.advanceTimersByTimeAsync(120_000);
  // Seconds behind: 262,144 unread bytes take 26 of them at 10 kilobytes a second.
  expect((sent - read) / 1000 / speed).toBeLessThan(30);
});
