import { threadIdOf } from '@/social/rules/threadId';
import type { Plain } from './access/caller';
import {
  isId,
  leavingPath,
  leftAddress,
  removalPath,
  teamPath,
  unprovenInvitations,
  unprovenNotices,
} from './access/people';
import type { Backend } from './Backend';
import { forgetPerson } from './forgetPerson';
import { noteFailure } from './noteFailure';
import type { Account } from './store/accounts';
import { nameFrom } from './store/address';
import type { Data, Find } from './store/Data';
import { newDocumentId } from './store/documents';
import { eachOf } from './store/slices';

type Stores = Pick<Backend, 'accounts' | 'data' | 'now'>;

const MOST_MESSAGES = 100;

const ownerIn = ({ ownerId }: Plain) => ({ ownerId: isId(ownerId) ? ownerId : null });

/** Before they have another one: they may prove that by a second code while all this goes on, or the process end. */
export const noteLeaving = (data: Data, { uid, email }: Pick<Account, 'uid' | 'email'>): Promise<void> =>
  data.change(async (change) => {
    // From the new one they may go on to a third.
    if (!(await change.read(leftAddress(uid)))) change.set(leftAddress(uid), { email });
  });

/**
 * Once they have the new one, and before they are asked into anything there. Who has looked up the former one until now is
 * refused for a moment, and not until all is done: it may stop anywhere.
 */
export async function leaveFormer({ accounts, data, now }: Stores, uid: string): Promise<void> {
  const left = await data.read(leftAddress(uid));
  const account = accounts.get(uid);
  // They may have kept the former one, and proven it since.
  if (!left || left.isDone || !account || account.isVerified || account.email === left.email) return;
  await data.change(async (change) => change.merge(leftAddress(uid), { leftAt: now() }));
  await leaveInvitations({ data, now }, uid);
  await data.change(async (change) => change.merge(leftAddress(uid), { isDone: true }));
}

/**
 * Anybody can sign up with somebody else's address, and is invited in their place. Whoever gives up an address that they
 * have never proven leaves behind what was meant for its owner. `next`: who that is, if they are known.
 */
export async function leaveInvitations(
  stores: Pick<Stores, 'data' | 'now'>,
  uid: string,
  next?: Account | null,
): Promise<void> {
  const { data } = stores;
  for (const path of await data.membershipsOf(uid)) {
    const invitation = await data.read(path);
    if (invitation?.status !== 'PENDING') continue;
    const [, folderId = ''] = path.split('/');
    // Of a deleted one nobody needs to hear.
    if (next && (await data.look(`goals/${folderId}`))) {
      await beginRecord(stores, next);
      await askAnew(data, path.replace(/[^/]+$/, next.uid), invitation, invitation.invitedBy);
      await handOverTasks(data, folderId, { from: uid, to: next.uid });
      await handOverTalk(data, invitation.invitedBy, { from: uid, to: next.uid });
    }
    await data.change(async (change) => {
      if ((await change.read(path))?.status === 'PENDING') change.remove(path);
    });
  }
  for (const { path } of await data.find({ collection: unprovenInvitations(uid) }))
    await data.change(async (change) => change.remove(path));
  for (const { id, path } of await data.find({ collection: unprovenNotices(uid) }))
    await data.change(async (change) => {
      change.remove(path);
      change.remove(`users/${uid}/notifications/${id}`);
    });
  const teams = await data.find({ collection: 'teams', where: [['userId', '==', uid]], pick: ownerIn });
  for (const { path, data: team } of teams) {
    const { ownerId } = team;
    if (isId(ownerId) && (await data.read(teamPath(uid, ownerId)))) continue;
    if (next && isId(ownerId)) {
      await beginRecord(stores, next);
      await showToEachOther(data, ownerId, next.uid);
      await askAnew(data, teamPath(ownerId, next.uid), { ...(await data.read(path)), userId: next.uid }, ownerId);
      await handOverTalk(data, ownerId, { from: uid, to: next.uid });
    }
    await data.change(async (change) => change.remove(path));
  }
}

