/*
 * Turns a table of ready-made goals into documents under `goal_templates/`, keyed by path and
 * returned to the caller. `goalTemplates` pairs each path with the document that `goalTemplate`
 * makes from the entry, and adds a date that keeps the order of the table. The helper copies the
 * plain texts and expands the short forms: picture names become file addresses with captions,
 * habit titles become whole habits, and a line of text becomes a weekly reminder. The seed
 * supplies the addresses, the admin's user id and the current time.
 */
import type { GoalTemplateRecord } from '@/creation/records';
import { habitNamed } from './habitTemplates';
import type { Documents, Seed } from './Seed';

/**
 * The picked fields are stored as they stand, while the added ones are short forms for
 * `goalTemplate`. Because the pictures are keyed by file name, a goal can't show the same picture
 * twice, and their order is the order in which they are written. To change the main image, move
 * another entry to the top.
 */
type GoalTemplate = Pick<
  GoalTemplateRecord,
  'title' | 'description' | 'duration' | 'tasks' | 'notes' | 'milestones'
> & {
  /** With their captions; the first one is on the card. */
  pictures: Record<string, string>;
  /**
   * Each title is looked up through `habitNamed`. The type allows any string, so a misspelt title
   * passes the compiler.
   */
  habits: string[];
  /**
   * Leave it out for goals without a number to reach, such as `calm_mind`. If it is there, it
   * needs both the number and its unit, as 2000 and `€` in `dream_trip`.
   */
  target?: { endGoal: number; unit: string };
  /** Each Sunday evening. */
  reminder?: string;
};

