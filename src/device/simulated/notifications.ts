import type { LocalNotificationContent, NotificationTrigger } from '@/agenda/records';
import type { Access, Facts, Message, Notifications } from '../types';
import { channel } from './channel';
import { nextRing } from './nextRing';

export interface SimulatedNotification {
  identifier: string;
  content: LocalNotificationContent;
  trigger: NotificationTrigger;
}

/** An iPhone forgets all but the soonest. */
const MOST_ON_IOS = 64;

const daysIn = (month: number) => new Date(2000, month + 1, 0).getDate();

/** What the phones' own schedulers turn down. */
function isRefused(trigger: NotificationTrigger, os: Facts['os'], now: Date): boolean {
  if (!trigger.repeats) return trigger.date <= now.getTime();
  if ('seconds' in trigger) return trigger.seconds < 60;
  const { day, month } = trigger;
  if (day === undefined) return false;
  if (month !== undefined) return day > daysIn(month);
  return os === 'android' && day > daysIn(now.getMonth());
}

const asMessage = ({ title, body, data }: LocalNotificationContent): Message => ({ title, body, data, isPush: false });

const fresh = () => ({
  access: 'undetermined' as Access,
  scheduled: [] as SimulatedNotification[],
  /** Rung or pushed; they wait to be tapped. */
  shown: [] as { identifier: string; content: Message }[],
  /** When each last rang, or was scheduled. */
  lastRings: {} as Record<string, number>,
  lastId: 0,
});

export function simulateNotifications(facts: Pick<Facts, 'os'>, app: { isAway(): boolean; comeBack(): void }) {
  const received = channel<Message>();
  const opened = channel<Message>();
  let missedTap: Message | null = null;

  const ringOf = ({ identifier, trigger }: SimulatedNotification) =>
    nextRing(trigger, new Date(hand.lastRings[identifier] ?? Date.now()));

  const forget = (identifier: string) => {
    hand.scheduled = hand.scheduled.filter((each) => each.identifier !== identifier);
    delete hand.lastRings[identifier];
  };

  const deliver = (identifier: string, content: Message) => {
    hand.shown.push({ identifier, content });
    if (!app.isAway()) received.tell(content);
  };

  /** `onRing` hears each moment before its notification rings. */
  const ringUntil = (when: Date, onRing: (at: Date) => void = () => {}) => {
    for (;;) {
      const due = hand.scheduled
        .flatMap((each) => {
          const at = ringOf(each);
          return at && at <= when ? [{ ...each, at }] : [];
        })
        .sort((one, other) => one.at.getTime() - other.at.getTime())[0];
      if (!due) return;
      onRing(due.at);
      if (due.trigger.repeats) hand.lastRings[due.identifier] = due.at.getTime();
      else forget(due.identifier);
      if (hand.access === 'granted') deliver(due.identifier, asMessage(due.content));
    }
  };

  /** After the clock was put back, what has rung since rings again. */
  const ringAgainFrom = (now: Date) => {
    for (const [identifier, last] of Object.entries(hand.lastRings))
      hand.lastRings[identifier] = Math.min(last, now.getTime());
  };

  const hand = {
    ...fresh(),
    fireUntil: (when: Date) => ringUntil(when),
    open: (identifier: string) => {
      const waiting = hand.shown.find((each) => each.identifier === identifier);
      const scheduled = hand.scheduled.find((each) => each.identifier === identifier);
      const message = waiting?.content ?? (scheduled && asMessage(scheduled.content));
      if (!message) throw new Error(`No notification has the identifier ${identifier}`);
      hand.shown = hand.shown.filter((each) => each !== waiting);
      app.comeBack();
      if (opened.hasListeners()) opened.tell(message);
      else missedTap = message;
    },
    push: (message: Omit<Message, 'isPush'>) => deliver(`push-${++hand.lastId}`, { ...message, isPush: true }),
  };

  const notifications: Notifications = {
    access: async () => hand.access,
    ask: async () => {
      if (hand.access === 'undetermined') hand.access = 'granted';
      return hand.access;
    },
    makeChannel: async () => {},
    schedule: async (content, trigger) => {
      const now = new Date();
      if (isRefused(trigger, facts.os, now)) return null;
      const identifier = `notification-${++hand.lastId}`;
      hand.scheduled.push({ identifier, content, trigger });
      hand.lastRings[identifier] = now.getTime();
      if (facts.os === 'ios' && hand.scheduled.length > MOST_ON_IOS) {
        const ring = (each: SimulatedNotification) => ringOf(each)?.getTime() ?? Number.POSITIVE_INFINITY;
        const latest = hand.scheduled.reduce((last, each) => (ring(each) > ring(last) ? each : last));
        forget(latest.identifier);
      }
      return identifier;
    },
    scheduled: async () =>
      hand.scheduled.map(({ identifier, content }) => ({ identifier, content: asMessage(content) })),
    cancel: async (identifier) => forget(identifier),
    clearBadge: () => {},
    pushTokens: async () => ({ device: 'simulated-device', relay: 'simulated-relay' }),
    onReceived: received.on,
    onOpened: (listener) => {
      const missed = missedTap;
      missedTap = null;
      if (missed) listener(missed);
      return opened.on(listener);
    },
  };

  const reset = () => {
    Object.assign(hand, fresh());
    missedTap = null;
  };
  return { device: notifications, hand, ringUntil, ringAgainFrom, reset };
}
