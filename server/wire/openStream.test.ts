/*
 * Fills a channel with empty messages behind a first one whose answer never comes, until the
 * channel ends itself. Then it asks through a fresh `Share` whether there is room again: at once
 * for `Listen`, for `Write` only when the clock stands 31 seconds later.
 */
import type { ServerResponse } from 'node:http';
import { expect, test, vi } from 'vitest';
import { Share } from '../Share';
import { BrowserChannel } from './BrowserChannel';
import { openStream } from './openStream';

test.each([
  ['Listen', true],
  ['Write', false],
] as const)(
  'millions of empty messages end a %s channel, and what waits there counts until it goes',
  (kind, isGone) => {
    let isOver = false;
    const channel = new BrowserChannel(kind, kind, () => {
      isOver = true;
    });
    const stream = { receive: () => new Promise<void>(() => {}), size: 0, end() {} };
    channel.attach(openStream(channel, { kind, person: kind, asker: '', open: () => stream, checkIdentity() {} }));
    const nothing = () => {};
    const response = { write: nothing, writeHead: nothing, on: nothing, end: nothing, destroyed: true };
    channel.openBack(response as unknown as ServerResponse, 0, false);
    vi.useFakeTimers({ toFake: ['setImmediate'] });
    channel.receive(0, ['{}']);
    vi.runAllTimers();
    vi.useRealTimers();
    let sent = 1;
    // Message 0 is taken, so batches begin at 1, then 10,001. A channel that never ended would
    // leave `sent` above 10,000,000, and the next check would fail.
    for (; !isOver && sent < 10_000_000; sent += 10_000) channel.receive(sent, new Array(10_000).fill(''));
    expect(sent).toBeLessThan(6_000_000);
    const isServed = () => {
      const other = new Share(kind);
      const hasRoom = other.hold(160_000_000);
      other.hold(0);
      return hasRoom;
    };
    expect(isServed()).toBe(isGone);
    const now = performance.now.bind(performance);
    const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + 31_000);
    expect(isServed()).toBe(true);
    clock.mockRestore();
  },
);
