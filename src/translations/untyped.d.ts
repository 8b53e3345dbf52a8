declare module 'moment/locale/*';

/** The date library of the month calendars. */
declare module 'xdate' {
  interface DayNames {
    monthNames: string[];
    monthNamesShort: string[];
    dayNames: string[];
    dayNamesShort: string[];
    /** Read aloud before the day. */
    today: string;
  }
  const XDate: { locales: Record<string, DayNames>; defaultLocale: string };
  export default XDate;
}
