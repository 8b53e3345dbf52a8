import type { GoalTemplateRecord } from '@/creation/records';
import { BOARD_TYPE, type GoalRecord, NO_DEADLINE } from '@/folders/records';
import type { TaskRecord } from '@/tasks/records';
import { habitNamed } from './habitTemplates';
import type { Documents, Seed } from './Seed';

type GoalTemplate = Pick<
  GoalTemplateRecord,
  'title' | 'description' | 'duration' | 'tasks' | 'notes' | 'milestones'
> & {
  pictures: string[];
  habits: string[];
  target?: { endGoal: number; unit: string };
};

const goals: Record<string, GoalTemplate> = {
  half_marathon: {
    title: 'Run a half marathon',
    description: 'From the first five kilometres to the finish line',
    duration: 4,
    pictures: ['picture_running', 'picture_mountains', 'picture_food'],
    habits: ['Exercise', 'Work out'],
    tasks: ['Choose a race and sign up', 'Buy good running shoes', 'Find somebody to run with', 'Plan the race day'],
    notes: ['Run slowly enough to talk', 'One day of rest after each long run'],
    milestones: ['5 km without a break', '10 km', '16 km', 'Race day'],
    target: { endGoal: 21, unit: 'km' },
  },
  new_language: {
    title: 'Learn a new language',
    description: 'Hold your first real conversation in half a year',
    duration: 6,
    pictures: ['picture_books', 'picture_city', 'picture_coffee'],
    habits: ['Learn something new', 'Read'],
    tasks: ['Choose a course', 'Find a partner to talk to', 'Watch a film in the new language', 'Write a letter'],
    notes: ['Mistakes are part of it', 'Learn whole sentences, not single words'],
    milestones: ['The first 500 words', 'Order a meal', 'Talk for ten minutes'],
  },
  dream_trip: {
    title: 'Save for a dream trip',
    description: 'Put something aside each month and look forward to it',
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
  },
  calm_mind: {
    title: 'Feel calmer',
    description: 'Three months of small steps for body and mind',
    duration: 3,
    pictures: ['picture_meditation', 'picture_forest', 'picture_garden'],
    habits: ['Meditate', 'Go for a walk', 'Sleep for eight hours'],
    tasks: ['Put the phone out of the bedroom', 'Find a quiet corner', 'Keep one evening a week free'],
    notes: ['What makes me calm? What doesn’t?'],
    milestones: ['Ten days in a row', 'A whole month'],
  },
};

const TODO = '#4ab6d9';
const DOING = '#E5A433';
const DONE = '#93B535';

interface ProjectTemplate {
  title: string;
  description: string;
  background: string;
  columns: [title: string, color: string, cards: string[]][];
}

const projects: Record<string, ProjectTemplate> = {
  website: {
    title: 'Launch a website',
    description: 'From the first idea to the first visitors',
    background: 'background_paper',
    columns: [
      ['Ideas', '#8C7BD0', ['Collect examples we like', 'Write down what visitors look for']],
      ['To do', TODO, ['Draw the start page', 'Write the texts', 'Choose pictures', 'Find an address']],
      ['In progress', DOING, ['Agree on colours and type']],
      ['Done', DONE, ['Choose a name']],
    ],
  },
  event: {
    title: 'Plan an event',
    description: 'A party, a wedding or a conference, without forgetting anything',
    background: 'background_dusk',
    columns: [
      ['To do', TODO, ['Write the guest list', 'Book the place', 'Order food and drinks', 'Send the invitations']],
      ['Waiting for an answer', '#EA8655', ['Ask the band']],
      ['In progress', DOING, ['Set the budget']],
      ['Done', DONE, ['Choose a date']],
    ],
  },
  moving: {
    title: 'Move house',
    description: 'Everything from the first box to the doorbell',
    background: 'background_dawn',
    columns: [
      ['Before', TODO, ['Give notice', 'Order a van', 'Collect boxes', 'Sort out what can go']],
      ['Moving day', DOING, ['Read the meters', 'Hand over the keys', 'Feed the helpers']],
      ['After', DONE, ['Tell everybody the new address', 'Invite the neighbours']],
    ],
  },
  team_week: {
    title: 'Team board',
    description: 'What the team is working on this week',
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

export function folderTemplates(seed: Seed): Documents {
  const documents: Documents = {};
  for (const [id, template] of Object.entries(goals)) documents[`goal_templates/${id}`] = goalTemplate(template, seed);
  for (const [id, template] of Object.entries(projects))
    documents[`project_templates/template_${id}`] = projectTemplate(template, seed);
  return documents;
}

function goalTemplate({ pictures, habits, target, ...template }: GoalTemplate, { file, uidOf, now }: Seed) {
  return {
    ...template,
    imageUrl: file(pictures[0] ?? ''),
    images: pictures.map((name) => ({ url: file(name), caption: '' })),
    routines: habits.map((title) => ({ routine: habitNamed(title, uidOf('norim'), now), reminders: [] })),
    reminders: [],
    bgColors: ['#53A5DB', '#93C7E8'],
    labelsArray: [],
    isQuantifiable: !!target,
    endGoal: target?.endGoal ?? null,
    unit: target?.unit ?? null,
    dateCreated: now,
    userId: uidOf('norim'),
    isPublished: true,
  };
}

function projectTemplate({ title, description, background, columns }: ProjectTemplate, { file, uidOf, now }: Seed) {
  const stored = columns.map(([name, color], i) => ({ id: i + 1, title: name, text: name, color, tasks: [] }));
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
