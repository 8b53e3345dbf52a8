/*
 * Turns two tables, one of goals and one of projects, into template documents keyed by their path.
 * `folderTemplates` walks both tables and gives each entry to its own helper. A goal becomes a
 * plain nested document with its pictures, habits and reminder filled in. A project becomes two
 * JSON strings, one for the board with its columns and one for the cards, which are tied together
 * by column numbers. The admin owns the templates of both kinds, and the seed supplies file
 * addresses, user ids and the current time.
 */
import type { GoalTemplateRecord } from '@/creation/records';
import { BOARD_TYPE, type GoalRecord, NO_DEADLINE } from '@/folders/records';
import type { TaskRecord } from '@/tasks/records';
import { habitNamed } from './habitTemplates';
import type { Documents, Seed } from './Seed';

/**
 * The picked fields go into the document unchanged. Those added below are shorthand that
 * `goalTemplate` takes out and replaces with stored fields.
 */
type GoalTemplate = Pick<
  GoalTemplateRecord,
  'title' | 'description' | 'duration' | 'tasks' | 'notes' | 'milestones'
> & {
  /**
   * File names for `file`. The first one also becomes the template's main image, so changing the
   * order changes that image.
   */
  pictures: string[];
  /**
   * Titles for `habitNamed`; being plain strings, they are not checked by the compiler.
   */
  habits: string[];
  /**
   * Only for goals that can be counted. The number and its unit come together, so neither can be
   * given alone.
   */
  target?: { endGoal: number; unit: string };
  /** Each Sunday evening. */
  reminder?: string;
};

