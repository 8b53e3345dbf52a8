import type { IncomingMessage } from 'node:http';
import { Readable } from 'node:stream';
import { expect, test } from 'vitest';
import { readBody } from './http';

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
