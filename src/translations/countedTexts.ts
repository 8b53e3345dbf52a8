import type { TextKey } from './AllAppStrings';
import type { PluralForm } from './pluralForm';

/** What stands after a number, in the forms that differ from the text of the table. */
export type CountedTexts = Partial<Record<TextKey, Partial<Record<PluralForm, string>>>>;

/** Texts that are shown after a number. Each language's table has its own forms of them, as `counted`. */
export const countedTexts = {
  points_to_go: { one: 'point to go' },
  days: { one: 'Day' },
  days_left: { one: 'Day left' },
  Day_Streak_cap: {},
  hours: { one: 'Hour' },
  minutes: { one: 'minute' },
  minutes_before: { one: 'minute before' },
  reoccurs_weeks: {},
  reoccurs_months: {},
  reoccurs_years: {},
  remind_hours: {},
  week: { other: 'Weeks' },
  month: { other: 'months' },
  year: { other: 'Years' },
  weekon: { one: 'week on', other: 'weeks on' },
  monthon: { one: 'month on', other: 'months on' },
  yearon: { one: 'year on', other: 'years on' },
  proposal_free_time: { one: 'Schedule this task in your free time for today:' },
  proposal_tomorrow: { one: 'Push this task off until tomorrow:' },
  proposal_every_weeks: {},
  proposal_every_months: {},
} satisfies CountedTexts;
