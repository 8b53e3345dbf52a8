import { Ntrans } from '@/translations/Ntrans';
import { COLOR_WORDS, colorWord } from '../rules/colorWord';

/** For screen readers, which would spell out "#53A5DB". */
export function colorName(color: string): string {
  const word = colorWord(color);
  return (word && Ntrans.getT(Ntrans.getAll().color_names).split(';')[COLOR_WORDS.indexOf(word)]) || color;
}

/** Of colours that stand side by side, or of mixtures of some. Equal names are told apart: "Blue", "Blue 2". */
export function colorNames(choices: readonly (string | readonly string[])[]): string[] {
  const seen = new Map<string, number>();
  return choices.map((choice) => {
    const name = [...new Set([choice].flat().map(colorName))].join(', ');
    const count = (seen.get(name) ?? 0) + 1;
    seen.set(name, count);
    return count > 1 ? `${name} ${count}` : name;
  });
}
