import { type DayOf, MINUTE } from '@/dates/rules/days';

interface Said {
  id: string;
  userId: string;
  sentAt: number;
}

export type TalkRow<Message> =
  | { key: string; day: number }
  | {
      key: string;
      message: Message;
      /** Of what one person says within a minute. */
      isFirst: boolean;
      isLast: boolean;
    };

/** A conversation as it is read: the oldest first, each day under its own heading. */
export function talkRows<Message extends Said>(newestFirst: readonly Message[], dayOf: DayOf): TalkRow<Message>[] {
  const rows: TalkRow<Message>[] = [];
  const goesOn = (message: Message, next?: Message) =>
    !!next &&
    next.userId === message.userId &&
    // Nobody knows whether two of them are the same person.
    next.userId !== 'anonymous' &&
    next.sentAt - message.sentAt < MINUTE &&
    dayOf(next.sentAt) === dayOf(message.sentAt);
  for (let at = newestFirst.length - 1; at >= 0; at--) {
    const message = newestFirst[at] as Message;
    const before = newestFirst[at + 1];
    const day = dayOf(message.sentAt);
    if (!before || dayOf(before.sentAt) !== day) rows.push({ key: `day ${day}`, day: message.sentAt });
    const isFirst = !before || !goesOn(before, message);
    rows.push({ key: message.id, message, isFirst, isLast: !goesOn(message, newestFirst[at - 1]) });
  }
  return rows;
}
