/**
 * They can't be seen, or turn the order of what follows. Those that join letters or choose their form stay, also in
 * Mongolian, and so do those that make Scotland's flag of a black one.
 */
const TRICKS =
  /(\u{1f3f4}[\u{e0061}-\u{e007a}]{5}\u{e007f})|\p{Cc}|\u2800|(?!\p{Join_Control}|\p{Variation_Selector}|\u180e)\p{Default_Ignorable_Code_Point}/gu;

export const withoutTricks = (text: string): string => text.replace(/\s+/g, ' ').replace(TRICKS, '$1').trim();

/** Behind letters that are never joined, what joins letters or chooses their form can't be seen either. */
const UNSEEN =
  /(?<=[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}])[\p{Join_Control}\p{Variation_Selector}\u180e]+|(?<=\d)\p{Join_Control}+/gu;

/** The product's own name, also in letters that look like its own. */
const PRODUCT = /(?<![\p{L}\p{N}])[nɴոν][oοоօ0ᴏ][rгʀ][iιіıl1|ӏɪ](?:[mмᴍ]|rn)(?![\p{L}\p{N}])/giu;

/** Of an address what stands before it remains. Anybody could call themselves by somebody else's. */
const AT_HOST = /(?<=\S)[@＠﹫][\p{L}\p{N}-]+(?:[.．。｡][\p{L}\p{N}-]+)+/gu;

/** Three times what the app lets people write. Of ten thousand letters this takes milliseconds, for each who is told. */
const LONGEST_NAME = 300;

/**
 * A person's name as others see it. Whoever calls themselves "Norim support" would be believed anything: of the
 * product's name only a letter stays, unless the account `isNorim`.
 */
export function shownName(name: unknown, { isNorim }: { isNorim?: unknown } = {}): string {
  const shown = typeof name === 'string' ? withoutTricks(name.slice(0, LONGEST_NAME)).replace(UNSEEN, '') : '';
  if (isNorim) return shown;
  const named = shown.replace(AT_HOST, '').replace(PRODUCT, 'N.');
  const plain = named.normalize('NFKD').replace(/\p{M}/gu, '');
  const honest = plain.replace(PRODUCT, 'N.');
  return honest === plain ? named : honest;
}
