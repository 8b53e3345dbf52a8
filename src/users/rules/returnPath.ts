/** Where a sign-in leads back to, if that lies within the app: anybody can make a link that names another site. */
export function returnPath(address: string | null, appOrigin: string): string | null {
  if (!address) return null;
  try {
    const { origin, pathname, search, hash } = new URL(address, appOrigin);
    // A path of two slashes would be read as another host.
    return origin === appOrigin && !pathname.startsWith('//') ? pathname + search + hash : null;
  } catch {
    return null;
  }
}
