import { archivePathOf } from '@/data/rules/storedFields';
import { folderIdIn } from '@/data/rules/toldChanges';
import { DAY } from '@/dates/rules/days';
import type { Look, Plain } from '../access/caller';
import { formerGuestPath, isOpenToAll } from '../access/people';
import { mayReadTree, type Place, placesNow } from '../access/tree';
import { itemPath } from '../access/views';
import type { Backend } from '../Backend';
import { MOST_AHEAD } from '../gathering';
import type { Candidate, Change, Find, Found } from '../store/Data';
import { DocumentError } from '../store/DocumentError';
import { Recent } from '../store/Recent';
import { atOnce } from '../store/slices';
import { digestOf } from '../store/tokens';
import type { Tree } from '../store/tree';
import { canBePlace } from '../store/treeValues';
import type { Effect } from './QueuedDocument';

/** In the other folder. All are looked at together. */
const MOST_PEOPLE = 1000;

const MOST_TAKERS = 50_000;

/**
 * Whoever has joined a folder by themself reads nothing of what was said there of an item that has gone. They would put another
 * one in its place, and read on.
 */
export function keepPlacesOfTalks({
  accounts,
  documents,
  tree,
}: Pick<Backend, 'accounts' | 'documents' | 'tree'>): void {
  /** Who has taken an item away could read that until then. Early apps bring one back from the archive by two requests. */
  const takers = new Recent<true>(MOST_TAKERS, () => 1, { isFoundAnew: false });
  documents.onCommit((changes, writer) => {
    const items = changes.filter(({ path, before, after }) => !before !== !after && itemPath.test(path));
    const account = writer && items.length ? accounts.get(writer) : null;
    if (!account) return;
    const former = new Map(changes.map(({ path, before }) => [path, before?.plain ?? null]));
    const lookBefore: Look = (path) => former.get(path) ?? (former.has(path) ? null : documents.look(path));
    for (const { path, before, after } of items) {
      const { goalId } = (after ?? before)?.plain ?? {};
      const talk = ['task_comments', folderIdIn(path) || String(goalId), path.split('/').at(-1) ?? ''];
      const taker = `${writer} ${talk.join('/')}`;
      if (!tree.has(`/${talk.join('/')}`) || takers.get(taker)) continue;
      const mayRead = mayReadTree(account, talk, lookBefore);
      if (after && !mayRead)
        throw new DocumentError('PERMISSION_DENIED', 'Something else was there. Please make it anew.');
      if (!after && mayRead) takers.set(taker, true);
    }
  });
}

/**
 * What was said of an item in a folder that it has left was shown with it from there. Now that the folder has been deleted
 * it goes where the item is, if all who read there could read it before. One comment after the other, the latest first. What is
 * copied stays here, where nobody reads it: somebody may have written one so large that it couldn't be removed, and kept all
 * others from going along.
 */
export const takeTalksAlong: Effect = async (change, { id: deletedId, last }, call) => {
  // Its owner may have put them out a moment before.
  const where: Find['where'] = [['id', '==', deletedId]];
  const [leaver] = await change.find({ collection: 'backend_left_folders', where, limit: 1 });
  if (leaver) {
    const rest = await takeTalksOfLeaver(change, leaver.data, call);
    if (rest) change.merge(leaver.path, { ...rest, writer: leaver.data.uid });
    else change.remove(leaver.path);
    return { last };
  }
  const { tree, writer, now } = call;
  const [left] = await change.find({ collection: `goals/${deletedId}/left`, limit: 1 });
  if (!left) return;
  const [[mover, place] = []] = placesNow(left.data);
  if (!mover || !place) {
    change.remove(left.path);
    return {};
  }
  const talk = { folderId: String(deletedId), left, mover, place, reader: writer };
  return { last: await takeLatest(change, tree, { ...talk, until: now() + DAY, last }) };
};

/** Of thousands that somebody has moved. */
const MOST_SIGNS = 50;

/**
 * The same for who has left a folder, or was put out: what was said of the items that they had taken to their own before. What
 * is said there from then on isn't for them, also of something else that has the same id.
 */
