import { MINUTE } from '@/dates/rules/days';
import type { Look, Plain } from './access/caller';
import { isStrangerIn } from './access/people';
import { isGathered } from './access/tree';
import type { Backend } from './Backend';
import { nearbyKey, speakerKey, strangersKey } from './limits';
import { neighbourhoodOf } from './networks';
import { keysOf, measureTree, type TreeValue } from './store/treeValues';

const KINDS = new Map([
  ['task_comments', 'comment'],
  ['task_history', 'historyEntry'],
  ['board_history', 'historyEntry'],
] as const);

/** Comments, or what has happened in a folder: entries by the moment at which each was added. */
export const isTalk = (path: string[]): boolean => KINDS.has(path[0] as 'task_comments') && isGathered(path);

/** Apps also tell what an item said in the folder from which it comes, and which one that was. Only who is in that may know. */
const tellsOfOtherFolder = ({ array }: Plain): boolean =>
  !!array && typeof array === 'object' && Object.values(array).some((change) => change?.changedProp === 'goalId');

/** Phones whose clock is a little fast are believed, but not for so long that somebody could say as much again. */
export const MOST_AHEAD = MINUTE;

/**
 * Who reads them sees the latest fifty. As many that say they are of tomorrow would hide all that others say until then: they
 * are as of now.
 */
export function inOrder(path: string, entry: unknown, now: number): [path: string, entry: unknown] {
  const keys = keysOf(path);
  const key = keys.pop() ?? '';
  if (!isTalk(keys) || !entry || typeof entry !== 'object') return [path, entry];
  const { dateCreated } = entry as Plain;
  const told = tellsOfOtherFolder(entry as Plain) ? { ...entry, array: null } : entry;
  return [
    key > `${now + MOST_AHEAD}` ? `${keys.join('/')}/${now}-${key}` : path,
    Number(dateCreated) > now + MOST_AHEAD ? { ...told, dateCreated: now } : told,
  ];
}

/** Anybody joins a folder that is open to all, a hundred times as well, and would bury there what others have said. */
export const speaksAsStranger = (look: Look, path: string[], uid: string): boolean =>
  isTalk(path.slice(0, -1)) && isStrangerIn(look, path[1] ?? '', uid);

/** Whoever reads a talk waits for each part of all that was said there: what has more of them counts as several. */
const USUAL_PARTS = 50;
/** Nor does a phone read anything else before it has all events that its person is asked to take over, again each minute. */
const USUAL_BYTES_OF_EVENT = 10_000;

/**
 * Where several people add something to the realtime tree, and nobody else can remove it, one would soon have filled a place
 * with so much that what all others have said there is never seen again. Counted by person and not by place: anybody makes
 * up millions of those.
 */
export function mayAddEntry(
  { limits, ...backend }: Pick<Backend, 'limits' | 'accounts' | 'now'>,
  path: string[],
  entry: TreeValue,
  { uid, network, isStranger }: { uid: string; network: string; isStranger: boolean },
): boolean {
  const { take } = limits;
  const [first, whose, taskId] = path;
  if (!isGathered(path.slice(0, -1))) return true;
  // Only who knows that person gets here, or who has signed up with their address.
  if (first === 'pending_events')
    return takesAll(
      Buffer.byteLength(String(entry)) / USUAL_BYTES_OF_EVENT,
      () =>
        take('eventRequest', `${uid} ${whose}`) && take('eventRequestNearby', `${neighbourhoodOf(network)} ${whose}`),
    );
  const kind = KINDS.get(first as 'task_comments');
  if (!kind) return true;
  const speaker = speakerKey(uid, entry);
  const isComment = kind === 'comment';
  const task = `${whose} ${taskId} ${speaker === uid ? 'own' : 'by rules'}`;
  // The narrowest first: whoever is refused uses up nothing of others.
  const mayAsStranger = () =>
    (!isComment || take('commentOfStrangers', `${nearbyKey(backend, network, uid)} ${task}`)) &&
    take('talkOfStrangers', strangersKey(network, String(first), String(whose))) &&
    (!isComment || take('commentOfAllStrangers', `${nearbyKey(backend, '', uid)} ${task}`));
  return takesAll(
    measureTree(entry).leaves / USUAL_PARTS,
    () => take(kind, speaker) && (!isStranger || mayAsStranger()),
  );
}

/** Once for each usual one that has room in it, and at least once. */
function takesAll(size: number, takeOne: () => boolean): boolean {
  for (let counted = 0; counted < Math.max(size, 1); counted++) if (!takeOne()) return false;
  return true;
}
