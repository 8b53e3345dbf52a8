import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Caller } from '../access/caller';
import type { Backend } from '../Backend';
import { answerFailure, passesOrigin } from '../http';
import { readSettings } from '../settings';
import { type Database, openDatabase } from '../store/database';
import { type Documents, openDocuments } from '../store/documents';
import { firestoreRoute } from '../wire/firestore';
import { temporaryFolder } from './temporaryFolder';

export interface DocumentServer {
  port: number;
  folder: string;
  database: Database;
  documents: Documents;
  /** Cuts every connection, as a lost network does. */
  cutConnections(): void;
  close(): Promise<void>;
}

/** The document database and its protocol alone. Tokens need no signature: people are who they say. */
export async function startDocumentServer(
  folder = temporaryFolder(),
  port = 0,
  now = Date.now,
): Promise<DocumentServer> {
  const settings = readSettings();
  const database = openDatabase(folder);
  const documents = openDocuments(database, now);
  const people = {
    accounts: { get: () => null, writerOf: () => ({ demandSession() {} }) },
    callerOf: whoeverItSays,
  } as unknown as Backend;
  const route = firestoreRoute({ ...people, settings, database, documents, now });
  const server = createServer((request, response) => {
    const [path = '/', query] = (request.url ?? '/').split('?', 2);
    const call = { request, response, method: request.method ?? 'GET', path, query: new URLSearchParams(query) };
    if (passesOrigin(call, settings)) Promise.resolve(route(call)).catch((error) => answerFailure(call, error));
  });
  // A test may be at work for longer than a connection is kept otherwise, and would ask by one that ends at that moment.
  server.keepAliveTimeout = 75_000;
  await new Promise<void>((done) => server.listen(port, '127.0.0.1', done));
  return {
    port: (server.address() as AddressInfo).port,
    folder,
    database,
    documents,
    cutConnections: () => server.closeAllConnections(),
    async close() {
      route.close();
      const closed = new Promise((done) => server.close(done));
      server.closeAllConnections();
      await closed;
      database.close();
    },
  };
}

function whoeverItSays(token: string | undefined): Caller {
  const payload = token?.split('.')[1];
  if (!payload) return null;
  const { sub } = JSON.parse(Buffer.from(payload, 'base64url').toString());
  return { uid: sub, email: `${sub}@example.test`, isVerified: true };
}
