/*
 * Checks how far points that one person gives another are bounded, through commits such as an app
 * sends. Ann owns the records and Eve is the stranger. Each test seeds Ann's points, lets awards
 * come in and reads the stored record back. The planner's clock matters throughout, as its time
 * goes into every award.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { MINUTE } from '@/dates/rules/days';
import { type Person, type Planner, startPlanner } from '../testing/planner';

let planner: Planner;
let ann: Person;
let eve: Person;

beforeEach(async () => {
  // A quarter to midnight UTC, so 20 minutes later it is 00:05 on the next day.
  planner = await startPlanner(Date.UTC(2026, 2, 10, 23, 45));
  [ann, eve] = [await planner.signUp('ann'), await planner.signUp('eve')];
});
afterEach(() => planner.close());

const DOCUMENTS = 'projects/norim-local/databases/(default)/documents';

/** As apps do it for a like. False: it was refused. */
function award(from: Person, path: string): Promise<boolean> {
  const increment = { integerValue: '2' };
  const fields = { lastUpdatedPoints: { integerValue: `${planner.clock.now}` } };
  const write = {
    update: { name: `${DOCUMENTS}/${path}`, fields },
    updateMask: { fieldPaths: Object.keys(fields) },
    updateTransforms: ['totalPoints', 'todaysTotalPoints'].map((fieldPath) => ({ fieldPath, increment })),
  };
  return from.ask(`/v1/${DOCUMENTS}:commit`, { writes: [write] }).then(
    () => true,
    () => false,
  );
}

test('a stranger gives nobody so many points that they earn none by themselves any more', async () => {
  const user = `users/${ann.uid}`;
  await planner.write({ [user]: { totalPoints: 40, todaysTotalPoints: 0, lastUpdatedPoints: planner.clock.now } });
  for (const path of [user, `${user}/actions/03-10-2026`]) {
    // Of 60 awards with 2 points each, 25 are taken, which makes 50. Attempts are counted by
    // network and path, so the second path begins with a count of its own.
    for (let n = 0; n < 60; n++) await award(eve, path);
    expect((await planner.data.read(path))?.todaysTotalPoints).toBe(50);
    // Ann's own writes return before the limit is asked, so what Eve has used up doesn't touch
    // them.
    for (let n = 0; n < 30; n++) expect(await award(ann, path)).toBe(true);
  }
});

test('what somebody had earned yesterday counts for today no more when a stranger gives them their first points', async () => {
  const user = `users/${ann.uid}`;
  await planner.write({ [user]: { totalPoints: 140, todaysTotalPoints: 101, lastUpdatedPoints: planner.clock.now } });
  planner.clock.now += 20 * MINUTE;
  expect(await award(eve, user)).toBe(true);
  // The increment makes 103 of 101. As the day has changed, 103 - 101 = 2 takes its place, while
  // the total keeps everything.
  expect(await planner.data.read(user)).toMatchObject({ totalPoints: 142, todaysTotalPoints: 2 });
  await award(eve, user);
  expect(await planner.data.read(user)).toMatchObject({ totalPoints: 144, todaysTotalPoints: 4 });
});
