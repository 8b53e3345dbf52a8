import type {
  NotificationTriggerInput,
  SchedulableNotificationTriggerInput,
} from 'expo-notifications/build/Notifications.types';
import type { NotificationTrigger } from '@/agenda/records';

// The package's own names for them, without loading the package.
type Input = SchedulableNotificationTriggerInput extends infer Each
  ? Each extends { type: infer Type extends string }
    ? Omit<Each, 'type'> & { type: `${Type}` }
    : never
  : never;

/** What the notifications package takes for our trigger. */
export function packageTrigger(trigger: NotificationTrigger, os: 'ios' | 'android'): NotificationTriggerInput {
  return describe(trigger, os) as NotificationTriggerInput;
}

function describe(trigger: NotificationTrigger, os: 'ios' | 'android'): Input {
  const { channelId } = trigger;
  if (!trigger.repeats) return { type: 'date', date: trigger.date, channelId };
  if ('seconds' in trigger) return { type: 'timeInterval', seconds: trigger.seconds, repeats: true, channelId };

  const { weekday, day, month } = trigger;
  // The package throws on texts such as "08".
  const time = { hour: Number(trigger.hour), minute: Number(trigger.minute), channelId };
  if (weekday !== undefined) return { type: 'weekly', weekday, ...time };
  if (day === undefined) return { type: 'daily', ...time };
  if (month !== undefined) return { type: 'yearly', day, month, ...time };
  // On iOS "monthly" refuses day 31 whenever the current month has 30 days.
  return os === 'ios' ? { type: 'calendar', day, repeats: true, ...time } : { type: 'monthly', day, ...time };
}
