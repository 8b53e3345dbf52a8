/*
 * Checks that what waits in RepeatedNews stays cheap in processor time and memory when clients
 * choose awkward target numbers, many documents or long paths. A line that is always full makes
 * all repeated news wait.
 */
import { expect, test } from 'vitest';
import { StoredDocument } from '../store/StoredDocument';
import { inFewPlaces } from '../testing/heavyRequests';
import { inMemory } from '../testing/inMemory';
import { RepeatedNews } from './RepeatedNews';

test('a document waits for whoever follows it by thousands of numbers that belong in one place of a set', () => {
  const news = new RepeatedNews({ isFull: true });
  const document = new StoredDocument('tasks/t', '{}', 1, 1, null);
  const ids = inFewPlaces(2000);
  // A path not yet known goes out even on a full line; only its repeats wait.
  expect(news.mayGo(document, ids)).toBe(true);
  const start = process.cpuUsage();
  for (const id of ids) expect(news.mayGo(document, [id])).toBe(false);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500);
  // The first number is still left, so the document goes on waiting.
  news.forget(document.path, ids.slice(1));
  expect(news.isEmpty).toBe(false);
  news.forget(document.path, ids);
  expect(news.isEmpty).toBe(true);
});

test('to ask whether a line is free again takes no time, however much waits for it', () => {
  const news = new RepeatedNews({ isFull: true });
  const documents = Array.from({ length: 30_000 }, (_, n) => new StoredDocument(`tasks/${n}`, '{}', 1, 1, null));
  // Both calls come together because only 300 paths stay known.
  for (const document of documents) for (const isNew of [true, false]) expect(news.mayGo(document, [1])).toBe(isNew);
  const start = process.cpuUsage();
  // Each round stops at the first waiting entry, not after 30,000.
  for (let n = 0; n < 1000; n++) expect([...news.takeReady()]).toEqual([]);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500);
});

test('a thousand channels of one person keep little of documents with the longest names', async () => {
  const before = await inMemory();
  const channels = Array.from({ length: 100 }, (_, channel) => {
    const news = new RepeatedNews({ isFull: false });
    // Kept whole, 300 paths of 1,506 letters would make 451,800 for each channel.
    for (let n = 0; n < 300; n++)
      news.mayGo(new StoredDocument(`tasks/${`${channel} ${n} `.padEnd(1500, 'x')}`, '{}', 1, 1, null), [1]);
    return news;
  });
  expect(((await inMemory()) - before) / channels.length).toBeLessThan(100_000);
});
