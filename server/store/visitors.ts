import { cameByInvitation, isMember, membership } from '../access/people';
import type { Database } from './database';
import type { Documents } from './documents';
import { NOBODYS } from './FairLine';
import { digestOf } from './tokens';
import { setOf } from './writes';

/** Says from where somebody came into a folder by themself. Phones change networks all the time: it stays as it was. */
export const visitorPath = (folderId: string, uid: string): string => `goals/${folderId}/visitors/${uid}`;

export const originIn = (network: string): string => digestOf(network);

/** Anybody signs up hundreds of times in one network, and has no more room in a folder by that. */
export function noteVisitors(database: Pick<Database, 'network'>, documents: Documents): void {
  const { look } = documents;
  documents.onCommit((changes, writer) => {
    if (!writer || database.network === NOBODYS) return;
    for (const { path } of changes) {
      const [, folderId = '', uid] = membership.exec(path) ?? [];
      if (uid !== writer || !isMember(look, folderId, uid) || cameByInvitation(look, folderId, uid)) continue;
      const visitor = visitorPath(folderId, uid);
      if (!look(visitor)) documents.commit([setOf(visitor, { origin: originIn(database.network) })]);
    }
  });
}
