import type { GoalRecord } from '@/folders/records';
import { Ntrans } from '@/translations/Ntrans';
import { generateGoal, generateProject } from './generating';
import { readWeek, wordsOnWeek } from './week';

export interface Command {
  title: string;
  /** Words, or a new folder. Null: nothing came of it. Rejects when nobody answers. */
  run: () => Promise<string | GoalRecord | null>;
}

/** An answer at once would seem thoughtless. */
const THINKING_MS = 2000;

async function answerOnWeek(): Promise<string> {
  const [history] = await Promise.all([readWeek(), new Promise((thought) => setTimeout(thought, THINKING_MS))]);
  return wordsOnWeek(history);
}

/** What the assistant can be asked for. */
export function commands(): Command[] {
  const t = Ntrans.getAll();
  return [
    { title: t.AI_SUGGESTION_INSIGHTS_how_am_i_doing_this_week, run: answerOnWeek },
    { title: t.AI_SUGGESTION_HELP_ME_PLAN_MY_DAY, run: () => generateGoal(', Make me a daily plan') },
    { title: t.AI_SUGGESTION_GENERATE_GOAL, run: () => generateGoal('lose weight') },
    { title: t.AI_SUGGESTION_GENERATE_PROJECT, run: () => generateProject('Marketing Campaign') },
  ];
}
