import { palette } from './palette';

/** What a day holds, in the order of its dots. */
export const DAY_MARKS = ['events', 'habits', 'tasks'] as const;

export type DayMark = (typeof DAY_MARKS)[number];

export const markColors: Readonly<Record<DayMark, string>> = {
  events: palette.red,
  habits: palette.green,
  tasks: '#FFC837',
};
