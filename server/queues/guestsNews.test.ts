import { expect, onTestFinished, test } from 'vitest';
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
  await planner.write({
    'goals/home': { userId: ann.uid, title: 'Home', isSharedByLink: true },
    [`goals/home/users/${ann.uid}`]: { status: 'OWNER' },
    [`goals/home/users/${ben.uid}`]: { ...member, invitedBy: ann.uid },
    ...Object.fromEntries(guests.map(({ uid }) => [`goals/home/users/${uid}`, member])),
  });
  const tell = ({ uid, ask }: typeof ann, turns: number, count: number) => {
    const paths = Array.from({ length: count }, (_, n) => `goals/home/task/${n}${'x'.repeat(60)}`);
    const fields = toFields({ at: planner.clock.now, device: 'phone', paths });
    const writes = Array.from({ length: turns }, (_, turn) => ({
      update: { name: `${root}/goals/home/changes/${uid}_${turn}`, fields },
    }));
    return ask(`/v1/${root}:commit`, { writes });
  };
  const heard = async (): Promise<string> => {
    const since = { field: { fieldPath: 'at' }, op: 'GREATER_THAN', value: { integerValue: '0' } };
    const structuredQuery = { from: [{ collectionId: 'changes' }], where: { fieldFilter: since } };
    return JSON.stringify(await ann.ask(`/v1/${root}/goals/home:runQuery`, { structuredQuery }));
  };

  for (const guest of guests) await tell(guest, 30, 450);
  expect((await heard()).length).toBeLessThan(2_000_000);
  const [last] = guests.slice(-1) as [typeof ann];
  await tell(last, 1, 2);
  await tell(ben, 1, 450);
  const known = await heard();
  for (const { uid } of [last, ben]) expect(known).toContain(`${uid}_0`);
});
