/** Countries whose weeks begin on another day than Monday. Not every browser tells. */
const SUNDAY =
  'AG AS BD BR BS BT BW BZ CA CO DM DO ET GT GU HK HN ID IL IN IS JM JP KE KH KR LA MH MM MO MT MX MZ NI NP PA PE PH PK PR PT PY SA SG SV TH TT TW UM US VE VI WS YE ZA ZW';
const SATURDAY = 'AF BH DJ DZ EG IQ IR JO KW LY OM QA SD SY';

/** Where people speak like this: 0 Sunday … 6 Saturday. */
export function firstDayOfWeek(language: string): number {
  const region = new Intl.Locale(language).maximize().region ?? 'US';
  return SUNDAY.includes(region) ? 0 : SATURDAY.includes(region) ? 6 : 1;
}
