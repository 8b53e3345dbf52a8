import { AllAppStrings, type LanguageTable } from '../AllAppStrings';

export const table: LanguageTable = AllAppStrings;
