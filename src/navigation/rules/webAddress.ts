const segments = (path: string) => path.split('/').filter(Boolean);

/** Letter case doesn't matter; ":id" stands for any one segment. */
function matches(pattern: string, pathname: string, whole: boolean): boolean {
  const wanted = segments(pattern);
  const given = segments(pathname);
  if (whole ? given.length !== wanted.length : given.length < wanted.length) return false;
  return wanted.every((part, index) => part.startsWith(':') || part.toLowerCase() === given[index]?.toLowerCase());
}

export interface Addressed {
  paths: readonly string[];
  /** Longer addresses belong to this page too. */
  isPrefix?: boolean;
}

/** The first page that answers to an address. */
export function findPage<Page extends Addressed>(pages: readonly Page[], pathname: string): Page | undefined {
  return pages.find(({ paths, isPrefix }) => paths.some((path) => matches(path, pathname, !isPrefix)));
}

/** Like a link: without a leading "/" the place takes that of the last segment. Never leaves this site. */
export function resolveAddress(place: string, from: string): string {
  const { pathname, search, hash } = new URL(place.replace(/^[/\\]+/, '/'), new URL(from, 'http://site'));
  return pathname + search + hash;
}

/** Also tablets, unless they call themselves a desktop. */
export function isPhoneBrowser(agent: string): boolean {
  return /windows phone|android/i.test(agent) || /iPad|iPhone|iPod/.test(agent);
}

/** Phones are sent to the app's download, but not from the link of a mail, nor out of the app's own whiteboard. */
export function belongsToPhones(pathname: string): boolean {
  return /^\/(forgotPassword|mobile-b)(\/|$)/i.test(pathname);
}

/** The phone app opens its whiteboard at /mobile-b/<folder>/<token>. */
export function takeToken(pathname: string): { pathname: string; token: string | null } {
  const [, board, token] = /^(\/mobile-b\/[^/]*)\/([^/]+)\/?$/i.exec(pathname) ?? [];
  return board && token ? { pathname: board, token } : { pathname, token: null };
}

/** What the browser can keep with an entry of its history; functions, for one, can't be. */
export function storable(params: object | undefined): object | undefined {
  if (!params || isStorable(params)) return params;
  return Object.fromEntries(Object.entries(params).filter(([, value]) => isStorable(value)));
}

function isStorable(value: unknown): boolean {
  try {
    structuredClone(value);
    return true;
  } catch {
    return false;
  }
}
