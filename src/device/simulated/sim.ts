import { asOldStore, keptTexts } from '../browser/keptTexts';
import { listen } from '../browser/listen';
import type { Device, Facts, Widget, WidgetState } from '../types';
import { simulateApp } from './app';
import { simulateCalendar } from './calendar';
import { simulateClock } from './clock';
import { factsOf } from './facts';
import { simulateFiles } from './files';
import { keptFiles } from './keptFiles';
import { simulateNetwork } from './network';
import { simulateNotifications } from './notifications';
import { makeRecorder } from './record';
import { simulateVerbs } from './verbs';

export type Sim = ReturnType<typeof simulatePhone>;

declare global {
  /** For tests and for the browser's console. */
  var sim: Sim;
}

/**
 * A phone in a page or a test: it keeps everything in plain lists and can be driven. What a phone keeps over a
 * restart survives a reload.
 */
export function simulatePhone(address: string, backendOrigin: () => string) {
  const facts = factsOf(address);
  const stock = Object.getOwnPropertyDescriptors(facts);
  // Each kind of phone remembers its own things, so two people can sign in side by side.
  const name = `norim-${facts.os}${facts.tablet ? '-tablet' : ''}`;
  const store = keptTexts(`${name}:`);
  const oldStore = keptTexts(`${name}-old:`);
  const memory = keptTexts(`${name}-memory:`);

  const recorder = makeRecorder();
  const clock = simulateClock();
  const network = simulateNetwork();
  const app = simulateApp(facts);
  const notifications = simulateNotifications(facts, { isAway: app.isAway, comeBack: app.controls.comeBack });
  /** Whom the client of the sign-in service keeps there. */
  const person = (): string | undefined => {
    const key = store.keys().find((each) => each.startsWith('firebase:authUser:'));
    return key && JSON.parse(store.get(key) ?? '{}').uid;
  };
  const calendar = simulateCalendar(facts, person);
  /** What somebody has chosen or exported is left for nobody once they have signed out, but for what they have yet to send. */
  const isWanted = (file: string) => !!person() || store.keys().some((key) => store.get(key)?.includes(file));
  const files = simulateFiles(keptFiles(name, isWanted));
  const widget = { values: {} as Record<string, unknown>, state: 'none' as WidgetState };
  const verbs = simulateVerbs({
    facts,
    openLink: app.controls.openLink,
    keepPicture: (picture) => files.keep('cache', 'snapshot.png', picture),
    shown: files.device.shown,
    backendOrigin,
  });
  const widgets: Widget = {
    write: async (key, value) => {
      widget.values[key] = JSON.parse(JSON.stringify(value));
    },
    read: async (key) => widget.values[key] ?? null,
    state: async () => widget.state,
    enable: () => {
      widget.state = 'on';
    },
    tellWatch: () => {},
  };

  const { wrap } = recorder;
  const facilities: Omit<Device, keyof Facts> = {
    ...wrap(verbs),
    store: wrap(store, 'store.'),
    oldStore: wrap(asOldStore(oldStore), 'oldStore.'),
    network: wrap(network.device, 'network.'),
    app: wrap(app.device, 'app.'),
    analytics: wrap({ screen: () => {}, event: () => {} }, 'analytics.'),
    notifications: wrap(notifications.device, 'notifications.'),
    calendar: wrap(calendar.device, 'calendar.'),
    files: wrap(files.device, 'files.'),
    widget: wrap(widgets, 'widget.'),
  };
  // One object for good: the app reads its facts from it, and a new phone changes them.
  const device: Device = Object.assign(facts, facilities);

  const restore = () => {
    const kept = JSON.parse(memory.get('phone') ?? '{}');
    Object.assign(notifications.controls, kept.notifications);
    Object.assign(widget, kept.widget);
    calendar.restore(kept.calendar ?? {});
    if (kept.isOffline) network.controls.offline();
  };
  const remember = () => {
    const { isOffline } = network.controls;
    const phone = { notifications: notifications.controls, calendar: calendar.controls, widget, isOffline };
    memory.set('phone', JSON.stringify(phone));
  };
  restore();
  listen(window, ['pagehide'], remember);
  listen(document, ['visibilitychange'], () => (document.hidden ? app.controls.leave() : app.controls.comeBack()));
  let calendarRangUntil = new Date();
  const ringUntil = (when: Date, onRing?: (at: Date) => void) => {
    notifications.ringUntil(when, onRing);
    calendar.ringBetween(calendarRangUntil, when);
    calendarRangUntil = when;
  };
  setInterval(() => ringUntil(new Date()), 1000);

  return {
    device,
    /** A new phone; before each unit test. */
    reset: (changed: Partial<Facts> = {}) => {
      clock.reset();
      calendarRangUntil = new Date();
      network.controls.online();
      for (const texts of [store, oldStore, memory]) texts.clear();
      for (const facility of [app, notifications, calendar, files, recorder]) facility.reset();
      Object.assign(widget, { values: {}, state: 'none' });
      Object.defineProperties(device, stock);
      const own = Object.entries(changed).map(([fact, value]) => [
        fact,
        { value, writable: true, enumerable: true, configurable: true },
      ]);
      Object.defineProperties(device, Object.fromEntries(own));
    },
    /** Arguments of each call: calls('share'), calls('analytics.event'). */
    calls: recorder.calls,
    /** The next call fails as its comment says: failNext('calendar.save'). */
    failNext: recorder.failNext,
    clock: {
      /** Rings what falls due on the way. */
      moveTo: (when: Date) => {
        ringUntil(when, clock.moveTo);
        clock.moveTo(when);
        notifications.ringAgainFrom(when);
      },
    },
    network: network.controls,
    app: app.controls,
    notifications: notifications.controls,
    calendar: calendar.controls,
    onCalendarAlert: calendar.onAlert,
    files: files.controls,
    widget,
  };
}
