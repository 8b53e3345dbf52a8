import { Ntrans } from '@/translations/Ntrans';
import { upperFirst } from '@/translations/rules/upperFirst';
import { wordsWithoutName } from '../rules/notices';

const t = Ntrans.getAll();

/** What Norim says in notices, around titles and names. They are stored in English, for whoever reads them. */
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
  t.marked_task_done,
  t.liked_your_post,
  t.challenges_you,
  t.you_accepted_invite,
].map((phrase) => ({ phrase, parts: phrase.toLowerCase().split('___') }));

/** Below the sender's name, in the reader's language. Titles, names and what people wrote stay. */
export function noticeWords(text: string, sender?: string): string {
  const words = wordsWithoutName(text, sender);
  const lower = words.toLowerCase();
  for (const { phrase, parts } of PHRASES) {
    const [before = '', after] = parts;
    const end = after === undefined ? before.length : lower.lastIndexOf(after);
    if (!lower.startsWith(before) || end < before.length) continue;
    const said = Ntrans.getT(phrase).replace('___', () => words.slice(before.length, end));
    return upperFirst(said) + words.slice(end + (after?.length ?? 0));
  }
  return words;
}
