import type { WeekDayName } from '@/agenda/records';
import type { RoutineCategoryRecord, RoutineTemplateRecord } from '@/habits/records';
import type { Documents, Seed } from './Seed';

const EVERY_DAY: WeekDayName[] = ['SUNDAY', 'MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY', 'SATURDAY'];
const WORK_DAYS = EVERY_DAY.slice(1, 6);
const COLORS: Record<string, string[]> = {
  blue: ['#53A5DB', '#93C7E8'],
  green: ['#33B864', '#8FC49B'],
  orange: ['#EA8655', '#F7C9A6'],
  yellow: ['#F6B63A', '#FFD889'],
  pink: ['#E2739A', '#F5B6C5'],
  violet: ['#8C7BD0', '#C3B8EC'],
};

interface Habit {
  title: string;
  description: string;
  icon: string;
  color: keyof typeof COLORS;
  categories: string[];
  times?: number;
  minutes?: number;
  days?: WeekDayName[];
  at?: string;
  isToQuit?: boolean;
}

const categories: Record<string, Omit<RoutineCategoryRecord, 'id' | 'imageUrl'> & { picture: string }> = {
  essentials: {
    title: 'Essentials',
    description: 'Small habits that carry the day',
    picture: 'picture_coffee',
    isForOnBoarding: true,
  },
  fitness: { title: 'Fitness', description: 'Move a little every day', picture: 'picture_running' },
  mind: { title: 'Mind', description: 'Calm, focus and good sleep', picture: 'picture_meditation' },
  food: { title: 'Food', description: 'Eat and drink well', picture: 'picture_food' },
  learning: { title: 'Learning', description: 'Stay curious', picture: 'picture_books' },
  home: { title: 'Home and people', description: 'Care for your place and those you love', picture: 'picture_house' },
  work: { title: 'Work', description: 'Get the important things done', picture: 'picture_desk' },
};

