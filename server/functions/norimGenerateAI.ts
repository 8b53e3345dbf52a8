import { neighbourhoodOf } from '../networks';
import { writeText } from '../outside/text';
import { Refusal } from '../Refusal';
import { forSignedIn } from './BackendFunction';

const LONGEST_PROMPT = 4000;

export const norimGenerateAI = forSignedIn(async ({ prompt }, { limits, network, settings, who }) => {
  if (typeof prompt !== 'string' || prompt.length > LONGEST_PROMPT)
    throw new Refusal(400, 'The prompt is no short text');
  limits.demand('text', who);
  // Some services take money for each, and anybody can sign up many times.
  limits.demand('textNearby', neighbourhoodOf(network));
  return { result: await writeText(settings, prompt) };
});
