/**
 * Of one picture. Browsers unpack it whole, however small it is shown, and the page waits: a file of a few kB can hold
 * more than their memory does. Phones' photos have up to 50 million, unless somebody asks for more, and their panoramas up to 63.
 */
export const MOST_PIXELS = 64_000_000;
