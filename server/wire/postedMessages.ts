import type { IncomingMessage } from 'node:http';
import { readStart } from '../http';
import { hasTooManyValues } from '../json';
import { DocumentError, invalid } from '../store/DocumentError';

/** A commit of ten million letters, as it may grow on its way. */
const MOST_BYTES = 32 * 1024 * 1024;
/** Clients send up to a thousand messages at once. */
const MOST_FIELDS = 1100;

/** JSON text, read in its turn. A DocumentError stands for a message that can't be taken, and ends the stream. */
export type PostedMessage = string | DocumentError;

export interface PostedMessages {
  /** The number of the first message; the others follow without a gap. */
  first: number;
  messages: PostedMessage[];
  /** What an opening POST says of the client. */
  headers: string;
}

/** What one POST of a channel brings; null when it is malformed. */
export async function readPosted(request: IncomingMessage): Promise<PostedMessages | null> {
  const { bytes, isWhole } = await readStart(request, MOST_BYTES);
  const form = readForm(bytes.toString('utf8'), isWhole);
  if (!form) return null;
  const messages: PostedMessage[] = [];
  for (let text = form.get('req0___data__'); text !== undefined; text = form.get(`req${messages.length}___data__`))
    messages.push(text);
  if (!isWhole) messages.push(tooLarge(messages.length === 0));
  else if (messages.length !== Number(form.get('count') ?? 0)) return null;
  return { first: Number(form.get('ofs')) || 0, messages, headers: form.get('headers') ?? '' };
}

/** For large forms several times as fast as URLSearchParams. All others wait meanwhile. */
function readForm(text: string, isWhole: boolean): Map<string, string> | null {
  const form = new Map<string, string>();
  for (let start = 0; start < text.length; ) {
    const next = text.indexOf('&', start);
    // Of a text that was cut off, the last field is not whole.
    if (next < 0 && !isWhole) break;
    const field = text.slice(start, next < 0 ? text.length : next).replaceAll('+', ' ');
    const equals = field.indexOf('=');
    if (form.size >= MOST_FIELDS) return null;
    try {
      if (equals > 0) form.set(decodeURIComponent(field.slice(0, equals)), decodeURIComponent(field.slice(equals + 1)));
    } catch {
      return null;
    }
    start = next < 0 ? text.length : next + 1;
  }
  return form;
}

/**
 * A refused POST would be sent again for ever, so the stream fails instead, which costs the client its oldest write.
 * That must be the large one: if others came before it in the same POST, the client is made to send the rest again.
 */
const tooLarge = (isOldest: boolean) =>
  new DocumentError(isOldest ? 'INVALID_ARGUMENT' : 'ABORTED', 'The request is too large');

/** Throws a DocumentError for what is no message. */
export function readMessage(message: PostedMessage): unknown {
  if (message instanceof DocumentError) throw message;
  if (hasTooManyValues(message)) throw invalid('The message holds too many values');
  try {
    return JSON.parse(message);
  } catch {
    throw invalid('The message is not JSON');
  }
}
