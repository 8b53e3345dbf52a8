/** Addresses come from what people type and send, so one with a script in it must not be opened. */
export function isWebAddress(url: string): boolean {
  return /^https?:\/\//i.test(url);
}
