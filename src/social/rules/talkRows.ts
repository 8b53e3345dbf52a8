import { type DayOf, MINUTE } from '@/dates/rules/days';

interface Said {
  id: string;
  userId: string;
  sentAt: number;
}

export interface TalkRow<Message> {
  message: Message;
  /** Of what one person says within a minute. */
  isFirst: boolean;
  isLast: boolean;
  /** The day begins here, and has its heading above. */
  beginsDay: boolean;
}

/** A conversation as it is read: the oldest first. */
export function talkRows<Message extends Said>(newestFirst: readonly Message[], dayOf: DayOf): TalkRow<Message>[] {
  const goesOn = (message: Message, next?: Message) =>
    !!next &&
    next.userId === message.userId &&
    // Nobody knows whether two of them are the same person.
    next.userId !== 'anonymous' &&
    next.sentAt - message.sentAt < MINUTE &&
    dayOf(next.sentAt) === dayOf(message.sentAt);
  const rows = newestFirst.map((message, at): TalkRow<Message> => {
    const before = newestFirst[at + 1];
    return {
      message,
      isFirst: !before || !goesOn(before, message),
      isLast: !goesOn(message, newestFirst[at - 1]),
      beginsDay: !before || dayOf(before.sentAt) !== dayOf(message.sentAt),
    };
  });
  return rows.reverse();
}
