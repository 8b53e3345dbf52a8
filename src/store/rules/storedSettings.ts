import type { DurationItem, WeekDay } from '@/agenda/records';

/** What people choose for this device. */
export interface Settings {
  isDark: boolean;
  /** Plain surfaces in place of raised ones. */
  isFlat: boolean;
  /** The main colour and the deeper one beside it. */
  colors: string[];
  fontFamily: string;
  /** A picture behind the screens. */
  wallpaper: string | null;
  /** Warm gradients behind the screens. */
  isImmersive: boolean;

  /** Such as "DD-MMM-YYYY". */
  dateFormat: string;
  is24Hours: boolean;
  /** From 0, which is Sunday. */
  firstDayOfWeek: number;

  isHapticsOn: boolean;
  /** The home screen's menu offers it. */
  isFocusTimeOn: boolean;
  hidesCompletedHabits: boolean;
  hidesCompletedSubtasks: boolean;
  /** Tasks are of one height, however long they take, but on the timeline. */
  ignoresTaskDuration: boolean;
  hasReviewedApp: boolean;

  /** How long a new task takes, if nobody says so. */
  taskDuration: DurationItem | null;
  /** What the add menu begins with: the id of a kind. */
  firstKindToAdd: string | null;
  /** After a new task the add menu is there for the next one. */
  staysOpenForNextTask: boolean;

  /** Ids of the phone's calendars whose events are shown. Null: all. */
  shownCalendars: string[] | null;
  /** The same of an iPhone's reminder lists. */
  shownReminderLists: string[] | null;
  /** Where new events go. Null: the phone decides. */
  calendarToSaveTo: string | null;

  /** Before each item of the day, in place of mornings and evenings. */
  remindsOfEveryItem: boolean;
  minutesBeforeItems: number;
  /** "ROUTINES", "TASKS", "EVENTS". */
  remindedKinds: string[];
  /** Null: all. */
  remindedWeekdays: WeekDay[] | null;
  /** Such as "09:40 am". */
  reminderTimes: { morning: string; evening: string };
  /** What a new streak of a habit brings. */
  streakStyle: StreakStyle;
}

export type StreakStyle = 'ELABORATIVE' | 'SIMPLE' | 'NONE';
const STREAK_STYLES: Record<StreakStyle, string> = { ELABORATIVE: 'true', SIMPLE: 'false', NONE: 'NONE' };

interface StoredAs<Value> {
  key: string;
  read: (text: string | null | undefined) => Value;
  /** Null takes the key away. */
  write: (value: Value) => string | null;
}

const flag = (key: string): StoredAs<boolean> => ({
  key,
  read: (text) => text === 'TRUE',
  write: (isOn) => (isOn ? 'TRUE' : 'FALSE'),
});

const text = (key: string, usual: string): StoredAs<string> => ({
  key,
  read: (stored) => stored || usual,
  write: (value) => value,
});

/** Null for what can't be read. */
function parsed<Value>(text: string | null | undefined): Value | null {
  try {
    return JSON.parse(text || 'null');
  } catch {
    return null;
  }
}

/** Without a list everything is on. When everything is off, it holds a word that nothing is called by. */
const choice = (key: string): StoredAs<string[] | null> => ({
  key,
  read: (text) => {
    const list = parsed<string[]>(text);
    return list?.length ? list.filter((id) => id !== 'NONE') : null;
  },
  write: (list) => list && JSON.stringify(list.length ? list : ['NONE']),
});
const remindedKinds = choice('SCHEDULE_ITEM_TO_BE_REMINDER_FOR');

