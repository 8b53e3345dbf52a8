import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { Backend } from './Backend';
import { boundConnections, waitAtDoor } from './boundConnections';
import { forgetGonePeople } from './endAccount';
import { forgetFormerWords } from './forgetFormerWords';
import { hideOldPlaces } from './hideOldPlaces';
import {
  answerFailure,
  answerJson,
  bearerToken,
  beginCall,
  bringsMuch,
  type Call,
  endBehindRest,
  keepWithinRoom,
  letGoOfSent,
  passesOrigin,
  passOver,
  type Route,
  readFields,
} from './http';
import { learnInvitations } from './learnInvitations';
import { openLimits } from './limits';
import { MOST_TO_ACCEPT } from './moreDoors';
import { askerOf, hasPerson, notePerson, visitorOf } from './networks';
import { noteFailure } from './noteFailure';
import { startQueues } from './queues/startQueues';
import { Refusal } from './Refusal';
import { noteAtWork } from './roomOfConnections';
import { writeSeed } from './seed/writeSeed';
import type { Settings } from './settings';
import { openAccounts } from './store/accounts';
import { openDatabase } from './store/database';
import { openDiskRoom } from './store/diskRoom';
import { openDocuments } from './store/documents';
import { boundShares } from './store/folderShares';
import { hidePrivateFields } from './store/hidePrivateFields';
import { KnownStates } from './store/KnownStates';
import { openLocalData } from './store/localData';
import { openObjects } from './store/objects';
import { moveOwnAddresses } from './store/ownAddresses';
import { letOthersIn } from './store/slices';
import { openTree } from './store/tree';
import { noteVisitors } from './store/visitors';
import { untilShortAreRead, watchUnread } from './systemRoom';
import { authenticationRoute } from './wire/authentication';
import { firestoreRoute } from './wire/firestore';
import { functionsRoute } from './wire/functions';
import { objectsRoute } from './wire/objects';
import { outboxKey, outboxRoute } from './wire/outbox';
import { outsideRoute } from './wire/outside';
import { pagesRoute } from './wire/pages';
import { attachTree } from './wire/treeSocket';

/** Longer than proxies keep idle connections: a request would meet the end of one that this side closes. */
const KEEP_ALIVE = 75_000;
/** Milliseconds in which a request has to be whole. On the worst lines a long video takes half an hour, and would begin anew for ever. */
const MOST_OF_REQUEST = 3_600_000;
/**
 * Milliseconds between two looks at which connections have been silent for too long. Each look ends all of these in one go, and
 * tens of thousands may have come within Node's own half a minute.
 */
const LOOK = 500;
/**
 * Bytes, after which no more is taken of what waits to be read. Anybody may send it letter by letter, and each piece takes hundreds
 * of bytes of memory.
 */
const UNREAD = 1;

export interface RunningBackend {
  backend: Backend;
  server: Server;
  url: string;
  outbox: string;
  close(): Promise<void>;
}