export const takeTalksOfLeaver: Effect = async (change, { id, uid, at, signs, last }, { tree }) => {
  const folderId = String(id);
  const movers = ['task', 'note'].map((kind) => `${uid} ${kind}`);
  const collection = `goals/${folderId}/left`;
  const isWanted = (sign: Candidate) => Object.values(sign.part(movers)).some((each) => each != null);
  const find = () => change.find({ collection, isWanted, pick: () => ({}), limit: MOST_SIGNS });
  const paths = (signs as string[] | undefined) ?? (await find()).map(({ path }) => path);
  const [path, ...others] = paths;
  if (!path) return;
  const data = (await change.read(path)) ?? {};
  const [mover, place] = [...placesNow(data)].find(([name]) => movers.includes(name)) ?? [];
  // There may be more than were found at once.
  if (!mover || !place) return { signs: others.length ? others : undefined, last: null };
  const left = { id: path.slice(collection.length + 1), path, data };
  const items = ['task', 'diary'].map((kind) => `goals/${folderId}/${kind}/${left.id}`);
  const known = await Promise.all([...items, archivePathOf(left.id)].map((item) => change.look(item)));
  if (known.some((item) => item && (item.goalId ?? folderId) === folderId)) {
    forgetSign(change, left, mover);
    return { signs: paths, last: null };
  }
  const talk = { folderId, left, mover, place, reader: String(uid) };
  const taken = await takeLatest(change, tree, { ...talk, until: Number(at) + MOST_AHEAD, last });
  // Others are still in both folders, and read there what they have said themselves.
  if (!taken) change.merge(path, { [`former ${mover}`]: place });
  return { signs: paths, last: taken };
};

interface Talk {
  folderId: string;
  left: Found;
  mover: string;
  place: Place;
  /** Could read it until now. */
  reader: string | null;
  until: number;
  /** The comment that was taken along before. */
  last: unknown;
}

/** Gives its name. Null: there is no other one. */
async function takeLatest(change: Change, tree: Tree, talk: Talk): Promise<string | null> {
  const { folderId, left, mover, place, reader, until, last } = talk;
  const { goalId, id } = place;
  const folder = await change.look(`goals/${goalId}`);
  const people = await change.find({ collection: `goals/${goalId}/users`, limit: MOST_PEOPLE, pick: () => ({}) });
  const readUntil = async (uid: unknown): Promise<number> => {
    const { status } = (await change.look(`goals/${folderId}/users/${uid}`)) ?? {};
    if (uid === reader || status === 'OWNER' || status === 'ACCEPTED') return until;
    // Several may leave the old folder for one of their own.
    return Number((await change.look(formerGuestPath(folderId, String(uid))))?.readUntil) || 0;
  };
  const known = Math.min(...(await Promise.all([folder?.userId, ...people.map((each) => each.id)].map(readUntil))));
  const isSecret = isOpenToAll(folder) || !known || people.length === MOST_PEOPLE;
  const [from, to] = [`task_comments/${folderId}/${left.id}`, `task_comments/${goalId}/${id}`];
  const hasRoom = canBePlace(from) && canBePlace(to) && to.length < 600;
  // The last one is still there.
  const next = { most: last ? 2 : 1, until: String(last ?? Math.min(until, known)), fields: ['text', 'userId'] };
  const found = Object.entries((!isSecret && hasRoom && atOnce(tree.readLast(from, next))) || {});
  const [key, comment] = found.find(([name]) => name !== last) ?? [];
  if (!key) {
    forgetSign(change, left, mover);
    return null;
  }
  const dateCreated = Number.parseInt(key.slice(0, 13), 10) || 0;
  const { userId, text } = comment as Plain;
  // By a name that nothing else has, so that it takes the place of nothing that was said there. The same comes once, whatever
  // ways lead there: else a few dozen folders would make millions of a single remark. Phones of earlier versions read no names.
  const name = `${dateCreated}-${digestOf(JSON.stringify([userId, text]))}`;
  change.setTree(`${to}/${name}`, { ...(comment as object), dateCreated });
  return key;
}

function forgetSign(change: Change, { path, data }: Found, mover: string): void {
  if (placesNow(data).size > 1) change.merge(path, { [mover]: undefined });
  else change.remove(path);
}
