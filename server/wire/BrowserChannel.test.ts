/*
 * Checks that a channel keeps to its share of memory, takes turns with others and outlasts lost
 * connections, with fake responses in place of a network. Nothing that is sent leaves at once:
 * send and openBack put the channel in one queue for the whole process, which a setImmediate works
 * off, so tests wait a round before they look at what was written. That queue and the room of a
 * network are shared between tests, so channels are ended and shares given back.
 */
import type { ServerResponse } from 'node:http';
import { expect, onTestFinished, test, vi } from 'vitest';
import { Share } from '../Share';
import { BrowserChannel } from './BrowserChannel';

test('a channel that has ended takes no room from others in its network, whatever still comes for it', async () => {
  const channel = new BrowserChannel('one', 'office', () => {});
  channel.send('1');
  channel.close();
  channel.acknowledge(1);
  // The flush that `send` queued still runs for the ended channel and asks for room once more,
  // which must then come to 0.
  await new Promise((later) => setImmediate(later));
  // As much as one network may keep.
  const others = Array.from({ length: 2048 }, () => new Share('office'));
  // 2048 times 262,144 letters are 536,870,912, so the last share finds room only if the channel
  // holds nothing, not even the 10,000 letters of an empty one.
  expect(others.map((share) => share.hold(256 * 1024)).at(-1)).toBe(true);
  for (const share of others) share.hold(0);
});

test('nobody opens channels without end, though each of them is small', () => {
  let count = 0;
  const channels = Array.from({ length: 60_000 }, (_, n) => new BrowserChannel(`${n}`, 'greedy', () => count--));
  for (const channel of channels) {
    count++;
    // Stores nothing, but gets as far as hasRoom, which claims 10,000 letters. Into 536,870,912
    // letters go 53,687 such channels, hence the bound below.
    channel.receive(0, []);
  }
  expect(count).toBeLessThan(55_000);
  for (const channel of channels) channel.end();
});

test('however much waits for a client, its requests are answered at once', () => {
  const channel = new BrowserChannel('full', 'home', () => {});
  for (let n = 0; n < 300_000; n++) channel.send('1');
  // The state comes from running fields. To go through 300,000 messages for each of 10,000
  // requests would take three billion steps, and the test has 5 seconds.
  const states = Array.from({ length: 10_000 }, () => channel.state.join());
  expect(new Set(states)).toEqual(new Set(['0,0,0']));
  channel.end();
}, 5000);

const nothing = () => {};
/**
 * `on` drops its listeners, so neither drain nor close ever comes, and the missing writableLength
 * counts as 0.
 */
const answeredBy = (write: (text: string) => void) =>
  ({ write, writeHead: nothing, on: nothing, end: nothing, destroyed: true }) as unknown as ServerResponse;
const LONG = 'x'.repeat(20_000);
const nextRound = () => new Promise((begin) => setImmediate(begin));

test('others come in between when many ask at the same moment for what takes long to send', async () => {
  let sent = 0;
  const response = answeredBy(() => {
    sent += 1;
    // One write takes 10 of the 20 milliseconds that all channels have together, so a round gets
    // through two or three of them.
    for (const end = performance.now() + 10; performance.now() < end; );
  });
  const channels = Array.from({ length: 30 }, (_, n) => new BrowserChannel(`${n}`, 'office', nothing));
  for (const channel of channels) channel.send(LONG);
  await nextRound();
  for (const channel of channels) channel.openBack(response, 0, false);
  const together: number[] = [];
  for (let before = 0; before < channels.length; before = sent) {
    await nextRound();
    together.push(sent - before);
  }
  expect(Math.max(...together)).toBeLessThan(10);
  for (const channel of channels) channel.end();
});

test.each([
  ['something short waits for nothing long', '1', 4],
  ['something long waits for nothing that comes later', LONG, 12],
])('%s', async (_, text, most) => {
  const order: string[] = [];
  const openFor = (name: string) => {
    const channel = new BrowserChannel(name, name, nothing);
    const response = answeredBy(() => {
      order.push(name);
      for (const end = performance.now() + 15; performance.now() < end; );
    });
    channel.openBack(response, 0, false);
    return channel;
  };
  const others = Array.from({ length: 6 }, () => openFor('other'));
  const one = openFor('one');
  while (order.length < 7) await nextRound();
  order.length = 0;
  // Runs once the loop below has queued the six others, so `one` stands last. At 15 ms a write,
  // two others go first in each round: something short then passes the rest and comes third,
  // something long keeps its place and comes seventh.
  setImmediate(() => one.send(text));
  while (!order.includes('one') && order.length < 50) {
    for (const other of others) other.send(LONG);
    await nextRound();
  }
  expect(order.slice(0, most)).toContain('one');
  for (const channel of [one, ...others]) channel.end();
});

test('who asks for the same again and again without confirming it gets little each time', async () => {
  const channel = new BrowserChannel('again', 'home', () => {});
  for (let n = 0; n < 1000; n++) channel.send('x'.repeat(1000));
  const got: number[] = [];
  // The first response takes 998 messages of 1002 letters, just under a million. Nothing is
  // confirmed after that, so the next two stop at 49 messages, which round to 0. Confirming 20
  // brings the full size back once; the same 20 again confirms nothing new.
  for (const heard of [0, 0, 0, 20, 20]) {
    let sent = 0;
    const response = answeredBy((text) => {
      sent += text.length;
    });
    channel.openBack(response, heard, false);
    await nextRound();
    got.push(Math.round(sent / 100_000));
  }
  expect(got).toEqual([10, 0, 0, 10, 0]);
  channel.end();
});

test('much at once leaves in pieces that need no memory of their own, and nothing of it is missing', async () => {
  const channel = new BrowserChannel('much', 'home', nothing);
  const pieces: string[] = [];
  channel.openBack(
    answeredBy((text) => pieces.push(text)),
    0,
    false,
  );
  await nextRound();
  for (let n = 0; n < 30; n++) channel.send(JSON.stringify(`${n} ${LONG}`));
  await nextRound();
  // Four messages of about 20,010 letters fit into a piece of 100,000, a fifth would not.
  expect(Math.max(...pieces.map(({ length }) => length))).toBeLessThan(128 * 1024);
  const messages = pieces.flatMap((piece) => {
    const [length, chunk = ''] = piece.split('\n');
    expect(Number(length)).toBe(chunk.length);
    return JSON.parse(chunk) as [number, [string]][];
  });
  // Id 1 is the noop that openBack sends when nothing waits, so the thirty begin at 2.
  expect(messages.map(([id, [text]]) => [id, Number.parseInt(text, 10)]).slice(1)).toEqual(
    Array.from({ length: 30 }, (_, n) => [n + 2, n]),
  );
  channel.end();
});

test('whoever takes minutes for a long response goes on where it ended, and who never comes back is forgotten', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const end = vi.fn();
  const channel = new BrowserChannel('far', 'home', end);
  // Fifty times 20,002 letters are just over a million: the response ends after 49, and the five
  // minutes for coming back begin.
  for (let n = 0; n < 50; n++) channel.send(LONG);
  channel.openBack(answeredBy(nothing), 0, false);
  vi.advanceTimersByTime(4 * 60_000);
  expect([channel.isConnected, end.mock.calls.length]).toEqual([false, 0]);
  vi.advanceTimersByTime(10 * 60_000);
  expect(end).toHaveBeenCalledOnce();
});
