/**
 * Of one picture. Browsers unpack it whole, however small it is shown, and the page waits: a file of a few kB can hold
 * more than their memory does. Phones' cameras have up to 50 million, unless somebody asks for more.
 */
export const MOST_PIXELS = 52_000_000;
