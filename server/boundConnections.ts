import type { IncomingMessage, Server } from 'node:http';
import type { Socket } from 'node:net';

/** Browsers and proxies wait for each answer before they ask again on the same connection. */
const MOST_AHEAD = 10;

/** What Node asks as soon as it has read the head of a request. After this answer it takes nothing apart that follows. */
interface Parser {
  onIncoming(request: IncomingMessage, isKeptAlive: boolean): number;
}
const NOTHING_MORE = 2;

/**
 * Whatever a connection has sent at a time is taken apart in one go, and everybody waits. That may be thousands of
 * requests, or a body in ten thousand pieces: neither browsers nor phones send such, and a hundred slow connections with
 * nothing else would stop the whole backend.
 */
export function boundConnections(server: Server): void {
  const unanswered = new WeakMap<Socket, number>();
  const count = (socket: Socket, by: 1 | -1) => void unanswered.set(socket, (unanswered.get(socket) ?? 0) + by);
  server.prependListener('request', ({ socket }, response) => {
    count(socket, 1);
    response.once('close', () => count(socket, -1));
  });
  server.on('connection', (socket: Socket & { parser?: Parser }) => {
    const { parser } = socket;
    const begin = parser?.onIncoming;
    if (!parser || !begin) return;
    parser.onIncoming = (request, isKeptAlive) => {
      const isAhead = (unanswered.get(socket) ?? 0) >= MOST_AHEAD;
      if (isAhead) socket.destroy();
      else if (request.headers['transfer-encoding'])
        socket.end('HTTP/1.1 411 Length Required\r\nConnection: close\r\nContent-Length: 0\r\n\r\n');
      else return begin(request, isKeptAlive);
      return NOTHING_MORE;
    };
  });
}
