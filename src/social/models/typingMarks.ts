import type firebase from 'firebase/compat/app';
import type { Stop } from '@/device/types';
import { reported } from '@/report';
import type { MessageRecord } from '../records';
import type { Message } from './conversation';

const TYPING_MS = 10_000;

interface Watched {
  me: string;
  /** Where the messages are, and the marks between them. */
  messages: firebase.firestore.CollectionReference;
  /** Somebody has begun or ended. */
  onChange: (uid?: string) => void;
}

interface TypingMarks {
  /** Who is typing, the last one to begin first. */
  uids(): string[];
  /** Who has sent a message isn't typing it any more. */
  learn(arrived: readonly Message[]): void;
  stop: Stop;
}

export const NOBODY_TYPES: TypingMarks = { uids: () => [], learn: () => {}, stop: () => {} };

export function followTyping({ me, messages, onChange }: Watched): TypingMarks {
  /** Since when, by the clock of their device, and what ends it. */
  const typing = new Map<string, { since: number; timer: ReturnType<typeof setTimeout> }>();
  let known: readonly Message[] = [];
  let isLive = false;

  const hasSaid = (uid: string, since: number) => known.some(({ userId, sentAt }) => userId === uid && sentAt >= since);
  const end = (uid: string) => {
    clearTimeout(typing.get(uid)?.timer);
    return typing.delete(uid);
  };

  const stopMarks = messages
    .where('isSystem', '==', true)
    .orderBy('dateCreated', 'desc')
    .limit(5)
    .onSnapshot(
      { includeMetadataChanges: true },
      (marks) => {
        for (const { type, doc } of marks.docChanges()) {
          const { userId, dateCreated } = doc.data() as MessageRecord;
          if (type !== 'added' || !userId || userId === me) continue;
          // What has just come is new, whatever the clock of its device says.
          if (!isLive && dateCreated < Date.now() - TYPING_MS) continue;
          // The message itself may be here before its mark.
          if (hasSaid(userId, dateCreated)) continue;
          end(userId);
          const timer = setTimeout(() => end(userId) && onChange(), TYPING_MS);
          typing.set(userId, { since: dateCreated, timer });
          onChange(userId);
        }
        isLive = !marks.metadata.fromCache;
      },
      reported('following who is typing'),
    );

  return {
    uids: () => [...typing.keys()].reverse(),
    learn(arrived) {
      known = arrived;
      // Also what comes late, below something newer.
      for (const [uid, { since }] of typing) if (hasSaid(uid, since)) end(uid);
    },
    stop() {
      stopMarks();
      for (const { timer } of typing.values()) clearTimeout(timer);
    },
  };
}
