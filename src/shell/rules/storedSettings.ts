/** Under these keys the settings screens keep what people chose on this device. */
export const SETTING_KEYS = [
  'isDarkMode',
  'APP_COLORS',
  'CUSTOM_FONT',
  'dateDisplayFormat',
  'HAPTICS_ENABLED',
  'FOCUS_TIME_ENABLED',
  'HIDE_COMPLETED_ROUTINES_FROM_MY_SCHEDULE',
  'USER_FLAT_LAYOUT',
  'HAS_REVIEWED_THE_APP',
  'TASK_IGNORE_DURATION_OUTSIDE_TIMELINE',
  'HIDE_COMPLETED_SUBTASKS',
  'IS_24_HOUR_TIME_FORMAT',
  'CURRENT_FIRST_DAY_OF_WEEK',
] as const;

export type StoredSettings = { [key in (typeof SETTING_KEYS)[number]]?: string | null };

/** What the choices mean for the registry. Browsers are always light and flat. */
export function settingsFrom(stored: StoredSettings, isWeb: boolean) {
  const [mainColor = '', secondaryColor = mainColor] = (stored.APP_COLORS || '#53A5DB:#1B8DC1').split(':');
  const is24HourTimeFormat = stored.IS_24_HOUR_TIME_FORMAT === 'TRUE';
  const firstDay = Number.parseInt(stored.CURRENT_FIRST_DAY_OF_WEEK ?? '', 10);
  return {
    isUserSettingsDarkMode: !isWeb && (stored.isDarkMode || 'true') === 'true',
    mainColor,
    secondaryColor,
    mainGradientColors: [mainColor, secondaryColor],
    selectedFontFamily: stored.CUSTOM_FONT || 'Poppins',
    dateDisplayFormat: stored.dateDisplayFormat || 'DD-MMM-YYYY',
    isHapticsEnabed: stored.HAPTICS_ENABLED !== 'FALSE',
    ...(stored.FOCUS_TIME_ENABLED === 'TRUE' && { isFocusTimeEnabled: 'TRUE' as const }),
    ...(stored.HIDE_COMPLETED_ROUTINES_FROM_MY_SCHEDULE === 'TRUE' && { hideCompletedRoutines: true }),
    useFlatLayout: isWeb || ['1', 'FALSE'].includes(stored.USER_FLAT_LAYOUT || '1'),
    hasReviewedTheApp: stored.HAS_REVIEWED_THE_APP === 'TRUE',
    ignoreTaskDurationInHeightOutsideTimeline: stored.TASK_IGNORE_DURATION_OUTSIDE_TIMELINE === 'TRUE',
    hideCompletedSubtasks: stored.HIDE_COMPLETED_SUBTASKS === 'true',
    is24HourTimeFormat,
    norimTimeFormat: is24HourTimeFormat ? 'H:mm' : 'hh:mm a',
    ...(firstDay >= 0 && { firstDayNumberForCalendarViews: firstDay }),
  };
}
