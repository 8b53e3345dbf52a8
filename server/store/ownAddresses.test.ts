/*
 * Checks that stored picture addresses follow when the server is reached at another one. Each test
 * fills a fresh folder under one set of addresses, closes the database and opens the folder again
 * under another set. The move happens within that second `open`, before anything is read.
 */
import { expect, test } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { openDocuments } from './documents';
import { openLocalData } from './localData';
import { moveOwnAddresses } from './ownAddresses';
import { openTree } from './tree';

/**
 * Stays as it is: only the scheme and host before it are exchanged, and only for this bucket.
 */
const file = '/v0/b/norim.box/o/1_a%2Fb?alt=media&token=t';

function open(folder: string, url: string, ...origins: string[]) {
  const database = openDatabase(folder);
  const documents = openDocuments(database, Date.now);
  const tree = openTree(database);
  moveOwnAddresses(database, { url, origins, bucket: 'norim.box' });
  return { database, data: openLocalData({ database, documents, tree }) };
}

test('pictures are found at a new address, wherever their old one stands', async () => {
  const folder = temporaryFolder();
  const started = open(folder, 'http://127.0.0.1:9099');
  // Of another bucket: its row is looked at because of '/v0/b/', but the pattern doesn't match it,
  // so it must stay.
  const foreign = 'https://elsewhere.test/v0/b/another/o/1?alt=media';
  const drawing = (url: string) => JSON.stringify({ nodes: [{ text: 'say "hi"', image: `${url}${file}` }] });
  await started.data.change(async (change) => {
    // Together with posts/other these are 1201 rows, read in portions of 500, 500 and 201, so the
    // move has to go on behind the last key twice.
    for (let n = 0; n < 1200; n++) change.set(`posts/${n}`, { image: `http://127.0.0.1:9099${file}`, n });
    change.set('posts/other', { image: `http://localhost:9099${file}`, list: [{ deep: foreign }] });
    change.setTree('g1/board', drawing('http://127.0.0.1:9099'));
  });
  started.database.close();

  const url = 'https://norim.example.org';
  const { data, database } = open(folder, url);
  const posts = await data.find({ collection: 'posts', where: [['image', '==', `${url}${file}`]] });
  expect(posts).toHaveLength(1201);
  expect((await data.read('posts/other'))?.list).toEqual([{ deep: foreign }]);
  expect(await data.readTree('g1/board')).toBe(drawing(url));
  database.close();
});

test('pictures that were added at a second address stay when that is given up', async () => {
  const [folder, url, second] = [temporaryFolder(), 'https://norim.example.org', 'https://planner.example.org'];
  const started = open(folder, url, second);
  await started.data.change(async (change) => change.set('posts/1', { image: second + file }));
  started.database.close();

  // `url` is the same as before, but both addresses were noted together, so the shorter list
  // differs and the move runs.
  const { data, database } = open(folder, url);
  expect(await data.read('posts/1')).toEqual({ image: url + file });
  database.close();
});
