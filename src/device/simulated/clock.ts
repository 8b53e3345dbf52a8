/** Moves the page's time by an offset. Timers keep their pace, and the backend keeps its own time. */
export function simulateClock() {
  let real: DateConstructor | null = null;
  let offset = 0;

  const install = () => {
    if (real) return;
    const RealDate = Date;
    real = RealDate;
    const now = () => RealDate.now() + offset;
    globalThis.Date = new Proxy(RealDate, {
      construct: (target, values) => Reflect.construct(target, values.length ? values : [now()]),
      apply: () => new RealDate(now()).toString(),
      get: (target, name) => (name === 'now' ? now : Reflect.get(target, name)),
    });
  };

  return {
    moveTo: (when: Date) => {
      install();
      offset = when.getTime() - (real ?? Date).now();
    },
    reset: () => {
      if (real) globalThis.Date = real;
      real = null;
      offset = 0;
    },
  };
}
