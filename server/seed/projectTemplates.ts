import { BOARD_TYPE, type GoalRecord, NO_DEADLINE } from '@/folders/records';
import { newFolderFields } from '@/folders/rules/newFolderFields';
import type { CustomFieldRecord } from '@/projects/records';
import type { TaskRecord } from '@/tasks/records';
import type { Documents, Seed } from './Seed';

const TODO = '#4ab6d9';
const DOING = '#E5A433';
const DONE = '#93B535';

interface ProjectTemplate {
  title: string;
  /** What it is for; then, in a line of its own, how to use it. */
  description: string;
  background: string;
  columns: [title: string, color: string, cards: string[]][];
  fields?: Record<string, CustomFieldRecord['type']>;
}

const templates: Record<string, ProjectTemplate> = {
  kitchen: {
    title: 'Kitchen renovation',
    description:
      'From the first measurements to the last tile: trades, deliveries and decisions, week by week.\n' +
      'Start with the plan, invite your fitter, and move each delivery along as it arrives. Fields hold prices and phone numbers.',
    background: 'background_noon',
    columns: [
      [
        'Plan',
        TODO,
        [
          'Measure the room twice',
          'Draw where the sockets go',
          'Get three offers',
          'Set the budget',
          'Choose the tiles',
        ],
      ],
      ['Ordered', DOING, ['Worktop', 'Oven and hob']],
      ['Built', DONE, ['Take out the old kitchen']],
    ],
    fields: { Price: 'NUMBER', Phone: 'TEXT' },
  },
  event: {
    title: 'Wedding in the garden',
    description:
      'Guests, tables, music and the plan for rain. Made for two people who share the work.\n' +
      'Give each card to one of you, with a date. Whatever hangs on somebody else waits in the middle.',
    background: 'background_dusk',
    columns: [
      [
        'To do',
        '#E2739A',
        ['Write the guest list', 'Rent tables and lanterns', 'Taste the cake', 'Plan for rain', 'Write the vows'],
      ],
      ['Waiting for an answer', DOING, ['Ask the band', 'Ask the neighbours for their meadow']],
      ['Done', '#6DB384', ['Choose a date']],
    ],
    fields: { Price: 'NUMBER' },
  },
  lessons: {
    title: 'Weekly lessons',
    description:
      'Prepare, teach, correct: one column for each step, with a card for every class.\n' +
      'Move the cards on as the week goes by. On Friday the first column is free for the next one.',
    background: 'background_paper',
    columns: [
      ['Prepare', '#5D87AA', ['Class 7: fractions with pizza', 'Class 9: reading a city map']],
      ['Teach', '#3FBFA0', ['Class 8: experiments with light']],
      ['Correct', DONE, ['Class 7: last week’s test']],
      ['Done', '#8C7BD0', []],
    ],
    fields: { Room: 'TEXT' },
  },
  moving: {
    title: 'Moving house',
    description:
      'Everything from the first box to the new doorbell, sorted by what has to happen when.\n' +
      'Invite whoever helps, and let them pick their cards. Set the dates backwards from moving day.',
    background: 'background_dawn',
    columns: [
      [
        'Before',
        TODO,
        ['Give notice', 'Order a van', 'Collect boxes', 'Sort out what can go', 'Have the post forwarded'],
      ],
      ['Moving day', DOING, ['Read the meters', 'Hand over the keys', 'Feed the helpers']],
      ['After', DONE, ['Tell everybody the new address', 'Put the name on the doorbell', 'Invite the neighbours']],
    ],
  },
  website: {
    title: 'Launch a website',
    description:
      'From the first idea to the first visitors, without losing the thread.\n' +
      'Collect freely on the left, and keep no more than three things in progress.',
    background: 'background_sea',
    columns: [
      ['Ideas', '#8C7BD0', ['Collect examples we like', 'Write down what visitors look for']],
      [
        'To do',
        TODO,
        ['Draw the start page', 'Write the texts', 'Choose pictures', 'Find an address', 'Try it on an old phone'],
      ],
      ['In progress', DOING, ['Agree on colours and type']],
      ['Done', DONE, ['Choose a name']],
    ],
    fields: { Link: 'TEXT' },
  },
  team_week: {
    title: 'Team board',
    description:
      'What the team is working on this week, and what comes next.\n' +
      'On Monday fill the second column together. Nothing is done before somebody else has looked at it.',
    background: 'background_mountains',
    columns: [
      ['Backlog', '#5D87AA', ['Improve the handbook', 'Try out the new tool']],
      ['This week', TODO, ['Prepare the Monday meeting', 'Answer the customer’s questions']],
      ['In progress', DOING, ['Write the report']],
      ['Review', '#8C7BD0', []],
      ['Done', DONE, []],
    ],
    fields: { Hours: 'NUMBER' },
  },
};

export function projectTemplates(seed: Seed): Documents {
  const stored = Object.entries(templates).map(([id, template]) => [
    `project_templates/template_${id}`,
    projectTemplate(template, seed),
  ]);
  return Object.fromEntries(stored);
}

function projectTemplate(
  { title, description, background, columns, fields = {} }: ProjectTemplate,
  { file, uidOf, now }: Seed,
) {
  const stored = columns.map(([name, color], i) => ({ id: i + 1, title: name, text: name, color, tasks: [] }));
  const goal: Partial<Omit<GoalRecord, 'id'>> & { id: null } = {
    ...newFolderFields(uidOf('norim'), now),
    id: null,
    title,
    description,
    type: 'PROJECT',
    typeCode: BOARD_TYPE.PROJECT,
    submittedByUserId: uidOf('norim'),
    isFromTemplate: true,
    access_level: 'PRIVATE',
    hasDeadLine: false,
    deadLineDate: NO_DEADLINE,
    bgColors: [],
    fixedGoalBackground: file(background),
    totalRoutines: 0,
    columns: stored,
    customFields: Object.entries(fields).map(([name, type]) => ({ id: name.toLowerCase(), title: name, type })),
  };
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
  return { goal: JSON.stringify(goal), tasks: JSON.stringify(tasks) };
}
