/** Arabic, Persian, Hindi, Bengali and Burmese: where the digits of a language begin. */
const ZEROS = [0x660, 0x6f0, 0x966, 0x9e6, 0x1040];

/** Android writes the dates of its calendar in the digits of the phone's language. */
export const withPlainDigits = (text: string): string =>
  text.replace(/[^\0-\x7f]/g, (letter) => {
    const code = letter.charCodeAt(0);
    const zero = ZEROS.find((first) => code >= first && code < first + 10);
    return zero === undefined ? letter : String(code - zero);
  });
