/**
 * Of the numbers that the engine of phones draws, one tells all that follow: whoever had seen any id of somebody's phone knew
 * the names of their next videos, and of folders that open to who knows them. So the system draws, as it does for pages.
 */
function getRandomValues(bytes: Uint8Array): Uint8Array {
  for (let at = 0, digits = ''; at < bytes.length; at++, digits = digits.slice(2)) {
    // Those before also tell of which kind it is.
    digits ||= globalThis.expo.uuidv4().slice(-12);
    bytes[at] = Number.parseInt(digits.slice(0, 2), 16);
  }
  return bytes;
}

// The database's client looks for it there, too.
globalThis.crypto ??= { getRandomValues } as Crypto;
