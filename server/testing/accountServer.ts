/*
 * Starts a whole backend within the calling process and gives it back with its address and a way
 * to end it. The stores open on one database, the routes and queues then get the finished backend,
 * and the server listens on the loopback address alone. A request goes from route to route until
 * one says that it has answered; if none does, the reply is 404.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Backend } from '../Backend';
import { openLimits } from '../limits';
import { startQueues } from '../queues/startQueues';
import type { readSettings } from '../settings';
import { openAccounts } from '../store/accounts';
import { openDatabase } from '../store/database';
import { openDocuments } from '../store/documents';
import { openLocalData } from '../store/localData';
import { openTree } from '../store/tree';
import { authenticationRoute, callerOf } from '../wire/authentication';
import { firestoreRoute } from '../wire/firestore';
import { functionsRoute } from '../wire/functions';
import { passesOrigin } from '../wire/http';
import { outboxRoute } from '../wire/outbox';

export async function startBackend(settings: ReturnType<typeof readSettings>, now = Date.now) {
  const database = openDatabase(settings.dataFolder);
  const documents = openDocuments(database, now);
  const tree = openTree(database);
  const accounts = openAccounts(database, settings, now);
  const backend = {
    ...{ settings, now, database, documents, tree, accounts },
    data: openLocalData(database, documents, tree),
    limits: openLimits(settings, now),
    // Looks `backend` up only when it is called, so it may stand inside the object that is still
    // being built.
    callerOf: (token) => callerOf(backend, token),
  } as Backend;
  const firestore = firestoreRoute(backend);
  const routes = [authenticationRoute(backend), functionsRoute(backend), outboxRoute(backend), firestore];
  const queues = startQueues(backend);
  const server = createServer(async (request, response) => {
    const [path = '/', query] = (request.url ?? '/').split('?', 2);
    const call = { request, response, method: request.method ?? 'GET', path, query: new URLSearchParams(query) };
    if (!passesOrigin(call, settings)) return;
    try {
      for (const route of routes) if (await route(call)) return;
      response.writeHead(404).end();
    } catch (error) {
      response.writeHead((error as { status?: number }).status ?? 500).end(String(error));
    }
  });
  // With port 0 the system picks a free one, so the address can be read only after this.
  await new Promise<void>((done) => server.listen(settings.port, '127.0.0.1', done));
  return {
    backend,
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      await queues.close();
      firestore.close();
      // Takes no new connections from here on, but is done only when the open ones have ended.
      // They are therefore cut before the wait, and the database closes last.
      const closed = new Promise((done) => server.close(done));
      server.closeAllConnections();
      await closed;
      database.close();
    },
  };
}
