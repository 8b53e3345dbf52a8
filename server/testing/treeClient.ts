import { once } from 'node:events';
import { WebSocket } from 'ws';

interface TreeClient {
  /** Gives the status of the answer. */
  ask(action: string, body: object): Promise<string>;
  close(): void;
}

const LETTERS_OF_FRAME = 16_384;

/**
 * Speaks to the realtime tree without a copy of it, so that the largest requests cost the test little. `hear` is told all
 * that comes, as a text.
 */
export async function openTreeClient(
  url: string,
  token?: string,
  hear?: (text: string) => void,
  headers?: Record<string, string>,
): Promise<TreeClient> {
  const socket = new WebSocket(`${url.replace(/^http/, 'ws')}/.ws?v=5&ns=norim-local`, { headers });
  await once(socket, 'open');
  const waiting = new Map<number, (status: string) => void>();
  socket.on('message', (data: Buffer) => {
    hear?.(data.toString());
    const [, id, status] = /"r":(\d+),"b":\{"s":"(\w+)"/.exec(data.subarray(0, 100).toString()) ?? [];
    waiting.get(Number(id))?.(status ?? '');
  });
  socket.on('close', () => {
    for (const tell of waiting.values()) tell('closed');
  });
  let count = 0;
  const ask = (a: string, b: object) =>
    new Promise<string>((answered) => {
      const r = ++count;
      waiting.set(r, answered);
      const text = JSON.stringify({ t: 'd', d: { r, a, b } });
      const frames = Math.ceil(text.length / LETTERS_OF_FRAME);
      if (frames > 1) socket.send(`${frames}`);
      for (let at = 0; at < frames; at++) socket.send(text.slice(at * LETTERS_OF_FRAME, (at + 1) * LETTERS_OF_FRAME));
    });
  if (token) await ask('auth', { cred: token });
  return { ask, close: () => socket.close() };
}
