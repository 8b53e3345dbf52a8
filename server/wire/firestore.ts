import type { IncomingMessage } from 'node:http';
import type { Caller } from '../access/caller';
import type { Backend } from '../Backend';
import { DocumentError } from '../store/DocumentError';
import { openLive } from '../store/live';
import { BrowserChannel, type Stream } from './BrowserChannel';
import { asJson, Names, toFailure } from './firestoreForms';
import { readerFor } from './firestoreReader';
import { answerRest } from './firestoreRest';
import { bearerToken, type Call, type Route, readStart } from './http';
import { ListenStream } from './ListenStream';
import { WriteStream } from './WriteStream';

const channelPath = /^\/google\.firestore\.v1\.Firestore\/(Listen|Write)\/channel$/;

/** A browser has six connections to a host, for all its tabs; two stay free for everything else. */
const MOST_SHARED = 4;
const TURN = 40;
const IDLE_TURN = 400;
/** An idle write channel would hold one of them. It ends after two such pauses. */
const WRITE_PAUSE = 750;

/** Ten million letters of a commit, as they may grow on their way. */
const MOST_BYTES_OF_POST = 32 * 1024 * 1024;

/** The protocol of the document database: two kinds of streams, and plain calls for transactions and counts. */
export function firestoreRoute(backend: Backend): Route & { close(): void } {
  const { documents, settings } = backend;
  const names = new Names(settings.project);
  const live = openLive(documents);
  const channels = new Map<string, BrowserChannel>();

  let lastPost = 0;
  let lastTurn = 0;
  const turns = setInterval(() => {
    const now = performance.now();
    if (now - lastPost > 2000 && now - lastTurn < IDLE_TURN) return;
    lastTurn = now;
    takeTurns(channels.values());
  }, TURN).unref();

  /** Holds for a stream's whole life, except that the token may run out or be revoked. */
  function identify(token: string | undefined): () => Caller {
    return () => {
      const caller = backend.callerOf(token);
      if (token && !caller) throw new DocumentError('UNAUTHENTICATED', 'The ID token is not valid');
      return caller;
    };
  }

  function openStream(kind: string, token: string | undefined, channel: BrowserChannel): Stream {
    const callerNow = identify(token);
    const send = (json: string) => channel.send(json);
    let inner: ListenStream | WriteStream | undefined;
    let isOver = false;
    const idle = kind === 'Write' ? setTimeout(closeIdle, WRITE_PAUSE).unref() : null;

    /**
     * A client that missed an answer would write again on its next channel. So the first pause only makes it
     * connect anew, which tells what it has heard.
     */
    function closeIdle() {
      if (channel.isConnected && channel.isHeard) return channel.close();
      channel.yieldConnection();
      idle?.refresh();
    }

    /** The client sends everything after a failure again, on a new stream. */
    const attempt = (work: () => void) => {
      if (isOver) return;
      try {
        work();
      } catch (error) {
        isOver = true;
        inner?.end();
        send(JSON.stringify({ error: toFailure(error).error }));
      }
    };
    const open = () =>
      kind === 'Write'
        ? new WriteStream(documents, names, callerNow, send)
        : new ListenStream(documents, names, live, readerFor(callerNow()), send);
    return {
      receive(message) {
        idle?.refresh();
        attempt(() => {
          if (message instanceof DocumentError) throw message;
          inner ??= open();
          inner.receive(asJson(message, 'A message'));
        });
      },
      checkIdentity: () => attempt(callerNow),
      end() {
        if (idle) clearTimeout(idle);
        inner?.end();
      },
    };
  }

  async function serveChannel(call: Call, kind: string): Promise<void> {
    const { request, response, query } = call;
    const id = query.get('SID');
    const channel = channels.get(id ?? '');
    if (query.get('TYPE') === 'terminate') {
      channel?.end();
      response.writeHead(200).end();
    } else if (id && !channel) {
      response.writeHead(400, { 'content-type': 'text/plain' }).end('Error: Unknown SID');
    } else if (request.method === 'GET' && channel) {
      channel.openBack(response, Number(query.get('AID')) || 0, query.get('CI') === '1');
    } else if (request.method === 'POST') {
      lastPost = performance.now();
      const { bytes, isWhole } = await readStart(request, MOST_BYTES_OF_POST);
      const form = new URLSearchParams(bytes.toString('utf8'));
      const messages = isWhole ? readMessages(form) : readFirstMessages(form);
      if (!messages) {
        response.writeHead(400, { 'content-type': 'text/plain' }).end('Malformed messages');
        return;
      }
      const used = channel ?? openChannel(request, kind, form);
      if (channel) channel.acknowledge(Number(query.get('AID')) || 0);
      used.receive(Number(form.get('ofs')) || 0, messages);
      answerChunk(call, channel ? channel.state : [[0, ['c', used.id, '', 8, 12, 30_000]]]);
    } else {
      response.writeHead(400).end();
    }
  }

  function openChannel(request: IncomingMessage, kind: string, form: URLSearchParams): BrowserChannel {
    const { origin, host } = request.headers;
    const sharedHost = origin ? `${request.socket.remoteAddress} ${host}` : null;
    const channel: BrowserChannel = new BrowserChannel(crypto.randomUUID(), sharedHost, () =>
      channels.delete(channel.id),
    );
    const token = /^authorization:\s*Bearer (.+?)\r?$/im.exec(form.get('headers') ?? '')?.[1];
    channel.attach(openStream(kind, token, channel));
    channels.set(channel.id, channel);
    return channel;
  }

  const route = async (call: Call): Promise<boolean> => {
    const kind = channelPath.exec(call.path)?.[1];
    if (kind) await serveChannel(call, kind);
    else if (call.path.startsWith('/v1/projects/'))
      await answerRest(call, documents, names, identify(bearerToken(call.request)));
    else return false;
    return true;
  };
  return Object.assign(route, {
    close() {
      clearInterval(turns);
      for (const channel of [...channels.values()]) channel.end();
    },
  });
}