export async function startBackend(wanted: Settings, now: () => number = Date.now): Promise<RunningBackend> {
  const routes: Route[] = [];
  const server = createServer({ highWaterMark: UNREAD, connectionsCheckingInterval: LOOK }, (request, response) => {
    const [path = '/', query] = (request.url ?? '/').split('?', 2);
    // What nobody has begun to read Node would read by itself, as soon as there is an answer.
    request.read(0);
    const call = { request, response, method: request.method ?? 'GET', path, query: readFields(query) };
    endBehindRest(call);
    serve(call, routes)
      .catch((error) => answerFailure(call, error))
      .finally(() => {
        letGoOfSent(request);
        // Nobody reads any more of it, and it would be kept for as long as the answer isn't read.
        passOver(request).catch(() => {});
        keepWithinRoom(response);
      });
  });
  server.keepAliveTimeout = KEEP_ALIVE;
  server.requestTimeout = MOST_OF_REQUEST;
  boundConnections(server);
  await listen(server, wanted);
  const settings = withRealPort(wanted, (server.address() as AddressInfo).port);

  const backend = openBackend(settings, now);
  const firestore = firestoreRoute(backend);
  const tree = attachTree(server, backend);
  const queues = startQueues(backend);
  const endWatch = watchUnread();
  const key = outboxKey(settings);
  const beginAnswer: Route = async (call) => {
    const { request, response, method, query } = call;
    const uid = backend.callerOf(bearerToken(request))?.uid;
    notePerson(request, uid ?? firestore.personOf(query));
    noteAtWork(request.socket, hasPerson(request));
    if (!bringsMuch(request)) await untilShortAreRead(request);
    if (!passesOrigin(call, settings)) return true;
    // The app has none. Somebody else's would stay in the browser, and answer in our name whoever uses it next.
    if (request.headers['service-worker']) throw new Refusal(403, 'Norim has no service worker');
    // Or the next person at the same browser could have it give out what this one has read. What it may keep says so by itself.
    response.setHeader('cache-control', 'no-store');
    // A proxy would fill the disk with what it has fetched for those who don't read it: a few connections ask for a thousand scripts.
    response.setHeader('x-accel-buffering', 'no');
    // What has a body begins once that is here.
    if (method === 'GET' && uid) await beginCall(askerOf(request), 0);
    return false;
  };
  routes.push(
    beginAnswer,
    firestore,
    authenticationRoute(backend),
    functionsRoute(backend),
    objectsRoute(backend),
    outboxRoute(backend, key),
    outsideRoute(backend),
    pagesRoute(backend),
  );
  await writeSeed(backend);
  await hidePrivateFields(backend.data);
  await learnInvitations(backend.data);
  await forgetFormerWords(backend);
  const places = hideOldPlaces(backend);
  forgetGonePeople(backend);

  const url = `http://${settings.host}:${settings.port}`;
  return {
    backend,
    server,
    url,
    outbox: `${url}/outbox${key && `?key=${key}`}`,
    async close() {
      const closed = new Promise((done) => server.close(done));
      endWatch();
      firestore.close();
      tree.close();
      places.close();
      await queues.close();
      server.closeAllConnections();
      await closed;
      await backend.database.untilMoved();
      backend.database.close();
    },
  };
}

function openBackend(settings: Settings, now: () => number): Backend {
  const room = openDiskRoom(settings);
  const database = openDatabase(settings.dataFolder, room);
  const documents = openDocuments(database, now);
  // First: what somebody joins with is a part of their share.
  noteVisitors(database, documents);
  boundShares(database, documents);
  const tree = openTree(database);
  moveOwnAddresses(database, settings);
  const accounts = openAccounts(database, settings, now);
  return {
    settings,
    now,
    room,
    database,
    documents,
    tree,
    accounts,
    objects: openObjects(database, join(settings.dataFolder, 'objects'), settings, now),
    data: openLocalData({ database, documents, tree }),
    known: new KnownStates(documents),
    limits: openLimits(settings, now),
    callerOf(idToken) {
      const account = accounts.sessions.check(idToken)?.account;
      return account ? { uid: account.uid, email: account.email, isVerified: account.isVerified } : null;
    },
  };
}

/** Port 0 takes a free one, which the addresses must then name. */
function withRealPort(settings: Settings, port: number): Settings {
  const named = (address: string) => address.replace(/:0$/, `:${port}`);
  return { ...settings, port, url: named(settings.url), webUrl: named(settings.webUrl) };
}

async function serve(call: Call, routes: Route[]): Promise<void> {
  await waitAtDoor(call.request);
  // Thousands may arrive at the same moment on connections that stay open, and many are answered at once.
  await letOthersIn(visitorOf(call.request));
  for (const route of routes) if (await route(call)) return;
  answerJson(call.response, 404, { error: 'Unknown address' });
}

function listen(server: Server, { host, port }: Settings): Promise<void> {
  return new Promise((done, fail) => {
    server.once('error', fail);
    server.listen({ port, host, backlog: MOST_TO_ACCEPT }, () => {
      server.off('error', fail);
      // Somebody who could not be let in, as there are too many open files or the network has just changed.
      server.on('error', (error) => noteFailure('Taking a connection', error));
      done();
    });
  });
}
