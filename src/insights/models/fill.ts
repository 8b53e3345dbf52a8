import { Ntrans } from '@/translations/Ntrans';

/** A text of the catalogue with its gaps filled, in their order. */
export const fill = (text: string, ...words: (string | number)[]): string =>
  Ntrans.getT(text)
    .split('___')
    .reduce((filled, piece, gap) => `${filled}${words[gap - 1] ?? ''}${piece}`);

/** One of several texts that stand in one entry. `chance` is from 0 to below 1. */
export function pick(texts: string, chance: () => number = Math.random): string {
  const choices = Ntrans.getT(texts).split(';');
  return choices[Math.floor(chance() * choices.length)] ?? '';
}
