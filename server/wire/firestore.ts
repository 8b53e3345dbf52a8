import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Caller } from '../access/caller';
import type { Backend } from '../Backend';
import { bearerToken, type Call, type Route } from '../http';
import { lineOf } from '../limits';
import { customerOf, networkOf } from '../networks';
import { DocumentError } from '../store/DocumentError';
import { askerIn } from '../store/FairLine';
import { openLive } from '../store/live';
import { keepFor } from '../store/memory';
import { Places } from '../store/Places';
import { digestOf } from '../store/tokens';
import { BrowserChannel } from './BrowserChannel';
import { Names } from './firestoreForms';
import { readerFor } from './firestoreReader';
import { answerRest } from './firestoreRest';
import { LinesNearby } from './LinesNearby';
import { type Line, ListenStream } from './ListenStream';
import { openStream } from './openStream';
import { readPosted } from './postedMessages';
import { takeTurns } from './takeTurns';
import { WriteStream } from './WriteStream';

/**
 * Of one person, or of all who are signed out in a network. Each page has two at most, and each takes some memory: whoever
 * opens thousands by tiny requests would use up what all in their network have.
 */
const MOST_CHANNELS = 1000;

const channelPath = /^\/google\.firestore\.v1\.Firestore\/(Listen|Write)\/channel$/;

type FirestoreRoute = Route & {
  /** Of a channel only what opens it says who has signed in. */
  personOf(query: URLSearchParams): string | undefined;
  close(): void;
};

/** The protocol of the document database: two kinds of streams, and plain calls for transactions and counts. */
export function firestoreRoute(backend: Backend): FirestoreRoute {
  const { documents, settings } = backend;
  const names = new Names(settings.project);
  const live = openLive(documents);
  const channels = new Map<string, BrowserChannel>();
  const channelsOf = new Places<BrowserChannel>();
  const nearby = new LinesNearby<BrowserChannel>();
  const turns = takeTurns(channels);

  /** Holds for a stream's whole life, except that the token may run out or be revoked. */
  function identify(token: string | undefined): () => Caller {
    return () => {
      const caller = backend.callerOf(token);
      if (token && !caller) throw new DocumentError('UNAUTHENTICATED', 'The ID token is not valid');
      return caller;
    };
  }

  async function serveChannel({ request, response, query }: Call, kind: 'Listen' | 'Write'): Promise<void> {
    const id = query.get('SID');
    const channel = channels.get(id ?? '');
    const heard = Number(query.get('AID')) || 0;
    if (query.get('TYPE') === 'terminate') {
      channel?.end();
      response.writeHead(200).end();
    } else if (id && !channel) {
      answerText(response, 400, 'Error: Unknown SID');
    } else if (request.method === 'GET' && channel) {
      if (channel.pool) channel.pool = poolOf(request);
      channel.openBack(response, heard, query.get('CI') === '1');
      turns.begin();
    } else if (request.method === 'POST') {
      turns.hurry();
      if (channel) channel.arriving += 1;
      const posted = await readPosted(request).finally(() => {
        if (channel) channel.arriving -= 1;
      });
      if (!posted) return answerText(response, 400, 'Malformed messages');
      const used = channel ?? openChannel(kind, posted.headers, customerOf(request));
      if (!channel && request.headers.origin) {
        used.pool = poolOf(request);
        if (!browserOf(request)) response.setHeader('set-cookie', newBrowser(request));
      }
      used.acknowledge(heard);
      used.receive(posted.first, posted.messages);
      const answer = JSON.stringify(channel ? channel.state : [[0, ['c', used.id, '', 8, 12, 30_000]]]);
      answerText(response, 200, `${answer.length}\n${answer}`);
    } else {
      answerText(response, 400, 'There is no such call');
    }
  }

  function openChannel(kind: 'Listen' | 'Write', clientHeaders: string, network: string): BrowserChannel {
    const id = crypto.randomUUID();
    // As a copy, or all that was sent with it would stay as long as the channel.
    const token = structuredClone(/^authorization:\s*Bearer (.+?)\r?$/im.exec(clientHeaders)?.[1]);
    const callerNow = identify(token);
    const uid = backend.callerOf(token)?.uid;
    const asker = askerIn(network, uid);
    const whose = uid ?? `signed out ${network}`;
    const [oldest, ...others] = channelsOf.at(whose);
    if (others.length >= MOST_CHANNELS) oldest?.end();
    const channel: BrowserChannel = new BrowserChannel(id, asker, () => {
      channels.delete(id);
      channelsOf.remove(whose, channel);
      nearby.remove(network, channel);
      letGo();
    });
    const letGo = keepFor(
      asker,
      () => channel.giveWay(),
      () => channel.bytes,
    );
    channel.person = uid;
    channelsOf.add(whose, channel);
    nearby.add(network, channel);
    const send = (json: string) => channel.send(json);
    const line: Line = {
      send(json) {
        if (isStillThere(callerNow)) send(json);
      },
      get isFull() {
        return channel.isFull;
      },
    };
    const open = () =>
      kind === 'Write'
        ? new WriteStream(backend, names, callerNow, asker, send)
        : new ListenStream(documents, names, live, readerFor(callerNow(), documents), asker, line);
    channel.attach(
      openStream(channel, { kind, person: uid ? lineOf(backend, uid) : id, asker, open, checkIdentity: callerNow }),
    );
    channels.set(channel.id, channel);
    return channel;
  }

  const route = async (call: Call): Promise<boolean> => {
    const kind = channelPath.exec(call.path)?.[1];
    if (kind) await serveChannel(call, kind as 'Listen' | 'Write');
    else if (call.path.startsWith('/v1/projects/'))
      await answerRest(call, backend, names, identify(bearerToken(call.request)));
    else return false;
    return true;
  };
  return Object.assign(route, {
    personOf: (query: URLSearchParams) => channels.get(query.get('SID') ?? '')?.person,
    close() {
      turns.stop();
      for (const channel of [...channels.values()]) channel.end();
    },
  });
}

/**
 * Whoever has chosen a new password has ended all sessions: none of them hears anything more. They do so without a
 * word until the next look at their tokens, as one of them still waits for the answer that brings its new one.
 */
function isStillThere(callerNow: () => Caller): boolean {
  try {
    callerNow();
    return true;
  } catch {
    return false;
  }
}

/** What the tabs of a browser have in common and nobody else has: an office or a proxy shares its address. */
const browserOf = ({ headers }: IncomingMessage) => /\bnorim-browser=([\w-]+)/.exec(headers.cookie ?? '')?.[1];

function newBrowser({ headers }: IncomingMessage): string {
  // A page on another domain has a cookie of its own here, which browsers keep only over HTTPS.
  const sites = headers['sec-fetch-site'] === 'cross-site' ? 'SameSite=None; Secure; Partitioned' : 'SameSite=Lax';
  return `norim-browser=${crypto.randomUUID()}; Path=/google.firestore.v1.Firestore; Max-Age=31536000; HttpOnly; ${sites}`;
}

/** Where a browser keeps no cookie, its address has to do. As a digest: the channel keeps it, and cookies can be long. */
const poolOf = (request: IncomingMessage) =>
  digestOf(`${browserOf(request) ?? networkOf(request)} ${request.headers.host}`);

function answerText(response: ServerResponse, status: number, text: string): void {
  response.writeHead(status, { 'content-type': 'text/plain; charset=utf-8' }).end(text);
}
