import { expect, test } from 'vitest';
import { Share } from '../Share';
import { BrowserChannel } from './BrowserChannel';

test('a channel that has ended takes no room from others in its network, whatever still comes for it', async () => {
  const channel = new BrowserChannel('one', 'office', () => {});
  channel.send('1');
  channel.close();
  channel.acknowledge(1);
  await new Promise((later) => setImmediate(later));
  // As much as one network may keep.
  const others = Array.from({ length: 2048 }, () => new Share('office'));
  expect(others.map((share) => share.hold(256 * 1024)).at(-1)).toBe(true);
  for (const share of others) share.hold(0);
});

test('however much waits for a client, its requests are answered at once', () => {
  const channel = new BrowserChannel('full', 'home', () => {});
  for (let n = 0; n < 300_000; n++) channel.send('1');
  const states = Array.from({ length: 10_000 }, () => channel.state.join());
  expect(new Set(states)).toEqual(new Set(['0,0,0']));
  channel.end();
}, 5000);