const habits: Habit[] = [
  {
    title: 'Drink water',
    description: 'Eight glasses over the day',
    icon: 'glass-whiskey',
    color: 'blue',
    times: 8,
    categories: ['essentials', 'food'],
  },
  {
    title: 'Plan the day',
    description: 'Five quiet minutes in the morning',
    icon: 'calendar-alt',
    color: 'yellow',
    at: '08:00 AM',
    categories: ['essentials', 'work'],
  },
  {
    title: 'Take a walk',
    description: 'Twenty minutes of fresh air',
    icon: 'walking',
    color: 'green',
    minutes: 20,
    categories: ['essentials', 'fitness'],
  },
  {
    title: 'Go to bed on time',
    description: 'The next day begins in the evening',
    icon: 'bed',
    color: 'violet',
    at: '10:30 PM',
    categories: ['essentials', 'mind'],
  },
  {
    title: 'Read',
    description: 'Ten pages are enough',
    icon: 'book-open',
    color: 'orange',
    minutes: 20,
    categories: ['essentials', 'learning'],
  },
  {
    title: 'Go running',
    description: 'Three times a week, at your own pace',
    icon: 'running',
    color: 'orange',
    minutes: 30,
    days: ['MONDAY', 'WEDNESDAY', 'SATURDAY'],
    categories: ['fitness'],
  },
  {
    title: 'Stretch',
    description: 'Neck, shoulders and back',
    icon: 'child',
    color: 'pink',
    minutes: 10,
    categories: ['fitness'],
  },
  {
    title: 'Strength training',
    description: 'Twice a week keeps you strong',
    icon: 'dumbbell',
    color: 'blue',
    minutes: 40,
    days: ['TUESDAY', 'FRIDAY'],
    categories: ['fitness'],
  },
  {
    title: 'Ride the bike',
    description: 'To work, or just for fun',
    icon: 'biking',
    color: 'green',
    days: WORK_DAYS,
    categories: ['fitness'],
  },
  {
    title: 'Meditate',
    description: 'Sit, breathe, let go',
    icon: 'pray',
    color: 'violet',
    minutes: 10,
    categories: ['mind'],
  },
  {
    title: 'Write a journal',
    description: 'Three sentences about today',
    icon: 'pen',
    color: 'yellow',
    at: '09:30 PM',
    categories: ['mind'],
  },
  {
    title: 'Be grateful',
    description: 'Name three good things',
    icon: 'heart',
    color: 'pink',
    times: 3,
    categories: ['mind'],
  },
  {
    title: 'Less time on social media',
    description: 'At most twice a day',
    icon: 'mobile-alt',
    color: 'orange',
    times: 2,
    isToQuit: true,
    categories: ['mind'],
  },
  {
    title: 'Eat fruit and vegetables',
    description: 'Five portions a day',
    icon: 'apple-alt',
    color: 'green',
    times: 5,
    categories: ['food'],
  },
  {
    title: 'Cook at home',
    description: 'Simple, fresh and cheaper',
    icon: 'utensils',
    color: 'orange',
    days: WORK_DAYS,
    categories: ['food'],
  },
  {
    title: 'Fewer sweets',
    description: 'One treat a day is fine',
    icon: 'cookie-bite',
    color: 'pink',
    times: 1,
    isToQuit: true,
    categories: ['food'],
  },
  {
    title: 'Learn a language',
    description: 'A quarter of an hour, every day',
    icon: 'globe',
    color: 'blue',
    minutes: 15,
    categories: ['learning'],
  },
  {
    title: 'Play an instrument',
    description: 'Short practice beats rare practice',
    icon: 'guitar',
    color: 'yellow',
    minutes: 20,
    categories: ['learning'],
  },
  {
    title: 'Tidy up for ten minutes',
    description: 'One room at a time',
    icon: 'broom',
    color: 'green',
    minutes: 10,
    categories: ['home'],
  },
  {
    title: 'Call someone you love',
    description: 'Once a week, without a reason',
    icon: 'phone-volume',
    color: 'pink',
    days: ['SUNDAY'],
    categories: ['home'],
  },
  {
    title: 'Water the plants',
    description: 'Twice a week',
    icon: 'leaf',
    color: 'green',
    days: ['WEDNESDAY', 'SUNDAY'],
    categories: ['home'],
  },
  {
    title: 'Deep work',
    description: 'No mail, no phone, one task',
    icon: 'brain',
    color: 'violet',
    minutes: 50,
    days: WORK_DAYS,
    at: '09:00 AM',
    categories: ['work'],
  },
  {
    title: 'Empty the inbox',
    description: 'Answer, file or delete',
    icon: 'inbox',
    color: 'blue',
    days: WORK_DAYS,
    at: '04:30 PM',
    categories: ['work'],
  },
  {
    title: 'Look back on the week',
    description: 'What went well, what comes next?',
    icon: 'chart-bar',
    color: 'yellow',
    days: ['FRIDAY'],
    categories: ['work'],
  },
];

function habitSettings(habit: Habit, userId: string, now: number): RoutineTemplateRecord['routine'] {
  return {
    title: habit.title,
    description: habit.description,
    icon: habit.icon,
    bgColors: COLORS[habit.color],
    isStartHabit: !habit.isToQuit,
    dailyGoal: habit.times ?? 1,
    unit: '',
    userId,
    dateCreated: now,
    chosenDays: habit.days ?? EVERY_DAY,
    recurrenceInterval: 'WEEKLY',
    interval: 1,
    requiredDaysOfMonth: [],
    selectedTime: habit.at ?? null,
    isTimelyRoutine: !!habit.minutes,
    countDuration: habit.minutes ?? null,
    isNewStyleOfRoutines: true,
    hasReminders: false,
  };
}

export function habitTemplates({ file, uidOf, now }: Seed): Documents {
  const documents: Documents = {};
  for (const [id, { picture, ...category }] of Object.entries(categories))
    documents[`routine_categories/${id}`] = { ...category, imageUrl: file(picture), isPublished: true };
  const templates: RoutineTemplateRecord[] = habits.map((habit) => ({
    id: habit.title.toLowerCase().replace(/\W+/g, '_'),
    routine: habitSettings(habit, uidOf('norim'), now),
    reminders: [],
    categoryIds: habit.categories,
    isPublished: true,
  }));
  for (const { id, ...template } of templates) documents[`routine_templates/${id}`] = template;
  // The habit editor's own suggestions.
  documents['ADMIN/ROUTINE_TEMPLATES'] = { routineTemplates: templates };
  return documents;
}

export function habitNamed(title: string, userId: string, now: number): RoutineTemplateRecord['routine'] {
  const habit = habits.find((each) => each.title === title);
  if (!habit) throw new Error(`There is no habit "${title}"`);
  return habitSettings(habit, userId, now);
}
