import type { Device } from '../types';

/** How each operation fails: with an answer, as its comment in the types says, or else by rejecting. */
const REFUSALS: Record<string, unknown> = {
  copy: false,
  share: 'dismissed',
  'notifications.ask': 'denied',
  'notifications.schedule': null,
  'notifications.pushTokens': { device: null, relay: null },
  'calendar.ask': 'denied',
  'calendar.calendars': [],
  'calendar.makeCalendar': null,
  'calendar.events': [],
  'calendar.find': null,
  'files.pick': null,
  'files.still': null,
};
const REJECTING = [
  'openPage',
  'snapshot',
  'app.askReview',
  'calendar.save',
  'calendar.change',
  'calendar.endSeries',
  'calendar.remove',
  'files.smaller',
  'files.read',
  'files.readBase64',
  'files.download',
  'files.printToPdf',
  'files.open',
  'widget.write',
];

/** Writes down what the app asks of the phone, and lets single calls fail. */
export function makeRecorder() {
  let calls: { operation: string; values: unknown[] }[] = [];
  let failing: string[] = [];

  const fail = (operation: string) => {
    if (operation in REFUSALS) return Promise.resolve(REFUSALS[operation]);
    return Promise.reject(new Error(`${operation} was told to fail`));
  };

  const wrap = <T extends object>(facility: T, prefix = ''): T => {
    const wrapped = Object.entries(facility).map(([name, work]) => {
      if (typeof work !== 'function') return [name, work];
      const operation = prefix + name;
      const recorded = (...values: unknown[]) => {
        calls.push({ operation, values });
        const position = failing.indexOf(operation);
        if (position < 0) return work(...values);
        failing.splice(position, 1);
        return fail(operation);
      };
      return [name, recorded];
    });
    return Object.fromEntries(wrapped);
  };

  return {
    wrap,
    calls: (operation: keyof Device | (string & {})) =>
      calls.filter((each) => each.operation === operation).map(({ values }) => values),
    failNext: (operation: string) => {
      if (!(operation in REFUSALS) && !REJECTING.includes(operation)) throw new Error(`${operation} never fails`);
      failing.push(operation);
    },
    reset: () => {
      calls = [];
      failing = [];
    },
  };
}
