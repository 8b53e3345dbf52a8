import { ANONYMOUS, type PostRecord } from '@/social/records';
import { likeWords } from '@/social/rules/notices';
import type { Person, Plain } from '../access/caller';
import { holds, isId, isLinked } from '../access/people';
import type { Backend } from '../Backend';
import { answerJson, type Call } from '../http';
import { mayRing, mayRingForFriend, mayTell, tooMany } from '../limits';
import { askerOf, customerOf } from '../networks';
import { hiddenAuthorOf } from '../queues/authors';
import { push, senderName } from '../queues/push';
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
    const { postId } = (message.data ?? {}) as Plain;
    // Its readers may not know whose a post is: no answer tells what else its author was told, or whether they have a phone.
    const isHidden = message.to === ANONYMOUS;
    const to = isHidden ? hiddenAuthorOf(backend.documents.look, postId) : message.to;
    if (!mayTell(backend.limits, caller.uid, isId(message.to) ? message.to : undefined)) throw tooMany();
    await letOthersIn(askerOf(call.request));
    const right = isId(to) && typeof message.body === 'string' ? rightTo(backend, caller.uid, to, message) : null;
    if (!isId(to) || !right) {
      data.push({ status: 'error', message: 'Not allowed' });
      continue;
    }
    const hasDevice = !!(await backend.data.read(`users/${to}/private/integrations`))?.expoToken;
    if (!hasDevice && !isHidden) {
      data.push({ status: 'error', message: 'There is no device' });
      continue;
    }
    data.push({ status: 'ok' });
    // Of strangers all together make a phone ring only so often.
    const network = customerOf(call.request);
    const mayHear = () =>
      right.isLinked ? mayRingForFriend(backend.limits, caller.uid, to) : mayRing(backend.limits, network, to);
    const isRinging = hasDevice && mayHear();
    const { goalId } = (message.data ?? {}) as Plain;
    await backend.data.change(async (change) => {
      // Who writes posts hears of likes from strangers, and of nothing else.
      const words = right.post ? likeWords(await senderName(change, caller.uid), right.post) : String(message.body);
      const notice = { userId: caller.uid, text: words.slice(0, MOST_OF_TEXT), goalId };
      // To tell nobody takes as long, or one would find out whose a post is by whose phone doesn't ring any more.
      return push(change, { ...backend, network }, { askedBy: caller.uid, to: [isRinging ? to : ANONYMOUS], notice });
    });
  }
  answerJson(call.response, 200, { data });
}

interface Right {
  isLinked?: boolean;
  /** They may only say that they like it. */
  post?: PostRecord;
}

function rightTo({ documents }: Backend, from: string, to: string, message: Plain): Right | null {
  const { look, find } = evidenceIn(documents);
  const { postId, messageThreadId } = (message.data ?? {}) as Plain;
  const post = isId(postId) ? (look(`posts/${postId}`) as PostRecord | null) : null;
  // Else everybody could try out whose it is.
  if (message.to === ANONYMOUS) return post && { post };
  if (isLinked(look, find, from, to)) return { isLinked: true };
  const people = isId(messageThreadId) ? look(`message_threads/${messageThreadId}`)?.users_array : null;
  if (holds(people, from) && holds(people, to)) return {};
  return post?.userId === to && !post.isIncognito ? { post } : null;
}
