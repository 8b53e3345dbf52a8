/*
 * Turns sets of environment variables into settings, and checks for each whether `outboxKey` gives
 * an empty string, so no key, or a random one; no server is started.
 */
import { expect, test } from 'vitest';
import { readSettings } from '../settings';
import { outboxKey } from './outbox';

test.each([
  ['nowhere else', {}, false],
  ['in the local network', { NORIM_HOST: '0.0.0.0', NORIM_URL: 'http://192.168.1.20:9099' }, false],
  ['behind a proxy', { NORIM_URL: 'https://norim.test' }, true],
  ['behind a proxy on the same port', { NORIM_URL: 'http://norim.test:9099' }, true],
])('the outbox asks for a key where others may pass on what strangers ask: %s', (_, environment, isAsked) => {
  expect(!!outboxKey(readSettings(environment))).toBe(isAsked);
});