/** Who has been asked somewhere is seen there before they come. Phones add nothing to it when they do. */
export async function beginRecord({ data, now }: Pick<Stores, 'data' | 'now'>, { uid, email }: Account): Promise<void> {
  const record = `users/${uid}`;
  await data.change(async (change) => {
    // They may have signed up while this waited for its turn.
    if (await change.read(record)) return;
    change.set(record, {
      firebaseUID: uid,
      name: nameFrom(email),
      dateJoined: now(),
      isShowCompactVersion: true,
      isDarkMode: true,
      totalPoints: 0,
    });
  });
}

/** In the name of who has asked: then the new one hears of it, and stands in the folder's list. */
async function askAnew(data: Data, place: string, invitation: Plain, invitedBy: unknown): Promise<void> {
  const writer = isId(invitedBy) ? { uid: invitedBy, demandSession() {} } : undefined;
  await data
    .change(async (change) => {
      // They may be in it by now.
      if (!(await change.read(place))) change.set(place, invitation);
    }, writer)
    .catch((error) => noteFailure('Asking somebody anew', error));
}

/** Whom a folder waits for has often been given something to do there. It would stand on nobody's list. */
async function handOverTasks(data: Data, folderId: string, { from, to }: { from: string; to: string }): Promise<void> {
  const where: Find['where'] = [['usersArray', 'array-contains', from]];
  const tasks = await data.find({ collection: `goals/${folderId}/task`, where, pick: () => ({}) });
  await eachOf(tasks, ({ path }) =>
    data.change(async (change) => {
      const { usersArray } = (await change.read(path)) ?? {};
      if (!Array.isArray(usersArray)) return;
      change.merge(path, { usersArray: [...new Set(usersArray.map((uid) => (uid === from ? to : uid)))] });
    }),
  );
}

/**
 * Whoever has asked somebody in often writes to them as well, at once. Where they were answered, it was a talk with whoever
 * used the address.
 */
async function handOverTalk(data: Data, asker: unknown, { from, to }: { from: string; to: string }): Promise<void> {
  // People ask their own other address in as well.
  if (!isId(asker) || asker === to) return;
  const [former, place] = [from, to].map((uid) => `message_threads/${threadIdOf([uid, asker])}`) as [string, string];
  const collection = `${former}/messages`;
  // A mark that they were typing stays when they send nothing.
  const byThem: Find['where'] = [
    ['userId', '==', from],
    ['isSystem', '==', false],
  ];
  const answers = await data.find({ collection, where: byThem, pick: () => ({}), limit: 1 });
  const isMeant = await data.change(async (change) => {
    const talk = await change.read(former);
    if (!talk || answers.length) return false;
    const { [from]: _, ...rest } = talk;
    const news = { [to]: true, users_array: [asker, to], usersWithUnreadMessages: [to] };
    if (!(await change.read(place))) change.set(place, { ...rest, ...news });
    return true;
  });
  if (!isMeant) return;
  const some = () => data.find({ collection, pick: () => ({}), limit: MOST_MESSAGES });
  for (let messages = await some(); messages.length; messages = await some())
    await eachOf(messages, ({ id, path }) =>
      data.change(async (change) => {
        const message = await change.read(path);
        // Whoever has asked both knows how their answers are called, and could lay another one over each.
        const isTaken = await change.read(`${place}/messages/${id}`);
        if (message && !message.isSystem) change.set(`${place}/messages/${isTaken ? newDocumentId() : id}`, message);
        change.remove(path);
      }),
    );
  await data.change(async (change) => {
    for (const uid of [from, asker]) change.remove(`${former}/users/${uid}`);
    change.remove(former);
  });
}

/** Teams list only those who name the person in turn. */
async function showToEachOther(data: Data, one: string, other: string): Promise<void> {
  for (const [person, mate] of [
    [one, other],
    [other, one],
  ])
    await data.change(async (change) => {
      const { teamIds } = (await change.read(`users/${person}`)) ?? {};
      change.merge(`users/${person}`, { teamIds: [...new Set([...(Array.isArray(teamIds) ? teamIds : []), mate])] });
    });
}

