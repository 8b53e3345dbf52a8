import { palette } from './palette';

/** What a day holds, in the order of its dots. */
export const DAY_MARKS = ['events', 'habits', 'tasks'] as const;

export type DayMark = (typeof DAY_MARKS)[number];

/** In a month habits come last: they are shown only by choice, and the others keep their places. */
export const MONTH_MARKS: readonly DayMark[] = ['events', 'tasks', 'habits'];

export const markColors: Readonly<Record<DayMark, string>> = {
  events: palette.red,
  habits: palette.green,
  tasks: '#FFC837',
};
