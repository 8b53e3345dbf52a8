import moment from 'moment';
import { AllAppStrings, type LanguageTable } from './AllAppStrings';
import { type CountedTexts, countedTexts } from './countedTexts';
import { languageTables } from './rules/languageTables';

/** The date library's data for each language that has texts. */
const languages = {
  ar: { dateCode: 'ar', dates: () => import('moment/locale/ar') },
  de: { dateCode: 'de', dates: () => import('moment/locale/de') },
  es: { dateCode: 'es', dates: () => import('moment/locale/es') },
  fr: { dateCode: 'fr', dates: () => import('moment/locale/fr') },
  it: { dateCode: 'it', dates: () => import('moment/locale/it') },
  ja: { dateCode: 'ja', dates: () => import('moment/locale/ja') },
  pt: { dateCode: 'pt-br', dates: () => import('moment/locale/pt-br') },
  ru: { dateCode: 'ru', dates: () => import('moment/locale/ru') },
  tr: { dateCode: 'tr', dates: () => import('moment/locale/tr') },
  zh: { dateCode: 'zh-cn', dates: () => import('moment/locale/zh-cn') },
};

const find = (code: string) =>
  Object.hasOwn(languages, code)
    ? { ...languages[code as keyof typeof languages], table: languageTables[code as keyof typeof languages] }
    : null;

/** The texts of a language by its two-letter code; the English ones for all that have no table. */
export async function getValuesForLocale(code = 'en'): Promise<LanguageTable> {
  return (await find(code)?.table())?.table ?? AllAppStrings;
}

/** Forms of a language that has texts. */
export const getCountedForLocale = async (code: string): Promise<CountedTexts> =>
  (await find(code)?.table())?.counted ?? countedTexts;

const unchanged = (text: string) => text;

const STORED_HALVES = ['am', 'pm'] as const;
/** What people call them, where that isn't the same in capitals. */
const halves: Record<string, readonly [string, string] | undefined> = {
  ar: ['ص', 'م'],
  es: ['a. m.', 'p. m.'],
  ja: ['午前', '午後'],
  tr: ['ÖÖ', 'ÖS'],
  zh: ['上午', '下午'],
};

/**
 * Days and times of day are stored as texts, which people who speak other languages read as well. So only the names
 * of months and weekdays follow the language: digits stay 0 to 9, halves of the day "am" and "pm". As "A" these follow it,
 * too: nothing is stored so.
 */
const storedForms = (code: string) => ({
  preparse: unchanged,
  postformat: unchanged,
  meridiem: (hour: number, _minute: number, isStored: boolean) => {
    const [morning, afternoon] = isStored ? STORED_HALVES : (halves[code] ?? ['AM', 'PM']);
    return hour < 12 ? morning : afternoon;
  },
  meridiemParse: /[ap]\.?m?\.?/i,
  isPM: (half: string) => /^p/i.test(half),
  meridiemHour: undefined,
  // People choose the first day of their week in the settings.
  week: { dow: 0, doy: 6 },
  // Else "Pzt" is taken for "Pz", another day.
  weekdaysParseExact: true,
});

/** Writes dates in a language from now on. Dates of languages without texts stay English, as the texts do. */
export async function setDateLanguage(code: string): Promise<void> {
  const language = find(code);
  if (language) {
    await language.dates();
    moment.updateLocale(language.dateCode, storedForms(code));
  }
  moment.locale(language?.dateCode ?? 'en');
}
