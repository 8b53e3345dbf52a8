/*
 * Fills one shared folder with change records from guests and from an invited member, then asks
 * for them as its owner. The size of the answer shows what is held back, and the ids and paths in
 * it show what has to come through. Later steps overwrite earlier records and move the planner's
 * clock, so their order matters.
 */
import { expect, onTestFinished, test } from 'vitest';
import { queuedChangeAt } from '@/data/rules/toldChanges';
import { toFields } from '../store/values';
import { startPlanner } from '../testing/planner';

const root = 'projects/norim-local/databases/(default)/documents';

test('whoever opens an app loads little of what guests have said to have changed, and all that the others have', async () => {
  const planner = await startPlanner(Date.UTC(2026, 2, 10));
  onTestFinished(planner.close);
  const people = await Promise.all(
    ['ann', 'ben', ...Array(4).fill('guest')].map((name, n) => planner.signUp(name + n)),
  );
  const [ann, ben, ...guests] = people as [(typeof people)[0], (typeof people)[0], ...typeof people];
  const member = { status: 'ACCEPTED' };
  // Ben has an invitedBy and the guests have none; otherwise their memberships are the same.
  await planner.write({
    'goals/home': { userId: ann.uid, title: 'Home', isSharedByLink: true },
    [`goals/home/users/${ann.uid}`]: { status: 'OWNER' },
    [`goals/home/users/${ben.uid}`]: { ...member, invitedBy: ann.uid },
    ...Object.fromEntries(guests.map(({ uid }) => [`goals/home/users/${uid}`, member])),
  });
  // The id is made of uid and turn, so telling again from turn 0 replaces what the same person
  // told before. A positive ahead dates the record after the planner's clock.
  const tell = ({ uid, ask }: typeof ann, turns: number, count: number, ahead = 0) => {
    const paths = Array.from({ length: count }, (_, n) => `goals/home/task/${n}${'x'.repeat(60)}`);
    const fields = toFields({ at: planner.clock.now + ahead, device: 'phone', paths });
    const writes = Array.from({ length: turns }, (_, turn) => ({
      update: { name: `${root}/goals/home/changes/${uid}_${turn}`, fields },
    }));
    return ask(`/v1/${root}:commit`, { writes });
  };
  const heard = async (after = 0): Promise<string> => {
    const since = { field: { fieldPath: 'at' }, op: 'GREATER_THAN', value: { integerValue: `${after}` } };
    const structuredQuery = { from: [{ collectionId: 'changes' }], where: { fieldFilter: since } };
    return JSON.stringify(await ann.ask(`/v1/${root}/goals/home:runQuery`, { structuredQuery }));
  };

  // Each record holds about 35,000 characters of paths, so 4 guests with 30 records make over 4
  // million, far above the limit below.
  for (const guest of guests) await tell(guest, 30, 450);
  expect((await heard()).length).toBeLessThan(1_000_000);
  await tell(ben, 1, 450);
  expect(await heard()).toContain(`${ben.uid}_0`);

  // Each of these characters takes three bytes in UTF-8: 147,000 a record and some 4.4 million for
  // 30. That is why bytes are counted below, not characters.
  const fields = toFields({ at: planner.clock.now, device: 'phone', paths: [], unseen: '读'.repeat(49_000) });
  for (let turn = 0; turn < 30; turn++) {
    const update = { name: `${root}/goals/home/changes/${ben.uid}_${turn}`, fields };
    await ben.ask(`/v1/${root}:commit`, { writes: [{ update }] });
  }
  expect(Buffer.byteLength(await heard())).toBeLessThan(1_500_000);
  const queued = { at: planner.clock.now, device: 'phone', paths: ['goals/home/task/queued'] };
  const asBen = { uid: ben.uid, demandSession() {} };
  // This one goes straight into the store instead of through a commit request, and has to be heard
  // beside the large ones.
  await planner.data.change(async (change) => change.set(queuedChangeAt('goals/home', ben.uid, 0), queued), asBen);
  expect(await heard()).toContain('goals/home/task/queued');

  // Puts all earlier records before the times asked for below, so only the guest's new one can
  // match.
  planner.clock.now += 3 * 60_000;
  const [guest] = guests as [typeof ann];
  await tell(guest, 1, 2, 9 * 60_000);
  expect(await heard(planner.clock.now - 1)).toContain(`${guest.uid}_0`);
  // Or it would be read for as long as that.
  expect(await heard(planner.clock.now)).not.toContain(guest.uid);
});
