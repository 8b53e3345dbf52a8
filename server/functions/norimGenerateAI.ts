import { writeText } from '../outside/text';
import { Refusal } from '../Refusal';
import { forSignedIn } from './BackendFunction';

const LONGEST_PROMPT = 4000;

export const norimGenerateAI = forSignedIn(async ({ prompt }, { limits, settings, who }) => {
  if (typeof prompt !== 'string' || prompt.length > LONGEST_PROMPT)
    throw new Refusal(400, 'The prompt is no short text');
  limits.demand('text', who);
  return { result: await writeText(settings, prompt) };
});
