// The app cuts these texts at dashes, at "__" and at empty lines, so none may stand within an item.

interface Plan {
  /** Words that ask for it. The last plan has none and suits everything. */
  words?: RegExp;
  /**
   * Has to stay a single paragraph, as an empty line begins the next part of the text.
   */
  summary: string;
  /**
   * Written without the leading dash, which `list` adds.
   */
  tasks: string[];
  habits: string[];
}

/**
 * The order decides, as the first plan with a fitting word is taken: "save money every day"
 * contains "day" and gets the plan for a day, not the one for money. A new plan has to stand
 * before the last one, which would take every wish that reaches it.
 */
const plans: Plan[] = [
  {
    words: /daily|day\b|today|morning/i,
    summary: 'A calm day begins with the few things that matter. Do the hardest first and leave room for a break.',
    tasks: [
      'Write down the three most important things for today',
      'Finish the hardest one before lunch',
      'Answer messages in one go',
      'Take a real lunch break away from the screen',
      'Tidy the desk and note what comes tomorrow',
    ],
    habits: ['Plan the day over breakfast', 'Walk for 20 minutes', 'Put the phone away at 10 pm'],
  },
  {
    words: /weight|fit\b|fitness|health|diet/i,
    summary:
      'Small changes that last: eat a little better, move a little more, and look at the trend, not at single days.',
    tasks: [
      'Note your weight and set a goal for three months',
      'Plan the meals of this week',
      'Buy vegetables, fruit and nuts for snacks',
      'Clear sweets and soft drinks out of the kitchen',
      'Choose two kinds of exercise that you enjoy',
      'Ask a friend to join you once a week',
    ],
    habits: [
      'Drink a glass of water before meals',
      'Walk 8000 steps',
      'Eat vegetables twice a day',
      'Sleep eight hours',
    ],
  },
  {
    words: /learn|study|exam|language|read|course/i,
    summary: 'Short and regular beats long and rare. Practise a little each day and test yourself every week.',
    tasks: [
      'Write down what you want to be able to do in three months',
      'Choose one book or course and stay with it',
      'Divide it into weekly steps',
      'Prepare a quiet place to study',
      'Find somebody to practise with',
      'Set a date for a first small test',
    ],
    habits: ['Practise for 20 minutes', 'Repeat what you learned yesterday', 'Write down one question'],
  },
  {
    words: /money|save|saving|budget|debt|loan/i,
    summary: 'First see where the money goes, then let the saving happen by itself.',
    tasks: [
      'List all fixed costs of a month',
      'Cancel subscriptions that you no longer use',
      'Set a goal and a date for it',
      'Open an account for savings only',
      'Set up a standing order for payday',
      'Compare your insurance and energy contracts',
    ],
    habits: ['Write down what you spend', 'Cook at home', 'Wait a day before buying'],
  },
  {
    summary: 'One clear goal, a few first steps, and a little of it every day.',
    tasks: [
      'Write down what it looks like when you are there',
      'List what you need for it',
      'Do the smallest first step today',
      'Ask somebody who has done it before',
      'Divide the way into weekly steps',
      'Look back after two weeks and adjust the plan',
    ],
    habits: ['Work on it for 25 minutes', 'Note what went well today', 'Prepare the next step in the evening'],
  },
];

/**
 * Chosen like the plans, so "launch party" gets the marketing board, which stands before the one
 * for events. The keys of `columns` are the names of the columns, in the order in which they
 * appear; a name that is a whole number would move to the front.
 */
const projects: { words?: RegExp; columns: Record<string, string[]> }[] = [
  {
    words: /market|campaign|launch|brand|advert/i,
    columns: {
      Ideas: ['Collect what customers ask most', 'Look at three competitors', 'Find a slogan'],
      'To do': ['Describe the audience', 'Set goals and a budget', 'Write the texts', 'Design the pictures'],
      'In progress': ['Choose the channels', 'Make a calendar for all posts'],
      Review: ['Let two colleagues read everything'],
      Done: ['Name who is responsible'],
    },
  },
  {
    words: /trip|travel|holiday|vacation|wedding|party|event/i,
    columns: {
      Ideas: ['Collect wishes', 'Compare dates', 'Compare places'],
      'To book': ['Place to stay', 'Way there and back', 'Food'],
      'To prepare': ['List of guests', 'Packing list', 'Budget'],
      Done: ['Tell everybody the date'],
    },
  },
  {
    columns: {
      Ideas: ['Collect ideas with the team', 'Ask who will use it'],
      'To do': ['Write down the goal in one sentence', 'List the steps', 'Set a date for each step'],
      'In progress': ['Begin with the riskiest step'],
      Done: ['Set up this board'],
    },
  },
];

/**
 * The cast holds only while the last entry of each list has no `words`; otherwise a wish that fits
 * nothing would give undefined, and taking it apart would throw. The patterns must do without the
 * flag "g", with which `test` would remember its position from one wish to the next.
 */
const fitting = <T extends { words?: RegExp }>(all: T[], wish: string): T =>
  all.find(({ words }) => !words || words.test(wish)) as T;

/**
 * Gives one line for each item, such as "- Cook at home".
 */
const list = (items: string[]) => items.map((item) => `- ${item}`).join('\n');

/**
 * `wish` is what `writeText` cut out of the prompt, or the whole prompt if it has another form.
 * Upper and lower case make no difference to the choice.
 */
export function samplePlan(wish: string): string {
  const { summary, tasks, habits } = fitting(plans, wish);
  // The empty lines separate the three parts, and within a part single line breaks separate the
  // items. For "pay off a loan" the second part begins with "Tasks:" and "- List all fixed costs
  // of a month".
  return `Summary: ${summary}\n\nTasks:\n${list(tasks)}\n\nHabits:\n${list(habits)}`;
}

/**
 * Gives a board as text: for "our wedding" it begins with the lines "__Ideas__", "--Collect
 * wishes--" and "--Compare dates--".
 */
export function sampleProject(wish: string): string {
  // Each name and each card has a line of its own; an empty line stands only between columns,
  // never between a name and its cards.
  return Object.entries(fitting(projects, wish).columns)
    .map(([name, cards]) => [`__${name}__`, ...cards.map((card) => `--${card}--`)].join('\n'))
    .join('\n\n');
}
