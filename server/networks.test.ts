/*
 * Reads the readme as text and checks that each proxy location block in it overwrites
 * X-Forwarded-For, the header networkOf believes from loopback.
 */
import { readFile } from 'node:fs/promises';
import { expect, test } from 'vitest';

test("by the readme's proxy, no address takes a stranger's word for where they are", async () => {
  const readme = await readFile(new URL('../README.md', import.meta.url), 'utf8');
  const places = readme.match(/^location .*?^}/gms) ?? [];
  expect(places.length).toBeGreaterThan(1);
  for (const place of places) expect(place).toContain('proxy_set_header X-Forwarded-For $remote_addr;');
});
