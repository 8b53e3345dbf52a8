/** All settings of the backend, read once from environment variables. The README lists them. */
export interface Settings {
  host: string;
  port: number;
  dataFolder: string;
  /** Public address of the backend; stored download addresses begin with it. */
  url: string;
  /** Address of the web app. */
  webUrl: string;
  origins: string[];
  project: string;
  bucket: string;
  seed: 'all' | 'base' | 'none';
  limits: boolean;
  /** Megabytes of the disk that uploaded files leave free. */
  freeDisk: number;
  templateAdmins: string[];
  supportEmail: string;
  mailFrom: string;
  smtpUrl: string;
  placeholderDomain: string;
  scheme: string;
  images: OutsideService;
  gifs: OutsideService;
  push: OutsideService;
  text: OutsideService;
  analytics: OutsideService;
  google: OutsideAccount;
  calendly: OutsideAccount;
  links: 'sample' | 'live';
  botSiteKey: string;
  botSecret: string;
}

export interface OutsideService {
  url: string;
  key: string;
}

export interface OutsideAccount {
  id: string;
  secret: string;
}

type Environment = Record<string, string | undefined>;

/** Told to whoever starts Norim, without a trace. */
export class SettingFault extends Error {}

export function readSettings(environment: Environment = process.env): Settings {
  const known = new Set(['PROOF', 'PREVIEW'].map((name) => `NORIM_${name}`));
  const read = (name: string, otherwise = '') => {
    known.add(`NORIM_${name}`);
    return environment[`NORIM_${name}`] || otherwise;
  };
  const list = (name: string, otherwise = '') =>
    read(name, otherwise)
      .split(',')
      .map((part) => part.trim())
      .filter(Boolean);
  const fault = (name: string, value: string, wanted: string) =>
    new SettingFault(`NORIM_${name} is "${value}"; it must be ${wanted}`);
  /** Links are made of it, and pages are compared with it as browsers write their own. */
  const toOrigin = (name: string, value: string) => {
    const address = URL.canParse(value) ? new URL(value) : null;
    if (!address || !/^https?:$/.test(address.protocol) || address.href !== `${address.origin}/`)
      throw fault(name, value, 'an address without a path, such as https://norim.example.org');
    return address.origin;
  };
  const matching = (name: string, value: string, pattern: RegExp, wanted: string) => {
    if (!pattern.test(value)) throw fault(name, value, wanted);
    return value;
  };
  const email = (name: string, value: string) => matching(name, value, /^[^\s@<>]+@[^\s@<>]+$/, 'a mail address');
  const word = (name: string, otherwise: string) =>
    matching(name, read(name, otherwise), /^[\w.-]+$/, 'of letters, digits, dots and hyphens');
  const service = (name: string) => {
    const url = read(`${name}_URL`);
    if (url && !(/^https?:/i.test(url) && URL.canParse(url)))
      throw fault(`${name}_URL`, url, 'an address, such as https://example.org/api');
    return { url, key: read(`${name}_KEY`) };
  };
  const account = (name: string) => ({ id: read(`${name}_ID`), secret: read(`${name}_SECRET`) });
  const choice = <T extends string>(name: string, allowed: readonly T[]): T => {
    const value = read(name, allowed[0]);
    const known = allowed.find((each) => each === value);
    if (!known) throw fault(name, value, `one of: ${allowed.join(', ')}`);
    return known;
  };

  const port = Number(read('PORT', '9099'));
  if (!Number.isInteger(port) || port < 0 || port > 65535) throw fault('PORT', read('PORT'), 'a port number');
  const freeDisk = Number(read('FREE_DISK', '1000'));
  if (!(freeDisk >= 0)) throw fault('FREE_DISK', read('FREE_DISK'), 'a number of megabytes');
  const url = toOrigin('URL', read('URL', `http://127.0.0.1:${port}`));
  const smtp = mailServer(read('SMTP_URL'));
  const settings: Settings = {
    host: read('HOST', '127.0.0.1'),
    port,
    dataFolder: read('DATA', './data'),
    url,
    webUrl: toOrigin('WEB_URL', read('WEB_URL', url)),
    origins: list('ORIGINS').map((value) => toOrigin('ORIGINS', value)),
    project: word('PROJECT', 'norim-local'),
    bucket: word('BUCKET', 'norim-local'),
    seed: choice('SEED', ['all', 'base', 'none'] as const),
    freeDisk,
    limits: choice('LIMITS', ['on', 'off'] as const) === 'on',
    templateAdmins: list('TEMPLATE_ADMINS', 'admin@norim.test').map((each) =>
      email('TEMPLATE_ADMINS', each).toLowerCase(),
    ),
    supportEmail: email('SUPPORT_EMAIL', read('SUPPORT_EMAIL', 'support@norim.test')),
    mailFrom: email('MAIL_FROM', read('MAIL_FROM', smtp.sender || 'no-reply@norim.test')),
    smtpUrl: smtp.url,
    placeholderDomain: word('PLACEHOLDER_DOMAIN', 'norim.invalid'),
    scheme: word('SCHEME', 'norim'),
    images: service('IMAGES'),
    gifs: service('GIFS'),
    push: service('PUSH'),
    text: service('TEXT'),
    analytics: service('ANALYTICS'),
    google: account('GOOGLE'),
    calendly: account('CALENDLY'),
    links: choice('LINKS', ['sample', 'live'] as const),
    botSiteKey: read('BOT_SITE_KEY'),
    botSecret: read('BOT_SECRET'),
  };
  for (const name of Object.keys(environment))
    if (name.startsWith('NORIM_') && !known.has(name))
      console.warn(`${name} is none of Norim's settings: see the README`);
  return settings;
}

function mailServer(value: string): { url: string; sender: string } {
  if (!value) return { url: '', sender: '' };
  const address = /^smtps?:\/\/[^/]/i.test(value) && URL.canParse(value) ? new URL(value) : null;
  // A slash in the password ends the server's name.
  if (!address || `${address.pathname}${address.search}${address.hash}`.includes('@'))
    // Without the value, which holds the password.
    throw new SettingFault(
      'NORIM_SMTP_URL must be like smtps://user:password@mail.example.org:465; in the password, write # as %23, / as %2F, ? as %3F and % as %25',
    );
  // Who signs in there with an address may send as nobody else, as a rule.
  const user = address.username.replaceAll('%40', '@');
  return { url: value, sender: user.includes('@') ? user : '' };
}
