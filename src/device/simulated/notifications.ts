import type { LocalNotificationContent, NotificationTrigger } from '@/agenda/records';
import { channel } from '@/data/channel';
import { randomUuid } from '@/data/randomUuid';
import { nextRing } from '../rules/nextRing';
import type { Access, Facts, Message, Notifications } from '../types';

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
  /** No other phone has it: the backend tells only one person by each. */
  address: randomUuid(),
  access: 'undetermined' as Access,
  scheduled: [] as SimulatedNotification[],
  /** Rung or pushed; they wait to be tapped. */
  shown: [] as { identifier: string; content: Message }[],
  /** When each last rang, or was scheduled. */
  lastRings: {} as Record<string, number>,
  lastId: 0,
});

export function simulateNotifications(facts: Pick<Facts, 'os'>, app: { isAway(): boolean; comeBack(): void }) {
  const received = channel<[Message]>();
  const opened = channel<[Message]>();
  let missedTap: Message | null = null;

  const ringOf = ({ identifier, trigger }: SimulatedNotification) =>
    nextRing(trigger, new Date(controls.lastRings[identifier] ?? Date.now()));

  const forget = (identifier: string) => {
    controls.scheduled = controls.scheduled.filter((each) => each.identifier !== identifier);
    delete controls.lastRings[identifier];
  };

  const deliver = (identifier: string, content: Message) => {
    controls.shown.push({ identifier, content });
    if (!app.isAway()) received.tell(content);
  };

  /** `onRing` hears each moment before its notification rings. */
  const ringUntil = (when: Date, onRing: (at: Date) => void = () => {}) => {
    for (;;) {
      const due = controls.scheduled
        .flatMap((each) => {
          const at = ringOf(each);
          return at && at <= when ? [{ ...each, at }] : [];
        })
        .sort((one, other) => one.at.getTime() - other.at.getTime())[0];
      if (!due) return;
      onRing(due.at);
      if (due.trigger.repeats) controls.lastRings[due.identifier] = due.at.getTime();
      else forget(due.identifier);
      if (controls.access === 'granted') deliver(due.identifier, asMessage(due.content));
    }
  };

  /** After the clock was put back, what has rung since rings again. */
  const ringAgainFrom = (now: Date) => {
    for (const [identifier, last] of Object.entries(controls.lastRings))
      controls.lastRings[identifier] = Math.min(last, now.getTime());
  };

  const controls = {
    ...fresh(),
    fireUntil: (when: Date) => ringUntil(when),
    open: (identifier: string) => {
      const waiting = controls.shown.find((each) => each.identifier === identifier);
      const scheduled = controls.scheduled.find((each) => each.identifier === identifier);
      const message = waiting?.content ?? (scheduled && asMessage(scheduled.content));
      if (!message) throw new Error(`No notification has the identifier ${identifier}`);
      controls.shown = controls.shown.filter((each) => each !== waiting);
      app.comeBack();
      if (opened.hasListeners()) opened.tell(message);
      else missedTap = message;
    },
    push: (message: Omit<Message, 'isPush'>) => deliver(`push-${++controls.lastId}`, { ...message, isPush: true }),
  };

  const notifications: Notifications = {
    access: async () => controls.access,
    ask: async () => {
      if (controls.access === 'undetermined') controls.access = 'granted';
      return controls.access;
    },
    makeChannel: async () => {},
    schedule: async (content, trigger) => {
      const now = new Date();
      if (isRefused(trigger, facts.os, now)) return null;
      const identifier = `notification-${++controls.lastId}`;
      controls.scheduled.push({ identifier, content, trigger });
      controls.lastRings[identifier] = now.getTime();
      if (facts.os === 'ios' && controls.scheduled.length > MOST_ON_IOS) {
        const ring = (each: SimulatedNotification) => ringOf(each)?.getTime() ?? Number.POSITIVE_INFINITY;
        const latest = controls.scheduled.reduce((last, each) => (ring(each) > ring(last) ? each : last));
        forget(latest.identifier);
      }
      return identifier;
    },
    scheduled: async () =>
      controls.scheduled.map(({ identifier, content }) => ({ identifier, content: asMessage(content) })),
    cancel: async (identifier) => forget(identifier),
    clearShown: async () => {
      controls.shown = [];
    },
    clearBadge: () => {},
    pushTokens: async () => ({ device: `device ${controls.address}`, relay: `relay ${controls.address}` }),
    onReceived: received.on,
    onOpened: (listener) => {
      const missed = missedTap;
      missedTap = null;
      if (missed) listener(missed);
      return opened.on(listener);
    },
  };

  const reset = () => {
    Object.assign(controls, fresh());
    missedTap = null;
  };
  return { device: notifications, controls, ringUntil, ringAgainFrom, reset };
}
