/** The languages besides English that the app speaks. Only the part before the "-" chooses the texts. */
export const localeCodesArray = (): string[] => [
  'ar-AE',
  'de-AT',
  'es-ES',
  'fr-FR',
  'it-IT',
  'ja-JP',
  'pt-BR',
  'tr-TR',
  'zh-CN',
  'ru-RU',
];