/** How each setting stands in the local store. A new one is a row here and a line above. */
export const storedAs: { [Name in keyof Settings]: StoredAs<Settings[Name]> } = {
  isDark: { key: 'isDarkMode', read: (text) => (text || 'true') === 'true', write: String },
  isFlat: {
    key: 'USER_FLAT_LAYOUT',
    read: (text) => ['1', 'FALSE'].includes(text || '1'),
    write: (isFlat) => (isFlat ? '1' : '0'),
  },
  colors: {
    key: 'APP_COLORS',
    read: (text) => {
      const [main = '', deep = main] = (text || '#53A5DB:#1B8DC1').split(':');
      return [main, deep];
    },
    write: ([main, deep = main]) => `${main}:${deep}`,
  },
  fontFamily: text('CUSTOM_FONT', 'Poppins'),
  wallpaper: { key: 'WALLPAPER', read: (text) => text || null, write: (picture) => picture },
  isImmersive: { key: 'IMMERSIVE', read: Boolean, write: (isOn) => (isOn ? 'IMMERSIVE' : null) },

  dateFormat: {
    key: 'dateDisplayFormat',
    // It was once offered with the hour in place of the year.
    read: (text) => text?.replace('H24', 'yyyy') || 'DD-MMM-YYYY',
    write: String,
  },
  is24Hours: flag('IS_24_HOUR_TIME_FORMAT'),
  firstDayOfWeek: {
    key: 'CURRENT_FIRST_DAY_OF_WEEK',
    read: (text) => Math.max(0, Number.parseInt(text ?? '', 10) || 0),
    write: String,
  },

  isHapticsOn: { ...flag('HAPTICS_ENABLED'), read: (text) => text !== 'FALSE' },
  isFocusTimeOn: flag('FOCUS_TIME_ENABLED'),
  hidesCompletedHabits: flag('HIDE_COMPLETED_ROUTINES_FROM_MY_SCHEDULE'),
  hidesCompletedSubtasks: { key: 'HIDE_COMPLETED_SUBTASKS', read: (text) => text === 'true', write: String },
  ignoresTaskDuration: flag('TASK_IGNORE_DURATION_OUTSIDE_TIMELINE'),
  hasReviewedApp: flag('HAS_REVIEWED_THE_APP'),

  taskDuration: {
    key: 'DEFAULT_TASK_DURATION',
    read: (text) => (text === 'NONE' ? null : (parsed<DurationItem>(text) ?? { hours: 0, minutes: 30 })),
    write: (duration) => (duration ? JSON.stringify(duration) : 'NONE'),
  },
  firstKindToAdd: {
    key: 'DEFAULT_CREATION_OPTION',
    read: (text) => parsed<{ id?: string }>(text)?.id ?? null,
    write: (id) => id && JSON.stringify({ id }),
  },
  staysOpenForNextTask: flag('SHOULD_STAY_OPEN'),

  shownCalendars: choice('USER_CALENDAR_PREFERENCES'),
  shownReminderLists: choice('USER_APPLE_REMINDERS_PREFERENCES'),
  calendarToSaveTo: { key: 'SAVED_CALENDAR_ID', read: (text) => text || null, write: (id) => id },

  remindsOfEveryItem: flag('REMIND_ME_FOR_EVERY_SCHEDULE_ITEM'),
  minutesBeforeItems: {
    key: 'TOTAL_MINUTES_TO_REMIND_BEFORE_SCHEDULED_ITEM',
    read: (text) => Number(text) || 5,
    write: String,
  },
  remindedKinds: { ...remindedKinds, read: (text) => remindedKinds.read(text) ?? ['ROUTINES', 'TASKS', 'EVENTS'] },
  remindedWeekdays: {
    key: 'WHICH_DAYS_ARE_ON_FOR_SCHEDULED_ITEMS',
    read: (text) => parsed<WeekDay[]>(text),
    write: (days) => days && JSON.stringify(days),
  },
  reminderTimes: {
    key: 'SAVED_CHECKIN_DATES',
    read: (text) => {
      const [morning, evening] = (text ?? '').split('##');
      return { morning: morning || '09:40 am', evening: evening || '8:20 pm' };
    },
    write: ({ morning, evening }) => `${morning}##${evening}`,
  },
  streakStyle: {
    key: 'IS_STREAK_CELEBRATION_STYLE_ELABORATIVE',
    read: (text) => (text === 'NONE' ? 'NONE' : (text || 'true') === 'true' ? 'ELABORATIVE' : 'SIMPLE'),
    write: (style) => STREAK_STYLES[style],
  },
};

export type StoredTexts = { [key: string]: string | null | undefined };

/** Browsers are always light and flat. A wallpaper covers the warm gradients. */
export function settingsFrom(stored: StoredTexts, os: 'ios' | 'android' | 'web'): Settings {
  const entries = Object.entries(storedAs).map(([name, { key, read }]) => [name, read(stored[key])]);
  const chosen: Settings = Object.fromEntries(entries);
  return {
    ...chosen,
    isDark: chosen.isDark && os !== 'web',
    isFlat: chosen.isFlat || os === 'web',
    isImmersive: chosen.isImmersive && !chosen.wallpaper,
  };
}
