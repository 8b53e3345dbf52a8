import { expect, test } from 'vitest';
import { readSettings } from './settings';

test.each([
  [{ NORIM_URL: 'norim.example.org' }, /NORIM_URL is "norim.example.org"/],
  [{ NORIM_URL: 'norim.example.org:9099' }, /NORIM_URL/],
  [{ NORIM_URL: 'https://example.org/norim' }, /NORIM_URL .*without a path/],
  [{ NORIM_WEB_URL: 'ftp://example.org' }, /NORIM_WEB_URL/],
  [{ NORIM_ORIGINS: 'https://a.test, b.test' }, /NORIM_ORIGINS is "b.test"/],
  [{ NORIM_SMTP_URL: 'mail.example.org:465' }, /NORIM_SMTP_URL .*smtps:/],
  [{ NORIM_SMTP_URL: 'ann:secret@mail.example.org' }, /^NORIM_SMTP_URL(?!.*secret)/],
  [{ NORIM_PORT: '99999' }, /NORIM_PORT/],
  [{ NORIM_FREE_DISK: '1 GB' }, /NORIM_FREE_DISK/],
  [{ NORIM_SEED: 'some' }, /NORIM_SEED .*all, base, none/],
])('a setting that would fail later is refused by its name: %o', (environment, message) => {
  expect(() => readSettings(environment)).toThrow(message);
});

test('addresses are compared as browsers write them', () => {
  const environment = { NORIM_URL: 'https://Norim.Example.org:443/', NORIM_SMTP_URL: 'smtps://a:b@mail.test:465' };
  expect(readSettings(environment)).toMatchObject({
    url: 'https://norim.example.org',
    webUrl: 'https://norim.example.org',
    smtpUrl: 'smtps://a:b@mail.test:465',
  });
});
