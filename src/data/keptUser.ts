/** Browser only. Whom the client of the sign-in service keeps for all tabs. */
export function keptUser(): string | null {
  const key = Object.keys(localStorage).find((each) => each.startsWith('firebase:authUser:'));
  return key ? JSON.parse(localStorage.getItem(key) ?? '{}').uid : null;
}
