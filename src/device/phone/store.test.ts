import { expect, test, vi } from 'vitest';
import { store } from './store';

/** Takes its time for what nobody waits for, as a phone's disk does. */
const disk = vi.hoisted(() => {
  const texts = new Map<string, string>();
  const later = () => new Promise((done) => setTimeout(done, 5));
  return {
    texts,
    getItemSync: (key: string) => texts.get(key) ?? null,
    setItemSync: (key: string, value: string) => void texts.set(key, value),
    removeItemSync: (key: string) => texts.delete(key),
    getAllKeysSync: () => [...texts.keys()],
    clearSync: () => texts.clear(),
    setItemAsync: async (key: string, value: string) => {
      await later();
      if (value === 'too long') throw new Error('database or disk is full');
      texts.set(key, value);
    },
    removeItemAsync: async (key: string) => later().then(() => texts.delete(key)),
  };
});
vi.mock('expo-sqlite/kv-store', () => ({ Storage: disk }));
vi.mock('expo-file-system', () => ({
  Paths: {},
  File: class {
    write() {}
  },
}));

test.each([
  ['set', () => store.set('copy', 'new'), 'new'],
  ['set at length', () => void store.setLong('copy', 'newer'), 'newer'],
  ['removed', () => store.remove('copy'), null],
  ['forgotten with all', () => store.clear(), null],
])('a long text that is %s while it is written stays so', async (_, change, expected) => {
  const written = store.setLong('copy', 'old');
  expect([store.get('copy'), store.keys()]).toEqual(['old', ['copy']]);
  change();
  const isThere = expected ? ['copy'] : [];
  expect([store.get('copy'), store.keys()]).toEqual([expected, isThere]);
  await written;
  expect(store.get('copy')).toBe(expected);
  await vi.waitFor(() => expect([...disk.texts.values()]).toEqual([expected].filter(Boolean)));
  expect(store.get('copy')).toBe(expected);
  store.clear();
});

test('a full phone says so, keeps what it had, and writes on', async () => {
  store.set('copy', 'old');
  await expect(store.setLong('copy', 'too long')).rejects.toThrow('full');
  expect(store.get('copy')).toBe('old');
  await store.setLong('copy', 'new');
  expect(store.get('copy')).toBe('new');
});
