import { Ntrans } from '@/translations/Ntrans';

/** One of several texts that stand in one entry. `chance` is from 0 to below 1. */
export function pick(texts: string, chance: () => number = Math.random): string {
  const choices = Ntrans.getT(texts).split(';');
  return choices[Math.floor(chance() * choices.length)] ?? '';
}
