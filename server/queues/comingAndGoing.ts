import type { Plain } from '../access/caller';
import { holds, isId, leavingPath, nameOf, removalPath, teamPath } from '../access/people';
import type { Backend } from '../Backend';
import { invalid } from '../store/DocumentError';
import type { Change, Documents } from '../store/documents';
import { newDocumentId } from '../store/documents';
import { toFields } from '../store/values';
import { mergeOf, type Write } from '../store/writes';

type Stores = Pick<Backend, 'accounts' | 'documents'>;

/**
 * What follows from who comes and goes, stored together with it: those who were put out of a folder or left a team
 * are remembered, and who is added to a team hears of it, whatever the other one's app does.
 */
export function followPeople({ accounts, documents }: Stores): void {
  documents.onCommit((changes, writer) => {
    const writes = invitationWrites(changes, documents);
    if (writer)
      for (const change of changes)
        writes.push(
          ...consequences(change, writer, { accounts, documents }),
          ...agreement(change, writer, accounts),
          ...unprovenSender(change, writer, accounts),
        );
    if (writes.length) documents.commit(writes);
    // In their name: it counts, and is told, like one of theirs.
    const links = writer ? changes.flatMap((change) => missingLink(change, writer, documents)) : [];
    if (links.length) documents.commit(links, { writer });
  });
}

const set = (path: string, fields: Plain): Write => ({ kind: 'set', path, fields: toFields(fields) });
const remove = (path: string): Write => ({ kind: 'delete', path });

const membership = /^goals\/([^/]+)\/users\/([^/]+)$/;

/**
 * People put nothing private where somebody who was asked can read it before they answer. One batch may ask people into
 * hundreds of folders, so all who wait already aren't counted again.
 */
function invitationWrites(changes: Change[], documents: Documents): Write[] {
  const isPending = (state: Change['after']) => state?.plain.status === 'PENDING';
  const steps = new Map<string, number>();
  for (const { path, before, after } of changes) {
    const [, folderId = ''] = membership.exec(path) ?? [];
    const step = Number(isPending(after)) - Number(isPending(before));
    if (folderId && step) steps.set(folderId, (steps.get(folderId) ?? 0) + step);
  }
  return [...steps].flatMap(([folderId, step]) => {
    const folder = documents.look(`goals/${folderId}`);
    const totalInvited = Math.max(0, (Number(folder?.totalInvited) || 0) + step);
    return folder ? mergeOf(`goals/${folderId}`, { totalInvited }) : [];
  });
}

/** Older apps write a new record when somebody accepts, without what tells that they were asked. */
function agreement({ path, before, after }: Change, writer: string, accounts: Stores['accounts']): Write[] {
  const [, , uid] = membership.exec(path) ?? [];
  const invitedBy = before?.plain.status === 'PENDING' && before.plain.invitedBy;
  const isAnswer = uid === writer && after?.plain.status === 'ACCEPTED' && after.plain.invitedBy == null;
  if (!isAnswer || !isId(invitedBy) || !accounts.get(writer)?.isVerified) return [];
  return [mergeOf(path, { invitedBy })];
}

/** Who is asked into a team goes by the address, and anybody may have signed up with it. */
function unprovenSender({ path, after }: Change, writer: string, accounts: Stores['accounts']): Write[] {
  const isShown = path.startsWith('teams/') && after?.plain.ownerEmail != null;
  if (!isShown || accounts.get(writer)?.isVerified) return [];
  return [mergeOf(path, { ownerEmail: null })];
}

/** Older apps put themselves into the other one's list first, and say only then that they ask. */
function missingLink({ path, before, after }: Change, writer: string, documents: Documents): Write[] {
  const [collection, id = '', ...deeper] = path.split('/');
  const isOthers = collection === 'users' && !deeper.length && id !== writer;
  const isAdded = isOthers && holds(after?.plain.teamIds, writer) && !holds(before?.plain.teamIds, writer);
  const link = teamPath(writer, id);
  return isAdded && !documents.look(link) ? [set(link, { ownerId: writer, teamId: writer, userId: id })] : [];
}

/** Apps leave one at a time. Each has consequences, for which everybody else waits. */
const MOST_LEFT = 100;

function consequences({ path, before, after }: Change, writer: string, stores: Stores): Write[] {
  const { documents } = stores;
  const [collection, id = '', within, uid = ''] = path.split('/');
  const parts = path.split('/').length;
  if (collection === 'goals' && within === 'users' && parts === 4 && uid !== writer) {
    if (!after) return [set(removalPath(id, uid), { removedBy: writer })];
    return after.plain.status === 'PENDING' ? [remove(removalPath(id, uid))] : [];
  }
  if (collection === 'users' && parts === 2 && id === writer) {
    const staying = new Set(listOf(after?.plain.teamIds));
    const left = listOf(before?.plain.teamIds).filter((other) => !staying.has(other));
    if (left.length > MOST_LEFT) throw invalid('Nobody leaves so many teams at once');
    return left.flatMap((other) => [
      set(leavingPath(writer, other), { userId: other }),
      remove(teamPath(writer, other)),
      remove(teamPath(other, writer)),
    ]);
  }
  const member = after?.plain.userId;
  if (collection !== 'teams' || before || !isId(member)) return [];
  const name = nameOf(documents.look, writer) || 'Somebody';
  const theirs = teamPath(member, writer);
  const hasAsked = documents.look(theirs) !== null;
  const isAnswer = hasAsked && !isMeantForAnother(after, member, stores);
  const text = isAnswer ? `${name} is in your team now` : `${name} would like to have you in their team`;
  const notice = { userId: writer, toUserId: member, goalId: 'NONE', type: 'TEAM_INVITE', attachmentId: 'NONE', text };
  return [
    remove(leavingPath(writer, member)),
    ...(hasAsked && !isAnswer ? [remove(theirs)] : []),
    set(`generic_notifications/${newDocumentId()}`, notice),
  ];
}

/**
 * Whoever names an address means its owner, not somebody who signed up with it and has asked before: they say yes once
 * they have proven it. Older apps don't say what they were given, and to press "accept" names no unproven address.
 */
const isMeantForAnother = (link: Change['after'], member: string, { accounts }: Stores): boolean =>
  link?.plain.email != null && !accounts.get(member)?.isVerified;

const listOf = (value: unknown): string[] => (Array.isArray(value) ? [...new Set(value.filter(isId))] : []);
