import { Refusal } from '../Refusal';
import type { Settings } from '../settings';
import { samplePlan, sampleProject } from './sampleTexts';

/** What the text service writes for a prompt. Without one, the backend has a few plans of its own. */
export async function writeText({ text: { url, key } }: Pick<Settings, 'text'>, prompt: string): Promise<string> {
  if (!url) {
    const [, project] = /^Make a Trello board for(.*?) with columns/is.exec(prompt) ?? [];
    if (project !== undefined) return sampleProject(project);
    // The app asks for a form, too, whose words say nothing of the wish. Others may just write what they want.
    const [, plan = prompt] = /^make me a plan to(.*?) with summary/is.exec(prompt) ?? [];
    return samplePlan(plan);
  }
  const headers = { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) };
  const signal = AbortSignal.timeout(60_000);
  const reply = await fetch(url, { method: 'POST', headers, body: JSON.stringify({ prompt }), signal }).catch(
    () => null,
  );
  const answer = reply?.ok ? ((await reply.json().catch(() => null)) as { result?: unknown } | null) : null;
  if (typeof answer?.result !== 'string') throw new Refusal(502, 'The text service does not answer');
  return answer.result;
}
