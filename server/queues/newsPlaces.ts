import { askData } from '../access/askData';
import type { Plain } from '../access/caller';
import { cameByInvitation } from '../access/people';
import type { Change } from '../store/Data';
import { newDocumentId } from '../store/documents';
import { originIn, visitorPath } from '../store/visitors';

/** Ten are a page of the list. */
export const MOST_OF_STRANGERS = 20;
/** A whole year of pupils, who were given the folder's link. */
const MOST_OF_GUESTS = 200;

const isForAll = (folder: Plain | null) => folder?.access_level === 'PUBLIC';

/** Of those in one network who have joined a folder by themselves. */
export const mostOfVisitors = (folder: Plain | null): number => (isForAll(folder) ? MOST_OF_STRANGERS : MOST_OF_GUESTS);

interface News {
  folder: Plain;
  folderId: string;
  kind: string;
  userId: string;
  network: string;
}

/** Of the visitors from one network. */
interface Places {
  name: string;
  people: string[];
  /** This place is taken over next. */
  next: number;
}

/**
 * Where news of a folder stand in the lists of all its members. Who was asked into it has places of their own. Of others
 * all in one network share some, as anybody may have hundreds of accounts. So nothing has to be noted down for each of
 * thousands of readers.
 */
export async function placeOfNews(change: Change, { folder, folderId, kind, ...teller }: News): Promise<string> {
  const { userId, network } = teller;
  if (await askData(change, (look) => cameByInvitation(look, folderId, userId))) return `${kind}_${folderId}_${userId}`;
  // Who joined before that was noted has no place of their own either.
  const home = visitorPath(folderId, userId);
  const { origin = originIn(network) } = (await change.read(home)) ?? {};
  change.set(home, { origin });
  const path = `goals/${folderId}/news_places/${origin}`;
  const known = (await change.read(path)) as Places | null;
  const { name, people, next } = known ?? { name: newDocumentId(), people: [], next: 0 };
  if (!people.includes(userId)) {
    people[next] = userId;
    change.set(path, { name, people, next: (next + 1) % mostOfVisitors(folder) });
  }
  return `${isForAll(folder) ? 'news' : kind}_${folderId}_${name}${people.indexOf(userId)}`;
}
