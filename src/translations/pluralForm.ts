/** The forms that languages have for counted things, under their usual names. */
export type PluralForm = 'zero' | 'one' | 'two' | 'few' | 'many' | 'other';

type Rule = (count: number) => PluralForm;

const afterOne: Rule = (count) => (count === 1 ? 'one' : 'other');
const fromTwo: Rule = (count) => (count < 2 ? 'one' : 'other');
const never: Rule = () => 'other';

const rules: Record<string, Rule> = {
  fr: fromTwo,
  pt: fromTwo,
  ja: never,
  zh: never,
  ru: (count) => {
    const [last, lastTwo] = [count % 10, count % 100];
    if (last === 1 && lastTwo !== 11) return 'one';
    return last >= 2 && last <= 4 && (lastTwo < 12 || lastTwo > 14) ? 'few' : 'many';
  },
  ar: (count) => {
    const lastTwo = count % 100;
    if (count < 3) return (['zero', 'one', 'two'] as const)[count] ?? 'other';
    if (lastTwo >= 3 && lastTwo <= 10) return 'few';
    return lastTwo >= 11 ? 'many' : 'other';
  },
};

/** Which form a whole number takes, up to a million. The engine of phones lacks `Intl.PluralRules`. */
export function pluralForm(language: string, count: number): PluralForm {
  return (rules[language] ?? afterOne)(Math.abs(count));
}
