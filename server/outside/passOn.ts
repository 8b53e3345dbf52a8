import type { ServerResponse } from 'node:http';
import { noteFailure } from '../noteFailure';
import { Refusal } from '../Refusal';

const SECONDS = 15;

interface Passing {
  /** The service's own address, and ours that stands for it in front of the app. */
  service: string;
  own: string;
  /** What follows either of them. */
  path: string;
  method?: string;
  headers?: Record<string, string>;
  body?: string;
  /** Hears what the service has said. The app gets it also if this fails. */
  note?(reply: string): Promise<void>;
}

/** Asks an outside service; its own addresses in the reply lead here again. */
export async function passOn(response: ServerResponse, request: Passing): Promise<void> {
  const { service, own, path, method = 'GET', headers, body, note } = request;
  const signal = AbortSignal.timeout(SECONDS * 1000);
  const reply = await fetch(service + path, { method, headers, body, signal }).catch(() => null);
  const text = await reply?.text().catch(() => null);
  if (!reply || text === null || text === undefined) throw new Refusal(502, 'The outside service does not answer');
  await note?.(text).catch((error) => noteFailure(path, error));
  response
    .writeHead(reply.status, { 'content-type': reply.headers.get('content-type') ?? 'application/json' })
    .end(text.replaceAll(service, own).replaceAll(service.replaceAll('/', '\\/'), own));
}
