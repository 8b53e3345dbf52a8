/*
 * Reads the body of a request as JSON and refuses it with 400 unless callers can read fields of
 * each item.
 */
import type { IncomingMessage } from 'node:http';
import type { Plain } from '../access/caller';
import { parseJson, readBody } from '../http';
import { Refusal } from '../Refusal';

const MOST_BYTES = 256 * 1024;

/** A body that is a list of objects. */
export async function readList(request: IncomingMessage): Promise<Plain[]> {
  const list = parseJson((await readBody(request, MOST_BYTES)).toString('utf8'));
  // `null` has the type "object", too, hence the test of `item` itself. Inner lists pass, and so
  // does an empty list.
  if (!Array.isArray(list) || !list.every((item) => item && typeof item === 'object')) {
    throw new Refusal(400, 'The body is not a list of objects');
  }
  return list;
}