/** The first ones are the first that people see. */
const templates: Record<string, GoalTemplate> = {
  alps: {
    title: 'Hike across the Alps',
    description: 'Three easy walks a week, one rest day more than you think, and a first long day in the hills.',
    duration: 3,
    pictures: {
      picture_hiking: 'The evening light up there',
      picture_hut: 'The first hut, 2,100 m',
      picture_mountains: 'Cold feet, clear water',
    },
    habits: ['Go for a walk', 'Exercise'],
    tasks: [
      'Choose the route and the week',
      'Book the huts',
      'Break in the boots',
      'Weigh the full rucksack',
      'Tell somebody where you will be',
    ],
    notes: [
      'Packing list: two shirts, one warm jacket, rain cover, plasters, cash for the huts',
      'Turn back if a storm comes. The mountain will still be there.',
      'What I want to see on the way',
    ],
    milestones: ['Walk 15 km without sore feet', 'Carry the full rucksack for a day', 'Sleep one night in a hut'],
    reminder: 'Look at the weather and choose the next walk',
  },
  half_marathon: {
    title: 'Run a half marathon',
    description: 'From your first five kilometres to the finish line, slowly enough to enjoy it.',
    duration: 4,
    pictures: {
      picture_running: 'Light legs',
      picture_forest: 'The long run on Sunday',
      picture_food: 'Eat well, run well',
    },
    habits: ['Exercise', 'Work out'],
    tasks: [
      'Choose a race and sign up',
      'Buy good running shoes',
      'Find somebody to run with',
      'Mark the four long runs in the calendar',
      'Plan the day of the race',
    ],
    notes: [
      'If I can’t talk, I’m running too fast',
      'One day of rest after each long run',
      'Nothing new on race day: old shoes, usual breakfast',
    ],
    milestones: ['5 km without a break', '10 km', '16 km', 'Race day'],
    target: { endGoal: 21, unit: 'km' },
  },
  new_language: {
    title: 'Learn a new language',
    description: 'A little every day, and your first real conversation in half a year.',
    duration: 6,
    pictures: {
      picture_talk: 'Two coffees and an hour of talk',
      picture_city: 'Ask for the way, and understand the answer',
      picture_books: 'A book in the original',
    },
    habits: ['Learn something new', 'Listen to podcast'],
    tasks: [
      'Choose a course',
      'Find a partner to talk to',
      'Set the phone to the new language',
      'Watch a film without subtitles',
      'Write a letter by hand',
    ],
    notes: ['Mistakes are part of it', 'Learn whole sentences, not single words', 'Words I keep forgetting'],
    milestones: ['The first 500 words', 'Order a meal', 'Talk for ten minutes'],
    reminder: 'Arrange the next talk with your language partner',
  },
  guitar: {
    title: 'Play guitar for friends',
    description: 'Ten minutes a day beat two hours on Sunday. In half a year you know three songs by heart.',
    duration: 6,
    pictures: {
      picture_guitar: 'Always within reach, never in its case',
      picture_camping: 'The first concert',
      picture_coffee: 'Ten minutes after breakfast',
    },
    habits: ['Learn to play a musical instrument'],
    tasks: ['Borrow or buy a guitar', 'Learn to tune it', 'Choose three songs', 'Record yourself once a month'],
    notes: ['Sore fingertips pass after two weeks', 'Songs I would love to play'],
    milestones: ['Change between G, C and D', 'One whole song', 'Play for somebody'],
    target: { endGoal: 3, unit: 'songs' },
  },
  dream_trip: {
    title: 'Save for a dream trip',
    description: 'Put something aside each month, and look forward to it all year.',
    duration: 12,
    pictures: {
      picture_beach: 'That is where I’ll be reading',
      picture_savings: 'A little each month',
      picture_balloon: 'Once in a lifetime',
    },
    habits: ['Cook something new', 'Check on my goals'],
    tasks: [
      'Choose where to go',
      'Work out what it costs',
      'Open a savings account',
      'Set up a monthly transfer',
      'See how long the passport is valid',
      'Book the journey',
    ],
    notes: ['Out of season it often costs half', 'What I can do without this year'],
    milestones: ['A quarter saved', 'Half saved', 'Tickets booked'],
    target: { endGoal: 2000, unit: '€' },
    reminder: 'Enter what you have put aside',
  },
  calm_mind: {
    title: 'Feel calmer',
    description: 'Three months of small steps for body and mind. None takes longer than a cup of tea.',
    duration: 3,
    pictures: {
      picture_meditation: 'Breathe in, breathe out',
      picture_forest: 'No phone, no plan',
      picture_garden: 'Five minutes in the sun',
    },
    habits: ['Meditate', 'Go for a walk', 'Sleep for eight hours'],
    tasks: [
      'Find the phone a bed outside the bedroom',
      'Make a quiet corner at home',
      'Keep one evening a week free',
      'Say no to one thing',
    ],
    notes: ['What makes me calm, and what doesn’t?', 'Missed a day? Begin again today.'],
    milestones: ['Ten quiet mornings', 'A month of good sleep', 'A whole weekend offline'],
  },
  books: {
    title: 'Read twelve books',
    description: 'One a month, and a few lines about each, so that they stay with you.',
    duration: 12,
    pictures: {
      picture_books: 'The next three',
      picture_coffee: 'Twenty pages before the day begins',
      picture_shelf: 'There is room for more',
    },
    habits: ['Read'],
    tasks: [
      'Put the first book beside the bed',
      'Get a library card',
      'Ask three friends for their favourite',
      'Start a list of books to come',
    ],
    notes: ['It is fine to stop after fifty pages', 'The best sentence of the month'],
    milestones: ['Three books', 'Six books', 'One that a friend has chosen'],
    target: { endGoal: 12, unit: 'books' },
  },
  garden: {
    title: 'Grow your own vegetables',
    description: 'From a few seeds on the window sill to a salad of your own. A balcony is enough.',
    duration: 5,
    pictures: {
      picture_vegetables: 'Dinner grows here',
      picture_food: 'The first salad',
      picture_garden: 'Flowers for the bees',
    },
    habits: ['Nature time', 'Eat fruits and veggies'],
    tasks: [
      'See where the sun falls, and for how long',
      'Choose three easy kinds, such as radishes, beans and lettuce',
      'Buy soil and pots',
      'Sow on the window sill',
      'Plant the seedlings out after the last frost',
    ],
    notes: ['What I sowed, and when', 'Water in the morning, at the roots'],
    milestones: ['The first green tips', 'Everything is planted out', 'A salad from my own bed'],
    reminder: 'Pull the weeds and look for snails',
  },
  tidy_home: {
    title: 'Clear out the house',
    description: 'One room after the other. What you don’t use makes somebody else happy.',
    duration: 2,
    pictures: {
      picture_shelf: 'Everything has its place',
      picture_house: 'Room to breathe',
      picture_desk: 'An empty desk on Monday',
    },
    habits: ['Tidy the house', 'Donate'],
    tasks: [
      'Begin with one drawer',
      'Label three boxes: keep, give away, throw away',
      'Go through the wardrobe',
      'Go through the cellar',
      'Take the second box to the charity shop',
    ],
    notes: ['If I haven’t missed it for a year, it can go', 'Who would be glad of what?'],
    milestones: ['One empty shelf', 'The wardrobe closes by itself', 'I can see the cellar floor'],
  },
  new_job: {
    title: 'Find a job you like',
    description: 'Find out what you want, show what you can do, and talk to the right people.',
    duration: 4,
    pictures: {
      picture_desk: 'Work that I look forward to',
      picture_city: 'Twenty minutes by bike',
      picture_talk: 'Ask people who do it already',
    },
    habits: ['Make task lists', 'Learn something new'],
    tasks: [
      'Write down ten moments when work was fun',
      'Bring the CV up to date',
      'Ask two colleagues what I am good at',
      'Write to five companies',
      'Practise an interview with a friend',
    ],
    notes: ['What the new job must have, and what would be nice', 'Questions I want to ask them'],
    milestones: ['The CV is ready', 'The first interview', 'An offer'],
    reminder: 'Answer letters, and write one more application',
  },
};

