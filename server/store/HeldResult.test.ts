/*
 * Checks how HeldResult shares the few places for large results among askers, and how it ends
 * searches that nobody needs any more. Searches are generators that yield how many letters they
 * have found so far and then return documents, so each test sets sizes without a database. The
 * places are counted for the whole process: what one test kept would be missing in the next, so
 * results that took some are let go before it ends.
 */
import { setImmediate as nextRound } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { HeldResult } from './HeldResult';
import { StoredDocument } from './StoredDocument';
import { nextTurn } from './slices';

/** As many as find a place for a large result at the same moment. */
const homes = Array.from({ length: 11 }, (_, n) => `home${n}`);

const documentOf = (letters: number) => [new StoredDocument('posts/1', 'x'.repeat(letters), 1, 1, null)];

/**
 * Over the limits of 262,144 and 5,000,000 letters but not of 12,000,000, so it needs a place of
 * the first kind and one of the second. It yields first, so that they are asked for before the
 * documents are made.
 */
const large = function* () {
  yield 6_000_000;
  return documentOf(6_000_000);
};

/**
 * Over the first limit only: it takes one of the 22 places there.
 */
const medium = function* () {
  yield 500_000;
  return documentOf(500_000);
};

test('of many large results a few are held at once, and small ones wait for none of them', async () => {
  let [held, most, answered] = [0, 0, 0];
  const answer = async (fails: boolean, network: string) => {
    const result = new HeldResult(network);
    const searchOnAndOn = function* () {
      for (let letters = 0; letters < 6_000_000; letters += 1_500_000) yield letters;
      return documentOf(6_000_000);
    };
    try {
      // Some requests need several.
      await Promise.all([result.find(searchOnAndOn), result.find(searchOnAndOn)]);
      held += 1;
      most = Math.max(most, held);
      // It is sent.
      for (let turn = 0; turn < 3; turn++) await nextTurn();
      held -= 1;
      answered += 1;
      if (fails) throw new Error('The connection broke');
    } finally {
      // Also after a failure, or those who still wait would never get the places of the ten that
      // throw.
      result.letGo();
    }
  };
  const many = Array.from({ length: 50 }, (_, n) => answer(n % 5 === 0, `home${n}`));
  const small = new HeldResult('here');
  // biome-ignore lint/correctness/useYield: so small that nobody has to come in between
  await small.find(function* () {
    return documentOf(10);
  });
  expect(answered).toBe(0);
  await Promise.allSettled(many);
  // Three is the number of places beyond 12,000,000 letters, which each request passes with its
  // second search, as both are held together. Those that fail do so after they were counted.
  expect([answered, most]).toEqual([50, 3]);
});

// The crowd is 50 people, five in each of ten networks. A network that already holds a place may
// take another only if one stays free for each of the 11 networks that has none yet, so the ten
// can't use up the last.
test.each([
  ['large', large],
  ['smaller', medium],
])('however long fifty people in ten networks hold %s results, another one finds a place', async (_, search) => {
  const crowd = Array.from({ length: 300 }, (_, n) => new HeldResult(`eve${n % 50}@home${n % 10}`));
  const found = crowd.map((result) => result.find(search));
  for (let turn = 0; turn < 500; turn++) await nextTurn();
  const other = new HeldResult('office');
  expect(await other.find(search)).toHaveLength(1);
  // Those still waiting don't fail by this: once over, a result asks for no more places and its
  // search runs to the end. A place that comes too late is passed on.
  for (const result of [...crowd, other]) result.letGo();
  await Promise.all(found);
});

test('however many large results a few people of a network ask for, their colleagues find a place', async () => {
  const crowd = Array.from({ length: 60 }, (_, n) => new HeldResult(`eve${n % 3}@office`));
  const found = crowd.map((result) => result.find(large));
  for (let turn = 0; turn < 100; turn++) await nextTurn();
  const colleague = new HeldResult('ann@office');
  // Once each of the three has one of the 22 places, 19 are free, and 9 without the 10 reserved
  // for other networks. A second one for any of them would need 3 < 9 - 2 * 3, which is false; for
  // somebody new 0 < 3 holds.
  expect(await colleague.find(medium)).toHaveLength(1);
  for (const result of [...crowd, colleague]) result.letGo();
  await Promise.all(found);
});

