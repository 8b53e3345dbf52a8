import type firebase from 'firebase/compat/app';
import { FieldValue, firestore } from '@/data/backend';
import type { Stop } from '@/device/types';
import { reported } from '@/report';
import type { MessageThreadRecord, NotificationRecord } from '../records';

interface SeenMarks {
  /** The person sees the messages, or doesn't any more. */
  setSeen(isSeen: boolean): void;
  stop: Stop;
}

interface Marked {
  me: string;
  /** What the notices of the conversation's messages have in common. */
  notices: Partial<NotificationRecord>;
  /** Only what two people write to each other is marked itself. */
  thread?: firebase.firestore.DocumentReference;
}

/** What comes while somebody looks on is read, on their other devices too. */
export function followSeenMarks({ me, notices, thread }: Marked): SeenMarks {
  let unread = firestore().collection(`users/${me}/notifications`).where('isRead', '==', false);
  for (const [field, value] of Object.entries(notices)) unread = unread.where(field, '==', value);

  const follow = (): Stop[] => [
    unread.limit(20).onSnapshot(({ docs }) => {
      for (const { ref } of docs) ref.update({ isRead: true }).catch(reported('marking a notice as read'));
    }, reported('following notices of messages')),
    thread?.onSnapshot((stored) => {
      const { usersWithUnreadMessages } = (stored.data() ?? {}) as Partial<MessageThreadRecord>;
      if (!usersWithUnreadMessages?.includes(me)) return;
      const change = { usersWithUnreadMessages: FieldValue.arrayRemove(me) };
      thread.update(change).catch(reported('marking a thread as read'));
    }, reported('following a thread')) ?? (() => {}),
  ];

  let stops: Stop[] = [];
  const stop = () => {
    for (const each of stops) each();
    stops = [];
  };
  return {
    setSeen(isSeen) {
      if (isSeen && !stops.length) stops = follow();
      else if (!isSeen) stop();
    },
    stop,
  };
}