/**
 * Depends on nothing but the seed and the table, and makes new documents at each call, so a caller
 * may change the result without touching the templates' own entries at the top level. The lists of
 * tasks, notes and milestones are still those of the table, since the copy is shallow.
 */
export function goalTemplates(seed: Seed): Documents {
  // `index` is taken off the date, so each goal is a little older than the one above it: `alps`
  // gets `now`, `half_marathon` `now - 1`, and `new_job`, the tenth, `now - 9`. Newest first is
  // thus the order of the table, and a new goal placed at the top becomes the newest. The keys
  // must not look like whole numbers, because an object lists those before all others. The date is
  // added here, not in the helper, as only this place knows the index.
  const stored = Object.entries(templates).map(([id, template], index) => [
    `goal_templates/${id}`,
    { ...goalTemplate(template, seed), dateCreated: seed.now - index },
  ]);
  // Makes one object of the pairs. With two equal paths the later would win, but the paths come
  // from the keys of a single object and so differ.
  return Object.fromEntries(stored);
}

/**
 * Shared by all reminders; each adds only its own text. The week is counted from Sunday as 1, not
 * from 0 as `Date.getDay` does. Since the spread copies these values, a change here reaches every
 * goal that has a reminder. It is read when `goalTemplates` runs, which must be after the module
 * has loaded, as a `const` can't be read before its own line.
 */
const SUNDAY_EVENING = {
  isRecurrent: true,
  reminderInterval: 'WEEK',
  currentSelectedWeekDay: 1,
  selectedHour: 18,
  selectedMinute: 0,
};

/**
 * Naming the four short forms keeps them out of `template`, whose remaining fields are spread into
 * the result. Otherwise `pictures`, `habits`, `target` and `reminder` would be stored beside the
 * fields made from them. A new short form has to be named here for the same reason.
 */
function goalTemplate({ pictures, habits, target, reminder, ...template }: GoalTemplate, { file, uidOf, now }: Seed) {
  // The first picture is used twice, alone as `imageUrl` and again in `images` with its caption.
  // What a goal lacks becomes an empty list or null, so the keys are the same for all. `guitar`
  // gives `isQuantifiable` true, 3, `songs` and no reminders; `garden` gives false, null, null and
  // one reminder, on Sunday at 18:00. The habits are made out to the admin and dated `now`, each
  // with an empty list of reminders of its own.
  return {
    ...template,
    imageUrl: file(Object.keys(pictures)[0] ?? ''),
    images: Object.entries(pictures).map(([name, caption]) => ({ url: file(name), caption })),
    routines: habits.map((title) => ({ routine: habitNamed(title, uidOf('norim'), now), reminders: [] })),
    reminders: reminder ? [{ ...SUNDAY_EVENING, reminderText: reminder }] : [],
    bgColors: ['#53A5DB', '#93C7E8'],
    labelsArray: [],
    isQuantifiable: !!target,
    endGoal: target?.endGoal ?? null,
    unit: target?.unit ?? null,
    userId: uidOf('norim'),
    isPublished: true,
  };
}
