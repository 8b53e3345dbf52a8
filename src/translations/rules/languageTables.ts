import { AllAppStrings, type TextKey } from '../AllAppStrings';

/** Each language's texts, loaded only when somebody speaks it. */
export const languageTables = {
  ar: () => import('../tables/ar'),
  de: () => import('../tables/de'),
  es: () => import('../tables/es'),
  fr: () => import('../tables/fr'),
  it: () => import('../tables/it'),
  ja: () => import('../tables/ja'),
  pt: () => import('../tables/pt'),
  ru: () => import('../tables/ru'),
  tr: () => import('../tables/tr'),
  zh: () => import('../tables/zh'),
};

export type Say = (english: string) => string;

const isLanguage = (code: unknown): code is keyof typeof languageTables =>
  typeof code === 'string' && Object.hasOwn(languageTables, code);

/** For the backend, which speaks to people of many languages. Null: English is what there is. */
export async function sayIn(code: unknown): Promise<Say | null> {
  if (!isLanguage(code)) return null;
  const { table } = await languageTables[code]();
  const keys = new Map(Object.entries(AllAppStrings).map(([key, english]) => [english, key as TextKey]));
  return (english) => table[keys.get(english) ?? ('' as TextKey)] ?? english;
}
