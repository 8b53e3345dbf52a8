import type { IncomingMessage } from 'node:http';
import { Readable } from 'node:stream';
import { expect, test } from 'vitest';
import { readBody, readFields } from './http';

test('large requests that arrive together let others in between', async () => {
  const happened: string[] = [];
  const others = () => {
    happened.push('others');
    if (happened.length < 100) setImmediate(others);
  };
  setImmediate(others);
  const takeApart = async () => {
    const connection = { headers: {}, socket: { setTimeout() {} } };
    await readBody(Object.assign(Readable.from([Buffer.alloc(1_000_000)]), connection) as unknown as IncomingMessage);
    happened.push('large');
  };
  await Promise.all([takeApart(), takeApart(), takeApart()]);
  expect(happened.join(' ')).toMatch(/large( others)+ large( others)+ large/);
});

test('an address of thousands of fields takes no longer than others', () => {
  const fields = readFields(`since=5&name=a%26b+c${'&a'.repeat(30_000)}`);
  expect([fields.get('since'), fields.get('name')]).toEqual(['5', 'a&b c']);
  expect([...fields].length).toBeLessThan(1000);
});