/** The first ones are the first that people see. */
const goals: Record<string, GoalTemplate> = {
  alps: {
    title: 'Hike across the Alps',
    description: 'Three easy walks a week, one rest day more than you think, and a first long day in the hills.',
    duration: 3,
    pictures: ['picture_hiking', 'picture_hut', 'picture_mountains'],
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
      'Turn back if the storm comes. The mountain stays.',
      'What I want to see on the way',
    ],
    milestones: ['Walk 15 km without sore feet', 'Carry the full rucksack for a day', 'Sleep one night in a hut'],
    reminder: 'Look at the weather and choose the next walk',
  },
  half_marathon: {
    title: 'Run a half marathon',
    description: 'From the first five kilometres to the finish line, slowly enough to enjoy it.',
    duration: 4,
    pictures: ['picture_running', 'picture_forest', 'picture_food'],
    habits: ['Exercise', 'Work out'],
    tasks: ['Choose a race and sign up', 'Buy good running shoes', 'Find somebody to run with', 'Plan the race day'],
    notes: ['Run slowly enough to talk', 'One day of rest after each long run'],
    milestones: ['5 km without a break', '10 km', '16 km', 'Race day'],
    target: { endGoal: 21, unit: 'km' },
  },
  new_language: {
    title: 'Learn a new language',
    description: 'A little every day, and your first real conversation in half a year.',
    duration: 6,
    pictures: ['picture_books', 'picture_city', 'picture_coffee'],
    habits: ['Learn something new', 'Read'],
    tasks: [
      'Choose a course',
      'Find a partner to talk to',
      'Set the phone to the new language',
      'Watch a film without subtitles',
      'Write a letter',
    ],
    notes: ['Mistakes are part of it', 'Learn whole sentences, not single words'],
    milestones: ['The first 500 words', 'Order a meal', 'Talk for ten minutes'],
    reminder: 'Call your language partner',
  },
  guitar: {
    title: 'Play three songs on the guitar',
    description: 'Ten minutes a day beat two hours on Sunday. After half a year you play for friends.',
    duration: 6,
    pictures: ['picture_guitar', 'picture_camping', 'picture_coffee'],
    habits: ['Learn to play a musical instrument'],
    tasks: ['Borrow or buy a guitar', 'Learn to tune it', 'Choose three songs', 'Record yourself once a month'],
    notes: ['Sore fingertips go away after two weeks', 'Songs I would love to play'],
    milestones: ['Change between G, C and D', 'The first whole song', 'Play for somebody'],
    target: { endGoal: 3, unit: 'songs' },
  },
  dream_trip: {
    title: 'Save for a dream trip',
    description: 'Put something aside each month, and look forward to it all year.',
    duration: 12,
    pictures: ['picture_beach', 'picture_balloon', 'picture_savings'],
    habits: ['Cook something new', 'Make task lists'],
    tasks: [
      'Choose where to go',
      'Work out what it costs',
      'Open a savings account',
      'Book the journey',
      'Check the passport',
    ],
    notes: ['Travelling out of season costs half'],
    milestones: ['A quarter saved', 'Half saved', 'Tickets booked'],
    target: { endGoal: 2000, unit: '€' },
    reminder: 'Put this month’s part aside',
  },
  calm_mind: {
    title: 'Feel calmer',
    description: 'Three months of small steps for body and mind. None takes longer than a cup of tea.',
    duration: 3,
    pictures: ['picture_meditation', 'picture_forest', 'picture_garden'],
    habits: ['Meditate', 'Go for a walk', 'Sleep for eight hours'],
    tasks: ['Put the phone out of the bedroom', 'Find a quiet corner', 'Keep one evening a week free'],
    notes: ['What makes me calm? What doesn’t?'],
    milestones: ['Ten days in a row', 'A whole month'],
  },
  books: {
    title: 'Read twelve books',
    description: 'One a month, and a few lines about each, so that they stay with you.',
    duration: 12,
    pictures: ['picture_books', 'picture_coffee', 'picture_shelf'],
    habits: ['Read'],
    tasks: [
      'Put the first book beside the bed',
      'Get a library card',
      'Ask three friends for their favourite',
      'Start a list of books to come',
    ],
    notes: ['It is fine to stop after fifty pages', 'The best sentence of the month'],
    milestones: ['Three books', 'Half of them', 'One in another language'],
    target: { endGoal: 12, unit: 'books' },
  },
  garden: {
    title: 'Grow your own vegetables',
    description: 'From a few seeds on the window sill to a salad of your own. A balcony is enough.',
    duration: 5,
    pictures: ['picture_garden', 'picture_food', 'picture_house'],
    habits: ['Nature time', 'Eat fruits and veggies'],
    tasks: [
      'See where the sun falls, and for how long',
      'Choose three easy kinds: radishes, beans, lettuce',
      'Buy soil and pots',
      'Sow on the window sill',
      'Move the seedlings outside after the last frost',
    ],
    notes: ['When I sowed what', 'Water in the morning, at the root'],
    milestones: ['The first green', 'Everything is outside', 'The first own salad'],
    reminder: 'Water the plants and look for snails',
  },
  tidy_home: {
    title: 'Clear out the house',
    description: 'One room after the other. What you don’t use makes somebody else happy.',
    duration: 2,
    pictures: ['picture_shelf', 'picture_house', 'picture_desk'],
    habits: ['Tidy the house', 'Donate'],
    tasks: [
      'Begin with one drawer',
      'Three boxes: keep, give away, throw away',
      'The wardrobe',
      'The cellar',
      'Take the second box to the charity shop',
    ],
    notes: ['If I haven’t missed it for a year, it can go'],
    milestones: ['The first empty shelf', 'All wardrobes', 'The cellar door closes again'],
  },
  new_job: {
    title: 'Find a job you like',
    description: 'Find out what you want, show what you can do, and talk to the right people.',
    duration: 4,
    pictures: ['picture_desk', 'picture_city', 'picture_balloon'],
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
 * Columns at a similar stage share these colours across the projects. A column that should stand
 * out gives its own colour instead.
 */
const TODO = '#4ab6d9';
const DOING = '#E5A433';
const DONE = '#93B535';

/**
 * Holds the cards inside their columns, which is easier to write; `projectTemplate` takes the two
 * apart.
 */
interface ProjectTemplate {
  title: string;
  description: string;
  background: string;
  /**
   * The order counts twice: a column's place gives its id, and a card's place gives its position.
   * A column may have no cards, as the last one of `lessons`; it is still stored, but adds no
   * task.
   */
  columns: [title: string, color: string, cards: string[]][];
}

/**
 * The keys get a prefix in the path: `kitchen` is stored at `project_templates/template_kitchen`.
 */
const projects: Record<string, ProjectTemplate> = {
  kitchen: {
    title: 'Kitchen renovation',
    description: 'From the first measurements to the last tile: trades, deliveries and decisions, week by week.',
    background: 'background_noon',
    columns: [
      ['Plan', TODO, ['Measure the room twice', 'Draw where the sockets go', 'Get three offers', 'Set the budget']],
      ['Ordered', DOING, ['Worktop', 'Oven and hob']],
      ['Built', DONE, ['Take out the old kitchen']],
    ],
  },
  event: {
    title: 'Wedding in the garden',
    description: 'Guests, tables, music and the plan for rain. Made for two people who share the work.',
    background: 'background_dusk',
    columns: [
      ['To do', '#E2739A', ['Write the guest list', 'Rent tables and lanterns', 'Taste the cake', 'Plan for rain']],
      ['Waiting for an answer', DOING, ['Ask the band', 'Ask the neighbours for their meadow']],
      ['Done', '#6DB384', ['Choose a date']],
    ],
  },
  lessons: {
    title: 'Weekly lessons',
    description: 'Prepare, teach, correct: one column for each step, with a card for every class.',
    background: 'background_paper',
    columns: [
      ['Prepare', '#5D87AA', ['Class 7: fractions with pizza', 'Class 9: a walk through the city map']],
      ['Teach', '#3FBFA0', ['Class 8: experiments with light']],
      ['Correct', DONE, ['Class 7: last week’s test']],
      ['Done', '#8C7BD0', []],
    ],
  },
  moving: {
    title: 'Moving house',
    description: 'Everything from the first box to the doorbell, sorted by what has to happen when.',
    background: 'background_dawn',
    columns: [
      ['Before', TODO, ['Give notice', 'Order a van', 'Collect boxes', 'Sort out what can go']],
      ['Moving day', DOING, ['Read the meters', 'Hand over the keys', 'Feed the helpers']],
      ['After', DONE, ['Tell everybody the new address', 'Invite the neighbours']],
    ],
  },
  website: {
    title: 'Launch a website',
    description: 'From the first idea to the first visitors, without losing the thread.',
    background: 'background_sea',
    columns: [
      ['Ideas', '#8C7BD0', ['Collect examples we like', 'Write down what visitors look for']],
      ['To do', TODO, ['Draw the start page', 'Write the texts', 'Choose pictures', 'Find an address']],
      ['In progress', DOING, ['Agree on colours and type']],
      ['Done', DONE, ['Choose a name']],
    ],
  },
  team_week: {
    title: 'Team board',
    description: 'What the team is working on this week, and what comes next.',
    background: 'background_mountains',
    columns: [
      ['Backlog', '#5D87AA', ['Improve the handbook', 'Try out the new tool']],
      ['This week', TODO, ['Prepare the Monday meeting', 'Answer the customer’s questions']],
      ['In progress', DOING, ['Write the report']],
      ['Review', '#8C7BD0', []],
      ['Done', DONE, []],
    ],
  },
};

/**
 * Both kinds share one object without clashing, as their paths begin with different collections.
 */
export function folderTemplates(seed: Seed): Documents {
  const documents: Documents = {};
  // Each goal is dated one unit earlier than the one before: `alps` at `now`, `half_marathon` at
  // `now - 1`, `new_language` at `now - 2`. Sorted by date with the newest first, they keep the
  // order of the table. That works because an object lists its string keys as they were written; a
  // key that looks like a whole number would jump to the front.
  for (const [index, [id, template]] of Object.entries(goals).entries())
    documents[`goal_templates/${id}`] = { ...goalTemplate(template, seed), dateCreated: seed.now - index };
  // Unlike the goals, the projects all carry the same date, `now`, so their dates say nothing
  // about their order.
  for (const [id, template] of Object.entries(projects))
    documents[`project_templates/template_${id}`] = projectTemplate(template, seed);
  return documents;
}

/**
 * The part that all weekly reminders have in common; `goalTemplate` adds the text. Sunday is 1 in
 * this count, while `Date.getDay` would give 0. The constant stands below `folderTemplates` but is
 * read only when that function runs, so the function must not be called before this module has
 * loaded.
 */
const SUNDAY_EVENING = {
  isRecurrent: true,
  reminderInterval: 'WEEK',
  currentSelectedWeekDay: 1,
  selectedHour: 18,
  selectedMinute: 0,
};

/**
 * The four shorthand fields are named so that they drop out of `template`; what remains is copied
 * as it is. A field newly added to `GoalTemplate` would therefore land in the document, unless it
 * is named here as well.
 */
function goalTemplate({ pictures, habits, target, reminder, ...template }: GoalTemplate, { file, uidOf, now }: Seed) {
  // Missing parts are stored as empty lists or null, not left out, so each template has the same
  // keys. `half_marathon` has a target and no reminder: it gets `isQuantifiable` true, 21, `km`
  // and an empty `reminders`. `alps` is the other way round: false, two nulls and one reminder at
  // 18:00. Each habit is wrapped together with its own list of reminders, which starts empty.
  return {
    ...template,
    imageUrl: file(pictures[0] ?? ''),
    images: pictures.map((name) => ({ url: file(name), caption: '' })),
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

/**
 * Splits a project into its board and its cards. Both are built from the same `columns`, so the
 * numbers that link them agree.
 */
function projectTemplate({ title, description, background, columns }: ProjectTemplate, { file, uidOf, now }: Seed) {
  // Ids count from one, in the order of the table. The name is stored as both `title` and `text`.
  // `tasks` stays empty here because the cards travel in their own list.
  const stored = columns.map(([name, color], i) => ({ id: i + 1, title: name, text: name, color, tasks: [] }));
  // `Omit` takes away the record's own type for `id` so that null can stand in its place. As the
  // rest is `Partial`, the compiler does not report a field that is forgotten here, unlike one
  // with a wrong type.
  const goal: Partial<Omit<GoalRecord, 'id'>> & { id: null } = {
    id: null,
    title,
    description,
    type: 'PROJECT',
    typeCode: BOARD_TYPE.PROJECT,
    userId: uidOf('norim'),
    submittedByUserId: uidOf('norim'),
    isFromTemplate: true,
    access_level: 'PRIVATE',
    dateCreated: now,
    lastUpdated: now,
    isCompleted: false,
    isMarkedCompletedByOwner: false,
    createdByGoalMate: false,
    hasDeadLine: false,
    deadLineDate: NO_DEADLINE,
    bgColors: [],
    fixedGoalBackground: file(background),
    totalImages: 0,
    totalNotes: 0,
    totalReadings: 0,
    totalTasks: 0,
    totalRoutines: 0,
    totalUsers: 1,
    rank: -1,
    columns: stored,
  };
  // One flat list for all columns. `columnId` has to be `i + 1`, as in `stored`, or cards would
  // point to the wrong column; `position` starts again from zero in each. In `kitchen`, "Get three
  // offers" gets column 1 and position 2, "Oven and hob" column 2 and position 1, seven cards in
  // all. Each card also carries a copy of its column, with `tasks` set to null, so a column
  // renamed in only one place would no longer match.
  const tasks: Partial<TaskRecord>[] = columns.flatMap(([, , cards], i) =>
    cards.map((text, position) => ({
      text,
      userId: null,
      usersArray: [],
      isCompleted: false,
      dateCreated: now,
      lastUpdated: now,
      columnId: i + 1,
      position,
      chosenTaskStatus: { ...stored[i], tasks: null },
    })),
  );
  // Both parts are strings, so a reader has to parse them. JSON keeps the null values, such as the
  // board's `id`, whereas an undefined one would vanish.
  return { goal: JSON.stringify(goal), tasks: JSON.stringify(tasks) };
}
