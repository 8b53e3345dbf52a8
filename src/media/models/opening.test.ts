import { beforeEach, expect, test, vi } from 'vitest';
import { backendUrl } from '@/configuration';
import { openInWindow, openOnPhone } from './opening';

beforeEach(() => sim.reset({ os: 'web' }));

test.each([
  ['https://elsewhere.test/sign-in', true],
  [`${backendUrl()}.elsewhere.test/v0/b/norim-local/o/a`, true],
  [`${backendUrl()}/settings`, true],
  [`${backendUrl()}/v0/b/norim-local/o/a?alt=media`, false],
])('"Contract.pdf" at %s shows in a tab of its own, as a page of others: %s', (address, isForeign) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  openInWindow(address, { name: 'Contract.pdf', kind: 'file' });
  expect(sim.calls('openPage').map(([url]) => url)).toEqual(isForeign ? [address] : []);
  expect(sim.calls('files.open')).toEqual(isForeign ? [] : [[address]]);
  open.mockRestore();
});

test.each([
  ['FILE:///data/user/0/app/databases/session', false],
  [`file:///phone/cache/${crypto.randomUUID()}/Menu.pdf`, true],
])('a phone hands %s to other apps: %s', async (uri, isOwn) => {
  sim.reset({ os: 'android' });
  await openOnPhone({ uri, type: 'pdf' });
  expect(sim.calls('files.open')).toEqual(isOwn ? [[uri]] : []);
});

test.each([
  ['https://elsewhere.test/endless', 'openPage'],
  [`${backendUrl()}/v0/b/norim-local/o/a?alt=media`, 'files.download'],
] as const)('of a file at %s a phone asks for %s', async (uri, verb) => {
  sim.reset({ os: 'android' });
  await openOnPhone({ uri, type: 'pdf' });
  expect([...sim.calls('openPage'), ...sim.calls('files.download')]).toEqual(sim.calls(verb));
  expect(sim.calls(verb)).toHaveLength(1);
});
