import { byId, isSame } from '@/data/rules/mergeLists';
import type { Board } from './mergeBoards';
import { readableBoard, type StoredBoard } from './readableBoard';

const LISTS = ['nodes', 'connections', 'groups'] as const;

/** A stored board where all that was known before is named by its id alone. */
export type BoardNews = Omit<StoredBoard, keyof Board> & { [List in keyof Board]: (string | Board[List][number])[] };

type Listed = Board[keyof Board][number];

/** Each record of a stored board as text, by its list and id. */
export type WrittenBoard = ReadonlyMap<string, string>;

export function newsSince(known: WrittenBoard, text: string | null): { news: BoardNews; written: WrittenBoard } {
  const stored = readableBoard(JSON.parse(text || '{}'));
  const written = new Map<string, string>();
  const lists = LISTS.map((list) => {
    const items = stored[list].map((item) => {
      const [key, now] = [`${list} ${item.id}`, JSON.stringify(item)];
      written.set(key, now);
      return known.get(key) === now ? item.id : item;
    });
    return [list, items];
  });
  return { news: { ...stored, ...Object.fromEntries(lists) } as BoardNews, written };
}

/** The very same records where nothing has changed, so that comparing them takes no time. */
export const withNews = (known: Board, news: BoardNews): StoredBoard =>
  withRecords<string | Listed>(known, news, (item, before) =>
    typeof item === 'string' ? (before.get(item) ?? []) : item,
  );

/** The same of a board that was read whole. */
export const withKnown = (known: Board, stored: StoredBoard): StoredBoard =>
  withRecords<Listed>(known, stored, (item, before) => {
    const old = before.get(item.id);
    return old && isSame(old, item) ? old : item;
  });

function withRecords<Item>(
  known: Board,
  stored: Omit<StoredBoard, keyof Board> & { [List in keyof Board]: readonly Item[] },
  find: (item: Item, before: ReadonlyMap<unknown, Listed>) => Listed | [],
): StoredBoard {
  const lists = LISTS.map((list) => {
    const before = byId<Listed>(known[list]);
    return [list, stored[list].flatMap((item) => find(item, before))];
  });
  return { ...stored, ...Object.fromEntries(lists) };
}
