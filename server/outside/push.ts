import type { Person, Plain } from '../access/caller';
import { holds, isId, isLinked } from '../access/people';
import type { Backend } from '../Backend';
import { answerJson, type Call } from '../http';
import { mayTell, tooMany } from '../limits';
import { push } from '../queues/push';
import { Refusal } from '../Refusal';
import { evidenceIn } from '../store/evidence';
import { letOthersIn } from '../store/slices';
import { readList } from './readList';

const MOST_AT_ONCE = 100;
const MOST_OF_TEXT = 1000;

/** People name the receiver by uid; only the backend knows the devices. */
export async function relayPushes(backend: Backend, call: Call, caller: Person): Promise<void> {
  const messages = await readList(call.request);
  if (messages.length > MOST_AT_ONCE) throw new Refusal(400, 'Too many messages at once');
  const data: { status: 'ok' | 'error'; message?: string }[] = [];
  for (const message of messages) {
    const { to } = message;
    if (!mayTell(backend.limits, caller.uid, isId(to) ? to : undefined)) throw tooMany();
    await letOthersIn();
    if (!isId(to) || typeof message.body !== 'string' || !mayPush(backend, caller.uid, to, message.data)) {
      data.push({ status: 'error', message: 'Not allowed' });
      continue;
    }
    if (!(await backend.data.read(`users/${to}/private/integrations`))?.expoToken) {
      data.push({ status: 'error', message: 'There is no device' });
      continue;
    }
    const { goalId } = (message.data ?? {}) as Plain;
    const notice = { userId: caller.uid, text: message.body.slice(0, MOST_OF_TEXT), goalId };
    await backend.data.change((change) => push(change, backend, { askedBy: caller.uid, to: [to], notice }));
    data.push({ status: 'ok' });
  }
  answerJson(call.response, 200, { data });
}

/** Who knows the other one may. Of strangers all together make a phone ring only so often. */
function mayPush({ documents, limits }: Backend, from: string, to: string, about: unknown): boolean {
  const { look, find } = evidenceIn(documents);
  const { postId, messageThreadId } = (about ?? {}) as Plain;
  const people = isId(messageThreadId) ? look(`message_threads/${messageThreadId}`)?.users_array : null;
  const isAuthor = isId(postId) && look(`posts/${postId}`)?.userId === to;
  const hasReason = isAuthor || (holds(people, from) && holds(people, to));
  return (hasReason && limits.take('unasked', to)) || isLinked(look, find, from, to);
}
