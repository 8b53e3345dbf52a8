const segments = (path: string) => path.split('/').filter(Boolean);

const isOpen = (part: string) => part.startsWith(':');

/** Letter case doesn't matter; ":id" stands for any one segment. */
function begins(pathname: string, pattern: string): boolean {
  const given = segments(pathname);
  return segments(pattern).every(
    (part, index) => given[index] && (isOpen(part) || part.toLowerCase() === given[index].toLowerCase()),
  );
}

/** Words count before open parts, so /board/BoardInfo is no board. */
function exactness(pattern: string): number {
  const parts = segments(pattern);
  return parts.length + 10 * parts.filter((part) => !isOpen(part)).length;
}

function decoded(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}

interface Addressed {
  web?: readonly string[];
  /** Longer addresses belong to this page too. */
  isPublic?: boolean;
}

export interface FoundPage<Pages> {
  name: keyof Pages & string;
  page: Pages[keyof Pages];
  /** Only for who is signed in. */
  isGuarded: boolean;
  /** What the address says in its open parts. */
  parts: Record<string, string>;
}

/** The page that an address says most exactly. */
export function findPage<Pages extends Record<string, Addressed>>(
  pages: Pages,
  pathname: string,
): FoundPage<Pages> | undefined {
  const [best] = Object.entries(pages)
    .flatMap(([name, { web = [], isPublic }]) => web.map((pattern) => ({ name, pattern, isPublic })))
    .filter(({ pattern }) => begins(pathname, pattern))
    .filter(({ pattern, isPublic }) => isPublic || segments(pattern).length === segments(pathname).length)
    .sort((a, b) => exactness(b.pattern) - exactness(a.pattern));
  if (!best) return undefined;
  const given = segments(pathname);
  const parts = segments(best.pattern).flatMap((part, index) =>
    isOpen(part) ? [[part.slice(1), decoded(given[index] ?? '')]] : [],
  );
  return {
    name: best.name,
    page: pages[best.name] as Pages[keyof Pages],
    isGuarded: !best.isPublic,
    parts: Object.fromEntries(parts),
  };
}

/** The first of a page's addresses whose open parts are all among the parameters, which are put into them. */
export function fullAddress(patterns: readonly string[] = [], params: object = {}): string | undefined {
  const values: Record<string, unknown> = { ...params };
  const isFull = (pattern: string) => segments(pattern).every((part) => !isOpen(part) || values[part.slice(1)]);
  const fill = (_: string, name: string) => encodeURIComponent(String(values[name])).replace('%40', '@');
  return patterns.find(isFull)?.replace(/:(\w+)/g, fill);
}

/** Also tablets, unless they call themselves a desktop. */
export function isPhoneBrowser(agent: string): boolean {
  return /windows phone|android/i.test(agent) || /iPad|iPhone|iPod/.test(agent);
}

/**
 * Phones are sent to the app's download, but not from the link of a mail, nor out of the app's own whiteboard, nor if
 * they only want to book a time.
 */
export function belongsToPhones(pathname: string): boolean {
  return /^\/(forgotPassword|mobile-b|calendar)(\/|$)/i.test(pathname);
}

/**
 * The phone app opens its whiteboard there, which signs the page in. Whoever has made the folder may have chosen its
 * id: it must not lead the token to another page.
 */
export const boardAddress = (goalId: string, token: string | null): string =>
  `/mobile-b/${encodeURIComponent(goalId)}/${token}`;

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
