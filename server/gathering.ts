import { isGathered } from './access/tree';
import type { Limits } from './limits';
import { neighbourhoodOf } from './networks';

const KINDS = {
  task_comments: 'comment',
  task_history: 'historyEntry',
  board_history: 'historyEntry',
  pending_events: 'eventRequest',
} as const;

type Gathered = (typeof KINDS)[keyof typeof KINDS] | 'message';

interface Writer {
  uid: string;
  network: string;
}

/**
 * What several people add to one place, and nobody else can remove, one would soon fill with so much that what all others
 * have said there is never seen again.
 */
export const mayAddTo = ({ take }: Pick<Limits, 'take'>, place: string, what: Gathered, { uid, network }: Writer) =>
  take(what, `${uid} ${place}`) && take(`${what}Nearby`, `${neighbourhoodOf(network)} ${place}`);

/** The same for an entry of the realtime tree. */
export function mayAddEntry(limits: Pick<Limits, 'take'>, path: string[], writer: Writer): boolean {
  const [first = '', whose] = path;
  const place = path.slice(0, -1);
  if (!Object.hasOwn(KINDS, first) || !isGathered(place) || whose === writer.uid) return true;
  return mayAddTo(limits, place.join('/'), KINDS[first as keyof typeof KINDS], writer);
}
