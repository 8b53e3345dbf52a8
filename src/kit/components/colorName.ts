import { Ntrans } from '@/translations/Ntrans';
import { COLOR_WORDS, colorWord } from '../rules/colorWord';

/** For screen readers, which would spell out "#53A5DB". */
export function colorName(color: string): string {
  const word = colorWord(color);
  return (word && Ntrans.getT(Ntrans.getAll().color_names).split(';')[COLOR_WORDS.indexOf(word)]) || color;
}
