import { Ntrans } from './Ntrans';

/** A text of the catalogue with its gaps filled, in their order. */
export const fill = (text: string, ...words: (string | number)[]): string =>
  Ntrans.getT(text)
    .split('___')
    .reduce((filled, piece, gap) => `${filled}${words[gap - 1] ?? ''}${piece}`);
