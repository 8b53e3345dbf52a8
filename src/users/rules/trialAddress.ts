/** Of a throw-away account. Nobody reads mails there; once it has another address, it is somebody's own. */
export const trialAddress = (now: number, domain: string): string => `demo-${now}@${domain}`;

export function isTrialAddress(address: string | null | undefined, domain: string): boolean {
  const [name = '', place] = (address ?? '').split('@');
  return /^demo-\d+$/.test(name) && place === domain.toLowerCase();
}