/**
 * Who looked around with a throw-away account, or had another address, may have been invited by this one meanwhile. The
 * account that was opened for them there goes, and what waited in it waits for them. It may stop anywhere and be repeated.
 * Gives the rest, for which nobody waits: strangers may have asked them into folders that take minutes to look through.
 */
export async function takeOverInvitations(backend: Backend, from: string, to: string): Promise<() => Promise<void>> {
  const { data } = backend;
  const notices = await data.find({
    collection: `users/${from}/notifications`,
    pick: ({ goalId }) => ({ goalId: isId(goalId) ? goalId : null }),
  });
  const teams = await data.find({ collection: 'teams', where: [['userId', '==', from]], pick: ownerIn });
  const folders = new Set(notices.map(({ data: notice }) => notice.goalId).filter(isId));
  // Each by itself: strangers have written them, and a few large ones are too much for one change.
  for (const { id, path } of notices)
    await data.change(async (change) => {
      const notice = await change.read(path);
      if (!notice || (await change.read(`users/${to}/notifications/${id}`))) return;
      const talk = notice.messageThreadId ? { messageThreadId: threadIdOf([to, String(notice.userId)]) } : null;
      change.set(`users/${to}/notifications/${id}`, { ...notice, ...talk });
    });
  const waiting: string[] = [];
  const askers = new Set<unknown>();
  for (const folder of folders) {
    const [place, former] = [to, from].map((uid) => `goals/${folder}/users/${uid}`) as [string, string];
    const asked = await data.change(async (change) => {
      const [invitation, known] = [await change.read(former), await change.read(place)];
      const owner = (await change.read(`goals/${folder}`))?.userId;
      const mayCome = invitation?.invitedBy === owner || !(await change.read(removalPath(folder, to)));
      if (invitation) change.remove(former);
      if (invitation && mayCome && !known?.status) change.merge(place, invitation);
      // Where this has stopped before, they were asked in by then.
      return invitation ? mayCome && invitation : !!known?.status && known;
    });
    if (!asked) continue;
    waiting.push(folder);
    askers.add(asked.invitedBy);
  }
  for (const { path, data: link } of teams) {
    const { ownerId } = link;
    if (!isId(ownerId) || ownerId === to || (await data.read(leavingPath(to, ownerId)))) continue;
    await data.change(async (change) =>
      change.set(teamPath(ownerId, to), { ...(await change.read(path)), ownerId, userId: to }),
    );
    await showToEachOther(data, ownerId, to);
    askers.add(ownerId);
  }
  return async () => {
    for (const asker of askers) await handOverTalk(data, asker, { from, to });
    await eachOf(waiting, (folder) => handOverTasks(data, folder, { from, to }));
    // Last: what is in there tells what is left to do.
    await forgetPerson(backend, from);
  };
}

/** Somebody has just shown that they read what is mailed to their address. They may have another one by now. */
export async function noteProven(stores: Stores, uid: string, email: string): Promise<void> {
  await leaveFormer(stores, uid);
  if (await stores.accounts.change(uid, { isVerified: true }, { email })) await acceptInvitations(stores.data, uid);
}

/**
 * Those by which the address was asked into folders, to which its owner had come by a link or may come now. A stranger who had
 * signed up with it may have been asked into thousands, and who gets it back waits for this.
 */
async function acceptInvitations(data: Data, uid: string): Promise<void> {
  await eachOf(await data.find({ collection: unprovenInvitations(uid) }), ({ id, path, data: asked }) =>
    data.change(async (change) => {
      const place = `goals/${id}/users/${uid}`;
      const member = await change.read(place);
      if (member?.status === 'ACCEPTED' && member.invitedBy == null)
        change.merge(place, { invitedBy: asked.invitedBy });
      change.remove(path);
    }),
  );
  await eachOf(await data.find({ collection: unprovenNotices(uid) }), ({ id, path, data: { id: _, ...notice } }) =>
    data.change(async (change) => {
      const place = `users/${uid}/notifications/${id}`;
      if (await change.read(place)) change.merge(place, notice);
      change.remove(path);
    }),
  );
}
