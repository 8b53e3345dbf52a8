const SESSION = 'firebase:authUser:';

/** Ends the person's sessions in a browser: its pages keep theirs without a name before it, each kind of phone below its own. */
export function leaveBeside(uid: string, personal: readonly string[]): void {
  for (const [key, value] of Object.entries<string>({ ...localStorage })) {
    const [phone, session] = key.split(SESSION);
    if (session === undefined || JSON.parse(value).uid !== uid) continue;
    localStorage.removeItem(key);
    for (const name of personal) localStorage.removeItem((phone || 'norim:') + name);
  }
}
