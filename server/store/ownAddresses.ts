import type { Settings } from '../settings';
import type { Database } from './database';

/** Looked for at a time. */
const PORTION = 500;

/** What holds stored texts, and the columns that tell its rows apart. */
const TABLES = [
  { table: 'documents', keys: ['collection', 'id'], text: 'fields' },
  { table: 'tree', keys: ['path'], text: 'value' },
];

/**
 * Records hold whole addresses of pictures and files, as the client writes them. When Norim is reached at another one
 * than before, they follow: also those of pages that were opened under one more name, such as localhost.
 */
export function moveOwnAddresses(
  { sql, write }: Database,
  { url, origins, bucket }: Pick<Settings, 'url' | 'origins' | 'bucket'>,
): void {
  // Also when one of several is given up: what was added there names it.
  const addresses = [url, ...origins].join(' ');
  sql.exec('CREATE TABLE IF NOT EXISTS ownAddress (one INTEGER PRIMARY KEY CHECK (one = 1), url TEXT NOT NULL)');
  if (sql.prepare('SELECT url FROM ownAddress').pluck().all()[0] === addresses) return;
  const places = `/(?:v0/b/${bucket.replaceAll('.', '\\.')}/o|outside/(?:images|gifs))/`;
  const own = new RegExp(`https?://[^/\\s"\\\\]+(?=${places})`, 'g');
  write(() => {
    for (const each of TABLES) moveIn(each);
    sql.prepare('INSERT OR REPLACE INTO ownAddress VALUES (1, ?)').run(addresses);
  });

  function moveIn({ table, keys, text }: (typeof TABLES)[number]): void {
    const [key, wanted] = [`(${keys})`, `(${keys.map(() => '?')})`];
    const mayHold = `(instr(${text}, '/v0/b/') OR instr(${text}, '/outside/'))`;
    const select = sql
      .prepare(`SELECT ${keys} FROM ${table} WHERE ${key} > ${wanted} AND ${mayHold} ORDER BY ${keys} LIMIT ${PORTION}`)
      .raw();
    // One at a time: somebody may have stored more of the longest than the memory holds.
    const read = sql.prepare(`SELECT ${text} FROM ${table} WHERE ${key} = ${wanted}`).raw();
    const update = sql.prepare(`UPDATE ${table} SET ${text} = ? WHERE ${key} = ${wanted}`);
    for (let last = keys.map(() => ''); ; ) {
      const rows = select.all(...last) as string[][];
      for (const row of rows) {
        const [held = ''] = read.get(...row) as string[];
        const moved = held.replace(own, url);
        if (moved !== held) update.run(moved, ...row);
      }
      if (rows.length < PORTION) return;
      last = rows.at(-1) ?? last;
    }
  }
}