/** Null when the form is not whole. */
function readMessages(form: URLSearchParams): unknown[] | null {
  const messages: unknown[] = [];
  const count = Number(form.get('count') ?? 0);
  try {
    for (let i = 0; i < count; i++) messages.push(JSON.parse(form.get(`req${i}___data__`) ?? ''));
  } catch {
    return null;
  }
  return messages;
}

/**
 * The client would send a refused POST again for ever. So what is too large becomes a failure of the stream, which
 * costs the client its oldest write. That must be the large one: if others stand before it, they are only sent again.
 */
function readFirstMessages(form: URLSearchParams): unknown[] {
  const messages: unknown[] = [];
  for (;;) {
    try {
      messages.push(JSON.parse(form.get(`req${messages.length}___data__`) ?? ''));
    } catch {
      const reason = messages.length ? 'ABORTED' : 'INVALID_ARGUMENT';
      return [...messages, new DocumentError(reason, 'The request is too large')];
    }
  }
}

function answerChunk({ response }: Call, value: unknown): void {
  const chunk = JSON.stringify(value);
  response.writeHead(200, { 'content-type': 'text/plain; charset=utf-8' }).end(`${chunk.length}\n${chunk}`);
}

/** Tabs that share a host's connections would wait for each other for ever; this way each gets one soon. */
function takeTurns(channels: Iterable<BrowserChannel>): void {
  const byHost = new Map<string, BrowserChannel[]>();
  for (const channel of channels) {
    if (!channel.sharedHost || !channel.isConnected) continue;
    byHost.set(channel.sharedHost, [...(byHost.get(channel.sharedHost) ?? []), channel]);
  }
  for (const sharing of byHost.values()) {
    sharing.sort((a, b) => a.connectedSince - b.connectedSince);
    for (const channel of sharing.slice(0, -MOST_SHARED)) channel.yieldConnection();
  }
}
