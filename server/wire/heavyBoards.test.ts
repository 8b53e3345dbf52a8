import {
  askTree,
  backend,
  commit,
  headers,
  makeFolder,
  me,
  nobodyWaitsWhile,
  numbers,
  tokenNow,
  write,
} from '../testing/heavyRequests';
import { openTreeClient } from '../testing/treeClient';

const textsOfTree = () => {
  const [one, other] = ['one', 'other'].map((name) => `/${me()}/todays_focus/${name}`) as [string, string];
  // The history of a whiteboard has no more.
  const text = '"x":12.5,"y":7,'.repeat(330_000);
  return askTree(
    headers,
    ['p', one, text],
    ['p', other, text],
    ['q', `/${me()}/todays_focus`],
    ['p', one, null],
    ['p', other, null],
  );
};

/** They listen to a part of what is written, as whoever looks at the whiteboard does. */
async function tellMany(): Promise<number> {
  const place = `/${me()}/todays_focus/day`;
  const listeners = await Promise.all(numbers(100).map(() => openTreeClient(backend.url, tokenNow())));
  await Promise.all(listeners.map(({ ask }) => ask('q', { p: `${place}/part`, h: '' })));
  const told = await askTree(headers, ['p', place, { part: '"x":12.5,'.repeat(200_000) }], ['p', place, null]);
  for (const { close } of listeners) close();
  return told;
}

/** Signed out: everybody who has the link may look. */
async function openBoardTogether(): Promise<number> {
  await makeFolder('open');
  const open = { userId: me(), title: 'Plan', access_level: 'PUBLIC', isSharedByLink: true };
  await commit([write('goals/open', open)]);
  const board = '/open/board/nodesAndConnections';
  await askTree(headers, ['p', board, '"x":12.5,"y":7,'.repeat(330_000)]);
  const visitors = await Promise.all(numbers(40).map(() => openTreeClient(backend.url)));
  const answers = await Promise.all(visitors.map(({ ask }) => ask('q', { p: board, h: '' })));
  for (const { close } of visitors) close();
  return answers.filter((answer) => answer === 'ok').length;
}

/** A look at each tells whether pages could read it. */
async function drawManyParts(): Promise<number> {
  await makeFolder('parts');
  const quotes = `"${'\\"'.repeat(500)}`;
  return askTree(headers, ['m', '/parts/board', Object.fromEntries(numbers(1000).map((n) => [`n${n}`, quotes]))]);
}

/** Each number is another name, but makes no other kind of thing. */
async function drawNumbers(): Promise<number> {
  await makeFolder('numbers');
  const drawn = `{${numbers(1_000_000)
    .map((n) => `"${n}":`)
    .join('')}`;
  return askTree(headers, ['p', '/numbers/board/nodesAndConnections', drawn], ['p', '/numbers/board/other', '{}']);
}

/** As the engine does it: by the last digits of this a number has its place in a map. */
function placeOf(number: number): number {
  let place = (~number + (number << 15)) >>> 0;
  place = (place ^ (place >>> 12)) >>> 0;
  place = Math.imul(place, 5) >>> 0;
  place = Math.imul(place ^ (place >>> 4), 2057) >>> 0;
  return ((place ^ (place >>> 16)) >>> 0) % 4096;
}

/** Their order is known by numbers that can be foretold. Here most of these would belong in one place. */
async function drawOrdersForOnePlace(): Promise<number> {
  await makeFolder('orders');
  const names = numbers(3500, 1);
  const orders = numbers(4690, 3500).map((order, at) => {
    const before = at ? order : 0;
    return names.find((name) => name > 1 && placeOf(before * 200_000 + name) === 77) ?? 2 + (order % 50);
  });
  const thing = (some: number[]) => `{${some.map((name) => `"n${name}":0`).join()}}`;
  const drawn = `[${thing(names)},${new Array(80).fill(thing(orders)).join()}]`;
  return askTree(headers, ['p', '/orders/board/nodesAndConnections', drawn]);
}

nobodyWaitsWhile([
  ['draws a thing with a million numbers for names', 1, drawNumbers],
  ['draws things whose fields stand in orders that belong in one place of a map', 1, drawOrdersForOnePlace],
  ['writes a thousand parts of a whiteboard at once', 1, drawManyParts],
  ['writes the longest whiteboards into the tree and reads them', 5, textsOfTree],
  ['writes a long whiteboard that many look at', 2, tellMany],
  ['looks at a long whiteboard together with many others', 40, openBoardTogether],
]);