test('however many read one folder, each in a network of their own, who reads another one finds a place', async () => {
  const reading = (folder: string, network: string) => {
    const result = new HeldResult(network);
    // Comes before the search, as a place is counted for the subject of the moment it is asked
    // for: here goals/open or goals/own.
    result.lookAt(`goals/${folder}/task`);
    return result;
  };
  const crowd = Array.from({ length: 100 }, (_, n) => reading('open', `home${n}`));
  const found = crowd.map((result) => result.find(large));
  for (let turn = 0; turn < 100; turn++) await nextTurn();
  const other = reading('own', 'office');
  // Four networks that read goals/open may hold a place of the first kind and two of the second,
  // so 18 and 9 stay free.
  expect(await other.find(large)).toHaveLength(1);
  for (const result of [...crowd, other]) result.letGo();
  await Promise.all(found);
});

test('however many read at once what was changed in a folder, who reads another one waits for few of them', async () => {
  let read = 0;
  // biome-ignore lint/correctness/useYield: they are few
  const few = function* () {
    for (const end = performance.now() + 2; performance.now() < end; );
    read += 1;
    return documentOf(10);
  };
  const crowd = Array.from({ length: 100 }, (_, n) => new HeldResult(`home${n}`).findInCrowd('goals/open/task/1', few));
  await new HeldResult('office').find(few);
  // Its own search counts too. Only four networks at a time get into the crowd for goals/open, so
  // the rest aren't in line before it.
  expect(read).toBeLessThan(30);
  await Promise.all(crowd);
});

test('what a whole team asks for at once is searched once for each of them, also while they wait for places', async () => {
  let begun = 0;
  const searchOnAndOn = function* () {
    begun += 1;
    for (let letters = 0; letters < 6_000_000; letters += 1_500_000) yield letters;
    return documentOf(6_000_000);
  };
  const answer = async (network: string) => {
    const result = new HeldResult(network);
    await result.findNow(searchOnAndOn, 'tasks of the team');
    await nextTurn();
    result.letGo();
  };
  // Has to end first: then its size is noted under the name, and the others wait for both places
  // before they begin. Otherwise they would begin, outgrow their places and begin anew.
  await answer('first');
  await Promise.all(Array.from({ length: 20 }, (_, n) => answer(`home ${n}`)));
  expect(begun).toBe(21);
});

test('who has looked through much and found little goes on without a place', async () => {
  const result = new HeldResult('here');
  await result.find(function* () {
    yield 6_000_000;
    return documentOf(10);
  });
  // Both places came back when only ten letters were left. Had one of the second kind been kept,
  // 10 would be free and all 10 reserved for other networks, so this one would wait for ever.
  const colleague = new HeldResult('here');
  expect(await colleague.find(large)).toHaveLength(1);
  for (const each of [result, colleague]) each.letGo();
});

test('a request that fails while it waits keeps nobody out', async () => {
  const failing = Array.from({ length: 10 }, () => new HeldResult('here'));
  const found = failing.map((result) => result.find(large));
  await nextTurn();
  for (const result of failing) result.letGo();
  await Promise.all(found);
  const results = ['here', 'there', 'home'].map((network) => new HeldResult(network));
  expect(await Promise.all(results.map((result) => result.find(large)))).toHaveLength(3);
  for (const result of results) result.letGo();
});

test('who needs less while another search of theirs still waits keeps nobody out later', async () => {
  const others = homes.map((network) => new HeldResult(network));
  // Takes all 11 places of the second kind, and 11 of the 22 of the first.
  await Promise.all(others.map((result) => result.find(large)));
  const result = new HeldResult('office');
  const found = result.find(large);
  await nextTurn();
  // Its first place stays taken although no letters are left. Places are known by their position
  // in a list: were the first given back now, the second would arrive at its position, and letGo
  // would return the wrong kind.
  result.keepOnly(0);
  for (const other of others) other.letGo();
  await found;
  result.letGo();
  const next = homes.map((network) => new HeldResult(network));
  // Needs all 11 places of the second kind at once, so a single lost one would show.
  expect(await Promise.all(next.map((each) => each.find(large)))).toHaveLength(homes.length);
  for (const each of next) each.letGo();
});

