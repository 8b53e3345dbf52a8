import type { IncomingMessage } from 'node:http';
import { DocumentError } from '../store/DocumentError';
import { inSlices } from '../store/slices';
import { readStart } from './http';
import { parseSent, TooLargeJson } from './sentJson';

/** Several commits that waited for a connection. */
const MOST_BYTES = 32 * 1024 * 1024;
/** A commit of four million letters, as it may grow on its way. */
const MOST_BYTES_OF_MESSAGE = 12 * 1024 * 1024;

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
  const { form, messages, isTooLarge } = await inSlices(readForm(bytes));
  if (!isWhole || isTooLarge) messages.push(tooLarge(messages.length === 0));
  else if (messages.length !== Number(form.get('count') ?? 0)) return null;
  return { first: Number(form.get('ofs')) || 0, messages, headers: form.get('headers') ?? '' };
}

/** Field by field, as a large form takes long to decode. Messages stand last, in their order. */
function* readForm(bytes: Buffer) {
  const form = new Map<string, string>();
  const messages: unknown[] = [];
  for (let start = 0, end = 0; start < bytes.length; start = end + 1) {
    end = bytes.indexOf('&', start);
    if (end < 0) end = bytes.length;
    if (end - start > MOST_BYTES_OF_MESSAGE) return { form, messages, isTooLarge: true };
    const [[name = '', text = ''] = []] = new URLSearchParams(bytes.toString('utf8', start, end));
    yield;
    if (name !== `req${messages.length}___data__`) {
      form.set(name, text);
      continue;
    }
    try {
      messages.push(parseSent(text));
    } catch (error) {
      return { form, messages, isTooLarge: error instanceof TooLargeJson };
    }
    yield;
  }
  return { form, messages, isTooLarge: false };
}

/**
 * A refused POST would be sent again for ever, so the stream fails instead, which costs the client its oldest write.
 * That must be the large one: if others came before it in the same POST, the client is made to send the rest again.
 */
const tooLarge = (isOldest: boolean) =>
  new DocumentError(isOldest ? 'INVALID_ARGUMENT' : 'ABORTED', 'The request is too large');
