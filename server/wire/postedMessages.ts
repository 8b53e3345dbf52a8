import type { IncomingMessage } from 'node:http';
import { readStart } from '../http';
import { TooLargeJson } from '../json';
import { askerOf } from '../networks';
import { DocumentError, invalid } from '../store/DocumentError';
import type { HeldResult } from '../store/HeldResult';
import { inSlices, type Sliced } from '../store/slices';

/** Several commits that waited for a connection. */
const MOST_BYTES = 32 * 1024 * 1024;
/** A commit of four million letters, as it may grow on its way. */
const MOST_BYTES_OF_MESSAGE = 12 * 1024 * 1024;
/** Of all that a request says beside them, as servers have it for headers. The token in it is kept with the channel. */
const MOST_LETTERS_BESIDE = 16 * 1024;
/** Ten times what clients send at once. Each takes more memory than its letters, and anybody may send empty ones. */
const MOST_MESSAGES = 10_000;

const [PLUS, SPACE] = [43, 32];

/** JSON text, read in its turn. A DocumentError stands for a message that can't be taken, and ends the stream. */
export type PostedMessage = string | DocumentError;

/** Letters of memory that an empty one takes as long as it waits. Anybody may send millions. */
const EMPTY = 100;

export const lengthOf = (message: PostedMessage): number => EMPTY + (typeof message === 'string' ? message.length : 0);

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
  const read = await inSlices(readForm(bytes, isWhole), askerOf(request));
  if (!read) return null;
  const { form, messages, isCut } = read;
  if (isCut) messages.push(tooLarge(messages.length === 0));
  else if (messages.length !== Number(form.get('count') ?? 0)) return null;
  return { first: Number(form.get('ofs')) || 0, messages, headers: form.get('headers') ?? '' };
}

interface Form {
  form: Map<string, string>;
  messages: PostedMessage[];
  /** Something that is too large stands behind the messages. */
  isCut: boolean;
}

/** Field by field, as a large form takes long to decode. Messages stand last, in their order. Null: it is malformed. */
function* readForm(bytes: Buffer, isWhole: boolean): Sliced<Form | null> {
  const form = new Map<string, string>();
  const messages: PostedMessage[] = [];
  let lettersBeside = 0;
  // Not in the text: of millions each would take thirty bytes of memory until all are replaced, and nothing could come in between.
  for (let at = bytes.indexOf(PLUS); at >= 0; at = bytes.indexOf(PLUS, at + 1)) {
    bytes[at] = SPACE;
    yield;
  }
  for (let start = 0, end = 0; start < bytes.length; start = end + 1) {
    end = bytes.indexOf('&', start);
    // Of a body that was cut off, the last field is not whole.
    if (end < 0 && !isWhole) break;
    if (end < 0) end = bytes.length;
    if (end - start > MOST_BYTES_OF_MESSAGE) return { form, messages, isCut: true };
    const field = decoded(bytes.toString('utf8', start, end));
    if (field === null) return null;
    const equals = field.indexOf('=');
    const [name, text] = [field.slice(0, equals), field.slice(equals + 1)];
    if (name === `req${messages.length}___data__`) {
      messages.push(text);
    } else {
      form.set(name, text);
      lettersBeside += field.length + 1;
    }
    if (lettersBeside > MOST_LETTERS_BESIDE || messages.length > MOST_MESSAGES) return null;
    yield;
  }
  return { form, messages, isCut: !isWhole };
}

/** Names hold nothing that is encoded. URLSearchParams takes four times as long, which nothing can interrupt. */
function decoded(field: string): string | null {
  try {
    return decodeURIComponent(field);
  } catch {
    return null;
  }
}

/**
 * A refused POST would be sent again for ever, so the stream fails instead, which costs the client its oldest write.
 * That must be the large one: if others came before it in the same POST, the client is made to send the rest again.
 */
const tooLarge = (isOldest: boolean) =>
  new DocumentError(isOldest ? 'INVALID_ARGUMENT' : 'ABORTED', 'The request is too large');

/** Throws a DocumentError for what is no message. */
export async function readMessage(message: PostedMessage, held: HeldResult): Promise<unknown> {
  if (message instanceof DocumentError) throw message;
  try {
    return await held.parse(message);
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
    throw invalid(error instanceof TooLargeJson ? error.message : 'The message is not JSON');
  }
}
