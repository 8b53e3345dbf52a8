import type { Settings } from '../settings';

const ADDRESS = 'https://www.google.com/recaptcha/api/siteverify';

/** The browser's bot check. Without a secret there is none, and everybody is human. */
export async function isHuman({ botSecret }: Settings, token: unknown): Promise<boolean> {
  if (!botSecret) return true;
  if (typeof token !== 'string' || !token) return false;
  const body = new URLSearchParams({ secret: botSecret, response: token });
  const reply = await fetch(ADDRESS, { method: 'POST', body, signal: AbortSignal.timeout(8000) });
  const { success, score = 1 } = (await reply.json()) as { success?: boolean; score?: number };
  return success === true && score >= 0.5;
}
