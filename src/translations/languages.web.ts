import { AllAppStrings, type LanguageTable } from './AllAppStrings';

// The browser speaks English only, so it carries no other texts.

export const getValuesForLocale = async (_code?: string): Promise<LanguageTable> => AllAppStrings;

export const setDateLanguage = async (_code: string): Promise<void> => {};
