import { firebaseConfig } from './firebaseConfig';

interface KeptSession {
  uid: string;
  stsTokenManager: { refreshToken: string };
}

/** Browser only. Whom the client of the sign-in service keeps for all tabs. */
function keptSession(): KeptSession | null {
  const key = Object.keys(localStorage).find((each) => each.startsWith('firebase:authUser:'));
  return key ? JSON.parse(localStorage.getItem(key) ?? 'null') : null;
}

export const keptUser = (): string | null => keptSession()?.uid ?? null;

let asked: Promise<boolean> | undefined;

/**
 * Whether it has ended elsewhere, as by a new password. The client itself asks only after the first picture. False also
 * while nobody can tell. Each page asks once.
 */
export function isKeptSessionOver(): Promise<boolean> {
  asked ??= askService();
  return asked;
}

async function askService(): Promise<boolean> {
  const refreshToken = keptSession()?.stsTokenManager.refreshToken;
  if (!refreshToken) return false;
  const { apiKey, backend } = firebaseConfig(false);
  const service = `${backend ? `${backend}/` : 'https://'}securetoken.googleapis.com`;
  const body = new URLSearchParams({ grant_type: 'refresh_token', refresh_token: refreshToken });
  const answer = await fetch(`${service}/v1/token?key=${apiKey}`, { method: 'POST', body }).catch(() => null);
  return answer?.status === 400;
}
