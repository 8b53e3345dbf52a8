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
