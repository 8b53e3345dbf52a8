import { Ntrans } from '@/translations/Ntrans';

/** A text of the catalogue with its gaps filled, in their order. */
export const fill = (text: string, ...words: (string | number)[]): string =>
  words.reduce<string>((filled, word) => filled.replace('___', () => `${word}`), Ntrans.getT(text));

/** One of several texts that stand in one entry. `chance` is from 0 to below 1. */
export function pick(texts: string, chance: () => number = Math.random): string {
  const choices = Ntrans.getT(texts).split(';');
  return choices[Math.floor(chance() * choices.length)] ?? '';
}
