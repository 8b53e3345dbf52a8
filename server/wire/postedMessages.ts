import type { IncomingMessage } from 'node:http';
import { readStart } from '../http';
import { DocumentError } from '../store/DocumentError';

/** A commit of ten million letters, as it may grow on its way. */
const MOST_BYTES = 32 * 1024 * 1024;

export interface PostedMessages {
  /** The number of the first message; the others follow without a gap. */
  first: number;
  /** A DocumentError stands for a message that can't be taken, and ends the stream in its turn. */
  messages: unknown[];
  /** What an opening POST says of the client. */
  headers: string;
}

/** What one POST of a channel brings; null when it is malformed. */
export async function readPosted(request: IncomingMessage): Promise<PostedMessages | null> {
  const { bytes, isWhole } = await readStart(request, MOST_BYTES);
  const form = new URLSearchParams(bytes.toString('utf8'));
  const messages = readWholeMessages(form);
  if (!isWhole) messages.push(tooLarge(messages.length === 0));
  else if (messages.length !== Number(form.get('count') ?? 0)) return null;
  return { first: Number(form.get('ofs')) || 0, messages, headers: form.get('headers') ?? '' };
}

function readWholeMessages(form: URLSearchParams): unknown[] {
  const messages: unknown[] = [];
  for (;;) {
    const text = form.get(`req${messages.length}___data__`);
    if (text === null) return messages;
    try {
      messages.push(JSON.parse(text));
    } catch {
      return messages;
    }
  }
}

/**
 * A refused POST would be sent again for ever, so the stream fails instead, which costs the client its oldest write.
 * That must be the large one: if others came before it in the same POST, the client is made to send the rest again.
 */
const tooLarge = (isOldest: boolean) =>
  new DocumentError(isOldest ? 'INVALID_ARGUMENT' : 'ABORTED', 'The request is too large');
