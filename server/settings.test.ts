import { expect, test, vi } from 'vitest';
import { readSettings } from './settings';

test.each([
  [{ NORIM_URL: 'norim.example.org' }, /NORIM_URL is "norim.example.org"/],
  [{ NORIM_URL: 'norim.example.org:9099' }, /NORIM_URL/],
  [{ NORIM_URL: 'https://example.org/norim' }, /NORIM_URL .*without a path/],
  [{ NORIM_WEB_URL: 'ftp://example.org' }, /NORIM_WEB_URL/],
  [{ NORIM_ORIGINS: 'https://a.test, b.test' }, /NORIM_ORIGINS is "b.test"/],
  [{ NORIM_SMTP_URL: 'mail.example.org:465' }, /NORIM_SMTP_URL .*smtps:/],
  [{ NORIM_SMTP_URL: 'ann:secret@mail.example.org' }, /^NORIM_SMTP_URL(?!.*secret)/],
  [{ NORIM_SMTP_URL: 'smtps://ann:12/secret@mail.example.org' }, /^NORIM_SMTP_URL(?!.*secret).*%2F/],
  [{ NORIM_MAIL_FROM: 'norim' }, /NORIM_MAIL_FROM .*mail address/],
  [{ NORIM_IMAGES_URL: 'images.example.org' }, /NORIM_IMAGES_URL/],
  [{ NORIM_BUCKET: 'a/b' }, /NORIM_BUCKET/],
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

test('mails come from whom their server knows', () => {
  const sender = (environment: Record<string, string>) => readSettings(environment).mailFrom;
  const NORIM_SMTP_URL = 'smtps://ann@example.org:secret@mail.example.org';
  expect(sender({ NORIM_SMTP_URL })).toBe('ann@example.org');
  expect(sender({ NORIM_SMTP_URL, NORIM_MAIL_FROM: 'norim@example.org' })).toBe('norim@example.org');
  expect(sender({ NORIM_SMTP_URL: 'smtp://ann:secret@mail.example.org' })).toBe('no-reply@norim.test');
});

test('a misspelt setting is named', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  readSettings({ NORIM_PORT: '9099', NORIM_SMTP: 'smtps://mail.example.org' });
  expect(warn.mock.calls).toEqual([[expect.stringContaining('NORIM_SMTP is')]]);
  warn.mockRestore();
});
