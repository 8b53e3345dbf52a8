const SESSION = 'firebase:authUser:';

/** Ends the person's sessions in a browser: its pages keep theirs without a name before it, each kind of phone below its own. */
export function leaveBeside(uid: string, personal: readonly string[]): void {
  for (const [key, value] of Object.entries<string>({ ...localStorage })) {
    const [phone, session] = key.split(SESSION);
    if (session === undefined || JSON.parse(value).uid !== uid) continue;
    localStorage.removeItem(key);
    const store = phone || 'norim:';
    // What was kept there before the first start was over is in the store of early versions as well.
    for (const place of [store, store.replace(':', '-old:')])
      for (const name of personal) localStorage.removeItem(place + name);
  }
}
