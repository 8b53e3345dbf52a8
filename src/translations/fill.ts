import { Ntrans } from './Ntrans';
import { apart } from './rules/apart';

/** A text of the catalogue with its gaps filled, in their order. */
export function fill(text: string, ...words: (string | number)[]): string {
  const sentence = Ntrans.getT(text);
  return sentence
    .split('___')
    .reduce((filled, piece, gap) => `${filled}${apart(`${words[gap - 1] ?? ''}`, sentence)}${piece}`);
}
