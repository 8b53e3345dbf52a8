import { AUTOMATION_NAME } from '@/projects/records';
import { AllAppStrings as t } from '../AllAppStrings';
import { apart } from './apart';
import type { Say } from './languageTables';
import { upperFirst } from './upperFirst';

/** What Norim says to others, around titles and names. It is stored in English, for whoever reads it. */
const PHRASES = [
  t.invited_you_to_their_board,
  t.invited_you_to_event,
  t.joined_folder,
  t.added_new_to_folder,
  t.new_message,
  t.asks_into_team,
  t.has_joined_your_goal,
  t.has_joined_your_board,
  t.is_in_your_team,
  t.added_you_to_task,
  t.commented_on_task,
  t.commented_on_post,
  t.sent_you_message,
  t.marked_task_done,
  t.liked_your_post,
  t.challenges_you,
  t.you_accepted_invite,
  t.you_were_set_to_be_notified,
  t.marked_this_task_done,
  t.marked_task_as_completed,
  t.marked_task_as_incomplete,
  t.added_task_on,
].map((phrase) => ({ phrase, parts: phrase.toLowerCase().split('___') }));

const BY_RULE = `${AUTOMATION_NAME}: `;
const REWARD = t.you_earned_a_point;

/** In the reader's language. Titles, names and what people wrote stay. */
export function sayStored(text: string, say: Say): string {
  if (text.startsWith(BY_RULE)) return BY_RULE + sayStored(text.slice(BY_RULE.length), say);
  if (text.endsWith(REWARD)) return sayStored(text.slice(0, -REWARD.length), say) + say(REWARD);
  const lower = text.toLowerCase();
  for (const { phrase, parts } of PHRASES) {
    const [before = '', after] = parts;
    const end = after === undefined ? before.length : lower.lastIndexOf(after);
    if (!lower.startsWith(before) || end < before.length) continue;
    const words = say(phrase);
    const said = words.replace('___', () => apart(text.slice(before.length, end), words));
    return upperFirst(said) + text.slice(end + (after?.length ?? 0));
  }
  return text;
}
