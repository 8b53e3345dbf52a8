import { AllAppStrings, type LanguageTable } from './AllAppStrings';
import { type CountedTexts, countedTexts } from './countedTexts';

// The browser speaks English only, so it carries no other texts.

export const getValuesForLocale = async (_code?: string): Promise<LanguageTable> => AllAppStrings;

export const getCountedForLocale = async (_code: string): Promise<CountedTexts> => countedTexts;

export const setDateLanguage = async (_code: string): Promise<void> => {};
