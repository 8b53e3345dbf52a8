/** What a day holds, in the order of its dots. */
export const DAY_MARKS = ['events', 'habits', 'tasks'] as const;

export type DayMark = (typeof DAY_MARKS)[number];

export const markColors: Readonly<Record<DayMark, string>> = {
  events: '#f53c2f',
  habits: '#33b864',
  tasks: '#FFC837',
};
