import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Socket } from 'node:net';

/** Browsers and proxies wait for each answer before they ask again on the same connection. */
const MOST_AHEAD = 10;
const unanswered = new WeakMap<Socket, number>();

/**
 * Thousands of requests fit into what one connection sends at a time, and all others would wait until each of them was
 * begun. False: the connection was cut for it.
 */
export function comesInTurn({ socket }: IncomingMessage, response: ServerResponse): boolean {
  const count = (by: number) => {
    const sum = (unanswered.get(socket) ?? 0) + by;
    unanswered.set(socket, sum);
    return sum;
  };
  response.once('close', () => count(-1));
  if (count(1) <= MOST_AHEAD) return true;
  socket.destroy();
  // Node would still take apart all that it has sent. By this answer it takes the rest for another protocol.
  const { parser } = socket as { parser?: { onIncoming: () => number } };
  if (parser) parser.onIncoming = () => 2;
  return false;
}
