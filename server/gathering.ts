import { isGathered } from './access/tree';
import { type Limits, speakerKey } from './limits';
import { neighbourhoodOf } from './networks';

const KINDS = new Map([
  ['task_comments', 'comment'],
  ['task_history', 'historyEntry'],
  ['board_history', 'historyEntry'],
] as const);

/**
 * Where several people add something to the realtime tree, and nobody else can remove it, one would soon have filled a place
 * with so much that what all others have said there is never seen again. Counted by person and not by place: anybody makes
 * up millions of those.
 */
export function mayAddEntry(
  { take }: Pick<Limits, 'take'>,
  path: string[],
  entry: unknown,
  { uid, network }: { uid: string; network: string },
): boolean {
  const [first, whose] = path;
  if (!isGathered(path.slice(0, -1)) || whose === uid) return true;
  // Only who knows that person gets here.
  if (first === 'pending_events')
    return (
      take('eventRequest', `${uid} ${whose}`) && take('eventRequestNearby', `${neighbourhoodOf(network)} ${whose}`)
    );
  const kind = KINDS.get(first as 'task_comments');
  return !kind || take(kind, speakerKey(uid, entry));
}
