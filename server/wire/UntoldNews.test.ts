/*
 * Plays random writes to a small tree against a client that is slow to take news, and checks what
 * the client ends up with. A write goes into `stored`, its snapshot into `states`, and through
 * TreeListeners into UntoldNews, whose `tellNext` applies the surviving change to `shown`. The two
 * trees meet again at the end of a run, where they must be equal.
 */
import { expect, test } from 'vitest';
import { type TreeChange, TreeListeners, type TreeWrite } from '../store/treeListeners';
import { type News, UntoldNews } from './UntoldNews';

type Parts = Record<string, Record<string, number>>;

const PLACE = '/g/mouse_events';
const LEAVES = ['ann', 'ben'].flatMap((person) => ['x', 'y', 'z'].map((field) => `${person}/${field}`));

/** As clients do. */
function take(parts: Parts, path: string, value: unknown): void {
  // `/g/mouse_events/ann/x` gives `ann` and `x`; the place itself gives an empty person, so the
  // whole tree is replaced.
  const [person, field] = path.slice(PLACE.length + 1).split('/');
  if (!person) {
    for (const each of Object.keys(parts)) delete parts[each];
    Object.assign(parts, structuredClone(value ?? {}));
  } else if (field) parts[person] = { ...parts[person], [field]: value as number };
  else parts[person] = structuredClone(value ?? {}) as Parts[string];
}

const leavesOf = (parts: Parts) =>
  LEAVES.map((leaf) => {
    const [person = '', field = ''] = leaf.split('/');
    // A leaf never written and one removed both count as null, so they compare as equal.
    return parts[person]?.[field] ?? null;
  });

const anyOf = <Item>(items: Item[]) => items[Math.floor(Math.random() * items.length)] as Item;
const some = <Item>(items: Item[]) => items.filter(() => Math.random() < 0.5);

test('whoever is behind is left with what is stored, and no place goes back to what it was before', async () => {
  for (let run = 0; run < 300; run++) {
    const [stored, shown]: Parts[] = [{}, {}];
    const states = [leavesOf({})];
    const seen = LEAVES.map(() => 0);
    const log: string[] = [];
    let failure: unknown;
    let ready: (() => void)[] = [];
    const news = new UntoldNews<News>({
      pause: 0,
      async tellNext(takeNext) {
        // Held until the test lets go, so later writes can still replace this news before it is
        // taken.
        await new Promise<void>((goOn) => ready.push(goOn));
        const next = takeNext();
        if (!next) return;
        const { path, value, isMerge } = next.change;
        const changes = isMerge
          ? Object.entries(value ?? {}).map(([key, each]) => [`${path}/${key}`, each])
          : [[path, value]];
        for (const [place, each] of changes) take(shown as Parts, place as string, each);
        log.push(`told ${JSON.stringify(changes)}`);
        for (const [at, leaf] of leavesOf(shown as Parts).entries()) {
          // Skipping states is fine, going back is not: if ann/x was null, 1, 2 and 2 has been
          // shown, `seen` is 2 and a later 1 finds nothing.
          const now = states.findIndex((state, n) => n >= (seen[at] as number) && state[at] === leaf);
          expect(now, `${LEAVES[at]} is ${leaf}\n${log.join('\n')}`).not.toBe(-1);
          seen[at] = now;
        }
      },
      noteReplaced() {},
      fail(error) {
        // A failed `expect` above rejects inside UntoldNews and arrives here, so it is kept to be
        // thrown by the test itself.
        failure = error;
      },
    });
    const listeners = new TreeListeners();
    // One object for all the news, as `add` keeps the current round in it.
    const listened = { path: PLACE, round: 0 };
    listeners.add(PLACE, (change: TreeChange) => news.add({ listened, change }));
    const write = (n: number) => {
      // Fields left out are removed by the write, since a person is replaced whole.
      const whole = () => Object.fromEntries(some(['x', 'y', 'z']).map((field) => [field, n]));
      const writes: TreeWrite[] = anyOf([
        () => [{ path: PLACE, value: { ann: whole(), ben: whole() } }],
        () => [{ path: `${PLACE}/${anyOf(['ann', 'ben'])}`, value: anyOf([whole(), null]) }],
        () => some(LEAVES).map((leaf) => ({ path: `${PLACE}/${leaf}`, value: n })),
        () => [{ path: `${PLACE}/${anyOf(LEAVES)}`, value: n }],
      ])();
      for (const { path, value } of writes) take(stored as Parts, path, value);
      states.push(leavesOf(stored as Parts));
      log.push(`written ${JSON.stringify(writes)}`);
      listeners.tell(writes, new Set(writes));
    };
    for (let n = 1; n < 40; n++) {
      if (Math.random() < 0.7) write(n);
      else for (const goOn of ready.splice(0)) goOn();
      await Promise.resolve();
    }
    const told = news.whenTold().then(() => true);
    // `setImmediate` lets pending promises run between releases. After a failure `told` would
    // never resolve, so that ends the loop too.
    while (!failure && !(await Promise.race([told, new Promise((goOn) => setImmediate(goOn))])))
      for (const goOn of ready.splice(0)) goOn();
    if (failure) throw failure;
    expect(leavesOf(shown as Parts)).toEqual(leavesOf(stored as Parts));
    ready = [];
  }
});