test('a search that finds too much lets go of what it holds', async () => {
  let holds = true;
  const endless = function* () {
    try {
      // The step to 60,000,000 is the first beyond the limit of 50,000,000.
      for (let letters = 0; ; letters += 10_000_000) yield letters;
    } finally {
      holds = false;
    }
  };
  const result = new HeldResult('here');
  await expect(result.find(endless)).rejects.toThrow('too large');
  result.letGo();
  expect(holds).toBe(false);
});

test('a request looks for one thing after the other, and for nothing more once it has failed', async () => {
  let [begun, held, most] = [0, 0, 0];
  const search = function* () {
    begun += 1;
    held += 1;
    most = Math.max(most, held);
    try {
      // The first result stays held, so the second search comes to 60,000,000 here and fails.
      yield 30_000_000;
      return documentOf(30_000_000);
    } finally {
      held -= 1;
    }
  };
  const result = new HeldResult('here');
  const all = Array.from({ length: 60 }, () => result.find(search));
  await expect(Promise.all(all)).rejects.toThrow('too large');
  result.letGo();
  await Promise.allSettled(all);
  expect(most).toBe(1);
  // A few more may begin before letGo is reached. Those in line after it are refused without a
  // search.
  expect(begun).toBeLessThan(6);
});

test.each([
  ['millions of empty documents', 1_000_000, 'posts/1'],
  ['thousands of the longest names', 50_000, `posts/${'1'.repeat(1500)}`],
])('a result of %s is too large', async (_, count, path) => {
  const result = new HeldResult('here');
  // biome-ignore lint/correctness/useYield: what is found by then counts
  const search = function* () {
    // One document fills the whole array, which costs the test little, but it is counted each
    // time. Names have to count: 50,000 of 1,500 letters make 75,000,000.
    return Array(count).fill(new StoredDocument(path, '{}', 1, 1, null));
  };
  await expect(result.find(search)).rejects.toThrow('too large');
  result.letGo();
});

test('others come in between while a hundred searches begin at the same moment', async () => {
  let [begun, most, isOver] = [0, 0, false];
  // biome-ignore lint/correctness/useYield: it takes no longer than any first step may
  const search = function* () {
    begun += 1;
    for (const end = performance.now() + 10; performance.now() < end; );
    return documentOf(10);
  };
  // As by connections that all have something to read.
  const arrive = (_: unknown, n: number) =>
    new Promise((done) => setImmediate(() => void new HeldResult(`${n % 3}`).find(search).then(done)));
  const all = Promise.all(Array.from({ length: 100 }, arrive));
  void all.then(() => {
    isOver = true;
  });
  while (!isOver) {
    const before = begun;
    await new Promise((done) => setImmediate(done));
    // At 10 ms for each search, fewer than ten between two immediates block others for less than
    // about 100 ms.
    most = Math.max(most, begun - before);
  }
  expect([begun, most < 10]).toEqual([100, true]);
});

test('a search for a request that has come to an end lets go of what it holds', async () => {
  let [isWanted, isOpen] = [true, true];
  const result = new HeldResult('here', () => {
    if (!isWanted) throw new Error('Nobody waits any more');
  });
  const search = function* () {
    try {
      for (;;) {
        // The check before the first step has passed, and the one before the second throws. By
        // then the generator has begun; otherwise its finally would not run.
        isWanted = false;
        yield 1;
      }
    } finally {
      isOpen = false;
    }
  };
  await expect(result.find(search)).rejects.toThrow('Nobody waits');
  expect(isOpen).toBe(false);
});

test('nothing that was found stays in memory with its request, which open pages keep until their next one', async () => {
  setFlagsFromString('--expose-gc');
  const result = new HeldResult('here');
  const found = new WeakRef(await result.find(medium));
  // A WeakRef keeps its target alive until the current job has ended, so collecting in the same
  // one would prove nothing.
  await nextRound();
  // The flag was set after the start, so only a new context has the function.
  runInNewContext('gc')();
  expect(found.deref()).toBeUndefined();
  result.letGo();
});
