import { allIn } from './FairLine';
import { countTime, pauseOf } from './rests';
import { inSlices, SLICE, type Sliced, shortTurn } from './slices';

/** In whose name all are told who are behind. */
const NEWS = allIn('news');

/** What goes on for each network. */
const telling = new Map<string, Set<Sliced<void>>>();

/**
 * For what people hear of later. Hundreds may follow the same, each in a network of their own: together they have one place in the
 * line, or whoever reads something else would wait behind all of them.
 */
export function tellInTurn(network: string, work: Sliced<void>): void {
  const isFirst = !telling.size;
  telling.set(network, (telling.get(network) ?? new Set()).add(work));
  // Hundreds of networks may search anew at the same moment, each with a place of its own in the line for long works.
  if (isFirst) void shortTurn(NEWS).then(() => inSlices(tellEach(), NEWS, shortTurn));
}

/**
 * A moment for each, one after the other. If each waited for a turn of its own, somebody who changes without end what they follow
 * themself would keep hundreds of others from hearing of anything for seconds. So would a single step for each a company, which
 * needs hundreds where theirs are long.
 */
function* tellEach(): Sliced<void> {
  while (telling.size)
    for (const [network, works] of telling) {
      yield;
      const pause = pauseOf(allIn(network));
      const stop = countTime(allIn(network));
      const end = performance.now() + SLICE;
      for (const work of works) {
        if (performance.now() >= end) break;
        works.delete(work);
        if (pause) setTimeout(tellInTurn, pause, network, work).unref();
        // Colleagues take turns as well.
        else if (!work.next().done) works.add(work);
      }
      stop();
      if (!works.size) telling.delete(network);
    }
}
